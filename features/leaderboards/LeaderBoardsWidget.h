#pragma once

#include "engine/ui/Button.h"
#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class FriendsLeaderboard;
class InfinityScroll;

/// Shows the page of the selected tab.
class TabSwitcher final : public Engine::Component {
public:
    Base::Signal<int> TabChosen;

    int ActiveTab() const;
    void SelectTab(int number);
    /// Shows or hides a tab. If the selected tab is hidden, the first one is selected.
    void SetAvailable(int number, bool isAvailable);
    bool IsAvailable(int number) const;
    void Describe(Base::Fields& f) override { FIELDS(f, tabs); }

protected:
    void Created() override;

private:
    struct Tab {
        Engine::Ref<Engine::Toggle> toggle;
        Engine::Ref<Engine::SceneObject> content;
        void Describe(Base::Fields& f) { FIELDS(f, toggle, content); }
    };
    std::vector<Tab> tabs;
};

/// Table of many players, with views for the visible rows only. Buttons scroll to both ends.
class PlayersLeaderboard final : public Engine::Component {
public:
    /// Returns whether anything has changed.
    bool Show(LeaderboardList::Players newPlayers);
    /// Scrolls to the top at once.
    void TopButtonClicked() const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void ScrollTo(float position) const;

    Engine::Ref<InfinityScroll> infinityScroll;
    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<LeaderboardPlayerInfoControl> rowSample; // template
    Engine::Ref<Engine::Button> topButton, bottomButton;
    LeaderboardList::Players players;
    bool isStale = false, isNewList = false; // for the next Update()
};

/// Leaderboards that do not belong to an event, one on each tab. They are filled by the features that have them.
class LeaderBoardsWidget final : public Engine::Component, public IActiveChangeHandler {
public:
    enum class Tab { WorldPlayers, RegionPlayers, WeeklyRating, Friends };

    /// Raised when another tab is selected.
    Base::Signal<Tab> TabChosen;

    /// Returns null if there is no rating screen.
    static LeaderBoardsWidget* Find(const UiManager& ui);
    /// Condition under which the tables are shown. Set by the feature that fills them; while it is empty, a network is
    /// enough.
    static std::function<bool()>& VisibilityCondition();

    /// Fills the tables of the world and the region. If anything has changed, selects the tab of the world and scrolls
    /// both tables to the top. Otherwise, tab and scroll positions stay.
    void Setup(LeaderboardList::Players world, LeaderboardList::Players region) const;
    /// Fills these tables again. Tab and scroll positions stay.
    void Refresh(LeaderboardList::Players world, LeaderboardList::Players region) const;
    FriendsLeaderboard& Friends() const { return *friendsLeaderboard; }
    Tab ActiveTab() const { return static_cast<Tab>(tabs->ActiveTab()); }
    /// By default, only the tabs of the world and the region are visible.
    void SetAvailable(Tab tab, bool isAvailable) const { tabs->SetAvailable(static_cast<int>(tab), isAvailable); }

    void ActiveChangeHandle(bool isActive) override;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void ShowState() const;

    Engine::Ref<TabSwitcher> tabs;
    Engine::Ref<PlayersLeaderboard> worldPlayers, regionPlayers;
    Engine::Ref<FriendsLeaderboard> friendsLeaderboard;
    Engine::Ref<Engine::SceneObject> normalState, noInternetState;
    Base::Connection choice;
};

} // namespace Dodi
