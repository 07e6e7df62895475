#pragma once

#include "base/EnumNames.h"
#include "engine/app/Completion.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/// The moments of the game that features can take part in. A controller has the interfaces of those it wants to hear
/// of.
namespace Engine {
class SceneObject;
class Sprite;
} // namespace Engine
namespace Puzzle::Match3 {
struct LevelLoss;
struct PiggyBankFill;
} // namespace Puzzle::Match3

namespace Dodi {

enum class GameState;
enum class RoomType : std::int32_t;

class IPrioritized {
public:
    virtual int GetPriority() const = 0;

protected:
    ~IPrioritized() = default;
};

class IUpdatable {
public:
    virtual void Update() = 0; // each frame

protected:
    ~IUpdatable() = default;
};

/// The player turns to something else, and back.
class IPauseHandler {
public:
    /// `isNothingHappens`: he looks around at home, and may be shown something.
    virtual void OnApplicationPause(bool isPaused, GameState gameState, bool isNothingHappens) = 0;

protected:
    ~IPauseHandler() = default;
};

/// Has rounds in place of levels when those have ended.
class IEndContentEvent {
public:
    virtual bool IsInProgress() const = 0;
    /// The last level before them.
    virtual int GetStartLevel() const = 0;
    /// Of levels, which the rounds may be.
    virtual std::vector<std::string> AllChains() const = 0;

protected:
    ~IEndContentEvent() = default;
};

class IPreEnterMatch3Handler {
public:
    virtual void OnPreEnterMatch3(int levelNumber) = 0;

protected:
    ~IPreEnterMatch3Handler() = default;
};

/// May keep the player from the next level, because he has played all of them.
class ILevelStartHandler {
public:
    /// He wants to play on. It may have something else to show him first, and answers whether it does.
    virtual bool TakesLevelStart() = 0;
    /// No time of it is running, and neither its results nor the next one can come without a network.
    virtual bool IsOutOfTime() const = 0;

protected:
    ~ILevelStartHandler() = default;
};

/// Has something for those who sign in with Facebook, where their friends are.
class IFriendsHandler {
protected:
    virtual ~IFriendsHandler() = default;
};

/// Shows something when the player leaves a level. Without a priority above 0 it is left out.
class IMatch3FinalExtraStepsHandler : public IPrioritized {
public:
    virtual void CheckExtraStep(Engine::Completion<> next) = 0;

protected:
    ~IMatch3FinalExtraStepsHandler() = default;
};

class IMatch3LevelCompleteHandler {
public:
    /// What the level brings counts `pointsFactor` times: more for a hard one, and more while points are doubled.
    virtual void CompleteMatch3(bool isWin, int pointsFactor) = 0;

protected:
    ~IMatch3LevelCompleteHandler() = default;
};

/// A won level is paid, with all that came after its last move.
class IMatch3FinalAwardHandler {
public:
    virtual void AwardMatch3(bool isWin, int pointsFactor) = 0;

protected:
    ~IMatch3FinalAwardHandler() = default;
};

class IMatch3LevelStartHandler {
public:
    virtual void StartMatch3() = 0;

protected:
    ~IMatch3LevelStartHandler() = default;
};

/// The pieces that events may collect.
enum class Match3CellObject : std::int32_t {
    RED_HEART = 0,
    YELLOW_LAMP = 2,
    GREEN_LEAF = 3,
    BLUE_BOOK = 4,
    VIOLET = 5,
    SEEKER = 10,
};
ENUM_NAMES(Match3CellObject, RED_HEART, YELLOW_LAMP, GREEN_LEAF, BLUE_BOOK, VIOLET, SEEKER);

/// Collects pieces in levels. DodiMetaGame counts them.
class ITargetMatch3CellObjectProvider {
public:
    /// None while it collects nothing.
    virtual std::optional<Match3CellObject> StatisticEventObject() const = 0;

protected:
    ~ITargetMatch3CellObjectProvider() = default;
};

/// Collects something in levels, and more of it while that counts double.
class IMultiplierBonusIconProvider {
public:
    /// Null while it collects nothing.
    virtual std::shared_ptr<Engine::Sprite> CollectionItemIcon() const = 0;

protected:
    ~IMultiplierBonusIconProvider() = default;
};

/// Links lead to it also while it has no button.
class IDeepLinkTarget {
public:
    /// False when this is another's link, or there is nothing to open.
    virtual bool TryInvokeDeepLink(std::string_view link) = 0;

protected:
    ~IDeepLinkTarget() = default;
};

/// Plays levels against somebody. DodiMetaGame counts the points that they bring.
class IDuelLevelHandler {
public:
    /// The next level counts.
    virtual bool IsPvpEvent() const = 0;
    /// When it counts for several, the highest shows its opponent.
    virtual int DuelPriority() const { return 0; }
    /// Who plays against whom, before the level.
    virtual void ShowVersus(std::function<void()> done) = 0;
    /// Who is ahead now, above the window of a won level; false when there is nobody.
    virtual bool ShowStanding(Engine::SceneObject& above) = 0;

protected:
    ~IDuelLevelHandler() = default;
};

/// Loses something when the player gives up a level.
class ILoseProgressProvider {
public:
    /// Null when it is nothing.
    virtual std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const = 0;

protected:
    ~ILoseProgressProvider() = default;
};

/// Puts tickets into levels. DodiMetaGame counts those that the player gets.
class ITicketsProvider {
public:
    virtual bool HasTickets() const = 0;

protected:
    ~ITicketsProvider() = default;
};

/// The windows before and after a level.
enum class LevelWindow { Briefing, Victory };

/// Has something to say below them. There is room for one: that with the highest priority.
class IBottomContentHandler {
public:
    /// Below 0 it has nothing to say, and after a victory with 0 neither.
    virtual int BottomContentPriority(LevelWindow window) const = 0;
    virtual void SetupBottomContent(LevelWindow window, Engine::SceneObject& place) = 0;

protected:
    ~IBottomContentHandler() = default;
};

/// Takes the player to another place for his levels. The highest priority decides.
class IMatch3BackgroundProvider : public IPrioritized {
public:
    /// The address of a sprite; empty for the usual place.
    virtual std::string Match3Background() const = 0;

protected:
    ~IMatch3BackgroundProvider() = default;
};

/// Shows at home what the last level has brought to it, the highest order first.
class IEndLevelAnimationPlayer {
public:
    virtual int EndLevelAnimationOrder() const = 0;
    /// The player is to look at it alone. All others come after those, and shortly after one another.
    virtual bool IsInQueue() const { return false; }
    /// The last level has brought something that is to be seen. Otherwise it is not asked to play.
    virtual bool HasEndLevelAnimation() const = 0;
    virtual void PlayEndLevelAnimation(Engine::Completion<> done) = 0;
    /// Seconds, until the next one begins.
    virtual float AnimationDelay() const { return 0.3f; }

protected:
    ~IEndLevelAnimationPlayer() = default;
};

/// The boosters for the start are on the board, and the player may begin.
class IMatch3PreGameActivityHandler {
public:
    virtual void Match3GameplayStart() = 0;

protected:
    ~IMatch3PreGameActivityHandler() = default;
};

/// Changes the number of moves that a level begins with; below 0 it takes some away.
class IAdditionalMovesBeforeHandler {
public:
    virtual int GetAdditionalMoves() const = 0;
    /// Of the level's own moves, before the others fly to it.
    virtual int GetReduceMoves() const { return 0; }

protected:
    ~IAdditionalMovesBeforeHandler() = default;
};

/// Adds to the moves that are for sale when none is left.
class IAdditionalMovesAfterHandler {
public:
    virtual int GetAdditionalMoves() const = 0;
    virtual void MarkAdditionalMovesBoughtState() = 0;

protected:
    ~IAdditionalMovesAfterHandler() = default;
};

/// Shows something before a lost level begins anew.
class IMatch3RestartExtraStepsHandler : public IPrioritized {
public:
    virtual void CheckExtraStep(Engine::Completion<> next) = 0;

protected:
    ~IMatch3RestartExtraStepsHandler() = default;
};

/// The player goes somewhere else: home, into a level, to the merge board.
class IGameStateChangeHandler {
public:
    virtual void GameStateChanged(GameState from, GameState to) = 0;

protected:
    ~IGameStateChangeHandler() = default;
};

/// The player goes on to another room, or back to his own; or he only looks at one that he has finished.
class IRoomChangeHandler {
public:
    virtual void RoomChanged(RoomType from, RoomType to, bool isPreview) = 0;

protected:
    ~IRoomChangeHandler() = default;
};

/// The player comes home.
class IEnterMetaHandler {
public:
    virtual void EnterMeta(GameState fromState) = 0;

protected:
    ~IEnterMetaHandler() = default;
};

/// What a feature has done with its turn.
enum class Shown { Nothing, Something, EndsTheChain };

/// Shows something when the player comes home: one feature after the other, the highest priority first. Only some of
/// them may each time.
class IEnterMetaShowChainHandler : public IPrioritized {
public:
    /// It has something to show now: until then the player leaves nothing and opens nothing. A no is no promise: its
    /// turn comes all the same, and it may have found something by then.
    virtual bool IsNeedLockInputBeforeShowChain() const = 0;
    virtual void Show(GameState fromState, Engine::Completion<Shown> done) = 0;

protected:
    ~IEnterMetaShowChainHandler() = default;
};

/// The same, after all of those.
class IEnterMetaPostShowChainHandler : public IPrioritized {
public:
    virtual bool IsNeedLockInputBeforeShowChain() const = 0;
    virtual void PostStart(GameState fromState, Engine::Completion<Shown> done) = 0;

protected:
    ~IEnterMetaPostShowChainHandler() = default;
};

/// Shows something after that and all that teaches the player.
class IAfterEnterMetaExtraShowChainHandler {
public:
    virtual void ExtraEnterMeta(Engine::Completion<> done) = 0;

protected:
    ~IAfterEnterMetaExtraShowChainHandler() = default;
};

/// Has something at home that the player has never used. He is led to it.
class IMetaTutorialProvider {
public:
    virtual bool IsTutorialDue() const = 0;

protected:
    ~IMetaTutorialProvider() = default;
};

/// Nothing more is shown: the player may do what he likes.
class IEnterMetaInFreeroamStateHandler {
public:
    virtual void EnterMetaInFreeroamState(GameState fromState) = 0;

protected:
    ~IEnterMetaInFreeroamStateHandler() = default;
};

/// Helps a player who has no lives or no moves left, for a film.
class IFilmsInNeed {
public:
    virtual bool HasFilmForLife() const = 0;
    /// Calls back when he has seen it and has the life.
    virtual void ShowFilmForLife(std::function<void()> seen) = 0;
    /// 0 when there is no film now.
    virtual int MovesForFilm() const = 0;
    /// Calls back when he has seen it; the moves are the caller's matter.
    virtual void ShowFilmForMoves(std::function<void()> seen) = 0;

protected:
    ~IFilmsInNeed() = default;
};

/// Takes a share of the coins that a victory brings.
class IPiggyBank {
public:
    /// Of one victory only what is said last counts. None when the player needs not see it.
    virtual std::optional<Puzzle::Match3::PiggyBankFill> FillPiggyBank(int rewardMoney) = 0;

protected:
    ~IPiggyBank() = default;
};

/// Offers something in the window before a level, or after a victory. There is room for one thing.
class IOpenBriefingWindowHandler {
public:
    virtual void BriefingShown(Engine::SceneObject& place) = 0;

protected:
    ~IOpenBriefingWindowHandler() = default;
};
class IOpenVictoryWindowHandler {
public:
    virtual void VictoryWindowShown(Engine::SceneObject& place) = 0;

protected:
    ~IOpenVictoryWindowHandler() = default;
};

/// Offers something to a player without lives, or without moves, below the window that tells him.
class IOpenLivesWindow {
public:
    virtual void OnLivesWindowShown(Engine::SceneObject& place) = 0;
    virtual int OfferPlace() const { return 1; } // among the others there; the lowest is seen first

protected:
    ~IOpenLivesWindow() = default;
};
class IOpenOutOfMovesWindow {
public:
    virtual void SetActivatePremiumItem(Engine::SceneObject& place) = 0;
    virtual int OfferPlace() const { return 1; } // as in the window of lives

protected:
    ~IOpenOutOfMovesWindow() = default;
};

struct FeatureStats {
    int eventsWins = 0, challengesWins = 0;
};

/// Counts what the player has won, for his profile.
class IFeatureStatsHandler {
public:
    virtual FeatureStats GetStats() const = 0;

protected:
    ~IFeatureStatsHandler() = default;
};

/// The player leaves the game: what may he be reminded of? Everything is registered with the PushNotificationsManager,
/// and forgotten when he is back.
class IPushNotificationRegister {
public:
    virtual void RegisterPushNotifications() = 0;

protected:
    ~IPushNotificationRegister() = default;
};

/// An event. Developers begin it, fill it and end it whenever they like.
class IDeveloperEvent {
public:
    struct Progress {
        bool IsRunning = false; // the player can take part
        int Points = 0;         // that he has there
    };
    virtual Progress GetProgress() const = 0;
    /// Where he has to join first, he does. Most count won levels, and hear of so many.
    virtual void AddScore_ByCheats(int score);
    /// Its time is over.
    virtual void CompleteEvent_ByCheats() = 0;

protected:
    ~IDeveloperEvent() = default;
};

} // namespace Dodi
