#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "features/announcement/AnnouncementWindow.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct RoomAnnouncement : GameWithFeatures {
    RoomAnnouncement() : GameWithFeatures({"AnnouncementConfig"}) {}
};

TEST_F(RoomAnnouncement, IsMadeOnceARoom) {
    ASSERT_TRUE(Window<AnnouncementWindow>("AnnouncementWindow"));
    Play(4);
    Touch("continueButton");
    Play(2);
    EXPECT_FALSE(Window<AnnouncementWindow>("AnnouncementWindow"));
    ComeHome();
    EXPECT_FALSE(Window<AnnouncementWindow>("AnnouncementWindow"));
}

TEST_F(RoomAnnouncement, Pictures) { TakePictures(); }

} // namespace
