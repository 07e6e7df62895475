#include "engine/scene/Copy.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

#include <stdexcept>

namespace Engine {

using Base::FieldKind;
using Base::FieldMarks;
using Base::Fields;
using Base::FieldType;

/// Makes one copy of a tree. While it works, each original knows its counterpart.
class Copier {
public:
    explicit Copier(const SceneObject& original) : original(original) {
        root = CopyObject(original);
        root->name += "(Clone)";
        for (auto& [from, to] : components) CopyRecord(*from, *to);
        for (auto& [from, to] : components) {
            to->CopiedFrom(*from);
            to->Loaded();
        }
    }
    ~Copier() { Forget(original); }

    std::unique_ptr<SceneObject> root;

    static Component& Counterpart(const Component& component) { return static_cast<Component&>(*component.copy); }

private:
    std::unique_ptr<SceneObject> CopyObject(const SceneObject& from) {
        auto to = Scenes::MakeTemplate(from.name);
        const_cast<SceneObject&>(from).copy = to.get();
        to->localPosition = from.localPosition;
        to->localRotation = from.localRotation;
        to->localScale = from.localScale;
        to->active = from.active;
        to->layer = from.layer;
        to->components.reserve(from.components.size());
        for (auto& component : from.components) {
            if (component->IsDestroyed()) continue;
            Component& made = to->Attach(component->Class());
            made.enabled = component->enabled;
            component->copy = &made;
            components.emplace_back(component.get(), &made);
        }
        to->children.reserve(from.children.size());
        for (auto& child : from.children) {
            if (child->IsDestroyed()) continue;
            auto copied = CopyObject(*child);
            copied->parent = to.get();
            to->children.push_back(std::move(copied));
        }
        return to;
    }

    template <class Record>
    void CopyRecord(Record& from, Record& to) {
        CopyDescribed([&](Fields& fields) { from.Describe(fields); }, [&](Fields& fields) { to.Describe(fields); });
    }

    template <class DescribeFrom, class DescribeTo>
    void CopyDescribed(DescribeFrom&& describeFrom, DescribeTo&& describeTo) {
        const std::size_t first = fields.size();
        Base::FieldVisitor collector([&](const char*, void* field, const FieldType& type, const FieldMarks&) {
            fields.push_back({field, &type});
        });
        describeFrom(collector);
        const std::size_t middle = fields.size(), count = middle - first;
        describeTo(collector);
        if (fields.size() - middle != count) throw std::logic_error("A class describes itself differently each time");
        for (std::size_t i = 0; i < count; ++i) {
            const auto from = fields[first + i], to = fields[middle + i];
            CopyField(*from.type, from.field, to.field);
        }
        fields.resize(first);
    }

    static bool MayHoldReferences(const FieldType& type) { return type.kind >= FieldKind::Record; }

    void CopyField(const FieldType& type, void* from, void* to) {
        switch (type.kind) {
        case FieldKind::Reference: {
            auto& reference = static_cast<const ReferenceType&>(type);
            Living* target = reference.Get(from);
            reference.Set(to, target && target->copy ? target->copy : target);
            break;
        }
        case FieldKind::Record: {
            auto& record = static_cast<const Base::RecordType&>(type);
            CopyDescribed([&](Fields& f) { record.Describe(from, f); }, [&](Fields& f) { record.Describe(to, f); });
            record.Loaded(to);
            break;
        }
        case FieldKind::List: {
            auto& list = static_cast<const Base::ListType&>(type);
            if (!MayHoldReferences(list.Element())) return type.Copy(from, to);
            const std::size_t size = list.Size(from);
            list.Resize(to, size);
            for (std::size_t i = 0; i < size; ++i) CopyField(list.Element(), list.At(from, i), list.At(to, i));
            break;
        }
        case FieldKind::Map: {
            auto& map = static_cast<const Base::MapType&>(type);
            if (!MayHoldReferences(map.Value())) return type.Copy(from, to);
            map.Clear(to);
            struct Context {
                Copier& copier;
                const Base::MapType& map;
                void* to;
            } context{*this, map, to};
            map.ForEach(
                from,
                [](void* c, const std::string& key, void* value) {
                    auto& [copier, map, to] = *static_cast<Context*>(c);
                    copier.CopyField(map.Value(), value, map.At(to, key));
                },
                &context);
            break;
        }
        case FieldKind::Holder: {
            auto& holder = static_cast<const Base::HolderType&>(type);
            if (void* content = holder.Get(from))
                CopyField(holder.Content(), content, holder.Make(to, holder.ClassName(from)));
            else
                holder.Clear(to);
            break;
        }
        default: type.Copy(from, to);
        }
    }

    static void Forget(const SceneObject& object) {
        const_cast<SceneObject&>(object).copy = nullptr;
        for (auto& component : object.components) component->copy = nullptr;
        for (auto& child : object.children) Forget(*child);
    }

    const SceneObject& original;
    std::vector<std::pair<Component*, Component*>> components;
    // Both sides' fields of the records that are being copied at the moment, so that they can be walked side by side.
    std::vector<Base::FoundField> fields;
};

SceneObject& Copy(const SceneObject& original, SceneObject* parent) {
    return App().scenes.Place(CopyTemplate(original), parent);
}

SceneObject& CopyTo(const Pose& pose, const SceneObject& original, SceneObject* parent) {
    return App().scenes.Place(CopyTemplate(original), parent, &pose);
}

std::unique_ptr<SceneObject> CopyTemplate(const SceneObject& original) { return std::move(Copier(original).root); }

Component& CopyOf(const Component& original, SceneObject* parent, const Pose* pose) {
    Component* wanted = nullptr;
    std::unique_ptr<SceneObject> copy;
    {
        Copier copier(original.Object());
        wanted = &Copier::Counterpart(original);
        copy = std::move(copier.root);
    }
    App().scenes.Place(std::move(copy), parent, pose);
    return *wanted;
}

} // namespace Engine
