/*
 * Moves a tool between objects and shows its work: lift, rotating part, trigger, supply and
 * effects. Fly changes the object that marks the touching place, while Lift shifts and turns the
 * visual below it, so a tool can be lifted without losing its place. Created stores the resting
 * poses first, and the other methods add their offsets to these instead of to the last pose, so
 * nothing adds up over many calls.
 */
#include "minigames/repair/Instrument.h"

#include "minigames/repair/Along.h"
#include "minigames/repair/ContentLibrary.h"

namespace Minigames::Screws {

void Instrument::Describe(Base::Fields& f) {
    f("instrumentVisualTransform", instrumentVisualTransform, {.child = "Visual"});
    FIELDS(f, turningPart, trigger, supply, additionalRotation, initialCreationRotation, minProgress, maxProgress,
           glueTailTemplates, glueFastTailTemplates);
}

void Instrument::Created() {
    restPosition = instrumentVisualTransform->LocalPosition();
    restAngles = instrumentVisualTransform->LocalEuler();
    if (turningPart) turningPartAngles = turningPart->LocalEuler();
    if (trigger) triggerPosition = trigger->LocalPosition();
    if (supply) supplyPosition = supply->LocalPosition();
}

Engine::Routine Instrument::Fly(Engine::SceneObject& to, Base::Vector3 position, Base::Vector3 rotation, float seconds,
                                Base::Curve curve) {
    // Keeps the place in the world, so that the tool doesn't jump. The start values must be read
    // after this, as they are relative to the new parent.
    Object().SetParent(&to, Engine::Keep::World);
    const Base::Vector3 startPosition = Object().LocalPosition();
    const Base::Vector3 startAngles = Object().LocalEuler(),
                        endAngles = startAngles + ShortestRotation(rotation - startAngles);
    // Starts from the present lift, so a tool that is already up stays up, and one at work rises
    // on the way.
    const float liftedBefore = lifted;
    co_await AnimateAlong(seconds, std::move(curve), [=, this](float progress) {
        Lift(Base::Mix(liftedBefore, 1.0f, progress));
        Object().SetLocalPosition(Base::Mix(startPosition, position, progress));
        Object().SetLocalEuler(Base::Mix(startAngles, endAngles, progress));
    });
}

void Instrument::Lift(float amount) {
    lifted = amount;
    instrumentVisualTransform->SetLocalPosition(restPosition + liftMovement * amount);
    instrumentVisualTransform->SetLocalEuler(restAngles + Base::Mix(workRotation, liftRotation, amount));
}

void Instrument::Turn(float turns) {
    if (turningPart) turningPart->SetLocalEuler(turningPartAngles + Base::Vector3::Up * (turns * 360));
}

void Instrument::ChangeWorkProgress(float progress) {
    // The supply sinks as work goes on: with the default range, progress 0.5 puts it 0.095 below
    // its resting place.
    if (supply)
        supply->SetLocalPosition(supplyPosition - Base::Vector3::Up * Base::Mix(minProgress, maxProgress, progress));
}

void Instrument::CreateEffects(const std::string& work, const std::string& trail) {
    // Effects that exist already are kept, even if other names are passed later.
    if (!workFx) workFx = CopyOfTemplate<Engine::ParticleEffect>(work, *instrumentVisualTransform);
    if (!trailFx) trailFx = CopyOfTemplate<Engine::ParticleEffect>(trail, *instrumentVisualTransform);
}

void Instrument::SetWorking(bool value) {
    if (trigger) trigger->SetLocalPosition(triggerPosition + Base::Vector3::Up * (value ? 0.035f : 0));
    if (workFx && workFx->IsEmitting() != value) {
        if (value)
            workFx->Play();
        else
            workFx->Stop();
    }
    // Stopping work leaves the trail on. It goes on until PlayTrail(false).
    if (value) PlayTrail(true);
}

void Instrument::PlayTrail(bool value) {
    if (trailFx && trailFx->IsEmitting() != value) {
        if (value)
            trailFx->Play();
        else
            trailFx->Stop();
    }
}

} // namespace Minigames::Screws
