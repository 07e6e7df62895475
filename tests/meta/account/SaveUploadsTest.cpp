#include "meta/account/SaveUploads.h"

#include "app/shop/Orders.h"
#include "app/storage/StorageManager.h"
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
    int sent = 0;
    std::optional<SaveUploads> uploads;

    SaveUploadsTest() {
        RegisterAllStorageTypes(storage);
        uploads.emplace(
            SaveUploads::Game{storage, 0.5, [this] { return isPlaying; }, [] { return true; }, [this] { ++sent; }});
        uploads->Begin();
        Do();
        storage.Save(); // as each start does
    }
    void Do() { storage.MarkForSaving<ShopStorage>(); }
    /// How many times the save has gone to the server meanwhile.
    int Wait(double seconds) {
        const int before = sent;
        for (double time = 0; time < seconds; time += 0.25) {
            app.RunFrame(0.25);
            uploads->Update();
        }
        return sent - before;
    }
};

TEST_F(SaveUploadsTest, FollowWhatThePlayerDoes) {
    EXPECT_EQ(Wait(1), 0) << "the first write has brought nothing new";
    EXPECT_EQ(uploads->Version(), 0);

    Do();
    EXPECT_EQ(uploads->Version(), 1);
    storage.Save();
    EXPECT_EQ(sent, 1) << "with the checkpoint";
    Do();
    isPlaying = true;
    EXPECT_EQ(Wait(1), 0);
    isPlaying = false;
    EXPECT_EQ(Wait(0.5), 1);

    Wait(61);
    Do();
    EXPECT_EQ(uploads->Version(), 2) << "what comes with the time is not the player's";
    storage.GetOrCreateItem<ShopStorage>().DeliveredCount = 1;
    Do();
    EXPECT_EQ(uploads->Version(), 3) << "but a purchase is, however long the store has taken";
    EXPECT_EQ(Wait(1), 1);
}

TEST_F(SaveUploadsTest, LeaveAServerInTroubleAlone) {
    Do();
    storage.Save();
    uploads->Sent(false);
    EXPECT_EQ(Wait(4.5), 0);
    EXPECT_EQ(Wait(1), 1);
    uploads->Sent(false);
    EXPECT_EQ(Wait(9.5), 0) << "longer each time";
    EXPECT_EQ(Wait(1), 1);
    uploads->Sent(false);
    app.web.ReachabilityChanged.Raise({});
    Do();
    EXPECT_EQ(Wait(1), 1) << "another network may reach it";

    uploads->hasLaterSave = true;
    Do();
    EXPECT_EQ(Wait(30), 0);
    uploads->SendToNewAccount();
    EXPECT_EQ(sent, 5);
}

} // namespace
