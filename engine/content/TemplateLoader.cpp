#include "engine/content/TemplateLoader.h"

#include "engine/content/Content.h"
#include "engine/content/FieldReader.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>
#include <deque>
#include <unordered_set>

namespace Engine {

using Base::FieldKind;
using Base::FieldMarks;
using Base::FieldType;

namespace {

const auto templateKind = Base::TypeKey::Of<SceneObject>();

struct NamedAnchor {
    std::string_view name;
    Base::Vector2 point;
};
// The points are fractions of the parent's size, with y upwards. Names that are not in this table
// are read as a point by PlaceRectangle().
constexpr NamedAnchor anchors[] = {
    {"topLeft", {0, 1}},    {"top", {0.5f, 1}},       {"topRight", {1, 1}},
    {"left", {0, 0.5f}},    {"center", {0.5f, 0.5f}}, {"right", {1, 0.5f}},
    {"bottomLeft", {0, 0}}, {"bottom", {0.5f, 0}},    {"bottomRight", {1, 0}},
};

/// Builds the object tree first and fills the fields afterwards, so that these can refer to any part of the template.
class TemplateReader final : public FieldReader {
public:
    TemplateReader(Content& content, std::string address)
        : FieldReader({.strict = true, .types = &JsonTypes::OfContent()}), content(content),
          address(std::move(address)) {}

    /// `json` must exist until Fill() is done.
    std::unique_ptr<SceneObject> Build(const Json& json) {
        // Without a name of its own, the root of "Screens/Shop" is called "Shop".
        const std::string name = json["name"].Text(address.substr(address.rfind('/') + 1));
        const auto nested = LoadNested(json);
        // Works on a copy, as the changes that follow must not reach the nested template itself.
        auto object = nested ? CopyTemplate(*nested) : Scenes::MakeTemplate(name);
        object->SetName(name);
        // The caller owns the tree; the reader only points to it, so the tree must live until
        // Fill() is done.
        root = object.get();
        Build(json, *object, nested != nullptr);
        return object;
    }

    void Fill() {
        // The owner is set for each part, because ReadReference() and OnMissing() are called from
        // within Read() and need to know whose field they handle.
        for (auto& [component, fields, isNew] : parts) {
            owner = component;
            ownerFields = fields;
            ownerIsNew = isNew;
            Read(*fields, Base::fieldType<Component>, component);
        }
    }

private:
    // A component that waits for Fill(). `fields` points into the JSON or into `changedFields`.
    // `isNew` is false for components that existed before the JSON named them; these keep their
    // values where the JSON says nothing.
    struct Part {
        Component* component;
        const Json* fields;
        bool isNew;
    };

    std::shared_ptr<SceneObject> LoadNested(const Json& json) {
        const std::string& nested = json["template"].Text();
        if (nested.empty()) return {};
        // If A contains B and B contains A, loading would never end. B gets an error instead, and
        // its object is built without the nested content.
        if (content.IsBeingLoaded(templateKind, nested)) {
            Fail(json["template"], "'" + nested + "' has this template in it already");
            return {};
        }
        auto found = content.Load<SceneObject>(nested);
        if (!found) Fail(json["template"], "there is no template '" + nested + "'");
        return found;
    }

    void Build(const Json& json, SceneObject& object, bool isCopy) {
        // Noted before the loop, because a property or a component in it may add the rectangle.
        const bool hadRectangle = object.Rectangle();
        for (auto& [name, value] : json.Members()) {
            if (name == "name" || name == "template" || name == "children" || name.starts_with('$')) continue;
            if (!name.empty() && name[0] >= 'A' && name[0] <= 'Z')
                BuildComponents(name, value, object);
            else if (!ReadProperty(name, value, object))
                Fail(value, "an object has no '" + name + "'; the names of components begin with a capital letter");
        }
        // Waits until the loop is over, so the order of the keys in the JSON does not matter and a
        // rectangle added by any of them is found.
        if (RectTransform* rectangle = object.Rectangle()) PlaceRectangle(json, *rectangle, !hadRectangle);
        if (json.Has("children")) BuildChildren(json["children"], object, isCopy);
    }

    /// Called last, since the position counts from the anchor.
    void PlaceRectangle(const Json& json, RectTransform& rectangle, bool isNew) {
        if (const Json& anchor = json["anchor"]; !anchor.IsNone()) {
            // Only for a new rectangle; one from a nested template keeps its position unless the
            // JSON gives another.
            if (isNew) rectangle.SetAnchoredPosition({}); // drops the position that it had without an anchor
            const auto name = std::ranges::find(anchors, anchor.Text(), &NamedAnchor::name);
            rectangle.SetAnchors(name == std::end(anchors) ? Value<Base::Vector2>(anchor) : name->point);
        }
        if (json.Has("pivot")) rectangle.SetPivot(Value<Base::Vector2>(json["pivot"]));
        if (json.Has("size")) rectangle.SetSize(Value<Base::Vector2>(json["size"]));
        if (json.Has("stretch")) rectangle.Stretch(Value<float>(json["stretch"]));
        // ReadProperty() has already used this as the local position, which is what counts for
        // objects without a rectangle. Here x and y are applied again, relative to the anchor.
        if (json.Has("position")) rectangle.SetAnchoredPosition(Value<Base::Vector3>(json["position"]).XY());
    }

    // Returns false for an unknown name, which the caller reports. Wrong values of known names are
    // reported here.
    bool ReadProperty(const std::string& name, const Json& value, SceneObject& object) {
        if (name == "active") {
            object.SetActive(Value<bool>(value));
        } else if (name == "layer") {
            const int layer = value.IsText() ? ObjectLayerOf(value.Text()) : Value<int>(value);
            if (layer < 0 || layer > 31) Fail(value, "layers are 0 to 31, and some have names");
            // After the error, loading goes on with the nearest layer: 40 becomes 31 and -1
            // becomes 0.
            object.SetLayer(std::clamp(layer, 0, 31));
        } else if (name == "position") {
            object.SetLocalPosition(Value<Base::Vector3>(value));
        } else if (name == "rotation") {
            object.SetLocalRotation(Value<Base::Quaternion>(value));
        } else if (name == "scale") {
            // A single number scales all axes alike: 2 means (2, 2, 2).
            const auto factor = static_cast<float>(value.Real());
            object.SetLocalScale(value.IsNumber() ? Base::Vector3(factor, factor, factor)
                                                  : Value<Base::Vector3>(value));
        } else if (name == "size" || name == "anchor" || name == "pivot" || name == "stretch") {
            // Only makes sure that there is a rectangle; PlaceRectangle() reads the values.
            object.GetOrAdd<RectTransform>();
        } else if (name == "id") {
            // If an id occurs twice, the object built later takes it. Ids inside nested templates
            // are not known here, since another reader has built those.
            byId[value.Text()] = &object;
        } else {
            return false;
        }
        return true;
    }

    // Used during Build(), when there is no owner yet. It must therefore not be used for types
    // with references, as these are looked up from the owner.
    template <class T>
    T Value(const Json& json) {
        T value{};
        Read(json, Base::fieldType<T>, &value);
        return value;
    }

    void BuildChildren(const Json& children, SceneObject& object, bool isCopy) {
        // In an object the keys are the names of the children. A known child is changed in place,
        // and the keys "name" and "template" in its JSON have no effect.
        for (auto& [name, child] : children.Members()) {
            // Children that came with a nested template are changed, others are added.
            SceneObject* known = isCopy ? object.FindChild(name) : nullptr;
            if (!known)
                BuildChild(child, name, object);
            else if (child.IsObject() && child.Size() == 0)
                known->SetAsLastSibling(); // only the order changes
            else
                Build(child, *known, true);
        }
        // Entries of a list are always added, even if a nested template brought a child of the
        // same name.
        for (const Json& child : children.Entries()) BuildChild(child, child["name"].Text(), object);
        if (!children.IsObject() && !children.IsList()) Fail(children, "children are an object or a list");
    }

    void BuildChild(const Json& json, const std::string& name, SceneObject& parent) {
        if (!json.IsObject()) return Fail(json, "this must be an object of the scene: { ... }");
        const auto nested = LoadNested(json);
        SceneObject& child = nested ? Copy(*nested, &parent) : parent.AddChild(name);
        // A copy still has the name of its template.
        child.SetName(name);
        // Whether known children are looked up is decided anew for each object: only a child with
        // a nested template of its own has any.
        Build(json, child, nested != nullptr);
    }

    void BuildComponents(const std::string& name, const Json& json, SceneObject& object) {
        const ComponentClass* componentClass = content.components.Find(name);
        if (!componentClass)
            return Fail(json, "there is no component '" + name + "': the game registers no such class");
        // Components that came with a nested template or with another component are filled first, then new ones are
        // added.
        std::vector<Component*> known;
        // Collected before anything is added, so that the indices count only what was there. If a
        // copy has two buttons and the JSON lists three, the first two are changed and the third
        // is added.
        for (auto& component : object.AllComponents())
            if (&component->Class() == componentClass) known.push_back(component.get());
        const auto addPart = [&](const Json& fields, std::size_t index) {
            const bool isNew = index >= known.size();
            Component& component = isNew ? object.Add(*componentClass) : *known[index];
            const Json* componentFields = &fields;
            if (const Json& enabled = fields["enabled"]; !enabled.IsNone()) {
                component.SetEnabled(Value<bool>(enabled));
                // The JSON itself is const, so the key is removed from a copy, which must last
                // until Fill().
                componentFields = &changedFields.emplace_back(fields);
                changedFields.back().Remove("enabled"); // not a field of the component's class
            }
            parts.push_back({&component, componentFields, isNew});
        };
        // A single object means the first component of the class. An empty list adds and changes
        // nothing.
        if (!json.IsList()) return addPart(json, 0);
        for (std::size_t i = 0; i < json.Size(); ++i) addPart(json[i], i);
    }

    // --- references

    void ReadReference(const Json& json, const ReferenceType& type, void* field) override {
        // Clears the field even if a nested template had set it, unlike a field that is not
        // mentioned.
        if (json.IsNone()) return void(type.Set(field, nullptr));
        const std::string& reference = json.Text(); // "Door:Button" if several components of the object fit
        // "Door:Button" gives the path "Door" and the class "Button". With ":Button" the path is
        // empty, which means the component's own object.
        const std::string path = reference.substr(0, reference.find(':'));
        const ComponentClass* wanted = nullptr;
        if (path != reference) {
            wanted = content.components.Find(reference.substr(path.size() + 1));
            if (!wanted) return Fail(json, "there is no component of the class in '" + reference + "'");
        }
        // The field then refers to the other template itself and not to a copy of it.
        if (path.starts_with('@')) {
            const auto other = content.Load<SceneObject>(path.substr(1));
            if (!other || !Refer(type, field, *other, wanted))
                Fail(json, "there is no template '" + path + "' for this");
        } else {
            SceneObject* target = Find(path);
            if (!target)
                Fail(json, "there is no object '" + path + "'");
            else if (!Refer(type, field, *target, wanted))
                Fail(json, "'" + path + "' has no component of the class that belongs here");
        }
    }

    /// Finds an object by its path: from the component's own object, upwards with "..", or from the root with "/". If
    /// there is none, any object with this id or name, the nearest first.
    SceneObject* Find(std::string_view path) const {
        // Paths start at the object of the component that is being filled, so this works only
        // during Fill().
        SceneObject* from = &owner->Object();
        if (path.starts_with('/')) {
            from = root;
            path.remove_prefix(1);
        }
        // "../../Door" goes up twice and leaves "Door". Three characters are dropped with the
        // slash, or just two if the path ends in "..". Above the root there is no parent, and the
        // result is null.
        while (from && path.starts_with("..")) {
            from = from->Parent();
            path.remove_prefix(std::min<std::size_t>(path.size(), 3));
        }
        if (path.empty() || path == "." || !from) return from;
        if (SceneObject* found = from->FindChild(path)) return found;
        // An id comes before a name further below, but after a direct path. The search by name
        // covers the owner's own branch first and the whole template last.
        if (const auto found = byId.find(path); found != byId.end()) return found->second;
        if (SceneObject* found = from->FindDescendant(path)) return found;
        return root->FindDescendant(path);
    }

    /// Lets a field refer to the object, or to the first component on or below it that fits. `wanted` allows only this
    /// class.
    static bool Refer(const ReferenceType& type, void* field, SceneObject& target,
                      const ComponentClass* wanted = nullptr) {
        if (type.RefersToObject()) return type.Set(field, &target);
        // The walk ends at the first object whose callback returns true, so a component on the
        // target itself comes before those below it.
        return target.Walk(Inactive::Too,
                           [&](SceneObject& object) { return ReferToPartOf(object, type, field, wanted); });
    }

    static bool ReferToPartOf(SceneObject& object, const ReferenceType& type, void* field,
                              const ComponentClass* wanted = nullptr) {
        return std::ranges::any_of(object.AllComponents(), [&](auto& component) {
            const bool isMeant = !wanted || &component->Class() == wanted;
            // A component that the field does not accept is passed over, and the search goes on
            // with the next one.
            return isMeant && type.CanReferTo(*component) && type.Set(field, component.get());
        });
    }

    /// A reference that the JSON does not mention refers to the child that has the field's name.
    void OnMissing(const Json& record, const char* name, const FieldType& type, void* field,
                   const FieldMarks& marks) override {
        if (type.kind != FieldKind::Reference) {
            // In a component that came with a nested template or another component, a missing
            // field keeps its value and is no mistake.
            if (ownerIsNew) FieldReader::OnMissing(record, name, type, field, marks);
            return;
        }
        auto& reference = static_cast<const ReferenceType&>(type);
        // Compares addresses: only fields directly in the component are linked by name, not those
        // of records inside it. A reference that is already set is left alone.
        if (reference.Get(field) || &record != ownerFields) return;
        const std::string_view path = marks.child ? marks.child : name;
        bool found = false;
        // Here only the object itself is searched, whereas a child is searched with everything
        // below it.
        if (path == ".")
            found = reference.RefersToObject() ? reference.Set(field, &owner->Object())
                                               : ReferToPartOf(owner->Object(), reference, field);
        else if (SceneObject* child = owner->Object().FindChild(path))
            found = Refer(reference, field, *child);
        if (!found && marks.required) Fail(record, "this must refer to something");
    }

    Content& content;
    const std::string address;
    SceneObject* root = nullptr;
    std::map<std::string, SceneObject*, std::less<>> byId;
    std::vector<Part> parts;
    // A deque, because `parts` points to its elements, and these stay in place when more are added
    // at the end.
    std::deque<Json> changedFields;

    // These three describe the part that Fill() is working on; `owner` is null before.
    Component* owner = nullptr;
    const Json* ownerFields = nullptr;
    bool ownerIsNew = false;
};

/// Fills a list with all components on and below the object that its entries can refer to.
void Collect(SceneObject& object, const Base::ListType& list, void* field) {
    auto& reference = static_cast<const ReferenceType&>(list.Element());
    // The component's own object is included in the walk, so a component can end up in its own
    // list if it fits.
    std::vector<Component*> found;
    object.Walk(Inactive::Too, [&](SceneObject& below) {
        for (auto& component : below.AllComponents())
            if (reference.CanReferTo(*component)) found.push_back(component.get());
        return false;
    });
    // Replaces whatever the list held before, also entries copied from a nested template.
    list.Resize(field, found.size());
    for (std::size_t i = 0; i < found.size(); ++i) reference.Set(list.At(field, i), found[i]);
}

std::vector<Component*> AllComponentsBelow(SceneObject& root) { return root.GetAllBelow<Component>(Inactive::Too); }

} // namespace

Base::Result<std::shared_ptr<void>> TemplateLoader::Load(const std::string& address, const std::string& path) {
    std::shared_ptr<SceneObject> root = Read(address, path);
    if (!root) root = content.standIns.Make(address);
    if (!root) return std::shared_ptr<void>();
    Finish(*root);
    KeepIds(address, *root);
    return std::shared_ptr<void>(std::move(root));
}

std::shared_ptr<SceneObject> TemplateLoader::Read(const std::string& address, const std::string& path) {
    const auto text = Files::Read(path);
    if (!text) return {};
    const auto json = Json::Parse(*text);
    if (!json || !json->IsObject()) {
        content.Report(json ? Base::Error{"A template must be an object: { ... }", path}
                            : json.GetError().Within(path));
        return {};
    }
    TemplateReader reader(content, address);
    std::shared_ptr<SceneObject> root = reader.Build(*json);
    // Must come between Build() and Fill(): references with "@" load other templates while the
    // fields are filled, and those may refer back to this one.
    content.Publish(templateKind, address, root);
    reader.Fill();
    for (auto& error : reader.errors) content.Report(error.Within(path));
    return root;
}

void TemplateLoader::Finish(SceneObject& root) {
    const auto components = AllComponentsBelow(root);
    for (Component* component : components) {
        Base::FieldVisitor collect([&](const char*, void* field, const FieldType& type, const FieldMarks& marks) {
            if (marks.collected) Collect(component->Object(), static_cast<const Base::ListType&>(type), field);
        });
        component->Describe(collect);
    }
    // In a loop of its own, so that a component in Loaded() finds the collected lists of all the
    // others filled as well.
    for (Component* component : components) component->Loaded();
}

// Matches parts by their place in the walk alone: each object, then its components, then what is
// below. With known ids 5, 6 and 7 and four parts, the first three get these ids, and the fourth
// keeps its own, which is remembered. If there are fewer parts than before, the surplus ids wait
// for a later load.
void TemplateLoader::KeepIds(const std::string& address, SceneObject& root) {
    auto& known = ids[address];
    std::size_t next = 0;
    const auto keep = [&](Living& living) {
        if (next < known.size())
            living.id = known[next];
        else
            known.push_back(living.id);
        ++next;
    };
    root.Walk(Inactive::Too, [&](SceneObject& object) {
        keep(object);
        for (auto& component : object.AllComponents()) keep(*component);
        return false;
    });
}

// Counts the holders of all parts and takes away the references that parts have to each other.
// With three holders, two of them fields inside the template, one is left and the template is in
// use elsewhere.
bool TemplateLoader::IsReferredTo(SceneObject& root) {
    std::unordered_set<const Living*> parts;
    std::size_t references = 0;
    const auto add = [&](const Living& living) {
        parts.insert(&living);
        // Without a `life` there is nothing to count for this part.
        if (living.life) references += living.life->holders;
    };
    root.Walk(Inactive::Too, [&](SceneObject& object) {
        add(object);
        for (auto& component : object.AllComponents()) add(*component);
        return false;
    });
    for (Component* component : AllComponentsBelow(root))
        Base::ForEachPart(Base::fieldType<Component>, component, [&](const FieldType& type, void* part) {
            // Relies on every reference field being counted as one holder above; the count is
            // unsigned and would wrap around below zero.
            if (type.kind == FieldKind::Reference && parts.contains(static_cast<const ReferenceType&>(type).Get(part)))
                --references;
        });
    return references > 0;
}

} // namespace Engine
