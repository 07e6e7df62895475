/*
 * Shows the player a popup when the opponent has scored, as soon as the game has a suitable moment
 * for it. The signal from Duel only stores the scores, and Update, which has to be called
 * repeatedly, tries to show them. Opening the arena discards what is stored.
 */
#include "features/duel/PvpHitPopup.h"

#include "app/network/InternetManager.h"
#include "features/duel/PvpPlayerWidget.h"
#include "features/duel/PvpShield.h"
#include "features/duel/PvpWindows.h"
#include "meta/home/Home.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

PvpHitPopup::PvpHitPopup(MainManager& game, PvpFeature& feature, const PvpStorage& save, const PvpSides& sides,
                         PvpShield& shield)
    : game(game), feature(feature), save(save), sides(sides), shield(shield) {
    hits = feature.Duel.OnOpponentDealDamage.Subscribe([this](int playerScore, int opponentScore) {
        // The oldest scores are kept, so several hits appear as one. If the opponent goes from 10
        // to 14 and then to 19, the popup starts from 10.
        if (scoresBefore) return;
        scoresBefore = {playerScore, opponentScore};
        wasDelayed = false;
    });
}

void PvpHitPopup::Update(bool isArenaOpen) {
    if (isArenaOpen) scoresBefore.reset();
    if (!scoresBefore) return;
    // CanShowPopup still reads the old value of wasDelayed, so a hit waits for the next one only
    // if it already had to wait before.
    wasDelayed = !CanShowPopup();
    if (wasDelayed) return;
    // Emptied before the popup opens, so that a later hit can be stored again. If the duel is gone
    // by now, the scores are dropped.
    const PvpSides::Scores scores = *std::exchange(scoresBefore, {});
    if (save.HasDuel()) ShowPopup(scores);
}

/// If a hit had to wait and the next one is only seconds away, both are shown together.
bool PvpHitPopup::CanShowPopup() const {
    const auto nextHit = feature.Duel.NextDamage();
    const bool isNextNear = wasDelayed && nextHit && *nextHit - game.now() < Base::TimeSpan::FromSeconds(6);
    const bool isInLevel = game.states.State() == GameState::Match3 && !game.states.IsStateSwitching() && isPlaying;
    const MetaScreen* screen = IsSettledAtHome(game) ? game.CurrentHome->Screen() : nullptr; // on any tab
    const bool isAtHome = screen && game.states.IsNothingHappensInCurrentState(false) &&
                          screen->EndContentState() != EndContentMetaScreenState::InProgressRoomState;
    return game.internet.IsInternetAvailable() && !isNextNear && (isInLevel || isAtHome);
}

void PvpHitPopup::ShowPopup(PvpSides::Scores scores) {
    shield.MarkHitExplained();
    const auto fill = [this, scores](PvpProgressWidget* popup) {
        // Checked again, because the duel may have ended between the request and the moment the
        // popup is filled.
        if (!popup || !save.HasDuel()) return;
        sides.Show(*popup->playerWidget, *popup->opponentWidget, scores);
        const int health = feature.Duel.ScoreToWin();
        // The health uses the present score, while `scores` holds the earlier one. With 50 points
        // to win and 19 for the opponent, 31 of 50 remain.
        popup->Play(feature.PrizeFor(feature.Duel.GetCurrentDuelInfo()), health - feature.Duel.OpponentScore(), health);
    };
    game.ui.Tutorials->Show<PvpProgressWidget>("PvpProgressWidgetPopup", ShowingQueueType::ReplaceServed,
                                               lifetime.Guard(fill), lifetime.Guard([this] { PopupClosed.Raise(); }));
}

} // namespace Dodi
