#pragma once

#include "engine/ui/Button.h"
#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class FriendsLeaderboard;
class InfinityScroll;

/// Shows the page of the tab that is chosen.
class TabSwitcher final : public Engine::Component {
public:
    Base::Signal<int> TabChosen;

    int ActiveTab() const;
    void SelectTab(int number);
    /// One that goes while it is chosen makes way for the first.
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

/// A table of many players, of whom only those are there that can be seen. Buttons lead to its ends, and the player's
/// own line, which stays below, to his place.
class PlayersLeaderboard final : public Engine::Component {
public:
    /// Answers whether anything has changed.
    bool Show(LeaderboardList::Players newPlayers);
    /// To its top, at rest.
    void TopButtonClicked() const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void GoTo(float end) const;

    Engine::Ref<InfinityScroll> infinityScroll;
    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<LeaderboardPlayerInfoControl> rowSample; // a template
    Engine::Ref<Engine::Button> topButton, bottomButton;
    LeaderboardList::Players players;
    bool isStale = false, isNewList = false; // it may not be seen now
};

/// All leaderboards that do not belong to an event. The features that have one fill its page.
class LeaderBoardsWidget final : public Engine::Component, public IActiveChangeHandler {
public:
    enum class Tab { WorldPlayers, RegionPlayers, WeeklyRating, Friends };

    /// The player looks at another page.
    Base::Signal<Tab> TabChosen;

    /// Null where the player can't see it.
    static LeaderBoardsWidget* Find(const UiManager& ui);
    /// Whoever fills the tables says here whether they can be seen now. Without him it takes a network.
    static std::function<bool()>& CanBeSeen();

    /// The player finds what he has left, unless there is something new.
    void Setup(LeaderboardList::Players world, LeaderboardList::Players region) const;
    FriendsLeaderboard& Friends() const { return *friendsLeaderboard; }
    Tab ActiveTab() const { return static_cast<Tab>(tabs->ActiveTab()); }
    /// At first there are only those of the world and the region.
    void SetAvailable(Tab tab, bool isAvailable) const { tabs->SetAvailable(static_cast<int>(tab), isAvailable); }

    void ActiveChangeHandle(bool isActive) override;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<TabSwitcher> tabs;
    Engine::Ref<PlayersLeaderboard> worldPlayers, regionPlayers;
    Engine::Ref<FriendsLeaderboard> friendsLeaderboard;
    Engine::Ref<Engine::SceneObject> normalState, noInternetState;
    Base::Connection choice;
};

} // namespace Dodi
