/*
 * Ties the steps of the craft to the bouquet, vase, table and shadow that they share. OnEntered()
 * checks the types of environment and config, prepares the bouquet and the flights, and adds the
 * first flowers; OnMinigameReady() then starts the steps, whose objects MakeState() creates by
 * name. The steps call back to spin the table or to change the vase, where HideVase() comes before
 * ShowVase() and both return how long their motion lasts. Update() advances the flights in each
 * frame, and adapts shadow and table when something has changed.
 */
#include "minigames/bouquet/MinigameController.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/DrawingMoves.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "minigames/bouquet/VaseView.h"
#include "minigames/bouquet/states/ChoosingStates.h"
#include "minigames/bouquet/states/CollectingGameplayState.h"
#include "minigames/bouquet/states/FinalStates.h"

#include <algorithm>
#include <stdexcept>

namespace QuonMinigames::Florist {

using Base::Vector3;
using Engine::Ease;
using Type = MainPanelEvent::TypeOfEvent;

void MinigameController::Describe(Base::Fields& f) {
    GuidedController::Describe(f);
    f("bouquet", Bouquet)("mcapTransitionManager", McapTransitionManager);
    FIELDS(f, startFlowerPosition, shadow);
}

// The cast is unchecked. It relies on the type check at the start of OnEntered(), as does the one
// in Config().
const MinigameEnvironment& MinigameController::Environment() const {
    return static_cast<const MinigameEnvironment&>(GetMinigame().Environment());
}

const MinigameConfig& MinigameController::Config() const {
    return static_cast<const MinigameConfig&>(GetMinigame().Config());
}

void MinigameController::OnEntered() {
    const auto* environment = dynamic_cast<const MinigameEnvironment*>(&GetMinigame().Environment());
    // A dynamic_cast of a pointer gives null for a wrong type instead of throwing. This must come
    // before the first use of Settings(), which casts both objects without a check.
    if (!dynamic_cast<const MinigameConfig*>(&GetMinigame().Config()) || !environment)
        throw std::invalid_argument("This is no environment for bouquets");
    Engine::Log::Message("Scene object is loaded");
    // One list per group in the order of the groups, so that PlayFlower() can use the group as
    // index.
    for (const FlowerGroup& group : environment->flowerGroups) flowerSounds.emplace_back(group.sounds);
    Bouquet->Init(*environment, Settings(), camera->Object().Position());
    Bouquet->Object().SetLocalPosition({0, HeightWithoutVase, 0});
    Engine::Log::Message("Bouquet is loaded");
    Engine::Log::Message("Flowers is loaded");
    const FlowerFlyManager::Motion motion{.duration = Settings().gameplayFlyFlowerDuration,
                                          .movingCurve = Settings().gameplayFlyFlowerMovingCurve,
                                          .rotationCurve = Settings().gameplayFlyFlowerRotationCurve};
    // Needs the initialised bouquet. Update() does nothing until this pointer is set.
    Flights = std::make_unique<FlowerFlyManager>(*Bouquet, Settings(), motion, *startFlowerPosition);
    McapTransitionManager->Init(Settings().mcapTransitionCurve);
    const auto& start = Settings().startFlowers;
    // `startFlowers` holds an amount for each flower number, and ButtonOf() turns the number into
    // a group. With {3, 0, 2}, three flowers of number 0 and two of number 2 are added. A number
    // with a negative group is passed over, and a full bouquet ends the adding. These flowers go
    // in without a flight.
    for (std::size_t number = 0; number < start.size(); ++number) {
        const int group = environment->ButtonOf(static_cast<int>(number));
        for (int i = 0; group >= 0 && i < start[number] && Bouquet->GetFreeFlowerSlot() >= 0; ++i) {
            const auto designs = static_cast<int>(environment->flowerGroups[std::size_t(group)].flowerAssets.size());
            Bouquet->AddFlower(Bouquet->NewFlower(group, Engine::App().random.Integer(0, designs)));
        }
    }
    Engine::Log::Message("Vases are loaded");
}

void MinigameController::OnMinigameReady() {
    Begin(Config().table);
    NextState();
}

// Only starts the motion and returns at once. The duration is handed back so that callers can pass
// it on as their own.
float MinigameController::MoveBouquet(float height, float seconds, Ease ease) {
    Engine::MoveLocalTo(Bouquet->Object(), {0, height, 0}, seconds).SetEase(ease);
    return seconds;
}

// Moves, scales and fades the shadow to fit the present state. Call it after `vase`, `vaseIndex`,
// `isFinalLight` or `hasFlowers` has changed, since it reads all four.
void MinigameController::ShowShadow() {
    if (!shadow) return;
    constexpr float seconds = 0.35f, stemsRadius = 0.16f;
    // `vase` decides, not the index: if the choice of a vase is left out, ShowVase() sets an index
    // but creates no object.
    const VaseAsset* asset = vase ? &Environment().vases[std::size_t(vaseIndex)] : nullptr;
    const VaseShadow style = !asset ? VaseShadow() : isFinalLight ? asset->finalizationShadow : asset->gameplayShadow;
    // Example without a vase, for a style of width 1 and length 2: the shadow is 2 * 0.16 = 0.32
    // wide and 0.64 long. Its centre moves by 0.32 * (2 - 1) / 2 = 0.16, half of the extra length,
    // so its near end stays in place. With length 1 it isn't moved.
    const float width = 2 * style.width * (asset ? std::ranges::max(asset->contour.radiuses) : stemsRadius);
    // The shadow begins below the vase and points away from the light, which comes from the left and from behind the
    // player.
    const Vector3 offset = Vector3(0.55f, 0, 0.7f).Normalized() * (width * (style.length - 1) / 2);
    Engine::SceneObject& object = shadow->Object();
    Engine::MoveLocalTo(object, {offset.x, object.LocalPosition().y, offset.z}, seconds);
    const Base::Vector2 spriteSize = shadow->sprite->Size();
    // Dividing by the size of the sprite turns the wanted size into a scale.
    Engine::ScaleTo(object, {width / spriteSize.x, width * style.length / spriteSize.y, 1}, seconds);
    // Without a vase and without flowers nothing casts a shadow, so it fades out.
    Engine::FadeTo(*shadow, asset || hasFlowers ? style.strength : 0, seconds);
}

// The flag must be set before ShowShadow(), which chooses between the shadows for gameplay and
// finale by it.
void MinigameController::SetFinalLight(bool value) {
    isFinalLight = value;
    ShowSpotlight(value);
    ShowShadow();
}

// Starts all motions at once and doesn't wait for them. The bouquet rises from its present height,
// so the result doesn't depend on which vase it stood in.
float MinigameController::HideVase(int next) {
    constexpr float rise = 0.35f;
    // Remembered for the next ShowVase(), which then plays the clip for a replacement.
    isChangingVase = next >= 0;
    Bouquet->SetVase(isChangingVase ? &Environment().vases.at(std::size_t(next)) : nullptr);
    const auto& replacementClip = Config().changeOutAnimationClip;
    const auto& clip = isChangingVase && replacementClip ? replacementClip : Config().hideVaseAnimationClip;
    const float seconds = clip ? clip->length : 0.3f;
    MoveBouquet(Bouquet->Object().LocalPosition().y + rise, seconds);
    // Reset before the early return, because an index can be set without a vase object. The
    // bouquet rises in that case too, so its duration is still returned.
    vaseIndex = -1;
    if (!vase) return seconds;
    if (clip)
        PlayClip(*vase, "hide", clip);
    else
        Engine::ScaleTo(*vase, Vector3::One * 0.01f, seconds).SetEase(Ease::InBack);
    // The object lives on until its animation has ended, but `vase` is released now. The shadow
    // therefore shrinks to that of the stems while the vase is still disappearing.
    vase->DestroyAfter(seconds);
    vase = nullptr;
    ShowShadow();
    return seconds;
}

// Unlike HideVase(), this sets shape and height of the bouquet without a motion.
void MinigameController::RemoveVase() {
    if (vase) vase->DestroyNow(); // Destroy() would show the vase for another frame
    vaseIndex = -1;
    Bouquet->SetVase(nullptr, VaseChange::Immediate);
    Bouquet->Object().SetLocalPosition({0, HeightWithoutVase, 0});
    ShowShadow();
}

// A vase that still stands must have been hidden or removed before: `vase` is overwritten here,
// and the old object would stay on the turntable. An index outside the list throws.
float MinigameController::ShowVase(int index) {
    const auto& replacementClip = Config().changeInAnimationClip;
    // Reads the flag and clears it in one step, so that a later vase without a HideVase(next)
    // before it gets the usual clip again.
    const bool isReplacing = std::exchange(isChangingVase, false);
    const auto& clip = isReplacing && replacementClip ? replacementClip : Config().showVaseAnimationClip;
    const float seconds = clip ? clip->length : 0.35f;
    const VaseAsset& asset = Environment().vases.at(std::size_t(index));
    // Must be set before ShowShadow(), which looks up the radiuses and the shadow style of the
    // vase with it.
    vaseIndex = index;
    if (Environment().isChoosingVaseStateSkippable) { // the bouquet has the shape for the vase, but no vase
        Bouquet->SetVase(&asset, VaseChange::Animated, false);
        return MoveBouquet(HeightWithoutVase, seconds);
    }
    vase = &Florist::ShowVase(*turntable, asset);
    ShowShadow();
    if (clip) {
        PlayClip(*vase, "show", clip);
    } else {
        // Starts tiny, the same scale at which HideVase() ends when it has no clip.
        vase->SetLocalScale(Vector3::One * 0.01f);
        Engine::ScaleTo(*vase, Vector3::One, seconds).SetEase(Ease::OutBack);
    }
    Bouquet->SetVase(&asset);
    return MoveBouquet(HeightIn(asset), seconds, Ease::OutBack); // like the vase
}

float MinigameController::PutDown() { return MoveBouquet(HeightWithoutVase, 0.35f); }

// Throws if the group has no sound list, that is, if it isn't an index into the groups of the
// environment.
void MinigameController::PlayFlower(int group) {
    GetMinigame().Services().Play(flowerSounds.at(std::size_t(group)).Get());
}

// The address of the config is kept, so it must outlive the spin; a temporary object must not be
// passed.
void MinigameController::Spin(const FloristRotorConfig& config) {
    // Quick presses with the same config don't set the table again, they only restart its time.
    // With 2 seconds, a second press after 1.5 seconds lets the table turn for 3.5 seconds in
    // total.
    if (spinConfig != &config) Table.SetConfig(config);
    spinConfig = &config;
    remainingSpinTime = config.timeOfActionConfig;
}

// Takes the general settings, and replaces the clip only if these settings have one of their own.
Finale::Settings MinigameController::FinaleSettings() const {
    Finale::Settings finale = GuidedController::FinaleSettings();
    if (Settings().finalAnimationClip) finale.clip = Settings().finalAnimationClip;
    return finale;
}

// Every slot gets an entry, even an empty one, so that the position in the list remains the number
// of the slot.
std::shared_ptr<IMinigameRestorableData> MinigameController::CurrentWork() const {
    auto data = std::make_shared<MinigameRestorableData>();
    for (const BouquetSlot& slot : Bouquet->Slots()) {
        auto& content = data->slots.emplace_back();
        if (!slot.item) continue;
        content.bend = slot.item->Bend();
        // For a twig the group keeps its default value, which tells it apart from a flower.
        if (!slot.isDecor) content.group = slot.item->GroupIndex;
        content.flower = slot.item->FlowerInGroupIndex;
    }
    // The record has no "no vase": -1 is stored as 0, the first vase.
    data->VaseIndex = std::max(vaseIndex, 0);
    data->DecorIndex = Bouquet->CurrentIndexDecor();
    return data;
}

// Adds falling leaves and the undo sound, then lets the base class handle the same event.
void MinigameController::OnMainPanelEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::TouchUp || (event.EventType == Type::TouchMove && AllowUserRotation))
        Bouquet->ShowFallLeafFXOnRotate(event.TouchDelta);
    if (event.EventType == Type::ButtonRevert_Click) GetMinigame().Services().Play(Config().undoSound);
    GuidedController::OnMainPanelEvent(event);
}

void MinigameController::Update() {
    if (!Flights) return;
    const float seconds = Engine::App().clock.Delta();
    Flights->Update(seconds);
    // The table stands still while the player can't turn it.
    IsRotorActive =
        AllowUserRotation && CurrentState() && CurrentState()->CurrentStage() == GameplayStateBase::Stage::Working;
    // Compares with the last known state, so the shadow is animated only when the bouquet gets its
    // first flower or loses its last one, not in each frame.
    if (hasFlowers != (Bouquet->GetCurrentAmountAllFlowers() > 0)) {
        hasFlowers = !hasFlowers;
        ShowShadow();
    }
    // The time may run far below 0. It counts only while `spinConfig` is set, and clearing that
    // pointer makes the table be restored just once.
    remainingSpinTime -= seconds;
    if (spinConfig && remainingSpinTime <= 0) {
        spinConfig = nullptr;
        RestoreTableConfig();
    }
    GuidedController::Update();
}

// Twigs are also left out if there are none to offer. A name that isn't listed here is never left
// out.
bool MinigameController::IsLeftOut(const std::string& state) const {
    if (state == "Decoration") return Environment().isDecorationStateSkippable || Environment().decorVariants.empty();
    if (state == "ChoosingVase") return Environment().isChoosingVaseStateSkippable;
    if (state == "Timelapse") return Environment().isTimelapseStateSkippable;
    return false;
}

void MinigameController::OnStepEntered(const std::string& from) {
    GuidedController::OnStepEntered(from);
    // Without the choice of a vase, the buttons of the previous step stay visible in the finale.
    const bool wasDecorated = !IsLeftOut("Decoration") && IsLeftOut("ChoosingVase");
    if (!wasDecorated || CurrentState()->StateName() != "Finalization") return;
    GetMinigame().Panel().ShowBack(true);
    GetMinigame().Panel().ShowApply(true);
}

// Plays the steps as a player would: waits until the step has been entered, fills the bouquet if
// flowers are being collected, and presses Apply. It ends after the choice of the vase, or at once
// in any other kind of step.
void MinigameController::TeleportToTimeLapse() {
    StartRoutine([this]() -> Engine::Routine {
        for (bool isLastChoice = false; !isLastChoice;) {
            // Becomes empty when the step is destroyed, so it can be tested after each wait.
            const Engine::Ref<GameplayStateBase> step(CurrentState());
            auto* collecting = dynamic_cast<CollectingGameplayState*>(step.Get());
            if (!collecting && !dynamic_cast<ChoosingState*>(step.Get())) co_return;
            isLastChoice = dynamic_cast<ChoosingVaseGameplayState*>(step.Get());
            // Fill() would add nothing before this, as AddFlower() works only in the stage
            // `Working`.
            co_await Engine::While([&] { return step && step->CurrentStage() == GameplayStateBase::Stage::Entering; });
            if (!step) co_return;
            if (collecting) collecting->Fill();
            step->OnUIEvent({.EventType = Type::ButtonApply_Click});
            // Waits until the old step is gone and the change is complete. Otherwise the next pass
            // could meet the same step again.
            co_await Engine::While([&] { return step || IsSwitching(); });
        }
    });
}

// With `spinConfig` cleared, Update() can't restore the table later and so undo what the new step
// has set. An unknown name gives null.
TableState* MinigameController::MakeState(const std::string& state, Engine::SceneObject& object) {
    spinConfig = nullptr; // the new step sets the table itself
    if (state == "Collecting") return &object.Add<CollectingGameplayState>();
    if (state == "Decoration") return &object.Add<DecorationGameplayState>();
    if (state == "ChoosingVase") return &object.Add<ChoosingVaseGameplayState>();
    if (state == "Timelapse") return &object.Add<TimelapseGameplayState>();
    if (state == "Finalization") return &object.Add<FinalizationGameplayState>();
    return nullptr;
}

} // namespace QuonMinigames::Florist
