/*
 * Turns changes of a component's flags, object and scene into hook calls. BecomeCreated() has to
 * succeed before UpdateLiveness() can make the component live, because `wasCreated` is part of the
 * condition. Destroy() marks the component at once and leaves the removal to the scene's list of
 * doomed components.
 */
#include "engine/scene/Component.h"

#include "engine/app/Log.h"
#include "engine/scene/ComponentErrors.h"
#include "engine/scene/Scenes.h"

namespace Engine {

std::int32_t& ComponentClass::Offset(int interfaceNumber) const {
    // Sized once and filled with Unknown, so Cast() tries a dynamic_cast at the first request for
    // an interface and reuses the offset afterwards.
    if (offsets.empty()) offsets.resize(static_cast<std::size_t>(Base::InterfaceCount()), Unknown);
    return offsets[static_cast<std::size_t>(interfaceNumber)];
}

Component::~Component() = default;

void Component::Describe(Base::Fields&) {}

void Component::Call(void (Component::*hook)(), const char* hookName) {
    try {
        (this->*hook)();
    } catch (...) {
        LogException(*this, hookName);
    }
}

bool Component::IsLive() const { return enabled && !IsDestroyed() && object->IsLive(); }

void Component::SetEnabled(bool value) {
    if (enabled != value) object->StructureChanged();
    enabled = value;
    UpdateLiveness();
}

void Component::BecomeCreated() {
    if (wasCreated || IsDestroyed() || !object->GetScene() || !object->IsLive()) return;
    // Set first, so a nested call returns above and a hook that throws is not repeated.
    wasCreated = true;
    Call(&Component::Created, "Created");
}

void Component::UpdateLiveness() {
    Scene* scene = object->GetScene();
    const bool shouldBeLive = scene && wasCreated && IsLive();
    if (isLive == shouldBeLive) return;
    // Set before the hook runs: if Enabled() calls SetEnabled(false), the nested call sees true
    // against false and runs Disabled() right away.
    isLive = shouldBeLive;
    if (isLive) {
        scene->scenes.hooks.BecameLive(*this);
        Call(&Component::Enabled, "Enabled");
    } else {
        if (scene) scene->scenes.hooks.CeasedToBeLive(*this);
        Call(&Component::Disabled, "Disabled");
    }
}

void Component::Destroy() {
    if (IsDestroyed() || !object) return;
    MarkDestroyed();
    object->StructureChanged();
    if (Scene* scene = object->GetScene()) scene->scenes.doomedComponents.push_back(this);
}

RoutineHandle Component::StartRoutine(Routine routine) {
    // The lambda is called only once, before this function returns.
    return StartRoutine([&] { return std::move(routine); });
}

RoutineHandle Component::StartRoutine(std::function<Routine()> lambda) {
    // The component's own flag is not checked, so a disabled component can start a routine too.
    if (object->GetScene() && object->IsLive())
        return object->GetScene()->scenes.routines.Start(this, std::move(lambda));
    Log::Warning("A routine was started on '" + object->Name() + "', which is inactive or removed");
    return {};
}

void Component::StopRoutines() {
    if (object->GetScene()) object->GetScene()->scenes.routines.StopAllOf(*this);
}

} // namespace Engine
