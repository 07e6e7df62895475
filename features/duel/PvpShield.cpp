/*
 * Keeps the button of the event in step with the duel: its look, time, badge and the whole or
 * broken shield. Hits set wasHit for the badge and breakTime for a later break, which Update()
 * carries out; Refresh() passes the state on to the button, and PlayPoints() shows what a level
 * has brought. Changes of the sprite go through SetBroken(), which remembers the last one in
 * isBroken and skips repeats. An empty isBroken makes the next call set the sprite in any case.
 */
#include "features/duel/PvpShield.h"

#include "app/economy/MultiplierManager.h"
#include "app/network/InternetManager.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "features/duel/PvpFeature.h"
#include "meta/home/Home.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

namespace Dodi {

using Engine::App;

PvpShield::PvpShield(MainManager& game, PvpFeature& feature, EventButton& button, const PvpConfig& config,
                     PvpStorage& save)
    : game(game), feature(feature), button(button), config(config), save(save) {
    hits = feature.Duel.OnOpponentDealDamage.Subscribe([this](int, int) { TakeHit(); });
}

void PvpShield::TakeHit() {
    if (!game.internet.IsInternetAvailable()) return;
    // Remembered even without a button, so that Refresh() can show the badge later.
    wasHit = true;
    if (!button) return;
    button->SetBadge(1);
    if (IsSettledAtHome(game)) breakTime = App().clock.Now() + 2.4;
}

void PvpShield::MarkHitsSeen() {
    wasHit = false;
    if (button) button->SetBadge(0);
    if (game.internet.IsInternetAvailable()) RecordHits(); // else the badge would return at the next visit home
}

// Returns true if the opponent has scored since the last record. With 40 saved and a score of 55,
// it saves 55 and returns true; a second call returns false.
bool PvpShield::RecordHits() {
    if (!save.HasDuel()) return false;
    DuelSaveModel& duel = *save.ActivePvp->Duel;
    const int score = feature.Duel.OpponentScore();
    if (duel.OpponentTotalDamage >= score) return false;
    duel.OpponentTotalDamage = score;
    feature.MarkForSaving();
    return true;
}

void PvpShield::Update(bool isPopupPending) {
    const bool isVisible = button && IsSettledAtHome(game);
    if (isVisible && shownState != feature.State()) Refresh();
    const bool isUnexplained = wasHit && !isHitExplained && !isPopupPending;
    if (isUnexplained && feature.State() == PvpState::ActiveDuel && IsFreeAtHome(game)) {
        isHitExplained = true;
        if (auto* tooltip = button ? button->Object().Get<MomentaryTooltip>() : nullptr) tooltip->Show();
    }
    if (breakTime == 0 || App().clock.Now() < breakTime) return;
    breakTime = 0;
    // A break that comes due while the shield is out of sight is dropped, not postponed. The score
    // is compared now, as the player may have caught up since the hit.
    if (isVisible && IsBehind()) SetBroken(true);
}

void PvpShield::OnHomeEntered() {
    const bool isOnline = game.internet.IsInternetAvailable();
    // Has to come before Refresh(), which shows the badge from wasHit. Offline, the earlier value
    // stays.
    if (isOnline) wasHit = RecordHits();
    Refresh();
    if (isOnline && feature.State() == PvpState::DuelFinished) ShowAtOnce();
}

void PvpShield::Refresh() {
    using enum EventButton::Look;
    shownState = feature.State();
    // Taken before Show(), which may replace the widget. A new widget knows nothing of the sprite
    // set on the old one, so isBroken is emptied and the sprite set again without animation.
    const auto* previousWidget = button.Get();
    const auto look = feature.IsAnnounced() ? Locked : shownState == PvpState::None ? Hidden : Counting;
    const auto timeLeft = lifetime.Guard([this] { return TimeLeft(); });
    if (!button.Show(look, timeLeft, wasHit ? 1 : 0) || button.Get() == previousWidget) return;
    isBroken.reset();
    ShowAtOnce();
}

std::string PvpShield::TimeLeft() const {
    const bool isFighting = feature.State() == PvpState::ActiveDuel;
    const std::string time = GetTimeString(isFighting ? feature.Duel.DuelTimeLeft() : feature.EventTimeLeft());
    // A finished duel reads as completed even while the event has time left.
    const bool isOver = time.empty() || feature.State() == PvpState::DuelFinished;
    return isOver ? Engine::Translate("pvpnew.completed") : time;
}

// --- whole or broken

bool PvpShield::IsBehind() const {
    // After the duel, HasWon() alone decides. During it, a tie such as 50:50 leaves the shield
    // whole, as do the states without a duel.
    if (feature.State() == PvpState::DuelFinished) return !feature.Duel.HasWon();
    return feature.State() == PvpState::ActiveDuel && feature.Duel.PlayerScore() < feature.Duel.OpponentScore();
}

void PvpShield::ShowAtOnce() {
    if (save.HasDuel()) SetBroken(IsBehind(), true);
}

// Returns the seconds that a caller has to wait for the animation, or 0 if there is none.
float PvpShield::SetBroken(bool value, bool isAtOnce) {
    if (!button || isBroken == value) return 0;
    // Set before the animation changes the sprite, so that a repeated call in the meantime does
    // not start it again.
    isBroken = value;
    const auto sprite = App().content.Load<Engine::Sprite>(value ? "features/duel/ArenaBroken" : "features/duel/Arena");
    if (isAtOnce || !button->IsLive()) {
        button->SetIcon(sprite);
        return 0;
    }
    // The steps add up to `seconds`: a break shakes for 0.45, takes 0.1 to return to full size and
    // punches for the remaining 0.73. A repair takes 0.9, 0.1 and 0.6, and returns 1.9 with the
    // pause.
    const float seconds = value ? 1.28f : 1.6f, changeDelay = value ? 0.45f : 0.9f;
    button->Sounds.Play(value ? "arena_meta_widget_break" : "arena_meta_widget_rev");
    Engine::SceneObject& shield = button->Icon();
    Engine::NewSequence()
        .Append(value
                    ? Engine::ShakePosition(shield, {14, 14, 0}, changeDelay, 20)
                    : Engine::ScaleTo(shield, Base::Vector3::One * 0.8f, changeDelay).SetEase(Engine::Ease::InOutSine))
        .Append([this, sprite, &shield] {
            if (button) button->SetIcon(sprite);
            PlayEffect("ui/Sparks", shield);
        })
        .Append(Engine::ScaleTo(shield, Base::Vector3::One, 0.1f))
        .Append(
            Engine::PunchScale(shield, Base::Vector3::One * (value ? -0.25f : 0.3f), seconds - changeDelay - 0.1f, 4))
        .TieTo(shield);
    return value ? seconds : seconds + 0.3f; // with a pause in which the player sees the whole shield
}

// --- what levels bring

bool PvpShield::HasPointsToShow(int points) const {
    const bool isOnline = game.internet.IsInternetAvailable(); // without a network, the score is unknown
    // A finished duel counts even with 0 points, as its result still has to be shown.
    return button && isOnline && (points != 0 || feature.State() == PvpState::DuelFinished);
}

void PvpShield::PlayPoints(int points, Engine::Completion<> done) {
    if (!HasPointsToShow(points)) return done();
    button.Play([=, this] { return FlyPoints(points); }, std::move(done));
}

Engine::Routine PvpShield::FlyPoints(int points) {
    if (points > 0) {
        // If the player is behind, the shield breaks before the points arrive. The last call then
        // does nothing, unless the scores have changed meanwhile.
        if (IsBehind()) co_await Engine::Seconds(SetBroken(true));
        co_await button->Receive(App().content.Load<Engine::Sprite>(config.ItemToShieldRef), points,
                                 game.multiplier.MultiplierFactor() > 1);
    } else {
        isBroken.reset(); // the player has not seen the result yet
    }
    co_await Engine::Seconds(0.3);
    co_await Engine::Seconds(SetBroken(IsBehind()));
}

} // namespace Dodi
