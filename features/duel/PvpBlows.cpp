/*
 * Gathers the opponent's hits and tells of them in one popup. The subscription stores the scores
 * from before the first untold hit, Update() asks each frame whether the player may be disturbed,
 * and Tell() opens a popup that leads from the stored scores to the current health.
 */
#include "features/duel/PvpBlows.h"

#include "app/network/InternetManager.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpShield.h"
#include "features/duel/PvpWindows.h"
#include "meta/home/Home.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

PvpBlows::PvpBlows(MainManager& game, PvpFeature& feature, const PvpStorage& save, const PvpSides& sides,
                   PvpShield& shield)
    : game(game), feature(feature), save(save), sides(sides), shield(shield) {
    hits = feature.Duel.OnOpponentDealDamage.Subscribe([this](int playerScore, int opponentScore) {
        // Later hits keep the first scores. If the opponent goes from 10 to 20 and then to 35, one
        // popup starts from 10.
        if (before) return;
        before = {playerScore, opponentScore};
        isLate = false;
    });
}

void PvpBlows::Update(bool isDuelSeen) {
    if (isDuelSeen) before.reset();
    if (!before) return;
    isLate = !MayDisturb();
    if (isLate) return;
    // Taken out even if the duel has gone, so that an old hit is not told in the next duel.
    const PvpSides::Scores scores = *std::exchange(before, {});
    if (save.HasDuel()) Tell(scores);
}

/// If a hit had to wait and the next one is only seconds away, both are shown together.
bool PvpBlows::MayDisturb() const {
    const auto next = feature.Duel.NextDamage();
    // isLate still holds the answer of the previous check. A hit that has waited waits on if the
    // next one is 4 seconds away, but not if it is 10 seconds away.
    const bool isNextNear = isLate && next && *next - game.now() < Base::TimeSpan::FromSeconds(6);
    const bool isInLevel = game.states.State() == GameState::Match3 && !game.states.IsStateSwitching() && isPlaying;
    const MetaScreen* screen = IsSettledAtHome(game) ? game.CurrentHome->Screen() : nullptr; // on any tab
    const bool isAtHome = screen && game.states.IsNothingHappensInCurrentState(false) &&
                          screen->EndContentState() != EndContentMetaScreenState::InProgressRoomState;
    return game.internet.IsInternetAvailable() && !isNextNear && (isInLevel || isAtHome);
}

void PvpBlows::Tell(PvpSides::Scores scores) {
    shield.HitIsTold();
    const auto fill = [this, scores](PvpProgressWidget* popup) {
        if (!popup || !save.HasDuel()) return;
        sides.Show(*popup->playerWidget, *popup->opponentWidget, scores);
        const int health = feature.Duel.ScoreToWin();
        popup->Play(feature.PrizeFor(feature.Duel.GetCurrentDuelInfo()), health - feature.Duel.OpponentScore(), health);
    };
    game.ui.Tutorials->Show<PvpProgressWidget>("PvpProgressWidgetPopup", ShowingQueueType::ReplaceServed,
                                               lifetime.Guard(fill), lifetime.Guard([this] { Told.Raise(); }));
}

} // namespace Dodi
