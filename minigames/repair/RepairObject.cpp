/*
 * Plays the clips of a repair and turns what happens in them into effects, sounds and progress.
 * Play() puts a step's clip into `playing`; Update() moves it on and calls its events, which
 * arrive in the actions further down. Some of these write to `phase`, from which IsBusy() and
 * HasFlyStarted() answer the game. Beside it run `workClip`, blended in by the player's work, and
 * outgoing clips that play out their rest. Init() has to come first, as several actions use
 * `gameplay`.
 */
#include "minigames/repair/RepairObject.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/DrawingMoves.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Tween.h"
#include "engine/time/Clock.h"
#include "minigames/repair/GlueCream.h"
#include "minigames/repair/MinigameGameplay.h"
#include "minigames/repair/Skin.h"
#include "widgets/Effects.h"
#include "widgets/Vibrations.h"

#include <algorithm>
#include <utility>

namespace Minigames::Screws {

// --- RepairObjectPlane

void RepairObjectPlane::Created() { Object().Get<Engine::MeshRenderer>()->OwnValues().SetFloat("_Amount", 0); }

// Starts from the amount reached so far, so a call during a running change goes on from there
// without a jump.
void RepairObjectPlane::Operate(float amount, const PlaneSettings& settings) {
    planeSettings = &settings;
    initialAmount = currentAmount;
    nextAmount = amount;
    currentTime = 0;
}

void RepairObjectPlane::Update() {
    if (!planeSettings) return;
    const PlaneSettings& settings = *planeSettings;
    currentTime += Engine::App().clock.Delta();
    const bool isOver = currentTime >= settings.time;
    currentAmount = isOver ? nextAmount : Base::Mix(initialAmount, nextAmount, currentTime / settings.time);
    if (isOver) planeSettings = nullptr;
    // The curve shapes only what is drawn; `currentAmount` stays even, so the next change can
    // start from it. `settings` is still valid here, as only the pointer was cleared.
    Object().Get<Engine::MeshRenderer>()->OwnValues().SetFloat("_Amount", settings.curve.At(currentAmount));
}

// --- RepairObject

void RepairObject::Describe(Base::Fields& f) {
    FIELDS(f, steps, final);
    f("instrumentAnchor", instrumentAnchor, {.child = "InstrumentAnchor"});
    FIELDS(f, finalObject, workClip, smoothWorkSet, lerpWorkSpeed, AlternateMode);
    f.Action<&RepairObject::Ended>("Ended", this);
    f.Action<&RepairObject::Changing>("Changing", this);
    f.Action<&RepairObject::DiscFlied>("DiscFlied", this);
    f.Action<&RepairObject::FlyStarted>("FlyStarted", this);
    f.Action<&RepairObject::PhaseEnded>("PhaseEnded", this);
    f.Action<&RepairObject::FlyPreEnded>("FlyPreEnded", this);
    f.Action<&RepairObject::BulkFlied>("BulkFlied", this);
    f.Action<&RepairObject::HoleCreated>("HoleCreated", this);
    f.Action<&RepairObject::StartPermanentVibro>("StartPermanentVibro", this);
    f.Action<&RepairObject::StopPermanentVibro>("StopPermanentVibro", this);
    f.Action<&RepairObject::TutorialStarted>("TutorialStarted", this);
    f.Action<&RepairObject::PlaySound>("PlaySound", this);
    f.Action<&RepairObject::PlayVibro>("PlayVibro", this);
    f.Action<&RepairObject::Finished>("Finished", this);
    f.Action<&RepairObject::PointStitched>("PointStitched", this);
    f.Action<&RepairObject::PlayEffect>("PlayEffect", this);
}

void RepairObject::Init(MinigameGameplay& game) {
    gameplay = &game;
    repairObjectEffect = Object().GetBelow<IRepairObjectEffect>();
}

void RepairObject::OnFinalizeOperation() {
    if (repairObjectEffect) repairObjectEffect->OnFinished();
}

// A different clip that was still running forwards moves to `outgoingClips` with its time and
// phase and plays out there; one that stood still or ran backwards is dropped. An empty clip
// leaves the speed at 0, so Update() has nothing to move.
void RepairObject::Play(const std::shared_ptr<const Engine::Clip>& clip, float newSpeed) {
    if (playing && speed > 0 && &playing->GetClip() != clip.get())
        outgoingClips.push_back({std::move(*playing), time, phase});
    playing.reset();
    speed = 0;
    // A new object, not a reset of the old one: outgoing clips and the delayed call in
    // FlyPreEnded() may still hold the old phase and must not mark the new step.
    phase = std::make_shared<Phase>();
    if (!clip) return;
    playing.emplace(clip, Object());
    time = newSpeed < 0 ? clip->length : 0;
    speed = newSpeed;
    playing->ApplyFields(time);
    // Update() reports only what lies between two positions, from 0 on; this call starts before 0
    // so that events at the very beginning are included.
    if (newSpeed > 0) playing->CallEvents(-1, 0);
}

void RepairObject::PlayAnimation() {
    if (forwardIndex < steps.size())
        Play(steps[forwardIndex++].appear, 1);
    else
        Engine::Log::Error("There is nothing more to repair on " + Object().Name());
}

void RepairObject::PlayFinish() { Play(final, 1); }

void RepairObject::BreakOff() {
    outgoingClips.clear();
    playing.reset();
    speed = 0;
    SetEndlessVibration({});
}

void RepairObject::PlayWork(bool forwards) {
    if (forwardIndex > 0) Play(steps[forwardIndex - 1].work, forwards ? 1.0f : -1.0f);
}

void RepairObject::SetAnimatorProgress(float progress) {
    if (forwardIndex == 0 || !steps[forwardIndex - 1].work) return;
    const auto& work = steps[forwardIndex - 1].work;
    // Speed 0 keeps Update() from moving the clip by itself. Play() runs only on a change of clip,
    // as each call would begin a new phase. At progress 0.25 a clip of 2 seconds stands at 0.5.
    if (!playing || &playing->GetClip() != work.get()) Play(work, 0);
    time = work->length * Base::Clamp01(progress);
    playing->ApplyFields(time);
}

void RepairObject::UpdateWorkClip() {
    if (targetWork == workValue && targetWork == 0) return;
    constexpr float threshold = 0.001f;
    const float seconds = Engine::App().clock.Delta();
    // With `lerpWorkSpeed` 12 and a frame of 1/60 second, a fifth of the remaining distance is
    // covered: from 0 towards 1 the value goes 0.2, 0.36, 0.488.
    workValue = smoothWorkSet ? Base::Mix(workValue, targetWork, Base::Clamp01(lerpWorkSpeed * seconds)) : targetWork;
    // Mixing only creeps towards 0. The snap lets the effect and the clip get an exact 0 once,
    // after which the first line of this method ends the work.
    if (targetWork == 0 && workValue < threshold) workValue = 0;
    if (repairObjectEffect) repairObjectEffect->SetWork(workValue);
    if (!workClip) return;
    if (!working) working.emplace(workClip, Object());
    working->Restore();
    workTime += seconds;
    working->ApplyFields(workTime, workValue);
}

void RepairObject::UpdateOutgoingClips() {
    if (outgoingClips.empty()) return;
    const auto currentPhase = phase;
    for (OutgoingClip& clip : outgoingClips) {
        phase = clip.phase; // their events are about their own step
        const float before = clip.time;
        clip.time = std::min(before + Engine::App().clock.Delta(), clip.playing.GetClip().length);
        clip.playing.ApplyFields(clip.time);
        clip.playing.CallEvents(before, clip.time);
    }
    phase = currentPhase;
    std::erase_if(outgoingClips, [](const OutgoingClip& clip) { return clip.time >= clip.playing.GetClip().length; });
    if (playing) playing->ApplyFields(time); // the current clip overrides the others
}

void RepairObject::Update() {
    UpdateWorkClip();
    UpdateOutgoingClips();
    // Play() and BreakOff() set the speed to 0 whenever they empty `playing`, so past this line
    // there is a clip.
    if (speed == 0) return;
    const float before = time, length = playing->GetClip().length;
    time = std::clamp(time + Engine::App().clock.Delta() * speed, 0.0f, length);
    playing->ApplyFields(time);
    const bool isOver = speed > 0 ? time >= length : time <= 0;
    const bool isForward = speed > 0;
    // Must come before the events: one of them may start another clip, whose speed would be wiped
    // out here, and Play() would still take the finished clip for a running one.
    if (isOver) speed = 0;
    if (isForward) playing->CallEvents(before, time);
}

Engine::SceneObject* RepairObject::FindPoint(const std::string& id) const {
    Engine::SceneObject* point = Object().FindDescendant(id);
    if (!point) Engine::Log::Error("Can not find levelObject point " + id);
    return point;
}

void RepairObject::OperatePlane(const Engine::SceneObject& point, const char* planeName, float amount,
                                const PlaneSettings& settings) {
    const Engine::SceneObject* object = point.FindChild(planeName);
    if (auto* found = object ? object->Get<RepairObjectPlane>() : nullptr) found->Operate(amount, settings);
}

void RepairObject::EnableShadow(const Engine::SceneObject& point, bool value) {
    if (Engine::SceneObject* shadow = point.FindChild("Shadow")) shadow->SetActive(value);
}

// --- actions that clips call

void RepairObject::FlyStarted() {
    phase->hasFlyStarted = true;
    if (repairObjectEffect) repairObjectEffect->OnFlyStarted();
}

void RepairObject::Ended() {
    phase->hasEnded = true;
    const auto* light = CopyOfTemplate<Engine::SceneObject>(gameplay->GetTask().glueSettings.lampFinalFx, Object());
    if (!light) return;
    constexpr float fadeSeconds = 0.3f;
    // The light keeps its own opacity as the goal: with 0.8, exchange() sets it to 0 and hands 0.8
    // to the fade.
    for (auto* evening : light->GetAllBelow<Engine::SpriteRenderer>())
        Engine::FadeTo(*evening, std::exchange(evening->color.a, 0.0f), fadeSeconds);
}

void RepairObject::Changing() {
    if (finalObject) finalObject->Play("final");
}

void RepairObject::DiscFlied(std::string pointId) {
    Engine::SceneObject* point = FindPoint(pointId);
    GlueCream* cream = point ? Object().GetBelow<GlueCream>() : nullptr;
    if (!cream) return;
    if (const std::string& effect = gameplay->GetTask().glueSettings.discFlyFx; !effect.empty())
        Dodi::PlayEffect(effect, *point);
    cream->Object().Destroy();
}

void RepairObject::TutorialStarted(std::string text) { gameplay->Tutorial.CreateTutorialWidget(std::move(text)); }

void RepairObject::FlyPreEnded() {
    // `isLanding` keeps IsBusy() true even if the clip ends within the 0.1 seconds. The call holds
    // this phase itself, so it cannot release a later step by mistake.
    phase->isLanding = true;
    Engine::CallAfter(0.1f, *this, [landingPhase = phase] { landingPhase->hasEnded = true; });
}

void RepairObject::BulkFlied(std::string eventId) {
    const Task& task = gameplay->GetTask();
    // Entries with the same id are all carried out, and a point that is not found does not hold up
    // the others.
    for (const FliedBulkData& data : task.fliedBulkDatas) {
        if (data.fliedBulkEventId != eventId) continue;
        for (const std::string& id : data.pointIDs) {
            Engine::SceneObject* point = FindPoint(id);
            if (!point) continue;
            if (!task.fliedBulkFx.empty()) Dodi::PlayEffect(task.fliedBulkFx, *point);
            EnableShadow(*point, true);
        }
    }
}

void RepairObject::HoleCreated(std::string pointId) {
    if (const Engine::SceneObject* point = FindPoint(pointId))
        OperatePlane(*point, "Hole", 0, gameplay->Settings().holeSettings);
}

void RepairObject::StartPermanentVibro(std::string kind) {
    SetEndlessVibration(Dodi::MinigameTapticSettings::Find(kind));
}

// Only a change reaches the device, so a repeated start does not interrupt the vibration. Another
// kind first switches the old one off.
void RepairObject::SetEndlessVibration(std::optional<Engine::Haptic> kind) {
    const auto previous = std::exchange(endlessVibration, kind);
    if (previous == kind) return;
    if (previous) Engine::App().haptics.SetEndless(false);
    if (kind) Engine::App().haptics.SetEndless(true, *kind);
}

void RepairObject::PlaySound(std::string sound) { gameplay->PlaySound(sound); }

void RepairObject::PlayVibro(std::string kind) { Dodi::MakeVibro(kind); }

void RepairObject::Finished(std::string eventId) {
    for (const FinalizeData& data : gameplay->GetTask().finilizedDatas) {
        if (data.finishedEventId != eventId) continue;
        for (const std::string& id : data.pointIDs)
            if (Engine::SceneObject* point = FindPoint(id)) gameplay->InsertByItself(*point);
    }
}

void RepairObject::PointStitched(std::string pointId) {
    const Engine::SceneObject* point = FindPoint(pointId);
    if (!point) return;
    for (Skin* skin : Object().GetAllBelow<Skin>()) skin->Dent(*point);
}

void RepairObject::PlayEffect(std::string name) {
    const Engine::SceneObject* object = Object().FindDescendant(name);
    if (auto* effect = object ? object->Get<Engine::ParticleEffect>() : nullptr) effect->Play();
}

} // namespace Minigames::Screws
