/*
 * Checks the data behind the rooms without showing any: the order of rooms and their branches, the
 * sounds of objects, the conversion of old saves into quests, and the markers that tell when
 * things are loaded. The tests build their own data in code or JSON and share nothing. Much of
 * what they pin down is the answer to unknown input, where some lookups throw and others return
 * None or an empty text.
 */
#include "rooms/config/RoomsData.h"

#include "app/storage/StorageManager.h"
#include "engine/content/JsonFields.h"
#include "rooms/config/RoomSoundSettings.h"
#include "rooms/room/ReadyMarker.h"
#include "rooms/save/RoomStorage.h"
#include "rooms/save/RoomsState.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>

using namespace Dodi;

namespace {

TEST(RoomsData, KnowsTheNextRoom) {
    using enum RoomType;
    BranchData branch;
    // Garden stands here twice in a row. The next room must be a different one, or the player
    // would finish Garden and be sent to it again.
    branch.roomsSequence = {Garden, Garden, Loft, Yacht};
    EXPECT_EQ(branch.GetNextRoomType(Garden), Loft);
    EXPECT_EQ(branch.GetNextRoomType(Loft), Yacht);
    // The last room and a room outside the sequence give the same answer, so None does not tell
    // the two apart.
    EXPECT_EQ(branch.GetNextRoomType(Yacht), None);
    EXPECT_EQ(branch.GetNextRoomType(Chalet), None);

    RoomsData rooms;
    rooms.branches.resize(2);
    rooms.branches[0].branchType = BranchType::Main;
    rooms.branches[0].rooms = {{.roomType = Garden, .questGraph = "first"}};
    // Garden belongs to both branches, and a lookup by room takes the first. Loft is found only in
    // the second, and the comparison of addresses proves that the branch itself is returned and
    // not a copy.
    rooms.branches[1].rooms = {{.roomType = Garden, .questGraph = "second"}, {.roomType = Loft}};
    EXPECT_EQ(rooms[Garden].questGraph, "first");
    EXPECT_EQ(&rooms.GetRelatedBranch(Loft), &rooms.branches[1]);
    EXPECT_THROW(rooms[Yacht], std::runtime_error);
    EXPECT_THROW(rooms[BranchType::LoftBranch], std::runtime_error);
    EXPECT_EQ(RoomsData::TitleLocalizationKey(ChildRoom4), "metascreen.roomname.childroom4");
    // A number without a name leaves just the prefix and does not throw.
    EXPECT_EQ(RoomsData::TitleLocalizationKey(RoomType(5)), "metascreen.roomname.");
}

TEST(RoomsData, KnowsTheSoundsOfObjects) {
    RoomSoundSettings sounds;
    ASSERT_TRUE(Engine::FromJsonText(R"({"slotsSounds": {"12": {"1": {"tap": "Knock"}}}})", sounds));
    EXPECT_EQ(sounds.GetSound(12, 1, RoomSoundType::Tap), "Knock");
    // The default applies only to an object that has an entry without this sound. Without an entry
    // for the object or its slot, or with an unknown kind of sound, the result is empty.
    EXPECT_EQ(sounds.GetSound(12, 1, RoomSoundType::Open), "DefaultRoomObjectOpen");
    EXPECT_EQ(sounds.GetSound(12, 2, RoomSoundType::Tap), "") << "an object without an entry must have no sound";
    EXPECT_EQ(sounds.GetSound(13, 1, RoomSoundType::Tap), "");
    EXPECT_EQ(sounds.GetSound(12, 1, RoomSoundType(3)), "");
}

TEST(RoomStorage, OldSlotsBecomeFinishedQuests) {
    TestApplication app;
    StorageManager storage(SaveFile(app.Folder() + "/save", "key"));
    RegisterRoomsStorage(storage);
    // CurrentBranch selects the second entry, with branchType 1, so the room 1100000 of the other
    // branch is dropped and two rooms remain.
    ASSERT_TRUE(storage.ParseJson(R"({"Rooms": {"Version": 1, "CurrentBranch": 1, "RoomStartedEvents": ["Garden"],
        "BranchSaveInfos": [
            {"branchType": 102, "currentRoom": 1100000, "roomInfos": [{"roomType": 1100000, "slots": {"1": 1}}]},
            {"branchType": 1, "currentRoom": 1000000, "historySequence": [], "roomInfos": [
                {"roomType": 1000000, "flowState": 1, "slots": {"1": 1, "3": 1, "5": 1}},
                {"roomType": 1600000, "slots": {"3": 1, "4": 1}}]}]}})"));
    RoomsState& rooms = storage.GetOrCreateItem<RoomsStorage>().roomsStates;
    EXPECT_EQ(rooms.CurrentRoomId, RoomType::Garden);
    ASSERT_EQ(rooms.roomStates.size(), 2u);
    EXPECT_TRUE(rooms.roomStates[0].RoomStartAnalyticsEventSended);
    EXPECT_FALSE(rooms.roomStates[1].RoomStartAnalyticsEventSended);
    // Of the slots 1, 3 and 5 only the first two belong to quests here. Slot 5 is left out, which
    // the count of 2 below confirms.
    EXPECT_THAT(Engine::ToJson(rooms.roomStates[0].questStates).ToText(),
                testing::AllOf(testing::HasSubstr("06_Garden_01_Clean"), testing::HasSubstr("06_Garden_03_DigIt")));
    EXPECT_EQ(rooms.roomStates[0].questStates.size(), 2u);
    EXPECT_EQ(rooms.roomStates[0].questStates[1].Status, QuestStatus::Completed);
    ASSERT_EQ(rooms.roomStates[1].questStates.size(), 1u) << "only slots that quests have opened may become quests";
    EXPECT_EQ(rooms.roomStates[1].questStates[0].Id, "03_Yacht_04_Unpackage");

    rooms.CurrentRoomId = RoomType::Loft;
    // Loft has no state yet. Asking for the current state adds one, so the list grows from 2 to 3.
    EXPECT_EQ(rooms.GetCurrentRoomState().Id, RoomType::Loft);
    EXPECT_EQ(rooms.roomStates.size(), 3u);
}

TEST(ReadyMarker, ReportsOnceWhenAllAreReady) {
    ReadyMarker markers[3];
    // Ready before anyone waits: the controller must count this marker too, though its signal has
    // passed.
    markers[0].SetReady();
    int calls = 0;
    ReadyMarkerController controller;
    controller.WaitWhenAllLoaded({&markers[0], &markers[1], &markers[2]}, [&] { ++calls; });
    markers[1].SetReady();
    int signals = 0;
    // The marker is ready already, so the callback runs at once. The repeated SetReady() below
    // makes it 2.
    const auto connection = markers[1].WhenLoaded([&] { ++signals; });
    markers[1].SetReady();
    EXPECT_EQ(signals, 2) << "SetReady() must raise the signal again";
    // SetReady() has now been called three times for three markers, but one is still missing. The
    // controller must go by the markers and not by the number of signals.
    EXPECT_EQ(calls, 0);
    markers[2].SetReady();
    EXPECT_EQ(calls, 1);
    // With nothing to wait for, the callback must come at once. The same controller can be used
    // again after the first wait.
    controller.WaitWhenAllLoaded({}, [&] { ++calls; });
    EXPECT_EQ(calls, 2);
}

} // namespace
