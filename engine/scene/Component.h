#pragma once

#include "base/Fields.h"
#include "base/Signal.h"
#include "engine/scene/ReferenceField.h"

namespace Engine {

class ComponentClass;
class Routine;
class RoutineHandle;
class SceneObject;

/// Something that a scene object is or does. The hooks are called by the engine; an exception in one is logged and
/// ends that call only. Whatever a class keeps for the designer it lists in Describe().
class Component : public Living {
public:
    ~Component() override;

    SceneObject& Object() const { return *object; }
    const ComponentClass& Class() const { return *componentClass; }

    /// The component's own flag.
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool value);
    /// Enabled, and its object and everything above it is active.
    bool IsLive() const;

    /// Removes this component alone, at the end of the frame.
    void Destroy();

    /// Runs to its first wait inside this call. The routine ends with the component, or when its object is no longer
    /// live; disabling the component alone does not end it.
    RoutineHandle StartRoutine(Routine routine);
    /// For a lambda with captures, which is kept for as long as its routine runs.
    RoutineHandle StartRoutine(std::function<Routine()> lambda);
    void StopRoutines();

    virtual void Describe(Base::Fields& fields);
    /// After somebody has changed described fields from outside, such as a clip.
    virtual void FieldsChanged() {}

    /// Hooks with a lower number run first; equal ones in the order in which their components were made.
    virtual int UpdateOrder() const { return 0; }

protected:
    Component() = default;

    /// When the component has been put on its object, in a template too. For the engine's own parts, which must work
    /// before they ever become live.
    virtual void Attached() {}
    /// Once, when its object first becomes live, even if the component is switched off: all its fields and references
    /// are set.
    virtual void Created() {}
    /// Each time the component becomes live, and each time it ceases to be.
    virtual void Enabled() {}
    virtual void Disabled() {}
    /// Once, before its first update.
    virtual void Started() {}
    virtual void Update() { updates &= ~InUpdate; }
    virtual void LateUpdate() { updates &= ~InLateUpdate; }
    virtual void FixedUpdate() { updates &= ~InFixedUpdate; }
    /// Before its memory goes, if it was ever created; its neighbours can still be used.
    virtual void Destroyed() {}
    /// After the fields were filled from a template or a copy.
    virtual void Loaded() {}
    /// In a copy, before Loaded(): for what was made at run time and goes along.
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

    // The default update hooks take their bit out, so that a component without one is asked just once.
    enum Updates : std::uint8_t { InUpdate = 1, InLateUpdate = 2, InFixedUpdate = 4 };

    /// Calls a hook; what it throws is logged.
    void Call(void (Component::*hook)(), const char* hookName);
    void BecomeCreated();
    /// Calls the hook that is due when liveness is no longer what the flags say.
    void UpdateLiveness();

    SceneObject* object = nullptr;
    const ComponentClass* componentClass = nullptr;
    bool enabled = true;
    bool wasCreated = false, isLive = false, wasStarted = false, isUpdated = false, hasRoutines = false;
    std::uint32_t startPlace = 0; // among those that wait for Started()
    std::uint8_t updates = InUpdate | InLateUpdate | InFixedUpdate;
};

} // namespace Engine
