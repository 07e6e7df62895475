#pragma once

#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "rooms/RegisterRooms.h"
#include "rooms/boxes/UnpackingAction.h"
#include "rooms/config/RoomsData.h"
#include "rooms/room/RoomManager.h"
#include "sdk/RegisterSdk.h"
#include "tests/TestApplication.h"
#include "ui/RegisterUi.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

/// Fake sound manager that records what is played.
struct HeardSounds final : IRoomSoundManager {
    std::vector<std::string> played;
    std::string music;
    std::function<void()> finish;

    void PlayMusic(const std::string& sound, float) override { music = sound; }
    void Play(const std::string& sound, std::function<void()> onFinish) override {
        if (!sound.empty()) played.push_back(sound);
        if (onFinish) finish = std::move(onFinish);
    }
    void AddSoundList(std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>) override {}
    void RemoveSoundList(const std::shared_ptr<Modules::Sound::InterchangeableSoundConfigsHolder>&) override {}
};

/// Fixture that shows a room as in the game: with touches, windows and the real content. It is the living room by
/// default.
struct RoomOnScreen : testing::Test, RoomHost, IUISoundManager {
    TestApplication app{"build/content"};
    HeardSounds sounds;
    bool isCompleted = false, isInputEnabled = true;
    RoomManager* rooms = nullptr;
    UiManager* ui = nullptr;

    RoomOnScreen() {
        Modules::General::RegisterSdk(app.content);
        RegisterUi(app.content);
        RegisterRooms(app.content);
        app.scenes.Add("Touches").Add<Engine::EventDispatcher>();
        rooms = &Engine::Copy(*app.content.Load<RoomManager>("rooms/RoomManager"));
        ui = &UiManager::Create(rooms->RoomCamera.Get(), *this);
        rooms->SetRoomsData(RoomsData::Instance(), *this);
    }
    Room& Show(const Room::OpenedSlots& opened = {}, RoomType room = RoomType::LivingRoom21) {
        EXPECT_TRUE(rooms->Initialize(room, opened));
        return *rooms->CurrentRoom();
    }
    void Play(double seconds) {
        for (double time = 0; time < seconds; time += 0.02) app.RunFrame(0.02);
    }

    void Play(const std::string&) override {}
    /// Converts a point of the room to a position on the screen.
    Base::Vector2 At(float x, float y) const {
        return rooms->RoomCamera->WorldToScreen(rooms->CurrentRoom()->Object().LocalToWorld({x, y})).XY();
    }
    void Touch(Base::Vector2 point) {
        app.input.BeginTouch(1, point);
        Play(0.04);
        app.input.EndTouch(1, point);
        Play(0.04);
    }
    /// Returns a box with an object that the player drags to a slot; 10 is the slot of the plant. The box itself stands
    /// in slot 20, and slot 21 holds the object while it is dragged.
    static BoxSettings BoxWithAnObject(int slot = 10) {
        BoxSettingsStep takeOut;
        takeOut.Type = BoxSettingsStep::BehaviourType::OpenNextObjectWithDrag;
        takeOut.AnimationSequence = {"open"};
        takeOut.DragRoomObjectSlotId = 21;
        takeOut.TargetRoomObjectSlotId = slot;
        takeOut.FlyAnimationName = "fly";
        takeOut.IdleAnimationName = "hover";
        takeOut.tapTutorialCode = "room_box_tap";
        takeOut.dragTutorialCode = "room_box_drag";
        takeOut.isTapTutorialAdditional = takeOut.isDragTutorialAdditional = false;
        BoxSettingsStep goAway;
        goAway.AnimationSequence = {"disappear"};
        return {.BoxSlotId = 20, .StateEntries = {takeOut, goAway}};
    }

    IRoomSoundManager* Sounds() override { return &sounds; }
    bool IsRoomCompleted() override { return isCompleted; }
    void SetInputEnabled(const Engine::Component&, bool value) override { isInputEnabled = value; }
};

} // namespace Dodi
