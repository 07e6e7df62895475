/*
 * Displays several leaderboards on tabs, or a notice while they cannot be shown. TabSwitcher
 * couples toggles with their pages and reports a chosen tab by its index, which LeaderBoardsWidget
 * converts to its Tab values. PlayersLeaderboard merely stores new rows in Show(); its next
 * Update() passes them to the scrolling list. Whether tables or notice appear is decided by a
 * condition that is kept with the application.
 */
#include "features/leaderboards/LeaderBoardsWidget.h"

#include "engine/app/Application.h"
#include "engine/net/Web.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "features/friends/FriendsLeaderboard.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/EndlessLists.h"

#include <algorithm>

namespace Dodi {

// --- tabs

void TabSwitcher::Created() {
    for (const Tab& tab : tabs) {
        // The pages are matched to the initial toggles directly, without raising TabChosen.
        tab.content->SetActive(tab.toggle->IsOn());
        // The handler refers to the element inside the vector, so tabs must not be resized after
        // this point.
        connections += tab.toggle->Changed.Subscribe([this, &tab](bool isOn) {
            tab.content->SetActive(isOn);
            // The distance from the first element is the tab's index: 2 for the third tab. A
            // toggle that goes off hides its page but raises nothing.
            if (isOn) TabChosen.Raise(static_cast<int>(&tab - tabs.data()));
        });
    }
}

int TabSwitcher::ActiveTab() const {
    // If no toggle is on, the result equals the number of tabs, which is not a valid index for
    // SelectTab().
    return static_cast<int>(std::ranges::find_if(tabs, [](auto& tab) { return tab.toggle->IsOn(); }) - tabs.begin());
}

// Goes through the toggle, so that the handler from Created() switches the page and raises
// TabChosen. A number out of range makes at() throw.
void TabSwitcher::SelectTab(int number) { tabs.at(static_cast<std::size_t>(number)).toggle->SetOn(true); }

bool TabSwitcher::IsAvailable(int number) const {
    return number < std::ssize(tabs) && tabs[static_cast<std::size_t>(number)].toggle->Object().IsActive();
}

void TabSwitcher::SetAvailable(int number, bool isAvailable) {
    // The selection moves away before the toggle is hidden, while it can still be recognized as
    // the active one.
    if (!isAvailable && number == ActiveTab()) SelectTab(0);
    tabs.at(static_cast<std::size_t>(number)).toggle->Object().SetActive(isAvailable);
}

// --- a table

void PlayersLeaderboard::Describe(Base::Fields& f) {
    FIELDS(f, infinityScroll, scrollRect, rowSample, topButton, bottomButton);
}

void PlayersLeaderboard::TopButtonClicked() const { ScrollTo(1); }

void PlayersLeaderboard::ScrollTo(float position) const {
    // Movement that is still going on would carry the list away from the new position. Position 1
    // is the top, 0 the bottom.
    scrollRect->Stop();
    scrollRect->SetPosition({0, position});
}

void PlayersLeaderboard::Created() {
    infinityScroll->Init(rowSample->Object());
    // The item is an index into players, whose size Update() passes to the list as the number of
    // items.
    connections += infinityScroll->OnItemChanged.Subscribe([this](int item, Engine::SceneObject& row) {
        row.Get<LeaderboardPlayerInfoControl>()->Fill(players[static_cast<std::size_t>(item)]);
    });
    connections += topButton->Clicked.Subscribe([this] { TopButtonClicked(); });
    connections += bottomButton->Clicked.Subscribe([this] { ScrollTo(0); });
}

bool PlayersLeaderboard::Show(LeaderboardList::Players newPlayers) {
    if (players == newPlayers) return false;
    // An earlier change of size must survive: if the table grows from 10 to 12 rows and gets 12
    // other rows before the next Update(), the list still has to be built anew.
    isNewList |= players.size() != newPlayers.size();
    isStale = true;
    players = std::move(newPlayers);
    return true;
}

void PlayersLeaderboard::Update() {
    // Building the list anew includes what a refresh would do, so at most one of them runs,
    // however often Show() was called before.
    if (std::exchange(isNewList, false))
        infinityScroll->InitItemsViews(static_cast<int>(players.size()));
    else if (isStale)
        infinityScroll->Refresh();
    isStale = false;
    const float position = scrollRect->Position(Engine::Axis::Vertical);
    // Both buttons disappear at either end. The small margins absorb rounding, since the position
    // may not become exactly 0 or 1.
    const bool isBetween = position > 0.00001f && position < 0.99999f;
    topButton->Object().SetActive(isBetween);
    bottomButton->Object().SetActive(isBetween);
}

// --- all of them

LeaderBoardsWidget* LeaderBoardsWidget::Find(const UiManager& ui) {
    const auto* screen = ui.Tabs->Find("RatingScreen");
    // Inactive objects are searched too, because the tables are also filled while the screen is
    // hidden.
    return screen ? screen->Object().GetBelow<LeaderBoardsWidget>(Engine::Inactive::Too) : nullptr;
}

std::function<bool()>& LeaderBoardsWidget::VisibilityCondition() {
    struct Owner {
        std::function<bool()> condition;
    };
    return Engine::App().The<Owner>().condition;
}

void LeaderBoardsWidget::Describe(Base::Fields& f) {
    FIELDS(f, tabs, worldPlayers, regionPlayers, friendsLeaderboard, normalState, noInternetState);
}

/// The tables of the world and the region always begin at the top.
void LeaderBoardsWidget::Created() {
    choice = tabs->TabChosen.Subscribe([this](int number) {
        // The conversion relies on the tabs being arranged in the order of the Tab values.
        const Tab tab = static_cast<Tab>(number);
        if (tab == Tab::WorldPlayers) worldPlayers->TopButtonClicked();
        if (tab == Tab::RegionPlayers) regionPlayers->TopButtonClicked();
        TabChosen.Raise(tab);
    });
}

void LeaderBoardsWidget::Setup(LeaderboardList::Players world, LeaderboardList::Players region) const {
    // Both calls are made before the results are combined. Joined directly by ||, a change in the
    // first table would keep the second from being filled.
    const bool isWorldNew = worldPlayers->Show(std::move(world)), isRegionNew = regionPlayers->Show(std::move(region));
    if (!isWorldNew && !isRegionNew) return;
    tabs->SelectTab(static_cast<int>(Tab::WorldPlayers));
    // Selecting the tab is not enough: its toggle may be on already, and the region's table would
    // keep its position.
    for (const auto& table : {worldPlayers, regionPlayers}) table->TopButtonClicked();
}

void LeaderBoardsWidget::Refresh(LeaderboardList::Players world, LeaderboardList::Players region) const {
    worldPlayers->Show(std::move(world));
    regionPlayers->Show(std::move(region));
}

/// Shows the tables as soon as the internet is back. While the player looks at them, they stay, even if it is gone.
void LeaderBoardsWidget::Update() {
    if (noInternetState->IsActive()) ShowState();
}

void LeaderBoardsWidget::ShowState() const {
    const auto& condition = VisibilityCondition();
    // An empty std::function must not be called, as it would throw.
    const bool canBeShown = condition ? condition() : Engine::App().web.IsOnline();
    normalState->SetActive(canBeShown);
    noInternetState->SetActive(!canBeShown);
}

/// Selects the weekly rating, if there is one.
void LeaderBoardsWidget::ActiveChangeHandle(bool isActive) {
    if (!isActive) return;
    // Besides Update(), this is the place where the state is checked, so tables without a
    // connection give way to the notice when the screen is opened again.
    ShowState();
    const int weeklyTab = static_cast<int>(Tab::WeeklyRating);
    if (tabs->IsAvailable(weeklyTab)) tabs->SelectTab(weeklyTab);
}

} // namespace Dodi
