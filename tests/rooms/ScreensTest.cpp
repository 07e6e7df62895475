/*
 * Looks at what the player sees around a room: the map with its cards, the stars that fly to a
 * button, pictures taken of the room, masks and the download indicator. The screens are opened
 * through `ui`, and Play() gives them time to load, lay out and move before positions and sprites
 * are read. Pictures need a graphics device, so those tests create a hidden window, which must
 * live until the last picture is taken.
 */
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/Texture.h"
#include "engine/ui/Build.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "rooms/config/RoomDownloaderData.h"
#include "rooms/finaleffect/RoomObjectsFinalEffect.h"
#include "rooms/locations/LocationsScreen.h"
#include "rooms/locations/RoomImageRenderer.h"
#include "rooms/room/Masks.h"
#include "tests/rooms/RoomOnScreen.h"

#include <gmock/gmock.h>

using namespace Dodi;
using testing::ElementsAre;

namespace {

struct ScreensTest : RoomOnScreen {
    BranchData branch;
    // Set by the callback of Screens->Show(). Text() and Part() use it unchecked, so the screen
    // must be open before they are called.
    LocationsScreen* screen = nullptr;

    std::string Text(std::size_t card, const char* path) {
        return Part(card, path).GetBelow<Engine::Text>()->GetText();
    }
    // Cards are counted in the order of the scene, which runs from the top of the map down: of
    // three cards, number 2 is the first room. A wrong number throws, but a wrong path gives no
    // usable part.
    Engine::SceneObject& Part(std::size_t card, const char* path) {
        return *screen->Object().GetAllBelow<LocationItem>().at(card)->Object().FindChild(path);
    }
};

TEST_F(ScreensTest, FirstRoomIsAtTheBottomOfTheMap) {
    using enum RoomType;
    branch.roomsSequence = {LivingRoom21, Garden, Yacht};
    // Only the first room has data. The cards of the other two must cope without it.
    branch.rooms = {RoomsData::Instance()[LivingRoom21]};
    std::vector<RoomType> viewed;
    ui->Screens->Show("LocationsScreen", [&](BaseFrame* frame) { screen = dynamic_cast<LocationsScreen*>(frame); });
    Play(0.2);
    ASSERT_TRUE(screen);
    screen->CreateControls(branch);
    const auto connection = screen->PreviewRoomClicked.Subscribe([&](RoomType room) { viewed.push_back(room); });

    // Garden is the second room, so the one before it is passed, its own card shows the progress
    // and the one after it is locked.
    screen->UpdateAllRooms(Garden, 3, 8);
    Play(0.2);
    EXPECT_EQ(Text(2, "Name"), "Living room");
    EXPECT_EQ(Text(2, "Number"), "Room 1");
    EXPECT_TRUE(Part(2, "Passed").IsActive());
    EXPECT_TRUE(Part(2, "Default/Preview").IsActive());
    // Reads the sprite anew each time, as later updates replace it.
    const auto picture = [&] { return Part(2, "Default/Preview").Get<Engine::Image>()->GetSprite(); };
    const auto finished = app.content.Load<Engine::Sprite>("rooms/previews/LivingRoom21");
    EXPECT_EQ(picture(), finished);
    EXPECT_EQ(Text(1, "Current"), "3 / 8");
    EXPECT_TRUE(Part(0, "Locked").IsActive());
    Part(2, "View").Get<Engine::Button>()->Press();
    EXPECT_THAT(viewed, ElementsAre(LivingRoom21));

    auto* list = screen->Object().GetBelow<Engine::ScrollView>();
    screen->ScrollTo(LivingRoom21, true);
    EXPECT_NEAR(list->Position(Engine::Axis::Vertical), 0, 0.01);
    screen->ScrollTo(Yacht, false);
    // An animated movement locks all input until it ends, so that the player cannot scroll against
    // it.
    EXPECT_TRUE(ui->UiInput->IsLockAllInput());
    Play(8);
    EXPECT_NEAR(list->Position(Engine::Axis::Vertical), 1, 0.01);
    EXPECT_FALSE(ui->UiInput->IsLockAllInput());
    // Two movements are requested without time in between. The second must first jump to the end
    // of the first, position 0, and start from there.
    screen->ScrollTo(LivingRoom21, false);
    screen->ScrollTo(Yacht, false);
    EXPECT_NEAR(list->Position(Engine::Axis::Vertical), 0, 0.01)
        << "the next movement must begin where the last one would have ended";
    Play(8);
    EXPECT_NEAR(list->Position(Engine::Axis::Vertical), 1, 0.01);

    screen->UpdateAllRooms(LivingRoom21, 3, 8);
    Play(0.2);
    EXPECT_EQ(picture(), app.content.Load<Engine::Sprite>("rooms/previews/LivingRoom21Old"))
        << "the current room must show its old state";
    // Zero of zero tasks counts as finished, so even the current room gets its mark.
    screen->UpdateAllRooms(LivingRoom21, 0, 0);
    EXPECT_TRUE(Part(2, "Passed").IsActive()) << "a finished room must be marked";
    // Loft is not in this sequence. No card can then be placed before or after the current room,
    // so even the first one is locked.
    screen->UpdateAllRooms(Loft, 1, 2);
    EXPECT_TRUE(Part(2, "Locked").IsActive()) << "rooms of another branch must be locked";
    screen->UpdateAllRooms(Garden, 3, 8);
    // No Play() since the update: a picture loaded before must not fade in again.
    EXPECT_EQ(Part(2, "Default/Preview").Get<Engine::Image>()->GetColor().a, 1)
        << "a picture that was loaded before must be shown at once";
}

TEST_F(ScreensTest, OnlyVisibleRoomsHaveACard) {
    using enum RoomType;
    branch.roomsSequence = {LivingRoom21, Kitchen10, Garden, Yacht,  Loft,  Oasis,
                            Cabinet,      Loft2,     Alps,   Garage, Patio, Volcano};
    ui->Screens->Show("LocationsScreen", [&](BaseFrame* frame) { screen = dynamic_cast<LocationsScreen*>(frame); });
    Play(0.2);
    screen->CreateControls(branch);
    screen->UpdateAllRooms(branch.roomsSequence[1], 0, 8);
    // The list is taken once and used after scrolling as well, because the same cards are given
    // new numbers when others come into view.
    const auto cards = screen->Object().GetAllBelow<LocationItem>();
    EXPECT_LT(cards.size(), 8u);
    const auto isShown = [&](int number) {
        return std::ranges::find(cards, number, &LocationItem::Number) != cards.end();
    };
    screen->ScrollTo(branch.roomsSequence.front(), true);
    EXPECT_TRUE(isShown(1));
    screen->ScrollTo(branch.roomsSequence.back(), true);
    EXPECT_FALSE(isShown(1));

    // Items added by hand stand outside the numbered rooms, at the lower end of the list. The
    // short Play() lays them out before their places are read.
    auto &first = screen->AddLocationItem(), &second = screen->AddLocationItem();
    Play(0.1);
    const float height = first.Object().Rectangle()->Height();
    EXPECT_LE(second.Object().Position().y, first.Object().Position().y - height) << "cards must not overlap";
    const auto* list = screen->Object().GetBelow<Engine::ScrollView>();
    screen->ScrollTo(first, true);
    EXPECT_NEAR(list->Position(Engine::Axis::Vertical), 0, 0.01);
    for (const auto& card : cards)
        EXPECT_GE(card->Object().Position().y, first.Object().Position().y) << "cards must not cover a room";
    screen->RemoveLocationItem(first);
    Play(0.1);
    // One of the two added items is gone and the other must remain, hence one more than the cards
    // of the rooms.
    EXPECT_EQ(screen->Object().GetAllBelow<LocationItem>().size(), cards.size() + 1);
}

TEST_F(ScreensTest, StarsFlyFromANewObjectToTheTasks) {
    Show({{5, 1}});
    auto& button = Engine::AddButton(ui->Windows->Root(), "Tasks", {100, 100});
    button.Object().Rectangle()->Place({0.5f, 0}, {0, 200}, {100, 100});
    RoomObjectsFinalEffectManager effect;
    std::string events;
    Base::Connections connections;
    connections += effect.OnEffectComplete.Subscribe([&] { events += "there "; });
    connections += effect.OnEffectHided.Subscribe([&] { events += "hidden "; });
    connections += effect.OnEffectPlayed.Subscribe([&] { events += "played "; });

    const RoomObjectSlot& sofa = rooms->CurrentRoom()->GetRoomSlot(5);
    // Without a target nothing can fly. The signals for arrival and hiding still come at once, so
    // that whoever waits for them goes on, but "played" does not.
    EXPECT_EQ(effect.PlayEffect(sofa, nullptr), 0);
    EXPECT_EQ(std::exchange(events, ""), "there hidden ");

    const float seconds = effect.PlayEffect(sofa, &button.Object());
    EXPECT_GT(seconds, 0.5f);
    // Stops shortly before the end, when the star has arrived but is not hidden yet, so its place
    // can still be compared with the button.
    Play(seconds - 0.15);
    EXPECT_EQ(std::exchange(events, ""), "there ");
    const auto* star = ui->ScreenEffects->Served()->Object().FindChild("1");
    EXPECT_NEAR(star->Position().x, button.Object().Position().x, 1);
    EXPECT_NEAR(star->Position().y, button.Object().Position().y, 1);
    Play(0.4);
    EXPECT_EQ(events, "hidden played ");
    // The effect must remove its window when it is over.
    EXPECT_FALSE(ui->ScreenEffects->Served());
}

TEST_F(ScreensTest, TakesAPictureOfTheRoom) {
    Room& room = Show();
    auto& camera = *rooms->Object().Get<RoomImageRenderer>();
    EXPECT_FALSE(camera.Render(room)) << "without a graphics device there must be no picture";
    Engine::Window window(app, {.width = 300, .height = 600, .hidden = true});
    Play(0.1);
    std::shared_ptr<Engine::Texture> picture;
    int pictures = 0;
    std::string file;
    const auto onTaken = [&](auto taken) {
        ++pictures;
        picture = taken;
    };
    for (int i = 0; i < 2; ++i) // the second call does nothing, as the first file is not ready
        camera.Render(room, 4, onTaken, [&](const std::string& png) { file = png; });
    EXPECT_EQ(pictures, 1);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->Size(), Base::Vector2(335, 638));
    // The points lie two pixels in from each edge, for example 335 - 3 = 332. A room that did not
    // reach a corner would show there.
    for (const auto [x, y] : {std::pair(2, 2), {332, 2}, {2, 635}, {332, 635}}) {
        EXPECT_EQ(picture->Pixel(x, y).a, 1) << "the picture must be opaque";
        EXPECT_GT(picture->Pixel(x, y).r, 0.2f) << "the room must fill the picture";
    }

    // The file is delivered later than the picture, so it can be read only after some time has
    // passed.
    Play(0.1);
    EXPECT_EQ((*Engine::ReadPicture(file, "the room"))->Size(), picture->Size());
    camera.Render(room, Base::Vector2{100, 200}, [&](auto taken) { picture = taken; }, {});
    EXPECT_EQ(picture->Size(), Base::Vector2(100, 200));

    Play(0.1);
    // The picture of fixed size above was not counted, so 1 + 3 = 4: a picture must come in each
    // round, even while the camera is switched off.
    for (const bool isActive : {true, false, true}) { // while switched off, the camera makes no files
        camera.Object().SetActive(isActive);
        camera.Render(room, 4, [&](auto) { ++pictures; }, {});
    }
    EXPECT_EQ(pictures, 4);
}

TEST_F(ScreensTest, ArtIsVisibleOnlyInsideMasks) {
    Room& room = Show();
    Engine::Window window(app, {.width = 300, .height = 600, .hidden = true});
    const auto white = std::make_shared<Engine::Texture>(1, 1);
    white->SetPixel(0, 0, Base::Color::White);
    // Places a white shape at a distance from the middle of the frame, slightly in front of the
    // room. The sprite is one unit large, so the scale is also its size.
    const auto add = [&](float x, float width) -> Engine::SpriteRenderer& {
        auto& art = app.scenes.Add("art").Add<Engine::SpriteRenderer>();
        art.Object().SetPosition(room.Object().LocalToWorld({room.Frame.center.x + x, room.Frame.center.y, -1}));
        art.Object().SetLocalScale({width, 100, 1});
        art.sprite = std::make_shared<Engine::Sprite>(white, 1);
        return art;
    };
    auto& art = add(0, 400);
    art.color = {0, 1, 0, 1};
    // Draws the art above the room, so that its colour can be read from the picture.
    art.SetOrder(30'000);
    art.SetMaterial(std::make_shared<Engine::Material>("Masked"));
    // The mask is 200 wide and centred 100 to the left, so it ends in the middle: -100 lies inside
    // and 100 outside.
    Engine::SceneObject& mask = add(-100, 200).Object();
    mask.Add<RoomMask>();
    Play(0.1);
    // Takes a new picture at each call, as the scene changes in between. Red must be low as well,
    // or white would pass as green.
    const auto isGreen = [&](int x) { // x: distance from the middle, in pixels
        const auto picture = rooms->Object().Get<RoomImageRenderer>()->Render(room);
        const Base::Color pixel = picture->Pixel(picture->width / 2 + x, picture->height / 2);
        return pixel.g > 0.95f && pixel.r < 0.05f;
    };
    EXPECT_TRUE(isGreen(-100));
    EXPECT_FALSE(isGreen(100));
    mask.SetActive(false);
    EXPECT_TRUE(isGreen(100)) << "without a mask everything must be visible";
    // The real mask is still off. If one without a picture counted, the art would now be hidden
    // everywhere.
    app.scenes.Add("no picture").Add<RoomMask>();
    EXPECT_TRUE(isGreen(100)) << "a mask without a shape must hide nothing";
}

TEST_F(ScreensTest, DownloadIndicatorBlinks) {
    app.screen.SetSize({1000, 2000});
    const auto data = app.content.Load<RoomDownloaderData>("rooms/RoomDownloaderData");
    auto& indicator = RoomAddressableDebugDownloadIndicator::Init(data.get());
    const auto& image = *indicator.Object().GetBelow<Engine::Image>();
    EXPECT_TRUE(image.GetSprite());
    // The limits start the wrong way round, so the first sample sets both. Forty samples cover 4
    // seconds, in which the indicator must have been nearly invisible and nearly opaque.
    float minAlpha = 1, maxAlpha = 0;
    for (int i = 0; i < 40; ++i) {
        Play(0.1);
        minAlpha = std::min(minAlpha, image.Alpha());
        maxAlpha = std::max(maxAlpha, image.Alpha());
    }
    EXPECT_LT(minAlpha, 0.2f);
    EXPECT_GT(maxAlpha, 0.8f);
    EXPECT_EQ(image.Rectangle().Size(), Base::Vector2(70, 70));
    // The right edge ends 14 before the screen width of 1000.
    EXPECT_NEAR(image.Rectangle().WorldCorners()[2].x, 1000 - 14, 0.1f);
}

} // namespace
