/*
 * Puts a level on screen for a short time, either as a seeded game with a few fixed moves or as a
 * board in the editor, and takes it down again before returning.
 */
#pragma once

#include "engine/drawing/Drawing.h"
#include "match3/editor/EditedLevel.h"
#include "match3/rules/playing/Commands.h"
#include "puzzle/data/LevelData.h"
#include "serializer/DataClasses.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "tests/match3/view/BoardOnScreen.h"

namespace Puzzle::Match3 {

// Registers the classes at the first call only; later callers share the same set.
inline const OrderedSerializer::DataClasses& LevelClasses() {
    static const auto classes = [] {
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }();
    return classes;
}

/// Shows levels on screen: PlayLevel() as players see them, EditLevel() as designers do.
struct OpenedLevels final : BoardOnScreen {
    OpenedLevels() {
        chip = app.content.Load<Engine::SceneObject>("match3/CellObjectChip");
        app.drawing.isOn = false;
    }
    void TestBody() override {}
    void Tick(DeltaTime dTime) override {
        if (game) BoardOnScreen::Tick(dTime); // no time passes in the editor
    }

    void PlayLevel(const std::shared_ptr<const LevelData>& level) {
        game = std::make_unique<Game>(GameLevelRules(), level, GameOptions{.RandomSeed = 1});
        game->Start();
        Show(*game);
        game->Board().StartGameplay();
        // The moves don't depend on the level: five swipes along row 1, the last from column 4 to
        // 5, each followed by a tap in row 0.
        for (int x = 0; x < 5; ++x) {
            game->Action(std::make_shared<SwipeCommand>(CellPosition{x, 1}, CellPosition{x + 1, 1}));
            game->Action(std::make_shared<TapCommand>(CellPosition{x, 0}));
            Play(0.1);
        }
        // The view shows the game, so it goes first.
        view.Destroy();
        game.reset();
    }

    void EditLevel(const std::shared_ptr<const LevelData>& level) {
        EditedLevel edited(GameLevelRules(), DataSerializer(LevelClasses()), "1");
        edited.Open(level);
        Show(edited.Game(), /*isEditor*/ true);
        Play(0.1);
        view.Destroy();
    }
};

} // namespace Puzzle::Match3
