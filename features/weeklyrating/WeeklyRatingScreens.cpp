/*
 * Turns the saved week and the controller's answers into what the player sees, and passes the
 * player's presses back. The save is only read here. Entering home binds the screen; until then
 * `screen` is null, and the methods that draw on it return early. A change of place is kept as the
 * old index with three flags, because its parts are used up at different moments: opening the
 * rating clears the badge, seeing it plays the animation, and a free view of the home screen
 * allows the tooltip.
 */
#include "features/weeklyrating/WeeklyRatingScreens.h"

#include "app/economy/Currencies.h"
#include "app/storage/CommonStorage.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "features/common/InstructionWindow.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "features/weeklyrating/RatingScreen.h"
#include "features/weeklyrating/WeeklyRatingFeatureController.h"
#include "meta/MainManager.h"
#include "meta/account/AccountSwitch.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/home/Home.h"
#include "meta/screens/SettingsScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"

namespace Dodi {

using Base::TimeSpan;
using Engine::App;
using EventStatus = WeeklyRatingFeatureController::EventStatus;

namespace {
constexpr const char* ScreenName = "RatingScreen";
constexpr int PodiumPlaces = 3;
} // namespace

WeeklyRatingScreens::WeeklyRatingScreens(MainManager& game, WeeklyRatingFeatureController& rating,
                                         const WeeklyRatingEventConfig& config, const WeeklyRatingStateStorage& save)
    : game(game), rating(rating), config(config), save(save) {}

// Polls the controller, so the timer, the claim button and the badge follow its state without an
// event for each change.
void WeeklyRatingScreens::Update() {
    if (screen) {
        screen->ShowTime(TimeLeft());
        screen->EnableClaim(!rating.IsClaiming()); // the server may need some seconds to answer
    }
    RefreshHud();
    ShowPositionTooltip();
}

void WeeklyRatingScreens::OnHomeEntered() {
    BindScreen();
    RefreshHud();
}

// --- the week

void WeeklyRatingScreens::BindScreen() {
    // Looked up again at each entry to home. Without the tab the rest of the class works with a
    // null screen.
    screen = game.ui.Tabs->Find<RatingScreen>(ScreenName);
    if (!screen) return;
    const auto logIn = [this] { game.account.AuthButtonClicked(UiAuthProvider::Facebook); };
    // Drops the subscriptions of the last entry to home first. Otherwise one press would run its
    // handler once for each time the screen was bound.
    screenEvents.Clear();
    screenEvents += game.account.AttemptFinished.Subscribe([this] { Fill(); });
    screenEvents += screen->LogInPressed.Subscribe(logIn);
    screenEvents += screen->ClaimPressed.Subscribe([this] {
        rating.TryBeginActiveEventClaim();
        // Disables the claim button at once instead of at the next regular update, so that a
        // second press finds it disabled.
        Update();
    });
    screenEvents += screen->InfoPressed.Subscribe([this, logIn] {
        const char* friends = rating.IsLoggedIn() ? "weekly_rating.rules.signed_in" : "weekly_rating.rules.sign_in";
        // The window gets an action only if the player is signed out. `logIn` is captured by copy,
        // because this handler runs long after BindScreen has returned.
        InstructionWindow::Open(game.ui, "WeeklyRatingInstruction",
                                {.action = rating.IsLoggedIn() ? std::function<void()>() : logIn,
                                 .values = {{"friends", Engine::Translate(friends)}}});
    });
    // Not when the screen becomes visible: the player may only be dragging it in.
    screenEvents += game.ui.Tabs->OnChangedTab.Subscribe([this](int) {
        // The tooltip names a place and belongs to the button, so it goes away as soon as the
        // player opens any tab.
        const auto* button = HudButton();
        if (auto* tooltip = button ? button->GetBelow<TextTooltip>() : nullptr) tooltip->Hide(true);
        PageChanged();
    });
    if (auto* boards = LeaderBoardsWidget::Find(game.ui))
        screenEvents += boards->TabChosen.Subscribe([this](auto) { PageChanged(); });
    screenEvents += CommonSavedData::Events().OnProfileNameColorChanged.Subscribe([this](auto&) { Fill(); });
    Fill();
}

std::vector<LeaderboardPlayerResultInfo> WeeklyRatingScreens::Players() const {
    std::vector<LeaderboardPlayerResultInfo> players;
    if (!save.ActiveEvent) return players;
    for (auto& player : save.ActiveEvent->Lobby.Players) {
        LeaderboardPlayerResultInfo row{
            .userId = player.UserId, .userName = player.UserName, .avatarId = player.AvatarId};
        // The place comes from the order of the list, not from the score: with two rows already
        // added, the next one gets 3. The saved players must therefore be sorted with the best
        // first.
        row.position = static_cast<int>(players.size()) + 1;
        row.score = player.Score;
        // The player's own row gets the id of the local leaderboard in place of the server's id.
        // The frame and the colour of the name come from the local profile, so they change without
        // the server; a new colour calls Fill.
        if (player.UserId == rating.LocalPlayerId()) {
            row.userId = LocalLeaderboard::PlayerId();
            row.userFrameColor = CommonSavedData::ProfileFrame();
            row.userNameColor = CommonSavedData::ProfileNameColor();
        }
        players.push_back(std::move(row));
    }
    return players;
}

std::string WeeklyRatingScreens::TimeLeft() const {
    // Without a week the time left is zero, and after the end it is negative, as a finished week
    // stays saved until it is replaced.
    const TimeSpan timeLeft = save.ActiveEvent ? save.ActiveEvent->EndTimeUtc - game.now() : TimeSpan();
    return GetTimeString(timeLeft, {.atEnd = Engine::Translate("weekly_rating.timer.finished")});
}

void WeeklyRatingScreens::Fill() const {
    if (!screen) return;
    // A running claim keeps the tab available even when no week is saved, so that it doesn't
    // vanish under the player who waits for the prize.
    if (const auto* boards = LeaderBoardsWidget::Find(game.ui)) // without a week the other leaderboards are shown
        boards->SetAvailable(LeaderBoardsWidget::Tab::WeeklyRating, save.ActiveEvent || rating.IsClaiming());
    screen->Fill({.players = Players(),
                  .prizes = config.Prizes(),
                  .isOver = rating.ActiveEventStatus() == EventStatus::Finished,
                  .hasWon = rating.HasReward(),
                  .isLoggedIn = rating.IsLoggedIn()});
    screen->ShowTime(TimeLeft());
}

void WeeklyRatingScreens::ShowPrize(int place, const FeatureRewardPackConfig& prize,
                                    std::function<void()> showNewWeek) {
    // The last change of place belongs to the week that is being paid out. Without this reset its
    // animation could play in the new week.
    isChangeNew = isAnimationDue = false;
    // Runs after the prize on both ways below. Visibility is asked again at that moment, because
    // the player may have left the rating meanwhile. Both branches hand on `showNewWeek`; if one
    // dropped it, the new week would not be filled in.
    const std::function<void()> finish = lifetime.Guard([this, showNewWeek = std::move(showNewWeek)] {
        if (IsWeekVisible())
            screen->PlayNewWeek(showNewWeek);
        else
            showNewWeek();
    });
    // The prize is animated on the podium only if the player is looking at the rating and the
    // place is on it. Otherwise the general rewards window shows it, for example for a lower place
    // or when the player is on another tab.
    if (!IsWeekVisible() || !screen->IsOnPodium(place))
        return RewardsWindow::Open(game, {"weekly_rating.reward", prize.RewardInfos, prize.PackRewardViewId}, finish);
    // The currencies are announced only when the animation has ended, and before the new week is
    // shown.
    screen->PlayPrize(place, prize).OnEnd(lifetime.Guard([this, finish] {
        game.currencies.NotifyCurrenciesUpdated();
        finish();
    }));
}

void WeeklyRatingScreens::ShowFailedClaim() const {
    if (IsWeekVisible()) game.technicalWindows.Open(TechnicalWindow::InternetNeeded);
}

// --- the player's place

void WeeklyRatingScreens::PlayersChanged(int previous) {
    // Compares the old index with the current one, so the controller must already have stored the
    // new players. From index 4 to 2, for example, 4 is kept and the tooltip may appear again. If
    // the place is the same, an earlier change that is not yet shown stays due.
    if (previous != rating.GetActiveEventPlayerIndex() && rating.ActiveEventStatus() == EventStatus::Running) {
        previousIndex = previous;
        isChangeNew = isAnimationDue = true;
        wasTooltipShown = false;
    }
    // Scores can change without the place, so the rows are filled in each time. This comes before
    // the animation, which needs the new rows.
    Fill();
    ShowPositionChange();
}

/// Returns true if the player sees the weekly rating. Its screen has other leaderboards, too.
bool WeeklyRatingScreens::IsWeekVisible() const {
    // A screen without the widget for several leaderboards counts as showing the weekly rating.
    if (!screen || game.ui.Tabs->Served() != screen.Get()) return false;
    const auto* boards = LeaderBoardsWidget::Find(game.ui);
    return !boards || boards->ActiveTab() == LeaderBoardsWidget::Tab::WeeklyRating;
}

/// Animates the last change of the player's place, as soon as the player sees the rating.
void WeeklyRatingScreens::ShowPositionChange() {
    // Visibility is checked first: the flag is cleared only when the animation can really play,
    // and otherwise waits for the next call. Adding 1 turns the index into a place, so index 3 is
    // passed as 4.
    if (IsWeekVisible() && std::exchange(isAnimationDue, false)) screen->PlayPositionChange(previousIndex + 1);
}

void WeeklyRatingScreens::PageChanged() {
    // Clears the badge but not `isAnimationDue`, so the next line can still animate the change.
    // The button is refreshed last, from the cleared flag.
    if (IsWeekVisible()) isChangeNew = false;
    ShowPositionChange();
    RefreshHud();
}

/// Shows a tooltip with the player's new place if it is worse, or has become one of the best three: once for each
/// change, when the player is at home and no window covers the button. The rating may be open.
void WeeklyRatingScreens::ShowPositionTooltip() {
    const bool isVisible = IsSettledAtHome(game) && !game.ui.IsCovered();
    // The order matters: `wasTooltipShown` is set only when the tooltip could be seen and the
    // change is new. It is set even if the checks below then find nothing to tell, so each change
    // is judged once.
    if (!isVisible || !isChangeNew || std::exchange(wasTooltipShown, true)) return;
    const int currentIndex = rating.GetActiveEventPlayerIndex(), indexBefore = previousIndex;
    auto* button = HudButton();
    // Index 5 to 2 is a rise into the best three, and 2 to 1 counts as well. From 5 to 3 nothing
    // is shown, while 1 to 4 is a loss. An index of -1 on either side means that there is no place
    // to compare.
    const bool hasRisen = currentIndex < indexBefore && currentIndex < PodiumPlaces;
    if (!button || indexBefore < 0 || currentIndex < 0 || (!hasRisen && currentIndex <= indexBefore)) return;
    const auto text = Engine::Translate(hasRisen ? "weekly_rating.lead" : "weekly_rating.lost");
    TextTooltip::ShowFor(5, *button, Base::Format(text, currentIndex + 1), TooltipAlign::Up);
}

// --- button

Engine::SceneObject* WeeklyRatingScreens::HudButton() const {
    // Searched on each call and not stored. Callers must expect null.
    const auto* bar = game.ui.Screens->Find("MetaHudScreen");
    return bar ? bar->Object().FindDescendant("Rating") : nullptr;
}

/// Updates the button. It is highlighted if a week is over and the player was among the best three.
void WeeklyRatingScreens::RefreshHud() const {
    const auto* button = HudButton();
    if (!button) return;
    const EventStatus status = rating.ActiveEventStatus();
    // ActiveEvent is read without a check, so the status Finished must imply a saved week.
    const bool isOver = status == EventStatus::Finished && save.ActiveEvent->Lobby.IsInitialized();
    const bool isOnPodium = rating.GetActiveEventPlayerIndex() < PodiumPlaces; // also if the player is not in the group
    const bool hasMoved =
        status == EventStatus::Running && isChangeNew && previousIndex != rating.GetActiveEventPlayerIndex();
    // Asks only for the tab, unlike IsWeekVisible: the gold is also off while the tab shows
    // another leaderboard.
    const bool isOpen = screen && game.ui.Tabs->Served() == screen.Get();
    // The parts of the button are optional. With index 1 in a finished week the prize is on, and
    // the gold too unless the tab is open. With index 4 only the badge is on.
    if (auto* gold = button->FindChild("Gold")) gold->SetActive(isOver && isOnPodium && !isOpen);
    if (auto* prize = button->FindChild("Prize")) prize->SetActive(isOver && isOnPodium);
    if (auto* badge = button->FindChild("Badge")) badge->SetActive((isOver && !isOnPodium) || hasMoved);
}

bool WeeklyRatingScreens::ShowTutorial() {
    if (!screen || !HudButton()) return false;
    // The window waits at the end of a queue, so this may run much later. The button is therefore
    // looked up again, and the window closes if there is nothing left to point at.
    const auto point = [this](WeeklyRatingTutorial* tutorial) {
        const auto* button = HudButton();
        if (!tutorial) return;
        tutorialClick = tutorial->Clicked.Subscribe([this, tutorial] {
            game.ui.HideActiveFrame(*tutorial);
            game.ui.Tabs->ShowTab(ScreenName);
        });
        if (button)
            tutorial->PointAt(*button);
        else
            game.ui.HideActiveFrame(*tutorial);
    };
    game.ui.Windows->Show<WeeklyRatingTutorial>("WeeklyRatingTutorial", ShowingQueueType::EndOfQueue,
                                                lifetime.Guard(point));
    // Means that the tutorial was queued, not that the player has seen it.
    return true;
}

// --- below the window of a victory

void WeeklyRatingScreens::ShowPanel(Engine::SceneObject& container) const {
    const auto original = App().content.Load<WeeklyRatingVictoryPanelWidget>(
        config.bottomContentConfig.TemplateOr("features/weeklyrating/VictoryPanel"));
    // The rows are a snapshot, but the time is passed as a function, so that the panel can ask for
    // it again. If the template can't be loaded, there is no panel.
    if (original) Engine::Copy(*original, &container).Setup(Players(), lifetime.Guard([this] { return TimeLeft(); }));
}

} // namespace Dodi
