/*
 * Runs a repair from opening to closing. Entering prepares the room, the object and the sounds,
 * then gameRoutine works through the operations of the task, group by group. Operations build on
 * what earlier ones left behind: the settings, the tool, and the fastener or additional object.
 * Play, Skip and the fallback in MinigameStart all end in FinishUp, and the state tells them how
 * far the game has come. The last methods serve the operations, which report progress and sounds
 * here, and take in the player's touches.
 */
#include "minigames/repair/MinigameGameplay.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/time/Clock.h"
#include "minigames/framework/ui/CompleteResultScreen.h"
#include "widgets/Vibrations.h"

#include <algorithm>
#include <stdexcept>

namespace Minigames::Screws {

using QuonMinigames::MainPanel;
using Type = QuonMinigames::MainPanelEvent::TypeOfEvent;

namespace {

/// Throws if a routine has failed: the error is in the log, but the repair can't go on.
void ThrowIfFailed(bool isDone) {
    if (!isDone) throw std::runtime_error("A routine of the repair has failed; the log says why");
}

} // namespace

void MinigameGameplay::Describe(Base::Fields& f) {
    FIELDS(f, shaker, repairObjectTransform, vfx, progressPoints, progressPointsPart);
    Tutorial.Describe(f);
}

// --- course of the repair

void MinigameGameplay::OnEntered() {
    // Comes first, since the rest of the repair reads the environment as a Task.
    if (!dynamic_cast<const Task*>(&GetMinigame().Environment()))
        throw std::invalid_argument("There is nothing to repair");
    // Drill settings apply until an operation chooses others, so the pointer is set from the
    // beginning.
    settings = &GetTask().drillSettings;
    static_cast<const MinigameConfig&>(GetMinigame().Config()).dynamicsSettings.Apply();
    // Must come before the music is chosen, as SoundOf searches the lists added so far.
    AddSoundList(GetTask().customSounds);
    // Must come before the object is copied, as the room can move the place that the object gets.
    OpenLocation();
    RepairObject =
        CopyOfTemplate<Minigames::Screws::RepairObject>(GetTask().repairObjectOriginal, *repairObjectTransform);
    if (!RepairObject) throw std::invalid_argument("There is no " + GetTask().repairObjectOriginal);
    RepairObject->Init(*this);
    RepairObject->Object().SetActive(false);
    music = GetMinigame().Services().PlayMusic(SoundOf("Music", "minigames/Music"));
}

void MinigameGameplay::OpenLocation() {
    const auto& config = static_cast<const MinigameConfig&>(GetMinigame().Config());
    // Positions in a room are relative to the camera. But the room is not its child, as only the camera shakes.
    Engine::SceneObject& room = Object().AddChild("Room");
    room.SetPosition(shaker->Object().Position());
    room.SetRotation(shaker->Object().Rotation());
    if (config.contentLibrary)
        location = config.contentLibrary->LoadAndInstantiate<Location>(GetTask().locationId, room);
    // Without a room, the usual place stays and no light is applied.
    if (!location) return;
    shaker->pendulum = location->lamp;
    location->SwitchLightOn(GetTask().lightIntensity);
    if (!location->repairObjectTransform) return;
    // Keeps the local scale, so that the scale of the location has an effect.
    repairObjectTransform->SetParent(location->repairObjectTransform.Get(), Engine::Keep::Local);
    repairObjectTransform->SetLocalPosition({});
    repairObjectTransform->SetLocalRotation({});
}

// Chooses the effect of the task first, then that of the room, then the usual one. A room without
// sparkles turns off all three.
void MinigameGameplay::Celebrate() {
    const std::string& customEffect = GetTask().customVFX;
    if (location && !location->useVfx) return;
    auto* effect =
        customEffect.empty() ? nullptr : CopyOfTemplate<Engine::ParticleEffect>(customEffect, *vfx->Object().Parent());
    if (!effect && location) effect = location->vfx.Get();
    if (!effect) effect = vfx.Get();
    // The room's own effect stays where the room has it. Others move to the place that the room
    // offers.
    if (location && location->vfxRoot && effect != location->vfx.Get()) {
        effect->Object().SetParent(location->vfxRoot.Get(), Engine::Keep::Local);
        effect->Object().SetLocalPosition({});
    }
    effect->Play();
}

void MinigameGameplay::MinigameStart() {
    gameRoutine.Start(this, [this]() -> Engine::Routine {
        // Play returns false after an error. If that happens before the work begins, the state is
        // still Start and the game is aborted. In the middle of the work it is Game, and the
        // repair is finished as if skipped. If the state is already End, just the completion is
        // left to do.
        if (co_await Play() && state == StateID::End) co_return;
        if (state == StateID::Start) co_return GetMinigame().Abort();
        if (state == StateID::Game) { // after an error, or if the task has no finale, the game does the rest
            ClearBench();
            if (co_await FinishUp()) co_return;
        }
        GetMinigame().Complete({}); // only the finale is missing
    });
}

Engine::Routine MinigameGameplay::Play() {
    const auto work = GetTask().Work();
    itemCount = static_cast<int>(work.size());
    hasSeam = std::ranges::find(work, OperationID::Stitch) != work.end();
    beginsWithSeam = hasSeam && work.front() == OperationID::Stitch;
    MainPanel& panel = GetMinigame().Panel();
    co_await Engine::Seconds(0.1);
    panel.ApplyPreset(MainPanel::Preset::Close);
    if (GetTask().Progress() == UiType::ProgressPoints) {
        // A seam counts by its own fixed number of points, as it is one item of work however long
        // it is.
        progressPoints->CreateInsertObjects(hasSeam ? SeamPoints : itemCount, GetTask().uiInsertObject);
        progressPointsPart->Show();
    } else {
        panel.SetProgress(0);
        panel.progressBar->Show();
    }
    co_await Engine::Seconds(0.4);

    // Skip does nothing before this, so the opening can't be skipped.
    state = StateID::Game;
    // Both indices are members, because InsertRemainingFasteners reads them after a skip to find
    // out what has been done.
    for (; currentGroup < GetTask().taskOperations.size(); ++currentGroup) {
        const TaskOperation& group = GetTask().taskOperations[currentGroup];
        Engine::SceneObject* point = group.pointID.empty() ? nullptr : RepairObject->FindPoint(group.pointID);
        if (point) Tutorial.PointTo(*point);
        for (currentOperation = 0; currentOperation < group.operationIds.size(); ++currentOperation)
            ThrowIfFailed(co_await Do(group.operationIds[currentOperation], point));
    }
}

Engine::Routine MinigameGameplay::Do(OperationID id, Engine::SceneObject* point) {
    using enum OperationID;
    // Without a tool, only the next part arrives.
    if (id == AnimationWithAdditionalObject && !CurrentInstrument) id = StitchStartAnimationOperation;
    // A hammer has no point of its own: it works where the nail stands.
    if (id == Bump && CurrentInsertObject) point = CurrentInsertObject->Object().Parent();
    // Throws when an operation asks for the point, so those that need none also run in groups
    // without one.
    const auto requiredPoint = [point]() -> Engine::SceneObject& {
        if (!point) throw std::invalid_argument("This operation needs a point of the repaired object");
        return *point;
    };
    ForgetTouch();
    // The operation before this one is tested, so a drill is reported when its successor begins:
    // Drill, Drill, Finalize raises the counter as the second Drill and Finalize start. The new
    // value must be stored before the switch, as UpdateInsertObject reads it during the work.
    if (std::exchange(lastOperation, id) == Drill) {
        ++drillOperationCounter;
        GetMinigame().Services().SendEvent("screws_drill_finished",
                                           {{"drill_counter", std::to_string(drillOperationCounter)}});
    }
    switch (id) {
    case InitializeBumpSettings: SaveOperationSettings(GetTask().bumpSettings); break;
    case InitializeDrillSettings: SaveOperationSettings(GetTask().drillSettings); break;
    case InitializeGlueSettings:
        SaveOperationSettings(GetTask().glueSettings);
        glueCreamIndex = 0;
        break;
    case InitializeStitchSettings: SaveOperationSettings(GetTask().stitchSettings); break;
    case EnableRepairObject: RepairObject->Object().SetActive(true); break;
    case CreateInstrument: MakeInstrument(); break;
    case DestroyInstrument: RemoveInstrument(); break;
    case AnimationWithInsertObject: ThrowIfFailed(co_await BringInsertObject(requiredPoint())); break;
    case AnimationWithAdditionalObject: ThrowIfFailed(co_await BringAdditionalObject(requiredPoint())); break;
    case StitchStartAnimationOperation:
        RepairObject->PlayAnimation();
        co_await Engine::While([this] { return RepairObject->IsBusy(); });
        break;
    case Drill:
    case Bump:
        if (CurrentInsertObject) {
            ThrowIfFailed(
                co_await (id == Drill ? Screws::Drill(*this, requiredPoint()) : Screws::Bump(*this, requiredPoint())));
        } else { // there is no fastener
            // The item still counts as done, else the progress would never reach the end.
            UpdateInsertObject(1, true);
            Finish();
        }
        // Lets go of the finished fastener, so that ClearBench doesn't remove it. During the work
        // it is still held, and a skip replaces it with a new one.
        CurrentInsertObject = nullptr;
        break;
    case Glue: ThrowIfFailed(co_await Screws::Glue(*this, requiredPoint())); break;
    case Stitch: ThrowIfFailed(co_await Screws::Stitch(*this)); break;
    case Finalize: ThrowIfFailed(co_await FinishUp(false)); break;
    case None: co_await Engine::While([] { return true; }); break; // until the player skips the rest
    }
}

// With isSkipped, the game ends before the last animation and fasteners that are still missing go
// in by themselves. Otherwise the game ends after the animation, and the player can still skip
// while the object has more steps.
Engine::Routine MinigameGameplay::FinishUp(bool isSkipped) {
    Tutorial.DisableTutorialWidget(true);
    SetWorking(false);
    MainPanel& panel = GetMinigame().Panel();
    const auto endGame = [&] {
        state = StateID::End;
        panel.ApplyPreset(MainPanel::Preset::HideAll);
        progressPointsPart->Hide();
    };
    if (isSkipped) {
        endGame();
        RepairObject->BreakOff();
    }
    // After an early skip, the object may not have been shown yet.
    RepairObject->Object().SetActive(true);
    RepairObject->SetWork(0);
    RepairObject->OnFinalizeOperation();
    if (isSkipped) RepairObject->SetAnimatorProgress(1);
    // Skip reads this, and refuses to start the final clip a second time.
    isFinalClipPlaying = isSkipped || !RepairObject->HasMoreSteps();
    if (isFinalClipPlaying)
        RepairObject->PlayFinish();
    else
        RepairObject->PlayAnimation();
    // Runs beside the animation, and the finale doesn't wait for it.
    if (!Settings().ignoreFinalizedPosition) glideRoutine.Start(this, [this] { return GlideToFinalizePosition(); });
    if (isSkipped) InsertRemainingFasteners();
    co_await Engine::While([this] { return RepairObject->IsBusy(); }); // only the final clip can't be skipped

    endGame();
    Celebrate();
    PlaySound(SoundOf("Win", GetMinigame().Config().finalSound));
    PlaySound(Engine::App().random.Pick(GetMinigame().Config().voiceFinalRandomSoundsList));
    Dodi::MakeVibro("Success");
    panel.completeResult->Play([this] { hasPressedContinue = true; });
    const double deadline = Engine::App().clock.Now() + 2.5;
    // The praise stays for 2.5 seconds at most, or until the player presses the button.
    co_await Engine::Until([this, deadline] { return hasPressedContinue || Engine::App().clock.Now() >= deadline; });
    GetMinigame().Complete({});
}

Engine::Routine MinigameGameplay::GlideToFinalizePosition() {
    constexpr float speed = 0.05f;
    // Moves by a fraction of the remaining distance in each frame, so it slows down towards the
    // target and has no end of its own. It goes on while the object exists.
    while (RepairObject) {
        Engine::SceneObject& object = RepairObject->Object();
        const float fraction = Base::SmoothingFactor(speed, Engine::App().clock.Delta());
        object.SetPosition(Base::Mix(object.Position(), Settings().finalizePosition, fraction));
        co_await Engine::NextFrame();
    }
}

void MinigameGameplay::Skip() {
    if (state != StateID::Game) return;
    if (isFinalClipPlaying) return GetMinigame().Panel().ShowSkip(false); // it would only begin again
    // Must stop before the bench is cleared, else the routine could go on with a tool or fastener
    // that has been removed.
    gameRoutine.Stop();
    ClearBench();
    gameRoutine.Start(this, [this]() -> Engine::Routine {
        if (!co_await FinishUp()) GetMinigame().Complete({}); // only the finale is missing
    });
}

void MinigameGameplay::ClearBench() {
    const auto remove = [](const auto& part) {
        if (!part) return;
        part->Object().SetActive(false); // else it would move with the repaired object for a frame
        part->Object().Destroy();
    };
    // The tool takes a moment to shrink. It leaves the repaired object first, so that it doesn't
    // move along with it in that time.
    if (CurrentInstrument) CurrentInstrument->Object().SetParent(&Object(), Engine::Keep::World);
    RemoveInstrument();
    remove(CurrentInsertObject);
    remove(CurrentAdditionalObject);
}

void MinigameGameplay::InsertRemainingFasteners() {
    using enum OperationID;
    std::string nailPointID; // point of the last nail: hammers have none of their own
    const auto& groups = GetTask().taskOperations;
    for (std::size_t group = 0; group < groups.size(); ++group) {
        const auto& [pointID, ids] = groups[group];
        for (std::size_t i = 0; i < ids.size(); ++i) {
            // Stands before the check for finished work, because a nail may have been brought
            // already while its hammering is still to come.
            if (ids[i] == AnimationWithInsertObject) nailPointID = pointID;
            // Compares the group first, then the operation. If the repair stopped at group 1,
            // operation 2, then (0, 5) and (1, 1) are done, while (1, 2) and (2, 0) are not. The
            // interrupted operation counts as open, as its fastener has been cleared away.
            const bool isDone = std::pair(group, i) < std::pair(currentGroup, currentOperation);
            if (isDone || (ids[i] != Drill && ids[i] != Bump)) continue;
            const bool isNail = ids[i] == Bump;
            if (Engine::SceneObject* point = RepairObject->FindPoint(isNail ? nailPointID : pointID))
                InsertByItself(*point, isNail ? static_cast<const OperationSettings&>(GetTask().bumpSettings)
                                              : GetTask().drillSettings);
        }
    }
}

void MinigameGameplay::OnClosing() {
    isTouched = wasTouched = false;
    SetWorking(false);
    // The lasting sounds join the short ones, so that one loop stops them all.
    sounds.insert(sounds.end(), {instrumentSound, music});
    for (auto& sound : sounds) GetMinigame().Services().Stop(sound);
    // The member is emptied at once, so a second call removes no list again. The manager exists if
    // there is a list, as AddSoundList adds none without it.
    for (const SoundList& list : std::exchange(soundLists, {}))
        GetMinigame().Services().SoundManager->RemoveDictionary(list);
}

void MinigameGameplay::OnBeforeClose() {
    // Stops first, so that the routine can't start sounds or effects after the cleanup.
    gameRoutine.Stop();
    GetMinigame().Panel().completeResult->Hide(); // the player can read the praise until then
    OnClosing();
}

void MinigameGameplay::SaveOperationSettings(const OperationSettings& value) {
    // Keeps a pointer, not a copy, so the value must live as long as the repair uses it. The
    // callers pass parts of the task.
    settings = &value;
    AddSoundList(value.instrumentSounds);
}

void MinigameGameplay::AddSoundList(const SoundList& list) {
    auto* sounds = GetMinigame().Services().SoundManager;
    // Operations may choose the same settings repeatedly. Each list is added once, so that
    // OnClosing can remove it once.
    if (!list || !sounds || std::ranges::find(soundLists, list) != soundLists.end()) return;
    sounds->AddDictionary(list);
    soundLists.push_back(list);
}

// Returns the key if one of the added lists knows it, else the fallback. The result is a view of
// one of the arguments, so it must not outlive them.
std::string_view MinigameGameplay::SoundOf(std::string_view key, std::string_view fallback) const {
    const auto has = [key](const SoundList& list) { return list->PresetSoundConfigs().contains(key); };
    return std::ranges::any_of(soundLists, has) ? key : fallback;
}

// --- objects that arrive

void MinigameGameplay::MakeInstrument() {
    // The new tool is made before the old one goes, so that a failed copy leaves the old one in
    // use.
    auto* made = CopyOfTemplate<Instrument>(Settings().instrumentOriginal, RepairObject->InstrumentAnchor());
    if (!made) return; // the last tool is used again
    RemoveInstrument();
    CurrentInstrument = made;
    CurrentInstrument->Object().SetLocalPosition({});
    CurrentInstrument->Object().SetLocalEuler(CurrentInstrument->initialCreationRotation);
    CurrentInstrument->Object().SetActive(false); // until it is needed
}

void MinigameGameplay::RemoveInstrument() {
    if (CurrentInstrument) {
        constexpr float seconds = 0.2f;
        Engine::SceneObject& tool = CurrentInstrument->Object();
        // The tool shrinks for as long as it has left to live. The reference is cleared right
        // away, so a new tool can take its place meanwhile.
        Engine::ScaleTo(tool, {}, seconds).SetEase(Engine::Ease::InBack);
        tool.DestroyAfter(seconds);
    }
    CurrentInstrument = nullptr;
    GetMinigame().Services().Stop(instrumentSound);
}

void MinigameGameplay::InsertByItself(Engine::SceneObject& point, const OperationSettings& kind) {
    // Nails use the turning curve of the drill too, but a fastener whose selfInsertTurns is 0
    // doesn't turn.
    if (auto* added = CopyOfTemplate<InsertObject>(kind.insertObjectOriginal, point))
        added->OperateSelfInsert(GetTask().nailFinalizeOperationCurve, GetTask().drillSettings.rotationCurve,
                                 GetTask().finalizeTime);
}

Engine::Routine MinigameGameplay::BringPart() {
    // Hangs the tool on the anchor of the object without moving it, so that it follows the anchor
    // during the animation.
    if (CurrentInstrument)
        CurrentInstrument->Object().SetParent(&RepairObject->InstrumentAnchor(), Engine::Keep::World);
    RepairObject->PlayAnimation();
    co_await Engine::Until([this] { return RepairObject->HasFlyStarted(); });
}

Engine::Routine MinigameGameplay::BringInsertObject(Engine::SceneObject& point) {
    co_await BringPart();
    auto* made = CopyOfTemplate<InsertObject>(Settings().insertObjectOriginal, point);
    if (made) {
        CurrentInsertObject = made;
        // The drop isn't awaited, so the fastener and the tool arrive side by side.
        made->Fly(GetTask().nailFlyTime);
    }
    RepairObject::EnableShadow(point, true);
    ThrowIfFailed(co_await BringInstrument(point));
}

Engine::Routine MinigameGameplay::BringInstrument(Engine::SceneObject& point) {
    if (!CurrentInstrument) throw std::invalid_argument("There is nothing to work with at " + point.Name());
    CurrentInstrument->Object().SetActive(true);
    const BumpSettings& bump = GetTask().bumpSettings;
    // Other tools get a lift without movement or rotation, which also clears what an earlier call
    // has set.
    if (WorksWithHammer())
        CurrentInstrument->SetLift(bump.bumpInstrumentMovementShift, bump.bumpInstrumentRotationShift);
    else
        CurrentInstrument->SetLift({}, {});
    // The head's position is already final while the fastener still drops, as Fly moves only its
    // visual. Without a fastener, the tool goes to the point itself.
    const Base::Vector3 position =
        CurrentInsertObject ? CurrentInsertObject->Object().LocalPosition() : Base::Vector3();
    co_await CurrentInstrument->Fly(point, position, CurrentInstrument->additionalRotation, GetTask().flyTime,
                                    GetTask().flyCurve);
    // The tool may arrive before the animation has ended, and work must not begin on a moving
    // object.
    co_await Engine::While([this] { return RepairObject->IsBusy(); });
}

Engine::Routine MinigameGameplay::BringAdditionalObject(Engine::SceneObject& point) {
    co_await BringPart();
    if (CurrentAdditionalObject) CurrentAdditionalObject->Object().Destroy(); // from the last point
    CurrentAdditionalObject =
        CopyOfTemplate<AdditionalObject>(Settings().additionalObjectOriginal, RepairObject->InstrumentAnchor());
    if (!CurrentAdditionalObject) { // the tool arrives alone
        ThrowIfFailed(co_await BringInstrument(point));
        co_return;
    }
    // There is a tool here, because Do turns this operation into a plain animation without one.
    CurrentInstrument->Object().SetActive(true);
    // The flight runs on its own while the object takes the tool. The handle is kept, as the end
    // of both the flight and the animation is awaited below.
    const Engine::RoutineHandle flight = CurrentAdditionalObject->StartRoutine(
        CurrentAdditionalObject->Fly(point, GetTask().flyTime, GetTask().flyAdditionalCurve));
    ThrowIfFailed(co_await CurrentAdditionalObject->TakeInstrument(*this));
    co_await Engine::While([this, &flight] { return RepairObject->IsBusy() || flight.IsRunning(); });
}

GlueCream& MinigameGameplay::LayCream(Engine::SceneObject& point) const {
    GlueCream* cream = CurrentAdditionalObject ? CurrentAdditionalObject->Object().GetBelow<GlueCream>() : nullptr;
    if (!cream) throw std::invalid_argument("There is no glue for " + point.Name());
    // The cream must change its parent before the additional object is destroyed, else it would be
    // destroyed with it.
    cream->Object().SetParent(&point, Engine::Keep::Local);
    cream->Object().SetLocalPosition({});
    cream->Object().SetLocalRotation({});
    CurrentAdditionalObject->Object().Destroy();
    return *cream;
}

// --- for the operations

void MinigameGameplay::PlaySound(std::string_view sound) {
    if (GetMinigame().IsGoingToClose()) return;
    // Drops handles that no longer hold a sound, so that the list doesn't grow during a long
    // repair.
    std::erase_if(sounds, [](const auto& played) { return !played; });
    sounds.push_back(GetMinigame().Services().Play(sound));
}

void MinigameGameplay::SetWorking(bool value) {
    const auto& services = GetMinigame().Services();
    // The sound starts with the first work and is then paused and resumed, so short breaks don't
    // begin it anew.
    if (value && !instrumentSound)
        instrumentSound = services.Play(SoundOf("Instrument", Settings().instrumentSound), true);
    services.Pause(instrumentSound, !value);
    if (CurrentInstrument) CurrentInstrument->SetWorking(value);
    shaker->SetZooming(value ? Settings().zoomingAdditionalFov : 0);
}

void MinigameGameplay::UpdateInsertObject(float amount, bool isDone) {
    Tutorial.DisableTutorialWidget(false);
    // With four items, one of them done and the second half done, this is (1 + 0.5) / 4 = 0.375.
    // The current item must be raised after this, else a finished item would count twice. A task
    // without work divides by 1 instead of 0.
    const float totalProgress = (float(currentItem) + amount) / float(std::max(itemCount, 1));
    GetMinigame().Panel().SetProgress(beginsWithSeam ? amount : totalProgress);
    if (isDone) ++currentItem;
    // Seam points are rounded down. The small addition lets a product such as 2.995, which is just
    // short through rounding, count as 3.
    if (!hasSeam)
        progressPoints->SetFinished(currentItem);
    else if (lastOperation == OperationID::Stitch)
        progressPoints->SetFinished(Base::Truncate(amount * SeamPoints + 0.01f));
}

// Must follow UpdateInsertObject with isDone set, which counts the last item.
void MinigameGameplay::Finish() {
    if (currentItem < itemCount || WorksWithHammer()) return; // with nails, all this stays to the end
    GetMinigame().Panel().ShowSkip(false);
    GetMinigame().Panel().progressBar->Hide();
    progressPointsPart->Hide();
    Tutorial.DisableTutorialWidget(true);
}

void MinigameGameplay::OnMainPanelEvent(const QuonMinigames::MainPanelEvent& event) {
    if (GetMinigame().IsGoingToClose()) return;
    switch (event.EventType) {
    case Type::ButtonClose_Click: // leaving after the last work completes the repair
        ForgetTouch();
        // The first comparison matters for a task without work, where 0 >= 0 would complete the
        // repair at once.
        if (state == StateID::End || (currentItem > 0 && currentItem >= itemCount))
            GetMinigame().Complete({});
        else
            GetMinigame().Close();
        break;
    case Type::ButtonSkip_Click: Skip(); break;
    case Type::TouchDown:
    case Type::TouchDoubleDown:
        // Letting go clears isTouched but not wasTouched, so a tap that begins and ends between
        // two frames isn't lost.
        isTouched = wasTouched = true;
        isDoublePress = event.EventType == Type::TouchDoubleDown;
        break;
    case Type::TouchActive: isTouched = true; break;
    case Type::TouchUp: isTouched = false; break;
    default: break;
    }
}

} // namespace Minigames::Screws
