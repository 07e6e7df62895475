#pragma once

#include "base/EnumNames.h"
#include "engine/app/Completion.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// Moments of the game in which features can take part. A controller implements the interfaces of those that concern
// it.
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

/// Features with a higher priority take their turn first.
class IPrioritized {
public:
    virtual int GetPriority() const = 0;

protected:
    ~IPrioritized() = default;
};

/// Distinguishes the priority of a feature's steps after a level from that of its turn at home: a feature that has both
/// must implement both functions.
struct AfterLevel {};

/// Like IPrioritized, for steps after a level.
class IPrioritizedAfterLevel {
public:
    virtual int GetPriority(AfterLevel) const = 0;

protected:
    ~IPrioritizedAfterLevel() = default;
};

class IUpdatable {
public:
    virtual void Update() = 0; // each frame

protected:
    ~IUpdatable() = default;
};

/// Called when the game is paused or resumed, as when the player switches to another application.
class IPauseHandler {
public:
    /// `isNothingHappens`: the player is at home, and a window may open.
    virtual void OnApplicationPause(bool isPaused, GameState gameState, bool isNothingHappens) = 0;

protected:
    ~IPauseHandler() = default;
};

/// Event that offers rounds in place of levels after the player has finished the last level.
class IEndContentEvent {
public:
    virtual bool IsInProgress() const = 0;
    /// Returns the last level before the rounds.
    virtual int GetStartLevel() const = 0;
    /// Returns the names of all chains of levels that the rounds may use.
    virtual std::vector<std::string> AllChains() const = 0;

protected:
    ~IEndContentEvent() = default;
};

/// Called when a level begins, before IMatch3LevelStartHandler. `levelNumber` is that of the active branch.
class IPreEnterMatch3Handler {
public:
    virtual void OnPreEnterMatch3(int levelNumber) = 0;

protected:
    ~IPreEnterMatch3Handler() = default;
};

/// Feature that may keep the player from starting a level, because all levels are finished.
class ILevelStartHandler {
public:
    /// Called when the player wants to start the next level. Returns true if it has shown something else instead.
    virtual bool TryReplaceLevelStart() = 0;
    /// Returns true if no event is running, or if its time is over. Results and the next event need a network then.
    virtual bool IsOutOfTime() const = 0;

protected:
    ~ILevelStartHandler() = default;
};

/// Marks features that have something for players who sign in with Facebook, where their friends are.
class IFriendsHandler {
protected:
    virtual ~IFriendsHandler() = default;
};

/// Shows something when the player leaves a level. Only called if the priority is above 0.
class IMatch3FinalExtraStepsHandler : public IPrioritizedAfterLevel {
public:
    virtual void CheckExtraStep(Engine::Completion<> next) = 0;

protected:
    ~IMatch3FinalExtraStepsHandler() = default;
};

/// Called as soon as a level is won or lost: after a victory before its celebration. This is where events count levels.
/// Not called if the game is closed during an undecided level. A feature that counts this as a defeat
/// notes the start of the level in its record, as Treasure islands do (`Match3StartedButNotFinished`).
class IMatch3LevelCompleteHandler {
public:
    /// `pointsFactor`: how many times the level's points count. Hard levels have more, and so do levels while a
    /// multiplier is active.
    virtual void CompleteMatch3(bool isWin, int pointsFactor) = 0;

protected:
    ~IMatch3LevelCompleteHandler() = default;
};

/// Called after the celebration of a victory, which may have brought more coins, tickets or points: the final reward is
/// paid, and then the window opens. IMatch3LevelCompleteHandler has been called before. Not called if the game is
/// closed during the celebration. `isWin` is always true.
class IMatch3FinalAwardHandler {
public:
    virtual void AwardMatch3(bool isWin, int pointsFactor) = 0;

protected:
    ~IMatch3FinalAwardHandler() = default;
};

/// Called when a level begins, after its life and its boosters have been taken.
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

/// Event that collects pieces in levels. DodiMetaGame counts them.
class ITargetMatch3CellObjectProvider {
public:
    /// Returns nullopt while the event collects nothing.
    virtual std::optional<Match3CellObject> StatisticEventObject() const = 0;

protected:
    ~ITargetMatch3CellObjectProvider() = default;
};

/// Event that collects something in levels, which a multiplier can double.
class IMultiplierBonusIconProvider {
public:
    /// Returns null while the event collects nothing.
    virtual std::shared_ptr<Engine::Sprite> CollectionItemIcon() const = 0;

protected:
    ~IMultiplierBonusIconProvider() = default;
};

/// Feature that links into the game can open, even while it has no button at home.
class IDeepLinkTarget {
public:
    /// Returns false if the link belongs to another feature, or if there is nothing to open.
    virtual bool TryInvokeDeepLink(std::string_view link) = 0;

protected:
    ~IDeepLinkTarget() = default;
};

/// Lets the player compete with an opponent in levels. DodiMetaGame counts the points.
class IDuelLevelHandler {
public:
    /// Returns true if the next level counts for the duel.
    virtual bool IsPvpEvent() const = 0;
    /// If a level counts for several duels, the one with the highest priority shows its opponent.
    virtual int DuelPriority() const { return 0; }
    /// Shows both opponents before the level.
    virtual void ShowVersus(std::function<void()> done) = 0;
    /// Shows who is ahead, above the window of a won level. Returns false if there is no opponent.
    virtual bool ShowStanding(Engine::SceneObject& above) = 0;

protected:
    ~IDuelLevelHandler() = default;
};

/// Feature in which the player loses something by giving up a level.
class ILoseProgressProvider {
public:
    /// Returns null if the player would lose nothing.
    virtual std::unique_ptr<Puzzle::Match3::LevelLoss> LoseItemInfo() const = 0;

protected:
    ~ILoseProgressProvider() = default;
};

/// Feature that puts tickets into levels. DodiMetaGame counts those that the player gets.
class ITicketsProvider {
public:
    virtual bool HasTickets() const = 0;

protected:
    ~ITicketsProvider() = default;
};

/// The windows before and after a level.
enum class LevelWindow { Briefing, Victory };

/// Shows something at the bottom of these windows. Only the feature with the highest priority is shown.
class IBottomContentHandler {
public:
    /// Returns a negative number if there is nothing to show. After a victory, 0 means the same.
    virtual int BottomContentPriority(LevelWindow window) const = 0;
    virtual void SetupBottomContent(LevelWindow window, Engine::SceneObject& container) = 0;

protected:
    ~IBottomContentHandler() = default;
};

/// Replaces the background of levels. If several features do, the one with the highest priority decides.
class IMatch3BackgroundProvider : public IPrioritized {
public:
    /// Returns the address of a sprite, or an empty text for the usual background.
    virtual std::string Match3Background() const = 0;

protected:
    ~IMatch3BackgroundProvider() = default;
};

/// Animates at home what the last level has brought to the feature. The highest order comes first.
class IEndLevelAnimationPlayer {
public:
    virtual int EndLevelAnimationOrder() const = 0;
    /// True: the animation plays alone, before all those that return false. Those overlap (see AnimationDelay).
    virtual bool IsInQueue() const { return false; }
    /// Returns true if the last level has brought something to show. Otherwise PlayEndLevelAnimation() is not called.
    virtual bool HasEndLevelAnimation() const = 0;
    virtual void PlayEndLevelAnimation(Engine::Completion<> done) = 0;
    /// Returns the seconds until the next animation may begin.
    virtual float AnimationDelay() const { return 0.3f; }

protected:
    ~IEndLevelAnimationPlayer() = default;
};

/// Called when the boosters for the start are on the board, and the player may begin.
class IMatch3PreGameActivityHandler {
public:
    virtual void Match3GameplayStart() = 0;

protected:
    ~IMatch3PreGameActivityHandler() = default;
};

/// Changes the number of moves that a level begins with. A negative number takes moves away.
class IAdditionalMovesBeforeHandler {
public:
    virtual int GetAdditionalMoves() const = 0;
    /// Returns how many of the level's own moves are taken away, before additional ones fly in.
    virtual int GetReduceMoves() const { return 0; }

protected:
    ~IAdditionalMovesBeforeHandler() = default;
};

/// Adds to the moves that the player can buy when none are left. A feature can't have an IAdditionalMovesBeforeHandler,
/// too: its moves would be given twice.
class IAdditionalMovesAfterHandler {
public:
    virtual int GetAdditionalMoves() const = 0;
    virtual void MarkAdditionalMovesBoughtState() = 0;

protected:
    ~IAdditionalMovesAfterHandler() = default;
};

/// Shows something before a lost level begins anew. A feature that also has an IMatch3FinalExtraStepsHandler shows the
/// same in both cases.
class IMatch3RestartExtraStepsHandler : public IPrioritizedAfterLevel {
public:
    virtual void CheckExtraStep(Engine::Completion<> next) = 0;

protected:
    ~IMatch3RestartExtraStepsHandler() = default;
};

/// Called when the player goes to another part of the game, such as home, a level or the merge board.
class IGameStateChangeHandler {
public:
    virtual void GameStateChanged(GameState from, GameState to) = 0;

protected:
    ~IGameStateChangeHandler() = default;
};

/// Called before another room is shown. `isPreview`: the player only looks at a finished one; when that ends, `from`
/// and `to` are equal.
class IRoomChangeHandler {
public:
    virtual void RoomChanged(RoomType from, RoomType to, bool isPreview) = 0;

protected:
    ~IRoomChangeHandler() = default;
};

/// Called when the player comes home, but not from another room.
class IEnterMetaHandler {
public:
    virtual void EnterMeta(GameState fromState) = 0;

protected:
    ~IEnterMetaHandler() = default;
};

/// Result of a feature's turn.
enum class Shown { Nothing, Something, EndsTheChain };

/// Shows something when the player comes home at the start of the game or after a level. Features take turns, the
/// highest priority first; only a limited number of them may show something each time.
class IEnterMetaShowChainHandler : public IPrioritized {
public:
    /// Returns true if the feature has something to show. The player can't leave or open anything until it has been
    /// shown. After false the feature gets its turn all the same, and may show something by then.
    virtual bool IsNeedLockInputBeforeShowChain() const = 0;
    virtual void Show(GameState fromState, Engine::Completion<Shown> done) = 0;

protected:
    ~IEnterMetaShowChainHandler() = default;
};

/// Like IEnterMetaShowChainHandler, but after all features with that interface.
class IEnterMetaPostShowChainHandler : public IPrioritized {
public:
    virtual bool IsNeedLockInputBeforeShowChain() const = 0;
    virtual void PostStart(GameState fromState, Engine::Completion<Shown> done) = 0;

protected:
    ~IEnterMetaPostShowChainHandler() = default;
};

/// Shows something at home after the features with IEnterMetaShowChainHandler and IEnterMetaPostShowChainHandler, and
/// after tutorials.
class IAfterEnterMetaExtraShowChainHandler {
public:
    virtual void ExtraEnterMeta(Engine::Completion<> done) = 0;

protected:
    ~IAfterEnterMetaExtraShowChainHandler() = default;
};

/// Feature with something at home that the player has never used. A tutorial leads to it.
class IMetaTutorialProvider {
public:
    virtual bool IsTutorialDue() const = 0;

protected:
    ~IMetaTutorialProvider() = default;
};

/// Called when nothing more is shown at home, and the player can do anything. Not called after a change of rooms alone,
/// or after a visit to the merge board alone.
class IEnterMetaInFreeroamStateHandler {
public:
    virtual void EnterMetaInFreeroamState(GameState fromState) = 0;

protected:
    ~IEnterMetaInFreeroamStateHandler() = default;
};

/// Offers a life or moves to players who have none left, for watching a film (a rewarded ad).
class IFilmsInNeed {
public:
    virtual bool HasFilmForLife() const = 0;
    /// Calls `onWatched` when the player has watched the film and got the life.
    virtual void ShowFilmForLife(std::function<void()> onWatched) = 0;
    /// Returns the number of moves for a film, or 0 if there is none now.
    virtual int MovesForFilm() const = 0;
    /// Calls `onWatched` when the player has watched the film. The caller adds the moves.
    virtual void ShowFilmForMoves(std::function<void()> onWatched) = 0;

protected:
    ~IFilmsInNeed() = default;
};

/// Takes a share of the coins that a victory brings.
class IPiggyBank {
public:
    /// Returns nullopt if there is nothing to show. May be called more than once for a victory: the last call counts.
    virtual std::optional<Puzzle::Match3::PiggyBankFill> FillPiggyBank(int rewardMoney) = 0;

protected:
    ~IPiggyBank() = default;
};

/// Offers something in the window before a level, which has room for one offer.
class IOpenBriefingWindowHandler {
public:
    virtual void BriefingShown(Engine::SceneObject& container) = 0;

protected:
    ~IOpenBriefingWindowHandler() = default;
};
/// Offers something in the window after a victory, which has room for one offer.
class IOpenVictoryWindowHandler {
public:
    virtual void VictoryWindowShown(Engine::SceneObject& container) = 0;

protected:
    ~IOpenVictoryWindowHandler() = default;
};

/// Offers something below the window that sells lives.
class IOpenLivesWindow {
public:
    virtual void OnLivesWindowShown(Engine::SceneObject& container) = 0;
    virtual int OfferOrder() const { return 1; } // offers with a lower number are shown first

protected:
    ~IOpenLivesWindow() = default;
};
/// Offers something below the window that says that no moves are left.
class IOpenOutOfMovesWindow {
public:
    /// Called when the window is shown. Adds the offer to `container`.
    virtual void SetActivatePremiumItem(Engine::SceneObject& container) = 0;
    virtual int OfferOrder() const { return 1; } // see IOpenLivesWindow

protected:
    ~IOpenOutOfMovesWindow() = default;
};

struct FeatureStats {
    int eventsWins = 0, challengesWins = 0;
};

/// Returns what the player has won, for the profile.
class IFeatureStatsHandler {
public:
    virtual FeatureStats GetStats() const = 0;

protected:
    ~IFeatureStatsHandler() = default;
};

/// Called when the player leaves the game. Registers reminders with the PushNotificationsManager, which forgets them
/// when the player returns.
class IPushNotificationRegister {
public:
    virtual void RegisterPushNotifications() = 0;

protected:
    ~IPushNotificationRegister() = default;
};

/// Event that developers can begin, fill and end at any time.
class IDeveloperEvent {
public:
    struct Progress {
        bool IsRunning = false; // the player can take part
        int Points = 0;         // of the player
    };
    virtual Progress GetProgress() const = 0;
    /// Adds points, and joins the event first if necessary. By default, the event is told of `score` won levels.
    virtual void AddScore_ByCheats(int score);
    /// Ends the event as if its time were over.
    virtual void CompleteEvent_ByCheats() = 0;

protected:
    ~IDeveloperEvent() = default;
};

} // namespace Dodi
