#pragma once

#include "base/Fields.h"
#include "base/Function.h"
#include "base/Signal.h"
#include "engine/scene/ReferenceField.h"

namespace Engine {

class ComponentClass;
class Routine;
class RoutineHandle;
class SceneObject;

/// Base class of what scene objects are made of. The engine calls the protected functions as hooks; an exception in a
/// hook is logged, and ends that call only. Describe() lists the fields that designers set.
class Component : public Living {
public:
    ~Component() override;

    SceneObject& Object() const { return *object; }
    const ComponentClass& Class() const { return *componentClass; }

    /// The component's own flag; see also IsLive().
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool value);
    /// True if the component is enabled, and its object and all objects above that are active.
    bool IsLive() const;

    /// Removes only this component from its object, at the end of the frame.
    void Destroy();

    /// Starts a routine and runs it to its first wait. The routine ends when the component is destroyed, or when its
    /// object is no longer live; disabling only the component does not end it.
    RoutineHandle StartRoutine(Routine routine);
    /// StartRoutine() for a lambda with captures: the lambda is kept until its routine ends.
    RoutineHandle StartRoutine(std::function<Routine()> lambda);
    void StopRoutines();

    virtual void Describe(Base::Fields& fields);
    /// Called after described fields were changed from outside, for example by an animation clip.
    virtual void FieldsChanged() {}

    /// Components with a lower number get their per-frame hooks first; among equal ones, the older component is first.
    /// Must always return the same number.
    virtual int UpdateOrder() const { return 0; }

protected:
    Component() = default;

    /// Called when the component has been put on its object, also in a template. For the engine's own components, which
    /// must work before they are live.
    virtual void Attached() {}
    /// Called once, when the object first becomes live, even if the component is disabled. Fields and references from a
    /// template are set by then; a component that code adds to a live object has its default values.
    virtual void Created() {}
    /// Enabled() is called each time the component becomes live, Disabled() each time it ceases to be live.
    virtual void Enabled() {}
    virtual void Disabled() {}
    /// Called once, before the first Update().
    virtual void Started() {}
    virtual void Update() { updates &= ~InUpdate; }
    virtual void LateUpdate() { updates &= ~InLateUpdate; }
    virtual void FixedUpdate() { updates &= ~InFixedUpdate; }
    /// Called before the component is removed, if Created() was called. Other components of the object can still be
    /// used.
    virtual void Destroyed() {}
    /// Called after the fields were filled from a template or copied from another component.
    virtual void Loaded() {}
    /// Called in a copy, before Loaded(), to copy state that Describe() does not list.
    virtual void CopiedFrom(const Component& /*original*/) {}

    /// Subscriptions that end with the component.
    Base::Connections connections;

private:
    friend class HookList;
    friend class Hooks;
    friend class SceneObject;
    friend class Scenes;
    friend class Copier;
    friend class TemplateLoader;
    friend class Routines;

    // The default per-frame hooks clear their bit, so that a component that does not override one is called only once.
    enum Updates : std::uint8_t { InUpdate = 1, InLateUpdate = 2, InFixedUpdate = 4 };

    /// Calls a hook, and logs what it throws.
    void Call(void (Component::*hook)(), const char* hookName);
    void BecomeCreated();
    /// Calls Enabled() or Disabled() if `isLive` no longer matches the flags of the component and its objects.
    void UpdateLiveness();

    SceneObject* object = nullptr;
    const ComponentClass* componentClass = nullptr;
    bool enabled = true;
    bool wasCreated = false;
    bool isLive = false; // the last call was Enabled(), not Disabled(); IsLive() may have changed since
    bool wasStarted = false;
    bool isUpdated = false; // in the lists of Hooks for the per-frame hooks
    bool hasRoutines = false;
    std::uint32_t startIndex = 0; // index in the list of components that wait for Started()
    std::uint8_t updates = InUpdate | InLateUpdate | InFixedUpdate;
};

} // namespace Engine
