/*
 * Steps the live Animated components once per Run() and plays named clips as one of them.
 * ClipPlayer binds the current clip to its object when first needed and drops the binding when
 * another clip takes its place.
 */
#include "engine/motion/Animations.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine {

void Animated::Enabled() { App().animations.Add(*this); }
void Animated::Disabled() { App().animations.Remove(*this); }

void Animations::Remove(Animated& animated) {
    // Leaves a gap instead of erasing, because an animation may disable components while Run()
    // walks the list by index.
    std::replace(components.begin(), components.end(), &animated, static_cast<Animated*>(nullptr));
}

void Animations::Run(float seconds) {
    // The count is fixed beforehand, so components added by an animation start with the next
    // Run().
    for (std::size_t i = 0, count = components.size(); i < count; ++i)
        if (Animated* animated = components[i]; animated && !animated->IsDestroyed())
            Guarded("an animation", [&] { animated->Animate(seconds); });
    std::erase(components, nullptr);
}

void ClipPlayer::Describe(Base::Fields& f) { FIELDS(f, clips, unscaled); }

void ClipPlayer::Add(std::string name, std::shared_ptr<const Clip> clip) {
    // The binding belongs to the clip that is being replaced; Bound() makes a new one.
    if (name == current) bound.reset();
    clips[std::move(name)] = std::move(clip);
}

float ClipPlayer::Length(std::string_view name) const {
    const auto found = clips.find(name);
    return found == clips.end() ? 0 : found->second->length;
}

bool ClipPlayer::Play(std::string_view name) {
    if (!Has(name)) return false;
    if (current != name) bound.reset();
    current = name;
    time = 0;
    isPlaying = hasJustStarted = true;
    return true;
}

BoundClip* ClipPlayer::Bound() {
    const auto found = clips.find(current);
    if (found == clips.end()) return nullptr;
    if (!bound) bound = std::make_shared<BoundClip>(found->second, Object());
    return bound.get();
}

void ClipPlayer::Rewind() {
    Stop();
    time = 0;
    ApplyFields();
}

void ClipPlayer::ApplyFields() {
    if (BoundClip* clip = Bound()) clip->ApplyFields(time);
}

void ClipPlayer::Animate(float seconds) {
    if (!isPlaying || !Bound()) return;
    // Holds the binding, since an event may play another clip and reset `bound`.
    const auto clip = bound;
    const float from = std::exchange(hasJustStarted, false) ? -1 : time; // -1, so that events at time 0 are called
    time += unscaled ? App().clock.UnscaledDelta() : seconds;
    // Set before the events are called, so that Play() or Stop() in an event has the last word.
    isPlaying = clip->GetClip().loop || time < clip->GetClip().length;
    clip->ApplyFields(time);
    clip->CallEvents(from, time);
}

} // namespace Engine
