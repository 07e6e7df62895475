#pragma once

#include "app/features/Hooks.h"
#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class CupConfig;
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
    enum class OfflineResult : std::uint8_t { Hidden, Refused, Shown };
    /// What differs from cup to cup.
    struct Kind {
        const char *name, *startWindow, *leaderboardWindow, *startRewardWindow, *rewardWindow, *texts;
        const char* completed = "common.completed"; // said when its time is over
        const char* tableCompleted = nullptr;       // where the table says it in other words
        const char* missingTable = "Invalid leaderboard {0}";

        bool canPlayFromTable = false; // the standings lead to the next level,
        bool playsOn = false;          // or the first reward does
        bool opensPrize = false;       // he sees what lies on top in his chest, and gets the rest unseen
        bool keepsTable = false;       // below his chest until that has come; else it goes at once
        bool endsAtPlayer = false;     // the table stands at his line then; else it glides there

        bool invitesFromButton = true; // which is there before he takes part, too
        bool callsPlayer = true;       // it has a mark when something is new or waits, until he touches it,
        bool callsAtOnce = true;       // and as soon as the cup ends; else from his next homecoming on
        bool keepsOldPlace = true;     // it says so until the points of the last level have reached it
        bool countsSeconds = false;

        bool needsInternet = false; // also to be told of it
        // Without a network the player may still see his first reward, the standings, his place on the button, and how
        // it has ended; and take his prize.
        bool givesOffline = false, showsTableOffline = false, showsPlaceOffline = false;
        OfflineResult resultOffline = OfflineResult::Hidden;
        bool paysOffline = false;
        bool closesOffline = false; // its windows go when the network does
    };
    CupScreens(MainManager& game, CupController& cup, EventButton& button, const CupConfig& config, const Kind& kind);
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
    /// What is said of it where it is special.
    virtual std::string FirstPrizeText() const { return ""; }
    /// Nobody who takes part is below it.
    virtual int LowestLevel() const;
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
    const Kind kind;
    Engine::OwnRoutine playing;
    int newPoints = 0;
    bool isResultShown = false; // since the game was started
    bool hasMark = false;
    Base::Lifetime lifetime;
};

} // namespace Dodi
