/*
 * Makes a sheet of pictures that shows finished crafts beside their places in the rooms. The test
 * walks through the rooms in sequence, and for a quest with a craft PlayCraft works the minigame
 * by the touches of a finger and stores a pair of pictures; other quests go through DoNextTask.
 * Sheet arranges the pairs at the end, and the result is written to one file. Drawing is switched
 * on just for the frames that TakePicture reads, so the long play between them needs no images.
 * Without the environment variable PICTURES the test is skipped.
 */
#include "app/economy/Currencies.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/PictureStrip.h"
#include "engine/files/Files.h"
#include "engine/input/Collider2D.h"
#include "engine/window/Window.h"
#include "meta/crafts/QuonManager.h"
#include "rooms/config/RoomsData.h"
#include "rooms/room/RoomManager.h"
#include "tests/meta/home/WholeGame.h"
#include "tests/minigames/OneFinger.h"

#include <algorithm>
#include <cstdlib>

namespace Dodi {
namespace {

using Engine::Texture;

/// Plays all crafts of the rooms by touches, and compares the results with the pictures in the room.
struct CraftsInRooms : WholeGame {
    // Sizes in pixels of the sheet. One cell is 300 + 400 + 10 = 710 wide and 650 + 10 = 660 high,
    // so a row of four takes 2840.
    static constexpr int Height = 650, MadeWidth = 300, RoomWidth = 400, Gap = 10, Columns = 4;
    struct Pair {
        std::shared_ptr<Texture> made, room;
        Base::Rect area; // of the finished work in the picture of the room
    };
    std::vector<Pair> pairs;
    Engine::Window window{app, {.hidden = true}};
    std::shared_ptr<Texture> finishedCraft;
    // Runs a frame for the finger whenever it lets time pass. Once the craft is over, it first
    // takes the picture of the work; finishedCraft then holds back further pictures until
    // PlayCraft clears it.
    QuonMinigames::OneFinger finger{app, [this] {
                                        if (finger.IsOver() && !finishedCraft) finishedCraft = TakePicture();
                                        app.RunFrame(1 / 60.0);
                                    }};

    // Plays one frame with drawing on and reads it back from the device. Time moves on by that
    // frame, and drawing is off afterwards, whatever it was before.
    std::shared_ptr<Texture> TakePicture() {
        app.drawing.isOn = true;
        app.RunFrame(1 / 60.0);
        app.drawing.isOn = false;
        return window.Device().Read();
    }
    // The end is fixed beforehand, so the time a hasty finger spends on dragging counts as
    // waiting, and Play gets what remains.
    void Wait(double seconds) {
        const double end = app.clock.Now() + seconds;
        while (finger.IsHasty() && app.clock.Now() < end) finger.Drag({app.screen.Size() * 0.4f}, 0.05);
        Play(end - app.clock.Now());
    }
    void PlayCraft(const Quest& quest) {
        OpenTasks()->QuestButtonClicked.Raise(quest);
        // Gives the craft up to 60 * 0.5 = 30 seconds to open, and goes on as soon as it has.
        for (int i = 0; i < 60 && game->states.State() != GameState::Quon; ++i) Wait(0.5);
        ASSERT_EQ(game->states.State(), GameState::Quon) << quest.Id();
        Wait(1);
        finger.Begin(*app.scenes.Find<QuonMinigames::Minigame>());
        finishedCraft = nullptr;
        // The limit of 150 acts ends a craft that cannot be finished. A hasty finger acts without
        // the pause of 0.7 seconds.
        for (int act = 0; act < 150 && !finger.IsOver(); ++act) {
            finger.Act();
            if (!finger.IsHasty()) finger.Play(0.7);
        }
        // The picture is taken in a frame that finds the craft already over, so a little more time
        // is needed after the last act.
        finger.Play(0.1);
        ASSERT_TRUE(finger.IsOver()) << quest.Id();
        Play(8);
        if (game->ui.Windows->Served()) { // closes the next tasks, which cover the work
            game->ui.Windows->Hide();
            Play(1);
        }
        const auto& rooms = *app.scenes.Find<RoomManager>();
        const auto& slot = rooms.CurrentRoom()->GetRoomSlot(quest.data->QuestCompleteResults.at(0).SlotId);
        const Base::Rect area = slot.GetActiveObject()->Object().GetBelow<Engine::BoxCollider2D>()->Bounds();
        // Both corners go through the camera separately and the size is their difference, so the
        // zoom of the room is included.
        const auto onScreen = [&](Base::Vector2 point) { return rooms.RoomCamera->WorldToScreen(point).XY(); };
        const Base::Vector2 corner = onScreen(area.Min()), size = onScreen(area.Max()) - corner;
        pairs.push_back({finishedCraft, TakePicture(), {corner.x, corner.y, size.x, size.y}});
        finger.Drag({app.screen.Size() / 2}, 0.05);
        Play(3);
        EXPECT_EQ(game->meta.Quests().StatusOf(quest), QuestStatus::Completed) << quest.Id();
    }

    /// Returns a sheet with each finished work, and beside it the part of the room that shows it.
    std::string Sheet() const {
        // Rounds up: 5 pairs give (5 + 3) / 4 = 2 rows.
        const int rows = (int(pairs.size()) + Columns - 1) / Columns, width = MadeWidth + RoomWidth + Gap;
        Texture sheet(width * Columns, (Height + Gap) * rows);
        for (int i = 0; i < int(pairs.size()); ++i) {
            const auto& [made, room, area] = pairs[std::size_t(i)];
            // Rows are counted from the top while bottom grows upwards. Of 8 pairs, number 5
            // stands in column 1 of the lower row: left is 710, bottom is 0.
            const float left = float(i % Columns * width), bottom = float((rows - 1 - i / Columns) * (Height + Gap));
            Engine::PutPart(*made, {0, 0, float(made->width), float(made->height)}, sheet,
                            {left, bottom, MadeWidth, Height});
            // Shows the work with its surroundings: a longer side of 100 gives 220, raised to 650,
            // and one of 900 gives 1980, cut to 1600. The width keeps the ratio 400 to 650 of the
            // cell, so nothing is distorted.
            const float partHeight = std::clamp(std::max(area.height, area.width) * 2.2f, float(Height), 1600.0f);
            const float partWidth = partHeight * RoomWidth / Height;
            const Base::Vector2 middle = area.Center();
            // Near an edge the part is pushed back into the picture. The clamp requires a room
            // picture at least as large as the part.
            const float x = std::clamp(middle.x - partWidth / 2, 0.0f, float(room->width) - partWidth);
            const float y = std::clamp(middle.y - partHeight / 2, 0.0f, float(room->height) - partHeight);
            Engine::PutPart(*room, {x, y, partWidth, partHeight}, sheet, {left + MadeWidth, bottom, RoomWidth, Height});
        }
        return ToPng(sheet);
    }
};

/// Saves one sheet with all works, for people who change crafts or rooms. The environment variable PICTURES is the
/// folder for it; HAND is the name of a QuonMinigames::Hand, such as "Hasty".
TEST_F(CraftsInRooms, Pictures) {
    const char* folder = std::getenv("PICTURES");
    if (!folder) GTEST_SKIP();
    app.drawing.isOn = false;
    if (const char* hand = std::getenv("HAND")) finger.hand = Base::ValueOf<QuonMinigames::Hand>(hand).value();
    finger.patience = 2;
    game->currencies.AddSoftCurrency(200); // stars
    for (const RoomType room : game->meta.Rooms()[BranchType::Main].roomsSequence) {
        if (game->meta.CurrentRoomType() != room) {
            Screen().OnNewPressed.Raise();
            Play(6);
        }
        const RoomQuests& quests = game->meta.Quests();
        while (!quests.Current().empty()) {
            const Quest& next = *quests.Current().front();
            if (QuonManager::CanPlay(next.data->Action))
                PlayCraft(next);
            else
                DoNextTask();
            // A failed assertion in PlayCraft leaves just that function. Without this line the
            // quest would stay current and the loop would try it again without end.
            if (HasFatalFailure()) return;
        }
        FinishRoom();
    }
    Engine::Files::Write(std::string(folder) + "/crafts.png", Sheet());
}

} // namespace
} // namespace Dodi
