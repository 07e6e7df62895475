#include "rooms/boxes/UnpackingAction.h"

#include "engine/app/Application.h"
#include "engine/input/Collider2D.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/window/Screen.h"
#include "rooms/boxes/RoomObjectDraggable.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/objects/RoomEffects.h"
#include "rooms/objects/SoundModule.h"
#include "ui/frames/UiManager.h"
#include "ui/tutorials/TutorialWindow.h"

namespace Dodi {

using enum BoxSettingsStep::BehaviourType;

namespace {

constexpr int BoughtObjectId = 1;

/// Returns the point that the hand of the tutorial shows.
Base::Vector3 TutorialPointOf(const Engine::SceneObject& object) {
    if (const auto* marker = object.FindDescendant("BoxTapTarget")) return marker->Position();
    const auto* collider = object.GetBelow<Engine::Collider2D>();
    if (!collider) return object.Position();
    const Base::Vector2 middle = collider->Bounds().Center();
    return {middle.x, middle.y};
}

/// Plays animations of the box; each replaces the previous one at once. An empty name ends the list.
void Play(const RoomObject& box, const std::vector<std::string>& names) {
    for (const std::string& name : names) {
        if (name.empty()) return;
        box.Animations().PlayAnimation(name, 0, false);
        Engine::App().haptics.Play(Engine::Haptic::Heavy);
    }
}

std::string ResultOf(const BoxSettingsStep& step) {
    if (step.Type == PlayAnimation) return "OpenBox";
    if (step.Type == OpenDependencyObjects) return "";
    return (step.WithDrag() ? "DraggableObject_" : "NonDraggableObject_") + std::to_string(step.TargetRoomObjectSlotId);
}

} // namespace

void BoxSettingsStep::Describe(Base::Fields& f) {
    FIELDS(f, Type, PlayAnimationWaitGessture, AnimationSequence, RoomObjectSlotId, TargetRoomObjectSlotId,
           DragRoomObjectSlotId, FlyAnimationName, IdleAnimationName, tapTutorialCode, dragTutorialCode,
           isTapTutorialAdditional, isDragTutorialAdditional);
}

UnpackingAction::UnpackingAction(Room& room, BoxSettings boxSettings, const Engine::SceneObject* dragSlotPrefab)
    : room(&room), settings(std::move(boxSettings)), dragSlotPrefab(dragSlotPrefab) {}

UnpackingAction::~UnpackingAction() { DestroyDragSlots(); }

void UnpackingAction::Start(std::function<void()> onFinish) {
    onFinishCallback = std::move(onFinish);
    UiManager::Instance()->Tutorials->Show("TutorialWindow", [this](BaseFrame* frame) {
        tutorialWindow = dynamic_cast<TutorialWindow*>(frame);
        if (!tutorialWindow) return OnSkipButtonClicked(); // without tutorials the player would not know what to do
        if (running.IsRunning()) return;
        tutorialWindow->Skip().Hide(true);
        running.Start(room.Get(), [this]() -> Engine::Routine {
            if (co_await Run()) co_return;
            co_await Engine::NextFrame(); // lets running.Start() return: the skip may destroy this action
            OnSkipButtonClicked();        // Run() has failed: the room has no such box
        });
    });
}

RoomObject& UnpackingAction::Box() const { return boxSlot->GetObjectById(BoughtObjectId); }

Engine::Routine UnpackingAction::Run() {
    boxSlot = &room->GetRoomSlot(settings.BoxSlotId);
    disappearing = Box().Animations().OnCompleteAnimation.Subscribe([this](const std::string& name, int) {
        if (name == AnimationModule::DisappearAnimation) boxSlot->Object().SetActive(false);
    });
    room->BuyRoomSlot(*boxSlot, Box());
    co_await Engine::While([this] { return boxSlot->IsAppearSequenceInProgress(); });
    tutorialWindow->Skip().Show();
    skipping = tutorialWindow->Skip().Clicked.Subscribe([this] { OnSkipButtonClicked(); });

    for (currentStep = 0; currentStep < settings.StateEntries.size(); ++currentStep) {
        const Step& step = settings.StateEntries[currentStep];
        room->Host().ReportUnpacking(Base::NameOf(step.Type), ResultOf(step));

        if ((step.Type == PlayAnimation && step.PlayAnimationWaitGessture) || step.Type == OpenNextObjectWithDrag) {
            bool isTapped = !Box().Object().GetBelow<Engine::Collider2D>(); // a box without a collider needs no tap
            const auto tap = Box().Clicked.Subscribe([&](RoomObject&) { isTapped = true; });
            Box().SetClickableComponentEnabled(true);
            const auto showHand = [&] {
                tutorialWindow->ShowTapTutorial(TutorialPointOf(Box().Object()), step.tapTutorialCode,
                                                step.isTapTutorialAdditional);
            };
            showHand();
            const Base::Connection resizing = Engine::App().screen.Changed.Subscribe(showHand);
            co_await Engine::Until([&] { return isTapped; });
            tutorialWindow->HideTutorial();
            Box().SetClickableComponentEnabled(false);
        }
        if (step.Type == PlayAnimation || step.Type == OpenNextObjectWithDrag) Play(Box(), step.AnimationSequence);
        if (step.WithDrag()) {
            LetPlayerDrag(step);
            co_await Engine::Until([this] { return !draggable || draggable->IsDone(); });
            tutorialWindow->HideTutorial();
            DestroyDragSlots();
        }
        if (step.Type == PackNextObjectWithDrag) Play(Box(), step.AnimationSequence);
        if (step.Type == OpenNextObjectWithDrag) OpenObject(step.TargetRoomObjectSlotId);
        if (step.Type == OpenNextObject || step.Type == OpenDependencyObjects) OpenObject(step.RoomObjectSlotId);
    }
    Complete();
}

void UnpackingAction::OpenObject(int slotId, bool withoutPresentation) {
    RoomObjectSlot* slot = room->TryGetRoomSlot(slotId);
    RoomObject* object = slot ? slot->TryGetObjectById(BoughtObjectId) : nullptr;
    if (!object) return Engine::Log::Error(slot ? "Fail to BuyRoomSlot" : "roomObjectSlot not found");
    if (object->Active) return;
    room->BuyRoomSlot(*slot, *object, withoutPresentation);
    for (auto* fire : slot->Object().GetAllBelow<RoomObjectEffectFireplace>()) fire->PlayEffect();
}

// --- dragging

void UnpackingAction::LetPlayerDrag(const Step& step) {
    const bool isPacking = step.Type == PackNextObjectWithDrag;
    RoomObjectSlot* carrySlot = room->TryGetRoomSlot(step.DragRoomObjectSlotId);
    RoomObjectSlot* targetSlot = isPacking ? boxSlot.Get() : room->TryGetRoomSlot(step.TargetRoomObjectSlotId);
    RoomObject* carriedObject = carrySlot ? carrySlot->TryGetObjectById(BoughtObjectId) : nullptr;
    const RoomObject* originalObject = targetSlot ? targetSlot->TryGetObjectById(BoughtObjectId) : nullptr;
    if (!carriedObject || !originalObject || !dragSlotPrefab) return; // the object will appear without being dragged

    dragSlot = Engine::Copy(*dragSlotPrefab, &targetSlot->Object()).Get<RoomObjectDragSlot>();
    const Base::Vector2 target = dragSlot->Setup(*originalObject);
    draggable = &carrySlot->Object().Add<RoomObjectDraggable>();
    draggable->Setup(*carriedObject, target);
    draggable->SetShown(!isPacking);
    carriedObject->Animations().PlayAnimation(
        step.FlyAnimationName, 0, false,
        [carriedObject, idle = step.IdleAnimationName] { carriedObject->Animations().PlayAnimation(idle, 0, false); });
    if (isPacking) SetFire(step, true);
    const auto showHand = [this, &step, from = room->Object().WorldToLocal(TutorialPointOf(carriedObject->Object())),
                           to = room->Object().WorldToLocal({target.x, target.y})] {
        tutorialWindow->ShowDragTutorial(room->Object().LocalToWorld(from), room->Object().LocalToWorld(to),
                                         step.dragTutorialCode, step.isDragTutorialAdditional);
    };
    showHand();
    dragConnections += Engine::App().screen.Changed.Subscribe(showHand);
    dragConnections += draggable->OnDragged.Subscribe([this] { tutorialWindow->HideGesture(); });
    if (isPacking)
        dragConnections += draggable->OnDragged.SubscribeOnce([this, from = step.TargetRoomObjectSlotId] {
            draggable->SetShown(true);
            if (RoomObjectSlot* slot = room->TryGetRoomSlot(from)) slot->Object().SetActive(false);
        });
    const Engine::Ref<SoundModule> sounds = originalObject->Object().Get<SoundModule>();
    dragConnections += draggable->Snapped.Subscribe([this, isPacking, sounds](bool isSnapped) {
        if (isSnapped && sounds) sounds->PlaySound(RoomSoundType::Tap);
        if (!isPacking || !isSnapped) dragSlot->SetSnapped(isSnapped); // a box as the target stays visible
    });
}

void UnpackingAction::SetFire(const Step& step, bool isLit) const {
    const RoomObjectSlot* packed = room->TryGetRoomSlot(step.TargetRoomObjectSlotId);
    if (packed && packed->BoxEffect) packed->BoxEffect->Object().SetActive(isLit);
}

void UnpackingAction::DestroyDragSlots() {
    dragConnections.Clear();
    if (dragSlot) dragSlot->Object().Destroy();
    if (!draggable) return;
    draggable->Object().SetActive(false);
    draggable->Destroy();
}

// --- the end

void UnpackingAction::OnSkipButtonClicked() {
    running.Stop();
    DestroyDragSlots();
    for (std::size_t i = currentStep; i < settings.StateEntries.size(); ++i) {
        const Step& step = settings.StateEntries[i];
        if (room->TryGetRoomSlot(step.RoomObjectSlotId)) // not all steps open a slot
            OpenObject(step.RoomObjectSlotId, step.Type == PackNextObjectWithDrag);
        if (step.Type == PackNextObjectWithDrag) SetFire(step, false);
        if (step.WithDrag()) OpenObject(step.TargetRoomObjectSlotId);
    }
    if (const RoomObject* box = boxSlot ? boxSlot->TryGetObjectById(BoughtObjectId) : nullptr)
        box->Animations().TryPlayDisappearAnimation({});
    Complete();
}

void UnpackingAction::Complete() {
    if (tutorialWindow) {
        tutorialWindow->HideTutorial();
        tutorialWindow->Skip().Hide();
        UiManager::Instance()->Tutorials->Hide();
    }
    // The callback may destroy this action.
    if (const auto callback = std::exchange(onFinishCallback, nullptr)) callback();
}

} // namespace Dodi
