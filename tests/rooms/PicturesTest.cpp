#include "base/Text.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/window/Window.h"
#include "rooms/choice/RoomObjectChoice.h"
#include "tests/rooms/RoomOnScreen.h"

#include <cstdlib>
#include <sstream>

using namespace Dodi;

namespace {

/// Takes pictures of the living room for people to look at. PICTURES names a folder for them, and ACTS says what
/// happens: "buy 5 1, wait 0.3, change 5 2, shot".
TEST_F(RoomOnScreen, Pictures) {
    const char* folder = std::getenv("PICTURES");
    if (!folder) GTEST_SKIP();
    Engine::Window window(app, {.width = 1080, .height = 2340, .hidden = true});
    Show();
    const char* acts = std::getenv("ACTS");
    int count = 0;
    for (const std::string& act : Base::Split(acts ? acts : "wait 0.1, shot", ", ")) {
        std::istringstream words(act);
        std::string what;
        double first = 0;
        int second = 0;
        words >> what >> first >> second;
        if (what == "buy") rooms->BuyRoomSlot(int(first), second);
        if (what == "change") rooms->ChangeRoomObject(int(first), second);
        if (what == "timelapse") rooms->StartCurrentRoomTimelapse({});
        if (what == "curtains") rooms->PlayCurtains({});
        if (what == "offer")
            ui->Windows->Show("RoomObjectChoice", [this, slot = int(first)](BaseFrame* frame) {
                Room& room = *rooms->CurrentRoom();
                dynamic_cast<RoomObjectChoice&>(*frame).Offer(room, room.GetRoomSlot(slot), [](int) {});
            });
        if (what == "wait") Play(first);
        if (what == "shot")
            Engine::Files::Write(Base::Format("{0}/{1:D3}.png", folder, count++), ToPng(*window.Device().Read()));
    }
}

} // namespace
