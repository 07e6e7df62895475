/*
 * Drives SaveUploads frame by frame against a StorageManager and checks when it uploads and when
 * it raises the version. The fixture plays the game's part: ChangeSave() marks data as changed,
 * Touch() acts for the player and Wait() runs frames. The upload callback just counts, so a test
 * has to report a failed upload itself through Sent(false).
 */
#include "meta/account/SaveUploads.h"

#include "app/shop/Orders.h"
#include "app/storage/StorageManager.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "meta/RegisterMeta.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Dodi;

namespace {

struct SaveUploadsTest : testing::Test {
    TestApplication app;
    StorageManager storage{SaveFile(TestApplication::Folder() + "/storage.json", "key")};
    bool isPlaying = false;
    int uploadCount = 0;
    std::optional<SaveUploads> uploads;

    SaveUploadsTest() {
        RegisterAllStorageTypes(storage);
        // Filled here rather than in the member list, so that the storage types are registered
        // before the uploads exist.
        uploads.emplace(SaveUploads::Game{storage, 0.5, [this] { return isPlaying; }, [] { return true; },
                                          [this] { ++uploadCount; }});
        uploads->Begin();
        ChangeSave();
        storage.Save(); // as at each start of the game
    }
    void ChangeSave() { storage.MarkForSaving<ShopStorage>(); }
    void Touch() {
        app.input.PressKey(Engine::Key::Space);
        app.input.ReleaseKey(Engine::Key::Space);
        Wait(0.25);
    }
    /// Runs the game for this time. Returns how often the save was uploaded.
    int Wait(double seconds) {
        const int before = uploadCount;
        // Steps of 0.25 add up without rounding, so Wait(1) runs exactly 4 frames. A time between
        // two steps is rounded up: Wait(0.3) runs 2.
        for (double time = 0; time < seconds; time += 0.25) {
            app.RunFrame(0.25);
            uploads->Update();
        }
        return uploadCount - before;
    }
};

TEST_F(SaveUploadsTest, FollowTheActionsOfThePlayer) {
    EXPECT_EQ(Wait(1), 0) << "the first write after the start must not be uploaded";
    ChangeSave();
    EXPECT_EQ(uploads->Version(), 0) << "before the first touch, changes must not raise the version";
    EXPECT_EQ(Wait(1), 1) << "the server may lack what was played without a network";
    Touch();
    EXPECT_EQ(uploads->Version(), 1) << "a touch must count the changes before it";
    EXPECT_EQ(Wait(1), 1);

    for (int change = 0; change < 100; ++change) ChangeSave();
    EXPECT_EQ(uploads->Version(), 2) << "changes in one frame must count as one";
    storage.Save();
    // Counts all uploads so far: one in each of the two waits above and one from this Save(),
    // without a frame in between.
    EXPECT_EQ(uploadCount, 3) << "saving must upload the new version";
    ChangeSave();
    EXPECT_EQ(uploads->Version(), 3) << "a change after an upload must raise the version, also in the same frame";
    isPlaying = true;
    EXPECT_EQ(Wait(1), 0);
    isPlaying = false;
    EXPECT_EQ(Wait(0.5), 1);

    // More than a minute passes after the last touch, so the next change is no longer put down to
    // the player.
    Wait(61);
    ChangeSave();
    EXPECT_EQ(uploads->Version(), 3) << "changes without the player's touches must not raise the version";
    storage.GetOrCreateItem<ShopStorage>().DeliveredCount = 1;
    ChangeSave();
    EXPECT_EQ(uploads->Version(), 4) << "a purchase must raise the version, also without a touch";
    EXPECT_EQ(Wait(1), 1);
}

TEST_F(SaveUploadsTest, PauseLongerAfterEachFailure) {
    Touch();
    ChangeSave();
    storage.Save();
    uploads->Sent(false);
    // No upload in 18 frames, then one within the next 4: the first pause lasts about 5 seconds,
    // the second one below about 10.
    EXPECT_EQ(Wait(4.5), 0);
    EXPECT_EQ(Wait(1), 1);
    uploads->Sent(false);
    EXPECT_EQ(Wait(9.5), 0) << "the pause must grow with each failure";
    EXPECT_EQ(Wait(1), 1);
    uploads->Sent(false);
    app.web.ReachabilityChanged.Raise({});
    EXPECT_EQ(Wait(1), 1) << "a new network must end the pause";

    uploads->hasLaterSave = true;
    ChangeSave();
    EXPECT_EQ(Wait(30), 0);
    uploads->SendToNewAccount();
    // One upload from the first Save(), three in the waits and one from SendToNewAccount(), which
    // needs no Update().
    EXPECT_EQ(uploadCount, 5);
}

} // namespace
