#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/window/Window.h"
#include "tests/merge/board/MergeOnScreen.h"

#include <cstdlib>
#include <sstream>

using namespace MergeGame;

namespace {

/// Takes pictures of the start board for people to look at. The environment variable MERGE_PICTURES is the folder for
/// them, and MERGE_FILM says what happens, separated by commas:
///
///     "film 1 0.5"                    pictures for 1 second, one every 0.5 seconds
///     "drag 2 3 3 3", "tap 3 4"       cells
///     "hold 2 3 3 3"                  like "drag", but the finger stays down until "release 3 3"
///     "press 200 1900"                pixels from the lower left corner
///     "put 2 3 12 4", "bubble 2 3"    adds an item of chain 12 at stage 4, and a bubble around it
///     "wait 60"                       seconds for timers
///     "clear", "empty"                removes all boxes, and all items
///     "level 3"                       of the season pass
///     "shop", "energy", "item 12 2"   open windows, the last one for an item of chain 12
///     "bought 50 12 3"                50 energy, and items of chain 12 at stages 0 to 2
///     "enter"                         the board appears again
///     "quest"                         adds what the first quest needs, and completes it
///     "newcomer"                      with tutorials; must be the first word
TEST_F(MergeOnScreen, RecordsAFilm) {
    const char* const acts = std::getenv("MERGE_FILM");
    const char* const folder = std::getenv("MERGE_PICTURES");
    if (!acts || !folder) GTEST_SKIP();
    Engine::Window screen(app, {.hidden = true});
    hasFinishedTutorials = !std::string(acts).starts_with("newcomer");
    OpenStartBoard();
    int pictures = 0;
    for (const std::string& act : Base::Split(acts, ",")) {
        std::istringstream line(act);
        std::string what;
        float a = 0, b = 0, c = 0, d = 0;
        line >> what >> a >> b >> c >> d;
        if (what == "tap") Tap({a, b});
        if (what == "press") Press({a, b});
        if (what == "put")
            merge.Board().SpawnAt({static_cast<int>(d), static_cast<ObjectType>(c), {}},
                                  *merge.Board().GetCell(static_cast<int>(a), static_cast<int>(b)));
        if (what == "bubble") {
            const CellLogic* const cell = merge.Board().GetCell(static_cast<int>(a), static_cast<int>(b));
            auto* const bubble = cell && cell->ChildObject ? cell->ChildObject->Get<BubbleAddon>() : nullptr;
            ASSERT_TRUE(bubble) << act << ": no item in this cell can be in a bubble";
            bubble->SetBubbled();
        }
        if (what == "shop") window->ShowShop();
        if (what == "energy") window->ShowEnergyPopup(false);
        if (what == "item") window->ShowItem({static_cast<ObjectType>(a), static_cast<int>(b)});
        if (what == "wait") host.now += Base::TimeSpan::FromSeconds(a);
        if (what == "clear")
            while (!merge.Board().Blockers().empty()) {
                BlockerLogic& blocker = *merge.Board().Blockers().back();
                merge.Board().RemoveBlockerLayer(blocker, 9, blocker.Cell);
            }
        if (what == "empty") {
            const auto& items = merge.Board().ObjectsList();
            while (!items.empty()) merge.Board().DeleteObject(*items.back(), {});
        }
        if (what == "level") {
            host.level = static_cast<int>(a);
            merge.Board().HighlightUnlockableBoxes();
        }
        if (what == "bought") {
            Purchase bought{.Items = {}, .Energy = static_cast<int>(a), .IsShownInRow = c > 0};
            for (int stage = 0; stage < static_cast<int>(c); ++stage)
                bought.Items.push_back({static_cast<ObjectType>(b), stage});
            merge.Bank().Delivered.Raise(bought);
        }
        if (what == "enter") {
            ASSERT_TRUE(merge.StartGame(Services(), merge.GetState()));
            window->SetGame(merge);
            merge.Appear();
        }
        if (what == "quest") {
            const auto& quest = merge.Quests().ActiveQuests().front();
            for (const QuestTarget& target : quest.Stage.StageList)
                for (int i = 0; i < target.Count; ++i)
                    merge.Board().SpawnAt({target.Stage, target.Type, {}},
                                          *merge.Board().GetFreeCells(*merge.Board().GetCell(4, 4)).front());
            Play(0.6);
            merge.Quests().OnPressRequest(std::string(quest.ChainID()));
        }
        if (what == "drag") Drag({a, b}, {c, d});
        if (what == "hold") {
            app.input.BeginTouch(1, OnScreen({a, b}));
            Play(0.04);
            app.input.MoveTouch(1, OnScreen({c, d}));
        }
        if (what == "release") app.input.EndTouch(1, OnScreen({a, b}));
        if (what == "film")
            for (float time = 0; time < a; time += b) {
                Play(b);
                Engine::Files::Write(std::string(folder) + "/" + std::to_string(pictures++) + ".png",
                                     Engine::ToPng(*screen.Device().Read()));
            }
    }
}

} // namespace
