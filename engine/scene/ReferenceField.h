#pragma once

#include "base/Fields.h"
#include "engine/scene/Ref.h"

namespace Engine {

class ComponentClass;
class SceneObject;
template <class T>
const ComponentClass& ClassOf();

/// Type of a described field that refers to an object or a component, most often of the same tree.
class ReferenceType : public Base::FieldType {
public:
    virtual Living* Get(const void* ref) const = 0;
    /// Lets the field refer to `target`. Returns false, and leaves the field empty, if that has the wrong class.
    virtual bool Set(void* ref, Living* target) const = 0;
    virtual bool CanReferTo(const Living& target) const = 0;
    /// Class of the components that the field can refer to; null for objects and interfaces.
    virtual const ComponentClass* TargetClass() const = 0;
    virtual bool RefersToObject() const = 0;

protected:
    constexpr ReferenceType() : FieldType(Base::FieldKind::Reference) {}
    ~ReferenceType() = default;
};

template <class T>
class ReferenceFieldType final : public ReferenceType {
public:
    /// While a tree is being copied, references into the tree are redirected into the copy.
    void Copy(const void* from, void* to) const override {
        Living* target = Get(from);
        Living* counterpart = target ? target->Counterpart() : nullptr;
        if (counterpart)
            Set(to, counterpart);
        else
            *static_cast<Ref<T>*>(to) = *static_cast<const Ref<T>*>(from);
    }
    Living* Get(const void* ref) const override {
        T* target = static_cast<const Ref<T>*>(ref)->Get();
        if constexpr (std::is_base_of_v<Living, T>)
            return target;
        else
            return dynamic_cast<Living*>(target);
    }
    bool Set(void* ref, Living* target) const override {
        T* fitting = dynamic_cast<T*>(target);
        *static_cast<Ref<T>*>(ref) = fitting;
        return fitting || !target;
    }
    bool CanReferTo(const Living& target) const override { return dynamic_cast<const T*>(&target) != nullptr; }
    const ComponentClass* TargetClass() const override {
        if constexpr (std::is_base_of_v<Living, T> && !std::is_same_v<T, SceneObject>)
            return &ClassOf<T>();
        else
            return nullptr;
    }
    bool RefersToObject() const override { return std::is_same_v<T, SceneObject>; }
};

} // namespace Engine

template <class T>
struct Base::Detail::FieldTypeFor<Engine::Ref<T>> {
    static_assert(requires { sizeof(T); }, "Include the header of what this field refers to");
    using Type = Engine::ReferenceFieldType<T>;
};
