#pragma once

#include "app/features/Hooks.h"
#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "features/cups/CupKind.h"

namespace Dodi {

class CupController;
class CupStartWindow;
class EventButton;
class LeaderboardWindow;
class MainManager;
struct LeaderboardPage;
struct PaidRewards;

/// Shows a cup: its button at home, the windows from the invitation to the prize, and the points that levels bring.
class CupScreens {
public:
    CupScreens(MainManager& game, CupController& cup, EventButton& button, const CupConfig& config);
    CupScreens(const CupScreens&) = delete;
    virtual ~CupScreens() = default;

    // --- events
    virtual void OnEnterHome();
    void NetworkChanged(bool isOnline);
    /// Called when the time is over. Updates open windows.
    virtual void Ended();
    /// Resets what was shown, or is still to be shown, of the cup that has ended.
    void Forget();
    /// Closes the invitation and the standings. Returns whether one of them was open.
    bool CloseWindows() const;
    /// Names of all windows of the cup.
    virtual std::vector<std::string> Windows() const {
        return {kind.startWindow, kind.leaderboardWindow, kind.startRewardWindow, kind.rewardWindow};
    }
    /// Stops the current sequence of windows.
    void Stop() { playing.Stop(); }

    // --- the button
    virtual void RefreshWidget();
    virtual void ButtonPressed();
    /// Points of the last level, until PlayPoints() has shown how they arrive at the button.
    void SetNewPoints(int points) { newPoints = points; }
    int NewPoints() const { return newPoints; }
    virtual bool HasPointsToShow() const;
    virtual void PlayPoints(Engine::Completion<> done);

    // --- windows
    /// True if the player has to see something at home.
    bool HasNews() const;
    void ShowNews(Engine::Completion<Shown> done);
    void ShowStartWindow();
    /// `points`: won in the last level; the player sees them arrive.
    void ShowLeaderboardWindow(std::function<void()> onHidden = {}, int points = 0);
    /// For developers: shows the standings as after a level that has moved the player.
    void ShowClimb_ByCheats(int fromPosition, int toPosition, int points);

protected:
    /// Replaces the current sequence of windows.
    void Play(std::function<Engine::Routine()> routine) { playing.Start(std::move(routine)); }
    /// Called when the player has accepted the invitation. By default, the next level begins.
    virtual Engine::Routine Join(Engine::Completion<Shown> done);
    /// Opens the rules above the standings.
    virtual void ShowInfo(std::function<void()> onPlay);
    Engine::Routine ShowTable(Engine::Completion<Shown> done, int points = 0);

    // --- content of the windows
    std::function<std::string()> TimeText(bool hasSeconds = false) const;
    /// The start reward, as its window shows it.
    PaidRewards StartGift() const;
    /// Whether the standings have a button for the rules.
    virtual bool HasRules() const;

    MainManager& game;

private:
    enum class TableChoice { Play, Join, Claim };
    /// Returns true if the standings may be shown now: some cups hide them without a network.
    bool CanShowTable() const;
    void AddBadgeIfNew();
    Engine::Routine ReceivePoints();
    Engine::Routine Invite(Engine::Completion<Shown> done);
    Base::Connection FillStartWindow(CupStartWindow& window, std::function<void()> onPlay) const;
    Engine::Routine Accept(Engine::Completion<Shown> done);
    Engine::Routine ShowStartReward(Engine::Completion<Shown> done);
    LeaderboardPage Page() const;
    void FillLeaderboard(LeaderboardWindow& window, int previousPlace = 0, int points = 0);
    void RefreshLeaderboard();
    Engine::Routine Claim(Engine::Completion<Shown> done);

    CupController& cup;
    EventButton& button;
    const CupConfig& config;
    const CupKind& kind;
    Engine::OwnRoutine playing;
    int newPoints = 0;
    bool isResultShown = false; // since the game was started
    bool hasBadge = false;
    Base::Lifetime lifetime;
};

} // namespace Dodi
