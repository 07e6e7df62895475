/*
 * Builds a placeholder tree of objects from nothing but component classes. The builder puts the
 * registered classes on a root and follows their reference fields: each is linked to a component
 * above, to an existing child or to a new one, whose own references are followed in turn. A
 * parallel tree of boxes collects the sizes. When no more objects are to come, the boxes are
 * arranged in rows, placed and, if need be, scaled to the screen.
 */
#include "engine/content/StandIns.h"

#include "engine/content/ComponentClasses.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>

namespace Engine {

using Base::FieldKind;
using Base::FieldMarks;
using Base::FieldType;
using Base::Vector2;

class StandInBuilder {
public:
    explicit StandInBuilder(const StandIns& standIns) : standIns(standIns) {}

    std::shared_ptr<SceneObject> Build(const std::string& name, const std::vector<const ComponentClass*>& classes) {
        std::shared_ptr<SceneObject> root = Scenes::MakeTemplate(name);
        Box box{root.get(), {}, {}};
        for (const ComponentClass* componentClass : classes) AddComponent(*componentClass, box, name, {});
        // Can be told only now that all components exist. One RectTransform anywhere makes the
        // whole tree UI, and Arrange() then adds the others.
        isUi = root->GetBelow<RectTransform>(Inactive::Too) != nullptr;
        Arrange(box, standIns.screenSize.x);
        // Arrange() places only what is inside a box, so the root is placed here.
        Place(box);
        Fit(box);
        if (standIns.decorateRoot) standIns.decorateRoot(*root, box.size);
        return root;
    }

private:
    static constexpr float gap = 20;
    static constexpr std::size_t maxObjects = 500;
    // The object itself counts as 1, so an object with eight above it gets no further children for
    // its references.
    static constexpr int maxDepth = 8;

    /// Object with its size, and the objects inside.
    struct Box {
        SceneObject* object;
        // While a row is filled, `middle` counts from the upper left with y downwards; afterwards
        // from the middle of the parent with y upwards.
        Vector2 size, middle;
        std::vector<Box> inner;
    };

    // Follows the references before it applies the look, so `decorate` finds the children already
    // there. This recurses through SetReference(), but adds boxes only below `box`, so the
    // reference to `box` stays valid.
    Component& AddComponent(const ComponentClass& componentClass, Box& box, const std::string& label,
                            const FieldMarks& marks) {
        Component& component = box.object->Add(componentClass);
        MakeReferences(Base::fieldType<Component>, &component, "", {}, box);
        if (const StandInLook* look = standIns.LookOf(component)) ApplyLook(*look, component, box, label, marks);
        return component;
    }

    static void ApplyLook(const StandInLook& look, Component& component, Box& box, const std::string& label,
                          const FieldMarks& marks) {
        if (look.decorate) look.decorate(component, label, marks);
        // Several components on one object share its box: looks of 200 x 50 and 100 x 80 make it
        // 200 x 80.
        box.size = {std::max(box.size.x, look.size.x), std::max(box.size.y, look.size.y)};
    }

    /// Makes objects for all references in a field. Returns whether there are any. If the field is in an entry of a
    /// list, `entry` is the path of that entry's own object, which contains the others.
    bool MakeReferences(const FieldType& type, void* field, const std::string& path, const FieldMarks& marks, Box& box,
                        const std::string& entry = {}) {
        // For a list "slots" of records, the first entry has the path "slots 1". Its field "icon"
        // gets the object "slots 1/icon", or "slots 1/Picture" if the field is marked with the
        // child "Picture".
        switch (type.kind) {
        case FieldKind::Reference: {
            auto& reference = static_cast<const ReferenceType&>(type);
            if (!reference.Get(field))
                SetReference(reference, field, marks.child ? entry + marks.child : path, marks, box);
            // Counts even if the reference had to stay null, so the list around it keeps its
            // entries.
            return true;
        }
        case FieldKind::Record: {
            bool hasReferences = false;
            Base::FieldVisitor parts(
                [&](const char* part, void* partField, const FieldType& partType, const FieldMarks& partMarks) {
                    const std::string partPath = path.empty() ? part : path + "/" + part;
                    // Collected lists are skipped, since the template loader fills them later from
                    // the components that exist by then.
                    if (!partMarks.collected)
                        hasReferences |= MakeReferences(partType, partField, partPath, partMarks, box, entry);
                });
            static_cast<const Base::RecordType&>(type).Describe(field, parts);
            return hasReferences;
        }
        case FieldKind::List: {
            auto& list = static_cast<const Base::ListType&>(type);
            if (list.Element().kind != FieldKind::Reference && list.Element().kind != FieldKind::Record) return false;
            if (!list.Size(field)) list.Resize(field, static_cast<std::size_t>(marks.count));
            FieldMarks entryMarks = marks;
            // The child's name is part of the entry's name already and must not be applied again
            // inside it.
            entryMarks.child = nullptr;
            bool hasReferences = false;
            for (std::size_t i = 0; i < list.Size(field); ++i) {
                const std::string name = (marks.child ? entry + marks.child : path) + " " + std::to_string(i + 1);
                hasReferences |= MakeReferences(list.Element(), list.At(field, i), name, entryMarks, box, name + "/");
            }
            // Without references, the entries would have nothing to show.
            if (!hasReferences) list.Resize(field, 0);
            return hasReferences;
        }
        default: return false;
        }
    }

    void SetReference(const ReferenceType& type, void* field, const std::string& path, const FieldMarks& marks,
                      Box& box) {
        // If an object above has a component of this class, the reference means that one, as with an owner, a window or
        // a canvas. Not so for components with a look, such as buttons and texts.
        int depth = 0;
        for (SceneObject* above = box.object; above; above = above->Parent(), ++depth)
            for (auto& component : above->AllComponents())
                if (type.TargetClass() == &component->Class() && !standIns.LookOf(*component) &&
                    type.Set(field, component.get()))
                    return;
        if (depth > maxDepth) return; // the class refers to itself

        const ComponentClass* componentClass = type.RefersToObject() ? nullptr : standIns.classes.FindFor(type);
        // Counts a reference even if it will reuse a child. Beyond the limit the remaining ones
        // stay null, which ends classes that keep branching.
        if ((!componentClass && !type.RefersToObject()) || ++objects > maxObjects) return;
        Box& child = GetOrAddChild(box, path);
        if (type.RefersToObject()) {
            type.Set(field, child.object);
            return;
        }
        // Two fields with the same path share an object, and also the component if it fits both.
        for (auto& component : child.object->AllComponents())
            if (type.CanReferTo(*component)) {
                type.Set(field, component.get());
                return;
            }
        // The label is the last part of the path: "slots 1/icon" gives "icon". Without a slash,
        // npos + 1 wraps to 0 and the whole path is taken.
        type.Set(field, &AddComponent(*componentClass, child, path.substr(path.rfind('/') + 1), marks));
    }

    static Box& GetOrAddChild(Box& box, std::string_view path) {
        if (path == ".") return box;
        const auto slash = path.find('/');
        const std::string name(path.substr(0, slash));
        auto child = std::ranges::find(box.inner, name, [](const Box& inner) { return inner.object->Name(); });
        // May move the other boxes in `inner`, so references to them must not be kept across this
        // call.
        if (child == box.inner.end()) child = box.inner.insert(child, Box{&box.object->AddChild(name), {}, {}, {}});
        return slash == path.npos ? *child : GetOrAddChild(*child, path.substr(slash + 1));
    }

    /// Places the objects inside a box in rows from the upper left, not wider than `maxWidth`.
    void Arrange(Box& box, float maxWidth) {
        // The empty look is only for objects with neither children nor a size, which could not be
        // seen otherwise.
        if (isUi && !box.object->Rectangle()) {
            auto& rectangle = box.object->Add<RectTransform>();
            if (box.inner.empty() && box.size == Vector2())
                ApplyLook(standIns.emptyLook, rectangle, box, box.object->Name(), {});
        }
        Vector2 cursor, contentSize;
        float rowHeight = 0;
        for (Box& inner : box.inner) {
            Arrange(inner, maxWidth - 2 * gap);
            // A box that is too wide by itself stays at the start of its row. With a width of
            // 1000, three boxes of 400 x 100 start at (0, 0), (420, 0) and (0, 120), as the third
            // would reach to 1240.
            if (cursor.x > 0 && cursor.x + inner.size.x > maxWidth) {
                cursor = {0, cursor.y + rowHeight + gap};
                rowHeight = 0;
            }
            inner.middle = cursor + inner.size / 2;
            contentSize = {std::max(contentSize.x, cursor.x + inner.size.x),
                           std::max(contentSize.y, cursor.y + inner.size.y)};
            cursor.x += inner.size.x + gap;
            rowHeight = std::max(rowHeight, inner.size.y);
        }
        const Vector2 margin = box.inner.empty() ? Vector2() : Vector2(gap, gap);
        box.size = {std::max(box.size.x, contentSize.x + 2 * margin.x),
                    std::max(box.size.y, contentSize.y + 2 * margin.y)};
        for (Box& inner : box.inner) {
            // In that example the content is 820 x 220, so the first middle moves from (200, 50)
            // to (-210, 60).
            inner.middle = {inner.middle.x - contentSize.x / 2, contentSize.y / 2 - inner.middle.y};
            Place(inner);
        }
    }

    void Place(const Box& box) const {
        if (isUi)
            standIns.setRect(*box.object, box.middle, box.size);
        else
            box.object->SetLocalPosition(box.middle / 100);
    }

    /// Scales the parts of the root down if they do not fit on a screen.
    void Fit(Box& root) const {
        const float scale = std::min(standIns.screenSize.x / root.size.x, standIns.screenSize.y / root.size.y);
        // Written this way round so that a root without a size, where the division gives infinity,
        // is left alone.
        if (!(scale < 1)) return;
        for (Box& inner : root.inner) {
            // Sizes stay unscaled, since the local scale shrinks each part along with everything
            // in it; only the distances must be scaled here.
            inner.middle *= scale;
            Place(inner);
            inner.object->SetLocalScale({scale, scale, 1});
        }
    }

    const StandIns& standIns;
    std::size_t objects = 0;
    bool isUi = false;
};

const StandInLook* StandIns::LookOf(Component& component) const {
    // Backwards, so that the look set last wins.
    for (auto look = looks.rbegin(); look != looks.rend(); ++look)
        if (look->fits(component)) return &look->look;
    return nullptr;
}

std::shared_ptr<SceneObject> StandIns::Make(const std::string& address) const {
    // The classes found here all go on one root, which is named after the last part of the
    // address: "Screens/Shop" becomes "Shop".
    const auto found = roots.find(address);
    if (found == roots.end()) return {};
    return StandInBuilder(*this).Build(address.substr(address.rfind('/') + 1), found->second);
}

} // namespace Engine
