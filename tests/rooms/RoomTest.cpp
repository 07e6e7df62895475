/*
 * Plays the life of a room on a simulated screen: objects are bought, swapped, touched, replayed
 * as a timelapse or dragged out of a box. A test opens a room first, acts through `rooms` or the
 * room itself, lets time pass with Play() and then reads ids, signals and sounds. Whatever is
 * checked without a Play() in between must already hold when the call returns. Signals gather in
 * one string that is emptied when read, so a check sees just what came since the last one. Changes
 * to the loaded original must be made before the room is opened.
 */
#include "engine/content/JsonFields.h"
#include "engine/drawing/BlendMode.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/window/Screen.h"
#include "match3/screen/guide/TutorialHand.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/objects/RoomEffects.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/RoomObjectCurtains.h"
#include "rooms/room/RoomObjectDependence.h"
#include "rooms/room/TimelapseController.h"
#include "tests/rooms/RoomOnScreen.h"

#include <gmock/gmock.h>

using namespace Dodi;
using testing::ElementsAre;

namespace {

// The ids of the slots, counted from 1, so Sofa is 5 and Lamp is 8. The same numbers stand in the
// signals ("5+") and in the JSON of the tests, so a new name must not shift the others. The enum
// is unscoped, as its values are passed where an int is expected.
enum Slot { Clean = 1, Walls, Floor, Window, Sofa, Rug, Table, Lamp };

struct RoomTest : RoomOnScreen {
    // Keeps the subscriptions alive after Open() has returned. Opening a second room in the same
    // test adds to them.
    Base::Connections connections;
    std::string signals; // signals of slots: "5+" started, "5!" appeared, "5." completed

    // Subscribes after Show() has returned, so signals raised while the room is being set up are
    // not recorded.
    Room& Open(const Room::OpenedSlots& opened = {}) {
        Room& room = Show(opened);
        connections += room.AppearSequenceStarted.Subscribe([&](RoomObjectSlot& slot, auto) { LogSignal('+', slot); });
        connections += room.AppearSequenceFinished.Subscribe([&](RoomObjectSlot& slot) { LogSignal('!', slot); });
        connections += room.AppearSequenceFullyCompleted.Subscribe([&](RoomObjectSlot& slot) { LogSignal('.', slot); });
        return room;
    }
    // The number must come first: it makes a string, to which the two characters are appended,
    // while `mark + ' '` alone would add their codes. Each entry ends with a blank, which the
    // expected texts must contain too.
    void LogSignal(char mark, const RoomObjectSlot& slot) { signals += std::to_string(slot.AnalyticsId) + mark + ' '; }
    /// Returns and forgets the signals of the slots.
    std::string TakeSignals() { return std::exchange(signals, ""); }
    /// Returns the id of the object that the slot shows, or will show when it has appeared. 0 is the old one.
    int ShownObject(int slot) { return rooms->CurrentRoom()->GetRoomSlot(slot).GetActiveObject()->Id; }
    /// Returns the ids of all objects that can be seen in the slot now.
    std::vector<int> VisibleObjects(int slot) {
        std::vector<int> ids;
        // The ids keep the order of RoomObjects, and ElementsAre compares in that order. While one
        // object replaces another, both can be in the list.
        for (auto& object : rooms->CurrentRoom()->GetRoomSlot(slot).RoomObjects)
            if (object->Object().IsLive()) ids.push_back(object->Id);
        return ids;
    }
};

TEST_F(RoomTest, ShowsBoughtObjectsAndOtherwiseOldOnes) {
    Room& room = Open({{Sofa, 2}, {Walls, 1}});
    Play(0.1);
    EXPECT_THAT(VisibleObjects(Sofa), ElementsAre(2));
    EXPECT_THAT(VisibleObjects(Walls), ElementsAre(1));
    EXPECT_THAT(VisibleObjects(Lamp), ElementsAre(0));
    EXPECT_TRUE(room.GetRoomSlot(Sofa).IsOpen());
    EXPECT_FALSE(room.GetRoomSlot(Lamp).IsOpen());
    // A slot that still shows its old object must count as loaded too, or whoever waits for the
    // whole room would wait for a purchase.
    EXPECT_TRUE(room.GetRoomSlot(Lamp).Ready().IsLoaded());
    EXPECT_EQ(sounds.music, "LivingRoomMusic");
    // No slot has the id 77. The lookup throws instead of returning a null that each caller would
    // have to check.
    EXPECT_THROW(room.GetRoomSlot(77), std::runtime_error);
    EXPECT_THROW(rooms->Initialize(RoomType::Garden, {}), std::runtime_error) << "an unknown room must be refused";
    // std::invalid_argument is a std::logic_error, not a std::runtime_error, so this check tells a
    // meaningless argument from a room that cannot be found.
    EXPECT_THROW(rooms->Initialize(RoomType::None, {}), std::invalid_argument);
}

TEST_F(RoomTest, OpensWithoutAMissingObject) {
    // The sofa has no object 99, as could happen with an old save. The slot falls back to object
    // 0, and the bad entry must not keep the walls from opening.
    Open({{Sofa, 99}, {Walls, 1}});
    EXPECT_THAT(VisibleObjects(Sofa), ElementsAre(0));
    EXPECT_THAT(VisibleObjects(Walls), ElementsAre(1));
}

TEST_F(RoomTest, QuestAddsAnObjectAndThePlayerCanTryOthers) {
    Room& room = Open();
    EXPECT_THROW(rooms->ChangeRoomObject(Sofa, 2), std::runtime_error)
        << "objects must not change before the first one was bought";

    // No time passes before the next checks: the start signal, the progress flag and the sound
    // must all be there when the call returns.
    rooms->BuyRoomSlot(Sofa, 1);
    EXPECT_EQ(TakeSignals(), "5+ ");
    EXPECT_TRUE(room.IsAppearSequenceInProgress());
    EXPECT_THAT(sounds.played, ElementsAre("DefaulRoomObjectAppear"));
    Play(3);
    EXPECT_EQ(TakeSignals(), "5! 5. ") << "the appearance must be completed after a moment";
    EXPECT_THAT(VisibleObjects(Sofa), ElementsAre(1)) << "only the new object may be visible";

    rooms->ChangeRoomObject(Sofa, 1);
    EXPECT_EQ(TakeSignals(), "") << "the shown object must not appear again";
    // Object 3 is interrupted after 0.1 seconds by object 2. Both changes raise "5+", but "5!" and
    // "5." come only once, for the object that remains.
    rooms->ChangeRoomObject(Sofa, 3);
    Play(0.1);
    rooms->ChangeRoomObject(Sofa, 2); // while the previous one still appears
    Play(4);
    EXPECT_EQ(ShownObject(Sofa), 2);
    EXPECT_THAT(VisibleObjects(Sofa), ElementsAre(2));
    EXPECT_EQ(TakeSignals(), "5+ 5+ 5! 5. ") << "both changes must end together";

    // The last argument leaves out the presentation. The object must then be visible at once,
    // without a Play() before the check.
    room.BuyRoomSlot(room.GetRoomSlot(Lamp), room.GetRoomSlot(Lamp).GetObjectById(1), true);
    EXPECT_EQ(TakeSignals(), "") << "without a presentation no signal may be raised";
    EXPECT_THAT(VisibleObjects(Lamp), ElementsAre(1));
}

TEST_F(RoomTest, SomeObjectsExistFromTheStart) {
    // Changes the loaded original before Open(), since the room takes its preset objects from
    // there. The pointer is held until the end of the test.
    const auto original = app.content.Load<Room>("rooms/LivingRoom21/Room");
    // Slot 5 gets an object that exists. Slot 8 asks for variant 9, which it does not have, and
    // must stay with object 0.
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"preSetRoomObjects": [{"slotId": 5, "variant": 2}, {"slotId": 8, "variant": 9}]})", *original));
    Room& room = Open();
    EXPECT_EQ(ShownObject(Sofa), 2);
    EXPECT_EQ(ShownObject(Lamp), 0) << "an unknown object must not be shown";
    EXPECT_THAT(sounds.played, ElementsAre()) << "objects that are there from the start must make no sound";
    Play(3);
    EXPECT_EQ(TakeSignals(), "");
    std::string touched;
    const auto connection = room.RoomObjectClicked.Subscribe([&](RoomObject& object) { touched += object.ToText(); });
    Touch(At(14, -256)); // the sofa
    // Something behind the sofa may well take this touch, so only the absence of the sofa's name
    // is checked, not that nothing was touched.
    EXPECT_EQ(touched.find("Sofa"), touched.npos) << "an object that takes no touches must let them through";
}

TEST_F(RoomTest, NewWallIsPaintedOverTheOldOne) {
    Open();
    rooms->BuyRoomSlot(Walls, 2);
    // After 0.6 seconds the new wall covers only a part of the old one, so both must be live.
    // Removing the old wall any earlier would leave a gap.
    Play(0.6);
    EXPECT_THAT(VisibleObjects(Walls), ElementsAre(0, 2));
    Play(1);
    EXPECT_THAT(VisibleObjects(Walls), ElementsAre(2));
}

TEST_F(RoomTest, SlotDefinesAppearanceAndAccompanyingAnimations) {
    RoomObjectSlot& sofa = Open().GetRoomSlot(Sofa);
    // The cat stands outside the room, so the effect can find its slot only by the reference that
    // is set below.
    auto& clips = app.scenes.Add("cat").Add<Engine::ClipPlayer>();
    // An empty clip will do, because the test asks only for the name of the current clip.
    clips.Add("lie down", std::make_shared<Engine::Clip>());
    auto& cat = clips.Object().Add<RoomObjectSlotEffect>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"clip": "lie down"})", cat));
    *static_cast<Engine::Ref<RoomObjectSlot>*>(Base::FindField(cat, "roomObjectSlot").field) = &sofa;
    *static_cast<Engine::Ref<Engine::ClipPlayer>*>(Base::FindField(cat, "slotAnimation").field) = &clips;
    Play(0.1);
    std::string played;
    // Reports the animations that the new object starts during SetActiveObject() itself. The
    // subscription comes first, to catch the very first one, and ends with the lambda, so what is
    // played later is not recorded.
    const auto change = [&](int id, bool isInTimelapse) {
        RoomObject& next = sofa.GetObjectById(id);
        const Base::Connection animations =
            next.Animations().OnPlayAnimation.Subscribe([&](auto& name, int) { played += name + ' '; });
        sofa.SetActiveObject(next, AppearSequenceMode::None, true, isInTimelapse);
        return std::exchange(played, "");
    };
    EXPECT_EQ(change(1, false), "appear ");
    EXPECT_EQ(clips.Current(), "") << "the resting animation must wait for the end of the appearance";
    Play(3);
    EXPECT_EQ(clips.Current(), "lie down");
    // From here on a new object skips "appear" and goes straight to "idle". More animations may
    // follow within the same call, hence StartsWith.
    sofa.IsNeedIdleInsteadAppeared = true;
    EXPECT_THAT(change(2, true), testing::StartsWith("idle "));
    Play(3);
    // This flag outweighs the previous one, but only in a timelapse: change(1, true) plays
    // "appear", while change(3, false) still begins with "idle".
    sofa.IsNeedAppearInTimelapse = true;
    EXPECT_EQ(change(1, true), "appear ");
    EXPECT_THAT(change(3, false), testing::StartsWith("idle "));
    Play(3);
    sofa.Type = RoomObjectType::Static; // in slots of quests the old object always plays "disappear"
    sofa.ReplaceMode = true;
    // Object 3 is shown when the loop begins. The first round replaces 3 by 1 and expects the old
    // one to idle, the second replaces 1 by 2 and expects it to disappear. The new id must differ
    // from the shown one in both rounds.
    for (const bool usesDisappear : {false, true}) {
        sofa.IsReplaceModeUseDisappear = usesDisappear;
        // Must be fetched before the change, as afterwards GetActiveObject() returns the new
        // object.
        RoomObject& old = *sofa.GetActiveObject();
        // Writes to the same string as change(), so the order of the entries also proves that the
        // old object begins before the new one.
        const Base::Connection oldAnimations =
            old.Animations().OnPlayAnimation.Subscribe([&](auto& name, int) { played += "old " + name + ' '; });
        EXPECT_THAT(change(usesDisappear ? 2 : 1, false),
                    testing::StartsWith(usesDisappear ? "old disappear " : "old idle "));
        Play(3);
    }
}

TEST_F(RoomTest, AccompanyingAnimationsWaitUntilTheObjectIsBought) {
    const auto original = app.content.Load<Room>("rooms/LivingRoom21/Room");
    Engine::SceneObject& slot = original->GetRoomSlot(Sofa).Object();
    // The player is added to the slot of the original, so that a room opened later has one of its
    // own.
    auto& curtains = slot.Add<Engine::ClipPlayer>();
    const auto opening = std::make_shared<Engine::Clip>();
    // Much longer than the 0.1 seconds played below, so a time of 2 cannot be reached by normal
    // playing.
    opening->length = 2;
    curtains.Add("open", opening);
    auto& effect = slot.Add<RoomObjectSlotEffect>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"clip": "open"})", effect));
    *static_cast<Engine::Ref<Engine::ClipPlayer>*>(Base::FindField(effect, "slotAnimation").field) = &curtains;
    const auto slotAnimation = [&](const Room::OpenedSlots& opened) {
        // Reads the player of the opened room. `curtains` belongs to the original and would not
        // show what happens there.
        const auto& clips = *Open(opened).GetRoomSlot(Sofa).Object().Get<Engine::ClipPlayer>();
        Play(0.1);
        return std::pair(clips.Current(), clips.Time());
    };
    EXPECT_EQ(slotAnimation({}).first, "");
    // An object bought in an earlier session must not open the curtains again: the clip is current
    // but already at its end.
    const auto [clip, time] = slotAnimation({{Sofa, 1}});
    EXPECT_EQ(clip, "open");
    EXPECT_GE(time, 2) << "the animation must have begun long before";
}

TEST_F(RoomTest, AppearanceIsReportedEvenIfTheRoomCloses) {
    Room& room = Open();
    rooms->BuyRoomSlot(Sofa, 1);
    // Drops the "5+ " of the purchase, so that the next check sees only what closing causes.
    TakeSignals();
    // Closing cuts the appearance short. "5!" must come at once, since whoever waits for it would
    // otherwise wait forever. "5." does not follow, not even when time goes on.
    room.Object().SetActive(false);
    EXPECT_EQ(TakeSignals(), "5! ");
    Play(2);
    EXPECT_EQ(TakeSignals(), "");
}

TEST_F(RoomTest, LockedObjectsIgnoreTouches) {
    Room& room = Open({{Sofa, 1}, {Walls, 1}});
    int touched = 0;
    std::string lastTouched;
    const auto connection = room.RoomObjectClicked.Subscribe([&](RoomObject& object) {
        lastTouched = object.ToText();
        ++touched;
    });
    // Returns the number of touches reported since the last call and sets it back to 0, so the
    // checks do not depend on each other.
    const auto touch = [&] {
        Touch(At(14, -256)); // the sofa
        return std::exchange(touched, 0);
    };
    Play(0.1);
    EXPECT_EQ(touch(), 1);
    EXPECT_EQ(lastTouched, "ID: 5 | LivingRoom21.Sofa.1");
    Touch(At(396, -200)); // where the lamp will stand
    EXPECT_EQ(std::exchange(touched, 0), 1);
    EXPECT_NE(lastTouched.find("Wall"), std::string::npos)
        << lastTouched << ": the wall must take the touch, since there is no lamp yet";
    // Locks are kept by name. After "box" is released the room is still locked by
    // "roomFinishFlow", and touches return only when both are gone.
    rooms->DisableRoomClickableComponents("box");
    rooms->DisableRoomClickableComponents("roomFinishFlow");
    EXPECT_TRUE(rooms->IsBlockInput());
    rooms->EnableRoomClickableComponents("box");
    EXPECT_EQ(touch(), 0);
    rooms->EnableRoomClickableComponents("roomFinishFlow");
    EXPECT_EQ(touch(), 1);

    rooms->BuyRoomSlot(Lamp, 1);
    EXPECT_EQ(touch(), 0) << "objects must take no touches while a new one appears";
    Play(0.5);
    // Places the rug while the lamp is still appearing. The two overlap, and the silent one must
    // not leave the room locked after the lamp has finished.
    room.BuyRoomSlot(room.GetRoomSlot(Rug), room.GetRoomSlot(Rug).GetObjectById(1), true); // without signals
    Play(4);
    EXPECT_EQ(touch(), 1);
}

TEST_F(RoomTest, FinishedRoomIsShownAgainFromTheOldState) {
    // Pairs of slot and object. The window and the sofa have other variants than 1, which shows
    // that the timelapse brings back the chosen objects and not just the first ones.
    const Room::OpenedSlots allSlots{{1, 1}, {2, 1}, {3, 1}, {4, 2}, {5, 3}, {6, 1}, {7, 1}, {8, 1}, {9, 1}, {10, 1}};
    Open(allSlots);
    bool isDone = false;
    rooms->PlayCurtains([&] { isDone = true; });
    EXPECT_FALSE(isDone);
    Play(3);
    // The flag is reset here because the timelapse uses it again.
    EXPECT_TRUE(std::exchange(isDone, false));

    // Input must be locked and the old objects must be back before the first frame, or the
    // finished room would flash up.
    rooms->StartCurrentRoomTimelapse([&] { isDone = true; });
    EXPECT_FALSE(isInputEnabled);
    EXPECT_EQ(ShownObject(Sofa), 0) << "the show must begin with the old objects";
    Play(0.5);
    EXPECT_EQ(ShownObject(Clean), 1) << "the rubbish must disappear first";
    EXPECT_EQ(ShownObject(Sofa), 0);
    Play(14);
    EXPECT_TRUE(isDone);
    EXPECT_TRUE(isInputEnabled);
    for (auto [slot, object] : allSlots) EXPECT_THAT(VisibleObjects(slot), ElementsAre(object)) << slot;

    EXPECT_EQ(sounds.music, "") << "the music must pause during the fanfare";
    // Ends the fanfare by hand. The music must return through this event and not through time
    // passing.
    sounds.finish();
    EXPECT_EQ(sounds.music, "LivingRoomMusic");

    // Starts without a callback and is cut off by unloading. An empty callback must be accepted,
    // and the lock on input must not outlive the room.
    rooms->StartCurrentRoomTimelapse({});
    rooms->UnloadCurrentRoom();
    EXPECT_TRUE(isInputEnabled) << "the input must be enabled again when the room is closed";
}

TEST_F(RoomTest, TimelapseDoesNotWaitForWhatHasNotBeenBought) {
    Open({});
    bool isDone = false;
    // Nothing was bought, so no step has an object to present. The steps must be skipped, or the
    // callback would never come.
    rooms->StartCurrentRoomTimelapse([&] { isDone = true; });
    Play(2);
    EXPECT_TRUE(isDone);
}

TEST_F(RoomTest, TimelapseWithoutConfigShowsSlotsInTurn) {
    Room& room = Open({{1, 1}, {2, 1}, {5, 3}});
    // Builds the sequence from the slots themselves. The bought ids 1, 2 and 5 have gaps, which
    // must not stop it.
    room.Object().Get<TimelapseController>()->CreateOrderedSequence();
    bool isDone = false;
    rooms->StartCurrentRoomTimelapse([&] { isDone = true; });
    EXPECT_EQ(ShownObject(Sofa), 0);
    // The length of this sequence is not fixed, so time goes on second by second until the
    // callback comes. The limit of 60 turns a hanging timelapse into a failure.
    for (int seconds = 0; !isDone && seconds < 60; ++seconds) Play(1);
    EXPECT_TRUE(isDone);
    Play(2);
    EXPECT_EQ(ShownObject(Sofa), 3);
    EXPECT_EQ(ShownObject(Clean), 1);
}

// Adds a running box to the room test. Begin() opens an empty room and starts the unpacking,
// Unpack() also expects the box in slot 20 to be visible. The fixture receives the reports itself,
// by overriding ReportUnpacking().
struct BoxTest : RoomTest {
    std::unique_ptr<UnpackingAction> unpacking;
    std::vector<std::string> reports;
    bool isDone = false;

    void Begin(BoxSettings settings) {
        Open();
        // The action takes the current room by reference, so Open() must come first.
        unpacking = std::make_unique<UnpackingAction>(*rooms->CurrentRoom(), std::move(settings),
                                                      rooms->RoomObjectDragSlotPrefab.Get());
        unpacking->Start([this] { isDone = true; });
        Play(1);
    }
    void Unpack(BoxSettings settings = BoxWithAnObject()) {
        Begin(std::move(settings));
        EXPECT_THAT(VisibleObjects(20), ElementsAre(1)) << "the box must be visible";
    }
    void ReportUnpacking(const std::string& action, const std::string& result) override {
        reports.push_back(action + " " + result);
    }
};

TEST_F(BoxTest, PlayerCarriesAPlantFromItsBoxToItsPlace) {
    Unpack();
    Touch(At(270, -700)); // the box
    // Gives the box time to open and the plant time to rise to (270, -410), where carry() picks it
    // up.
    Play(6);
    // Drags without letting go. The pause at each point lets the room react to the finger there
    // before it moves on.
    const auto carry = [&](std::initializer_list<Base::Vector2> path) {
        app.input.BeginTouch(1, At(270, -410)); // the plant above its box
        for (const Base::Vector2 point : path) {
            app.input.MoveTouch(1, At(point.x, point.y));
            Play(0.6);
        }
    };
    const auto release = [&](Base::Vector2 point) {
        app.input.EndTouch(1, At(point.x, point.y));
        Play(5);
    };
    carry({{100, 300}});
    release({100, 300});
    EXPECT_EQ(ShownObject(10), 0) << "a plant released elsewhere must fly back";
    // Slot 21 holds the plant while it is carried. Back at x = 270 it stands above the box again
    // and can be picked up once more.
    EXPECT_NEAR(rooms->CurrentRoom()->GetRoomSlot(21).Object().LocalPosition().x, 270, 2);

    // Passing over the place gives the vibration but must not plant anything: what counts is where
    // the finger is released.
    carry({{-390, -200}, {100, 300}}); // over its place, and on to another
    EXPECT_THAT(app.haptics.Played(), testing::Contains(Engine::Haptic::Success)) << "reaching the target must vibrate";
    release({100, 300});
    EXPECT_FALSE(isDone);
    carry({{-390, -200}});
    release({-390, -200});
    EXPECT_EQ(ShownObject(10), 1);
    EXPECT_TRUE(isDone);
    // The two failed attempts leave no report. The drag is reported before the animation that
    // follows it.
    EXPECT_THAT(reports, ElementsAre("OpenNextObjectWithDrag DraggableObject_10", "PlayAnimation OpenBox"));
    Play(1);
    EXPECT_THAT(VisibleObjects(20), ElementsAre()) << "the box must have disappeared";
}

/// The room then has another scale.
TEST_F(BoxTest, PlayerUnfoldsThePhoneWhileTheyUnpack) {
    const Base::Vector2 folded(1080, 2400), unfolded(1812, 2176);
    app.screen.SetSize(folded);
    Unpack();
    // Goes from the screen through the camera into the room, because positions on the screen
    // cannot be compared once the size has changed.
    const auto placeOfHand = [this] { // in the room
        const auto& hand = *ui->Tutorials->Served()->Object().GetBelow<Puzzle::Match3::TutorialHand>();
        const Base::Vector2 point = Engine::Hand::PlaceOf(hand.Object(), {}).value();
        const Base::Vector3 worldPoint = rooms->RoomCamera->ScreenToWorld({point.x, point.y, 0});
        return rooms->CurrentRoom()->Object().WorldToLocal(worldPoint).XY();
    };
    const Base::Vector2 handBefore = placeOfHand();
    app.screen.SetSize(unfolded);
    Play(0.1);
    EXPECT_LT((placeOfHand() - handBefore).Length(), 60) << "the hand must still show the box";
    Touch(At(270, -700)); // the box
    Play(6);
    // The points are worked out by At() at each call, so they fit the screen size of that moment.
    // Storing them across SetSize() would miss the plant.
    const auto carry = [&](Base::Vector2 from, Base::Vector2 to) {
        app.input.BeginTouch(1, from);
        app.input.MoveTouch(1, to);
        Play(0.6);
        app.input.EndTouch(1, to);
        Play(5);
    };
    // The plant flies back on the unfolded screen and the phone is folded afterwards, so the place
    // above the box must hold in the room and not on the screen.
    carry(At(270, -410), At(100, 300)); // the plant flies back
    app.screen.SetSize(folded);
    Play(2);
    EXPECT_NEAR(rooms->CurrentRoom()->GetRoomSlot(21).Object().LocalPosition().x, 270, 2)
        << "the plant must stay above its box";
    carry(At(270, -410), At(-390, -200));
    EXPECT_TRUE(isDone) << "the plant must be accepted at its place in the room";
}

TEST_F(BoxTest, BoxIsDoneWithItsLastStepWhileItsObjectStillAppears) {
    using enum BoxSettingsStep::BehaviourType;
    Unpack({.BoxSlotId = 20,
            .StateEntries = {{.Type = PlayAnimation,
                              .PlayAnimationWaitGessture = true,
                              .AnimationSequence = {"open", "tap", "", "disappear"}},
                             {.Type = OpenNextObject, .PlayAnimationWaitGessture = true, .RoomObjectSlotId = 10}}});
    EXPECT_FALSE(isDone);
    // Earlier steps may have vibrated already, so only the difference is checked.
    const auto before = app.haptics.Played().size();
    // One touch must carry the box through both steps. No Play() follows, so the callback has to
    // come within the touch itself.
    Touch(At(270, -700));
    EXPECT_TRUE(isDone);
    EXPECT_TRUE(rooms->CurrentRoom()->GetRoomSlot(10).IsPresented())
        << "the object must still be appearing when the callback is called";
    EXPECT_TRUE(rooms->CurrentRoom()->GetRoomSlot(20).GetObjectById(1).Animations().IsPlayingAnimation("tap"));
    EXPECT_EQ(app.haptics.Played().size(), before + 2);
    Play(3);
    // The sequence above does contain "disappear", yet without a step that plays it the box
    // remains.
    EXPECT_THAT(VisibleObjects(20), ElementsAre(1)) << "without a step for it, the box must stay";
}

TEST_F(BoxTest, SkippingTheBoxShowsEverythingImmediately) {
    BoxSettings settings = BoxWithAnObject();
    // A second object makes sure that skipping works through all remaining steps and not just the
    // next one.
    settings.StateEntries.push_back({.Type = BoxSettingsStep::BehaviourType::OpenNextObject, .RoomObjectSlotId = Lamp});
    Unpack(settings);
    unpacking->OnSkipButtonClicked();
    EXPECT_TRUE(isDone);
    Play(2);
    EXPECT_EQ(ShownObject(10), 1);
    EXPECT_EQ(ShownObject(Lamp), 1);
    EXPECT_THAT(VisibleObjects(20), ElementsAre());
}

TEST_F(BoxTest, MissingBoxShowsEverythingImmediately) {
    BoxSettings settings = BoxWithAnObject();
    settings.BoxSlotId = 77;
    // Calls Begin() directly, since Unpack() would expect a visible box. Without slot 77 there is
    // nothing to touch, so the object must come without the player.
    Begin(settings);
    EXPECT_TRUE(isDone);
    EXPECT_EQ(ShownObject(10), 1);
}

TEST_F(RoomTest, SlotFollowsItsMaster) {
    auto roomTemplate = Engine::Scenes::MakeTemplate("room");
    // Adds a slot with the objects 0, 1 and 2, where 0 is the old one. The scene objects own the
    // components, and the lists only refer to them. The first call also creates the room.
    const auto addSlot = [&](const char* name, int id, RoomObjectType type) -> RoomObjectSlot& {
        auto& slot = roomTemplate->AddChild(name).Add<RoomObjectSlot>();
        slot.AnalyticsId = id;
        slot.Type = type;
        for (int i = 0; i < 3; ++i) {
            auto& object = slot.Object().AddChild(std::to_string(i)).Add<RoomObject>();
            object.Id = i;
            slot.RoomObjects.push_back(&object);
        }
        roomTemplate->GetOrAdd<Room>().RoomSlots.push_back(&slot);
        return slot;
    };
    auto& master = addSlot("Sofa", 1, RoomObjectType::Setup);
    auto& cushions = addSlot("Cushions", 2, RoomObjectType::None);
    auto& dependence = cushions.Object().Add<RoomObjectDependence>();
    dependence.MasterSlot = &master;
    // Object 1 of the master brings object 2 of the cushions. Object 2 of the master has no entry,
    // so the cushions fall back to 0 with it.
    dependence.Dependencies = {{master.RoomObjects[1], cushions.RoomObjects[2]}};
    std::string pairs;
    for (const auto& pair : dependence.GetMasterSlotRoomObjects()) pairs += pair.ToText() + "; ";
    // Lists the pairs that are still undecided. Object 1 of the master has its partner and the old
    // objects are left out, which leaves object 2 with the cushions 1 and 2.
    EXPECT_EQ(pairs, "ID: 1 | None.Sofa.2 -> ID: 2 | None.Cushions.1; "
                     "ID: 1 | None.Sofa.2 -> ID: 2 | None.Cushions.2; ");

    // In the copy, the dependence must lead to the slots of the copy. If it still pointed to the
    // template, changes of the new room's sofa would not reach the cushions.
    Room& room = Engine::Copy(*roomTemplate->Get<Room>());
    // Only slot 1 is passed as opened. The cushions get their object 2 from the master alone, and
    // their type changes from None to Dependence.
    room.Initialize(*this, {{1, 1}});
    EXPECT_EQ(room.GetRoomSlot(2).Type, RoomObjectType::Dependence);
    const auto shownCushions = [&] { return room.GetRoomSlot(2).GetActiveObject()->Id; };
    EXPECT_EQ(shownCushions(), 2);
    room.ChangeRoomObject(room.GetRoomSlot(1), room.GetRoomSlot(1).GetObjectById(2));
    EXPECT_EQ(shownCushions(), 0) << "the dependent slot must be empty";
    room.ChangeRoomObject(room.GetRoomSlot(1), room.GetRoomSlot(1).GetObjectById(1));
    EXPECT_EQ(shownCushions(), 2);
}

TEST_F(RoomTest, SortingOrderCanBeOverridden) {
    auto& object = app.scenes.Add("thing");
    auto& visual = object.Add<AnimatedVisualComponent>();
    auto& part = object.AddChild("part").Add<AnimatedVisualComponent>();
    visual.subRenderers = {&part};
    // The order is 100 times the given one, plus 20 after LocalOrderToFront(). Parts follow in steps of 1.
    visual.overrideSortingOrder = 3;
    // The override wins over the 7 given here: 3 * 100 + 20 = 320, and the part follows with 321.
    visual.SetSortingOrder(7);
    visual.LocalOrderToFront();
    EXPECT_EQ(visual.SortingOrder(), 320);
    EXPECT_EQ(part.SortingOrder(), 321);
    visual.overrideSortingOrder = -2; // behind everything
    visual.LocalOrderToFront();
    EXPECT_EQ(visual.SortingOrder(), -180);
    visual.isViceVersaSortingOrder = true;
    visual.overrideSortingOrder = 4;
    // The override replaces the hundreds and keeps the rest: 250 becomes 4 * 100 + 50 = 450. In
    // reversed order the part goes one step down, to 449, instead of up.
    visual.SetAbsoluteOrder(250);
    EXPECT_EQ(visual.SortingOrder(), 450);
    EXPECT_EQ(part.SortingOrder(), 449);

    auto& composite = app.scenes.Add("picture").Add<CompositeVisualComponent>();
    const auto add = [&](const char* name) { return &composite.Object().AddChild(name).Add<Engine::SpriteRenderer>(); };
    composite.primary = add("primary");
    composite.shadows = {add("shadow")};
    composite.lights = {add("light")};
    composite.isLightsBehind = true;
    // The primary part gets 7 * 100. Shadows lie one step below it, and lights that are behind lie
    // five steps below.
    composite.SetSortingOrder(7);
    EXPECT_EQ(composite.primary->Order(), 700);
    EXPECT_EQ(composite.shadows[0]->Order(), 699);
    EXPECT_EQ(composite.lights[0]->Order(), 695);

    // No fields are set on this sample, so its copy has to find the parts among the children by
    // itself.
    auto& original = app.scenes.Add("sample").AddChild("picture");
    original.Add<CompositeVisualComponent>();
    original.AddChild("Shadow").Add<Engine::SpriteRenderer>();
    original.AddChild("Primary").Add<Engine::SpriteRenderer>();
    original.AddChild("lamp").Add<CompositeVisualComponent>();
    auto& copy = Engine::Copy(*original.Get<CompositeVisualComponent>(), nullptr);
    copy.SetSortingOrder(7);
    EXPECT_EQ(copy.primary->Order(), 700) << "the primary part must be found by its name";
    EXPECT_EQ(copy.shadows.at(0)->Order(), 699);
    // The nested component counts as a part of the picture and follows one step above the primary
    // one.
    EXPECT_EQ(copy.subRenderers.at(0)->SortingOrder(), 701);
}

TEST_F(RoomTest, ReflectionsBlendWithObjectsBelowThem) {
    const auto& window = Open({{Window, 1}}).GetRoomSlot(Window).GetActiveObject()->Object();
    // Screen blending can only lighten what lies below, so the sofa or the wall stays visible
    // through a reflection. The front of the same window must keep covering what is behind it.
    const auto modeOf = [&](const char* part) {
        return GetBlendingMode(*window.FindDescendant(part)->Get<Engine::SpriteRenderer>()->SharedMaterial());
    };
    EXPECT_EQ(modeOf("Glass blend_reflection"), Engine::PsBlendMode::Screen);
    EXPECT_EQ(modeOf("Front"), Engine::PsBlendMode::Normal);
}

TEST_F(RoomTest, FrameCoversTheScreen) {
    app.screen.SetSize({1080, 1920});
    rooms->RoomCamera->orthographicSize = 10;
    // The view is 20 units high and 20 * 1080 / 1920 = 11.25 wide. The width alone would need only
    // 11.25 / 1342 = 0.0084, so here the height decides: the larger scale wins, and no border
    // stays empty.
    EXPECT_NEAR(RoomFrame().GetScale(*rooms->RoomCamera), 0.0091659, 1e-6);
    app.screen.SetSize({2000, 1000});
    // On a wide screen the width decides. One pixel is 10 / 500 units, so the view is 40 units
    // wide and the scale is 40 / 1342, about 0.0298.
    EXPECT_NEAR(RoomFrame().GetScale(*rooms->RoomCamera), 2000 / 1342.0 * 10 / 500, 1e-5);

    Room& room = Open();
    room.Frame.size = {2696, 4380};
    // No Play() follows, so the new scale must be in place when SetSize() returns.
    app.screen.SetSize({1080, 1920});
    const auto scaleOf = [](const Engine::Component& part) { return part.Object().Scale().x; };
    EXPECT_NEAR(scaleOf(room), room.Frame.GetScale(*rooms->RoomCamera), 1e-6);
    // The curtains lie below the room in the scene and would shrink with its larger frame. They
    // must make up for that and keep the scale of the default frame.
    EXPECT_NEAR(scaleOf(*room.Object().GetBelow<RoomObjectCurtains>()), 0.0091659, 1e-6)
        << "curtains must keep their size";
}

} // namespace
