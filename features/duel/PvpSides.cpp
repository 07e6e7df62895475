/*
 * Turns the two scores of a duel into health and shows it, either in a window before a level or in
 * a widget copied under a given parent. Both ways take the current scores at the moment they
 * display and go through Show().
 */
#include "features/duel/PvpSides.h"

#include "app/player/Players.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpWindows.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

void PvpSides::Show(PvpPlayerWidget& left, PvpPlayerWidget& right, Scores scores) const {
    const int health = feature.Duel.ScoreToWin();
    left.Show(player);
    right.Show(feature.Duel.Opponent());
    // Each side loses what the other has scored: with 10 points to win and scores of 3 to 5, the
    // player has 5 health left and the opponent 7.
    left.SetHp(health - scores.opponent, health);
    right.SetHp(health - scores.player, health);
}

void PvpSides::ShowVersus(std::function<void()> done) const {
    const auto fill = [this, done = std::move(done)](PvpVersusWindow* window) {
        // Without a window or a duel there is nothing to show, but `done` must still run, because
        // the caller continues there.
        if (!window || !save.HasDuel()) return done();
        Show(*window->localPlayerWidget, *window->opponentWidget, CurrentScores());
        window->Showup(done);
    };
    game.ui.Windows->Show<PvpVersusWindow>("PvpVersusWindow", lifetime.Guard(fill));
}

void PvpSides::ShowStanding(Engine::SceneObject& parent) const {
    const auto original = Engine::App().content.Load<PvpDuelTopWidget>(config.OnTopWidgetRef);
    if (!original) return;
    auto& top = Engine::Copy(*original, &parent);
    Show(*top.localPlayerWidget, *top.opponentWidget, CurrentScores());
    const int playerHp = top.localPlayerWidget->Hp(), opponentHp = top.opponentWidget->Hp();
    // The bar shows who is ahead, but not by how much.
    const float fraction = playerHp < opponentHp ? 0.4f : playerHp == opponentHp ? 0.5f : 0.6f;
    top.Display(playerHp, opponentHp, feature.State() == PvpState::DuelFinished, fraction);
}

} // namespace Dodi
