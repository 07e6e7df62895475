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

/// Shows a cup: its button beside the room, the way from the invitation over the standings to the prize, and how the
/// points of a level arrive.
class CupScreens {
public:
    CupScreens(MainManager& game, CupController& cup, EventButton& button, const CupConfig& config);
    CupScreens(const CupScreens&) = delete;
    virtual ~CupScreens() = default;

    // --- what happens
    virtual void ComeHome();
    void NetworkChanged(bool isOnline);
    /// Its time is over. Who looks at it sees that.
    virtual void Ended();
    /// The next one has nothing to do with what he has seen of it.
    void Forget();
    /// Answers whether the player has seen one.
    bool CloseWindows() const;
    /// All that there are.
    virtual std::vector<std::string> Windows() const {
        return {kind.startWindow, kind.leaderboardWindow, kind.startRewardWindow, kind.rewardWindow};
    }
    /// Nothing follows from what he sees.
    void Stop() { playing.Stop(); }

    // --- the button
    virtual void RefreshWidget();
    virtual void ButtonPressed();
    /// Of the last level, until the player has seen them arrive there.
    void AwaitPoints(int points) { newPoints = points; }
    int AwaitedPoints() const { return newPoints; }
    virtual bool HasPointsToShow() const;
    virtual void PlayPoints(Engine::Completion<> done);

    // --- the way through the windows
    /// The player is to see something when he comes home.
    bool HasNews() const;
    void ShowNews(Engine::Completion<Shown> done);
    void ShowStartWindow();
    /// With points of the last level it shows how they arrive.
    void ShowLeaderboardWindow(std::function<void()> onHidden = {}, int points = 0);
    /// For developers: as after a level that has moved him from one place to another.
    void ShowClimb_ByCheats(int fromPosition, int toPosition, int points);

protected:
    /// In place of what he was at.
    void Play(std::function<Engine::Routine()> way) { playing.Start(std::move(way)); }
    /// The invitation is accepted: he goes on to the next level.
    virtual Engine::Routine Join(Engine::Completion<Shown> done);
    /// What it is about, over the standings.
    virtual void ShowInfo(std::function<void()> onPlay);
    Engine::Routine ShowTable(Engine::Completion<Shown> done, int points = 0);

    // --- what windows say
    std::function<std::string()> TimeText(bool hasSeconds = false) const;
    /// What he has got for beginning, as its window shows it.
    PaidRewards StartGift() const;
    /// They can be read at the table.
    virtual bool HasRules() const;

    MainManager& game;

private:
    enum class TableChoice { Play, Join, Claim };
    bool IsTableOpen() const;
    void CallPlayer();
    Engine::Routine ReceivePoints();
    Engine::Routine Invite(Engine::Completion<Shown> done);
    Base::Connection FillStartWindow(CupStartWindow& window, std::function<void()> onPlay) const;
    Engine::Routine Accept(Engine::Completion<Shown> done);
    Engine::Routine ShowStartReward(Engine::Completion<Shown> done);
    LeaderboardPage Page() const;
    void FillLeaderboard(LeaderboardWindow& window, int previousPlace = 0, int points = 0);
    Engine::Routine Claim(Engine::Completion<Shown> done);

    CupController& cup;
    EventButton& button;
    const CupConfig& config;
    const CupKind& kind;
    Engine::OwnRoutine playing;
    int newPoints = 0;
    bool isResultShown = false; // since the game was started
    bool hasMark = false;
    Base::Lifetime lifetime;
};

} // namespace Dodi
