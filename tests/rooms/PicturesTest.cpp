#include "base/Text.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/PictureStrip.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/ui/Build.h"
#include "engine/window/Window.h"
#include "rooms/finaleffect/RoomObjectsFinalEffect.h"
#include "rooms/locations/LocationsScreen.h"
#include "tests/rooms/RoomOnScreen.h"

#include <cstdlib>
#include <sstream>

using namespace Dodi;

namespace {

/// Takes pictures of a room for people to look at. It is controlled by environment variables: PICTURES is the folder
/// for the pictures (without it the test is skipped), ROOM the room, such as "Kitchen10" (default: the living room),
/// and ACTS what happens: "buy 5 1, wait 0.3, change 5 2, shot". "all" buys everything, "strip 0.1 16" puts 16 pictures
/// at intervals of 0.1 seconds on one sheet. With WIDE the pictures show the whole room; the photographs on the map are
/// parts of these.
TEST_F(RoomOnScreen, Pictures) {
    const char* folder = std::getenv("PICTURES");
    if (!folder) GTEST_SKIP();
    const bool wide = std::getenv("WIDE"); // the whole room
    const char* name = std::getenv("ROOM");
    const auto type = Base::ValueOf<RoomType>(name ? name : "LivingRoom21").value();
    Engine::Window window(app, {.width = wide ? 1348 : 1080, .height = wide ? 2560 : 2340, .hidden = true});
    Show({}, type);
    const char* acts = std::getenv("ACTS");
    int count = 0;
    std::unique_ptr<UnpackingAction> unpacking;
    RoomObjectsFinalEffectManager effect;
    for (const std::string& act : Base::Split(acts ? acts : "wait 0.1, shot", ", ")) {
        std::istringstream words(act);
        std::string command;
        double first = 0;
        int second = 0;
        words >> command >> first >> second;
        if (command == "buy") rooms->BuyRoomSlot(int(first), second);
        if (command == "change") rooms->ChangeRoomObject(int(first), second);
        if (command == "all") {
            Room::OpenedSlots opened;
            for (auto& slot : rooms->CurrentRoom()->RoomSlots)
                if (slot->AnalyticsId != 20 && slot->AnalyticsId != 21) opened[slot->AnalyticsId] = 1; // not the box
            Show(opened, type);
        }
        if (command == "strip") {
            Engine::PictureStrip strip(second);
            for (int i = 0; i < second; ++i) {
                Play(first);
                strip.Add(*window.Device().Read());
            }
            Engine::Files::Write(Base::Format("{0}/{1:D3}.png", folder, count++), ToPng(*strip.Sheet()));
        }
        if (command == "timelapse") rooms->StartCurrentRoomTimelapse({});
        if (command == "curtains") rooms->PlayCurtains({});
        if (command == "unpack") {
            unpacking = std::make_unique<UnpackingAction>(*rooms->CurrentRoom(), BoxWithAnObject(int(first)),
                                                          rooms->RoomObjectDragSlotPrefab.Get());
            unpacking->Start([] {});
        }
        if (command == "locations")
            ui->Screens->Show("LocationsScreen", [quests = int(first)](BaseFrame* frame) {
                auto& screen = dynamic_cast<LocationsScreen&>(*frame);
                RoomsData& data = const_cast<RoomsData&>(RoomsData::Instance());
                data.branches[0].roomsSequence = {RoomType::LivingRoom21, RoomType::Garden, RoomType::Yacht};
                data.branches[0].rooms.push_back({.roomType = RoomType::Garden});
                screen.CreateControls(data.branches[0]);
                screen.UpdateAllRooms(quests < 10 ? RoomType::LivingRoom21 : RoomType::Garden, quests % 10, 10);
                screen.ScrollTo(RoomType::LivingRoom21, true);
            });
        if (command == "stars") {
            auto& button = Engine::AddButton(ui->Windows->Root(), "Tasks", {180, 180});
            button.Object().Rectangle()->Place({0.5f, 0}, {0, 160}, {180, 180});
            effect.PlayEffect(rooms->CurrentRoom()->GetRoomSlot(int(first)), &button.Object());
        }
        if (command == "press") app.input.BeginTouch(1, At(float(first), float(second)));
        if (command == "move") app.input.MoveTouch(1, At(float(first), float(second)));
        if (command == "release") app.input.EndTouch(1, At(float(first), float(second)));
        if (command == "wait") Play(first);
        if (command == "shot")
            Engine::Files::Write(Base::Format("{0}/{1:D3}.png", folder, count++), ToPng(*window.Device().Read()));
    }
}

} // namespace
