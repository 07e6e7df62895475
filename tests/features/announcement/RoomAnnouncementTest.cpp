#include "features/announcement/RoomAnnouncement.h"

#include "tests/features/GameWithFeatures.h"

using namespace Dodi;

namespace {

struct RoomAnnouncement : GameWithFeatures {
    RoomAnnouncement() : GameWithFeatures({"AnnouncementConfig"}) {}
};

TEST_F(RoomAnnouncement, IsMadeOnceARoom) {
    ASSERT_TRUE(Window<AnnouncementWindow>("AnnouncementWindow"));
    Touch("continueButton");
    Play(0.5);
    EXPECT_FALSE(Window<AnnouncementWindow>("AnnouncementWindow"));
    ComeHome();
    EXPECT_FALSE(Window<AnnouncementWindow>("AnnouncementWindow"));
}

TEST_F(RoomAnnouncement, Pictures) { TakePictures(); }

} // namespace
