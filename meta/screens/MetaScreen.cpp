/*
 * Connects the buttons of the home screen to its signals, shows the parts that fit the situation,
 * and feeds the counters. Visibility depends on the state of the room and that of the contest
 * together; SetState combines them, and SetEndContentState runs it again when its half changes.
 * Counters show the total without what is still flying towards them, so a new total can arrive
 * during an animation.
 */
#include "meta/screens/MetaScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/input/Input.h"
#include "meta/screens/FoundCoinLabel.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "sdk/device/Culture.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/MetaScreenTextControl.h"
#include "widgets/Counter.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Dodi {

using enum MetaScreenState;
using Engine::App;

void MetaScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, lives, coins, gems, levelButton, tasksButton, newButton, comingSoonButton, endContentButton, livesPlus,
           endlessLives, moreLevelsText, noInternetText, eventsAnnouncerText, counters, leftWidgets, rightWidgets,
           topControl, buttonsContainer, progressPanelShiftY, delayCoins);
}

void MetaScreen::OnInitialize() {
    // `find` is a function, not a button, so that the lookup itself runs inside the guard and a
    // missing reference fails there.
    const auto listen = [this](const Base::Signal<>& pressed, const auto& find) {
        Engine::Guarded("the setup of a button on the home screen",
                        [&] { // an error in the template costs only this button
                            const Engine::Ref<Engine::Button> button = find();
                            // `pressed` may be held by reference because the signals are members
                            // of this screen, declared before `clicks`, and so outlive the
                            // subscriptions. If the channel cannot be locked, the press is
                            // dropped.
                            clicks += button->Clicked.Subscribe([this, &pressed] {
                                // While the UI fades out, its buttons still take touches, but what they open would be
                                // invisible.
                                if (Ui().IsShown() && Ui().TryToLockChannel()) pressed.Raise();
                            });
                        });
    };
    listen(OnLevelPressed, [this] { return &levelButton->Button(); });
    listen(OnAdsLevelPressed, [this] { return &levelButton->AdsButton(); });
    listen(OnTasksPressed, [this] { return &tasksButton->Button(); });
    listen(OnNewPressed, [this] { return &newButton->Button(); });
    listen(OnLivesPressed, [this] { return lives->Button(); });
    listen(OnCoinsPressed, [this] { return coins->Button(); });
    listen(OnGemsPressed, [this] { return gems->Button(); });
    listen(OnEndContentPressed, [this] { return &endContentButton->Button(); });
    listen(ComingSoonPressed, [this] { return comingSoonButton; });
}

void MetaScreen::OnShow() {
    // A line that was still visible when the screen was left would otherwise show up again, and
    // IsTextShown would report it.
    for (const auto& line : {moreLevelsText, noInternetText, eventsAnnouncerText}) line->SetVisible(false, true);
}

void MetaScreen::SetState(MetaScreenState newState) {
    using enum EndContentMetaScreenState;
    state = newState;
    // The new value is stored all the same, so State() returns it. A contest state set meanwhile
    // is stored too, but becomes visible only with the next SetState that gets past this line.
    if (state == Unknown || state == Minigame) return; // nothing changes
    const bool isRoomOnly = state == Finalization;
    // True for WaitToStart, InProgressRoomState and Completed. The level button and the contest's
    // button exclude each other; Finalization hides both.
    const bool hasContestButton =
        endContentState != Inactive && endContentState != EndContentMetaScreenState::InProgress;
    const bool isInRoom = endContentState == InProgressRoomState; // only the quests matter
    for (const auto& part : {counters, topControl}) part->SetActive(!isRoomOnly && !isInRoom);
    for (const auto& part : {leftWidgets, rightWidgets}) part->SetActive(!isRoomOnly);
    levelButton->Object().SetActive(!isRoomOnly && !hasContestButton);
    endContentButton->Object().SetActive(!isRoomOnly && hasContestButton);
    endContentButton->GlowEffect(hasContestButton);
    // The qualifier is needed: the `using enum` in this function makes a plain InProgress mean the
    // contest's value, which cannot be compared with `state`.
    tasksButton->Object().SetActive(state == MetaScreenState::InProgress || state == Robbery);
    newButton->Object().SetActive(state == Complete);
    comingSoonButton->Object().SetActive(state == CompleteComingSoon);
    // An absolute position, so repeated calls do not move the buttons further and further.
    buttonsContainer->SetAnchoredPosition({0, isInRoom ? -progressPanelShiftY : 0});
    if (auto* bar = Ui().Screens->Find<MetaHudScreen>("MetaHudScreen")) bar->SetBarActive(!isInRoom);
}

void MetaScreen::SetEndContentState(EndContentMetaScreenState newState) {
    // exchange returns the old value, so the parts are refreshed only on a real change.
    if (std::exchange(endContentState, newState) != newState) SetState(state);
}

void MetaScreen::SetLivesData(int amount, bool isEndless, bool isFull, const std::string& description) {
    livesPlus->SetActive(!isFull);
    endlessLives->SetActive(isEndless);
    // Endless lives replace the number, but the description stays, so it can still show a time.
    lives->SetData(isEndless ? "" : NumbersExtensions::ToStringSeparateThousands(amount), description);
}

Engine::Routine MetaScreen::PlayReward(int coinsWon, int starsWon, int allCoins, int allStars) {
    // The totals passed in already include the reward, so the counters first step back. With 50
    // coins won and 150 in all, the counter starts at 100 if nothing else is in flight.
    SetCoinsData(allCoins - coinsWon);
    SetGemsData(allStars - starsWon);
    const auto receive = [this](MetaScreenStatisticsContainer& counter, const char* trajectory, int amount,
                                float delay = 0) {
        // The flight begins a quarter of the way from this screen's position to the icon of the
        // counter.
        const Base::Vector3 from = Base::Mix(Object().Position(), counter.Icon().Position(), 0.25f);
        return counter.Receive(Object(), trajectory, from, amount, delay);
    };
    Engine::Tween coinsFlight = receive(*coins, "flights/WonCoins", coinsWon, delayCoins);
    constexpr float starStays = 0.8f; // seconds after the star has landed
    Engine::Sequence starsFlight = receive(*gems, "flights/WonStars", starsWon);
    // The pause belongs to the sequence, so the routine below waits for it too, and a touch skips
    // it. Without stars there is nothing to look at, hence no pause.
    if (starsWon > 0) starsFlight.AppendPause(starStays);
    // Checked repeatedly until both flights are gone. A touch completes both at once, whichever of
    // them is still running.
    co_await Engine::Until([&] {
        if (App().input.WentDown()) {
            coinsFlight.CompleteAll();
            starsFlight.CompleteAll();
        }
        return !coinsFlight.Exists() && !starsFlight.Exists();
    });
    // Comes last, so the popup stays until the reward has arrived or was skipped.
    Ui().HideActiveFrame("LevelCompletePopup");
}

void MetaScreen::PlayCoin(Base::Vector2 from, int found, int allCoins) {
    const auto localPoint =
        Object().Get<Engine::RectTransform>()->ScreenToLocal(from, Ui().Object().Get<Engine::Canvas>()->GetCamera());
    // Without a point on the screen's plane there is no start for the flight, so only the total is
    // updated.
    if (!localPoint) return SetCoinsData(allCoins);
    const Base::Vector3 start = Object().LocalToWorld({localPoint->x, localPoint->y, 0});
    const bool hasCounter = coins->Object().IsLive();
    // The label appears even when the counter is hidden. Its return value delays the coin, so that
    // the flight follows the label.
    const float delay = FoundCoinLabel::Show(Object(), start, found, !hasCounter);
    if (!hasCounter) return SetCoinsData(allCoins);
    coins->Receive(Object(), "flights/FoundCoin", start, found, delay);
}

void MetaScreen::ShowEventsAnnouncerText(int level) const {
    eventsAnnouncerText->SetText(level);
    eventsAnnouncerText->SetVisible(true);
}

void MetaScreen::ShowMoreLevelsText() const { moreLevelsText->SetVisible(true); }
void MetaScreen::ShowNoInternetText() const { noInternetText->SetVisible(true); }

bool MetaScreen::IsTextShown() const {
    // A missing line counts as hidden, so this can be asked before the references are filled.
    return std::ranges::any_of(std::array{moreLevelsText, noInternetText, eventsAnnouncerText},
                               [](const auto& line) { return line && line->IsVisible(); });
}

// With a total of 120 and 20 coins still in flight, the counter shows 100. Setting the full total
// would count those 20 twice once they land.
void MetaScreen::SetCoinsData(int amount) { coins->ShowCount(amount - coins->InFlight()); }
void MetaScreen::SetGemsData(int amount) { gems->ShowCount(amount - gems->InFlight()); }

} // namespace Dodi
