#pragma once

#include "base/Function.h"
#include "base/Math.h"
#include "match3/rules/boosters/BoosterTypes.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/session/MetaGame.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Engine {
class SceneObject;
class Sprite;
} // namespace Engine
namespace Puzzle {
class ICellObjectData;
}

namespace Puzzle::Match3 {

/// Coins of a won level that went into the piggy bank, and what the piggy bank holds now.
struct PiggyBankFill {
    int Got = 0, Content = 0, Capacity = 0;
};

/// Pack of boosters that the player can buy: `PackSize` boosters for `Price` coins.
template <class Booster>
struct BoosterLot {
    Booster Type;
    bool CanBuy;
    int PackSize, Price;
    std::string NameTerm = {}, DescriptionTerm = {}; // empty: the booster's default text
};
using StartBoosterLotInfo = BoosterLot<StartBoosterType>;
using InGameBoosterInfoLot = BoosterLot<InGameBoosterType>;

template <class Booster>
struct BoosterPresent {
    Booster Type;
    int Count;
};
using StartBoosterPresentInfo = BoosterPresent<StartBoosterType>;
using InGameBoosterPresentInfo = BoosterPresent<InGameBoosterType>;

/// State of a start booster, besides how many the player owns.
struct StartBoosterStatus {
    int UnlockLevel = 0;     // level that unlocks the booster; 0 = unlocked
    bool IsEndless = false;  // costs no stock while it lasts
    std::string EndlessTime; // time until IsEndless ends; empty = never
};

/// Offer for a player who is out of moves: more moves, with special pieces for the board.
struct AdditionalStepsLot {
    int Price, StepsNumber;
    std::vector<std::pair<InGameBonusType, int>> Boosters;
    bool IsFree = false; // the price is shown, but not taken
};

/// Progress or bonus that the player would lose together with the level.
struct LevelLoss {
    std::shared_ptr<Engine::Sprite> Icon;
    std::string Amount;
    std::shared_ptr<Engine::Sprite> Prize = {};           // prize of the event that a victory would bring
    std::string PrizeAmount = {};                         // amount of the prize; empty for a chest
    std::string Name = {};                                // key of a text
    int Priority = 0;                                     // the highest is named first
    std::string TextFontMaterial = {};                    // material of the name; empty = that of the sentence
    Base::Color TextColor = Base::Color::Clear;           // of the name; Clear = default, or that of the material
    std::string View = {};                                // template of an icon with its own look; empty = default
    std::function<void(Engine::SceneObject&)> SetUp = {}; // fills the rest of that template
    // Template (with a `Dodi::Panel`) of a bubble that explains the loss, and a function that fills it. Empty: no
    // bubble.
    std::string Bubble = {};
    std::function<void(Engine::SceneObject&)> SetUpBubble = {};
};

/// Interface of a level to its host, the rest of the game. The host owns everything that outlives a level: currencies,
/// lives, boosters and their prices, the order of the levels, the sound settings, and the running events. Levels call
/// the getters often, so they must be fast.
class IBrixMetaGame : public IMetaGame {
public:
    using Icon = std::shared_ptr<Engine::Sprite>;

    // --- the player

    virtual int Money() const = 0; // coins
    /// Opens the host's shop for coins, which closes by itself once the player has `neededCoins`. 0: only the player
    /// closes it. Below 0: the same, and the player has opened it on their own. Returns false if the host has no shop;
    /// `onClosed` is never called then.
    virtual bool ShowBank(int /*neededCoins*/, std::function<void()> /*onClosed*/) { return false; }
    virtual std::vector<LevelLoss> GetLosses() const { return {}; }
    /// Called when the out-of-moves window opens: the host may add offers to `parent`, a part of the window.
    /// `continueLevel` closes the window and continues the level with what GetCurrentAdditionalStepsLot() returns then.
    virtual void AddMovesOffers(Engine::SceneObject& /*parent*/, std::function<void()> /*continueLevel*/) {}
    /// Moves that the player can get for watching an ad now; 0 = no ad is available.
    virtual int MovesForFilm() const { return 0; }
    /// Shows the ad. When it has been watched, the host calls `continueLevel` of AddMovesOffers().
    virtual void ShowFilmForMoves() {}
    virtual int Energy() const = 0; // stars
    virtual int Lives() const = 0;
    virtual int LevelAttempts() const = 0; // tries at the current level; some hosts include the running one

    virtual bool IsSFXMuted() const = 0;
    virtual bool IsMusicMuted() const = 0;
    virtual bool IsHapticEnable() const = 0;
    virtual bool IsHapticAvailable() const = 0;
    /// Whether the settings of a level have a switch for vibration.
    virtual bool HasHapticSwitch() const { return IsHapticAvailable(); }
    /// Whether a possible move is shown to a player who does nothing for a while. Tutorials always show their moves.
    virtual bool IsHintEnabled() const { return true; }
    /// 0: the device is fast enough for all effects. Else some effects are left out.
    virtual int PerformanceDevice() const = 0;

    // --- the level

    /// Whether moves that are left turn into special pieces when the level is won.
    virtual bool AllowFinishSequence() const = 0;
    /// Returns what the piggy bank has got for the last victory. None: the player is shown no piggy bank.
    virtual std::optional<PiggyBankFill> LastPiggyBankFill() const = 0;
    virtual int GetAdditionalMovesOnStart() const = 0; // added to the level's moves
    virtual int GetReducedMovesOnStart() const = 0;    // taken from the level's moves
    virtual Icon GetCurrentLevelBackground() const = 0;

    virtual LevelCompletionReward GetCurrentLevelCompletionReward(int levelDifficulty) const = 0;
    /// Called when the level is won, before the board celebrates. The host pays the reward at once if it wants to be
    /// safe from players who close the game during the celebration. `bonusMoney` is an estimate.
    virtual void PredictCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) = 0;
    /// Called once when a won level ends, with the final `bonusMoney`. The host pays what has not been paid yet.
    virtual bool AwardCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) = 0;

    /// Offer for more moves that is on sale now. BuyCurrentAdditionalStepsLot() returns false if the player can't pay.
    virtual AdditionalStepsLot GetCurrentAdditionalStepsLot() const = 0;
    virtual bool BuyCurrentAdditionalStepsLot() = 0;
    /// Called when a level is lost, before the window that offers another try. The host may show offers of its own
    /// first; it calls `onCompleted` once after them.
    virtual void CheckRestartExtraSteps(std::function<void()> onCompleted) = 0;

    // --- start boosters: chosen before a level

    virtual int GetStateBoostersNumber(StartBoosterType type) const = 0; // that the player owns
    virtual StartBoosterLotInfo GetStartBoosterLotInfo(StartBoosterType type) const = 0;
    virtual bool BuyStartBooster(StartBoosterType type) = 0;
    virtual StartBoosterStatus GetStartBoosterStatus(StartBoosterType /*type*/) const { return {}; }
    virtual StartBoosterPresentInfo GetStartBoosterPresentInfo(StartBoosterType type) const = 0;
    virtual Icon GetStartBoosterIcon(StartBoosterType type, bool isEnabled) const = 0;
    /// Selection for the next level. It can change until that level begins.
    virtual bool IsStartBoosterSelected(StartBoosterType type) const = 0;
    virtual void SelectStartBooster(StartBoosterType type, bool isSelected) = 0;
    /// Start boosters that the running level began with, and how many of each.
    virtual std::map<StartBoosterType, int> GetStartBoosterActivity() const = 0;
    virtual std::vector<StartBoosterType> GetWinStreakBoosters() const = 0;
    virtual int GetWinStreakLevel() const = 0;

    // --- boosters that are used during a level

    virtual int GetInGameBoosterNumber(InGameBoosterType type) const = 0;
    virtual InGameBoosterInfoLot GetInGameBoosterLotInfo(InGameBoosterType type) const = 0;
    virtual bool BuyInGameBooster(InGameBoosterType type) = 0;
    virtual bool SpendInGameBooster(InGameBoosterType type) = 0;
    virtual bool IsInGameBoosterAvailable(InGameBoosterType type) const = 0;
    /// Returns the level that unlocks the booster.
    virtual LevelMetaData GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const = 0;
    virtual InGameBoosterPresentInfo GetInGameBoosterPresentInfo(InGameBoosterType type) const = 0;
    virtual Icon GetInGameBoosterIcon(InGameBoosterType type, bool isEnabled) const = 0;
    virtual Icon GetInGameBoosterShadow(InGameBoosterType type) const = 0;
    virtual Icon GetInGameBonusSprite(InGameBonusType type) const = 0;

    // --- running events

    /// Kinds of pieces whose destruction or creation the running events count.
    virtual std::vector<std::shared_ptr<ICellObjectData>> GetEventObjects() const = 0;
    virtual bool IsPvpEvent() const = 0;
    /// Announces the opponents of a duel that the level counts for, and calls `done` afterwards. Returns false if the
    /// host has nothing to show; `done` is never called then.
    virtual bool ShowPvpEvent(std::function<void()> /*done*/) { return false; }
    /// Called when the victory window opens. The host may add content to the top (`above`) and an offer (`offer`).
    /// Coins that the offer brings fly to `coins`.
    virtual void VictoryShown(Engine::SceneObject& /*above*/, Engine::SceneObject& /*offer*/,
                              Engine::SceneObject& /*coins*/) {}
    /// Called a moment after VictoryShown(). The host may add content to the bottom of the window.
    virtual void VictoryBottomShown(Engine::SceneObject& /*below*/) {}
    /// Called when the window that offers another try opens. The host may add content to its top.
    virtual void RestartShown(Engine::SceneObject& /*above*/) {}
    /// Called each time the start window of a level opens within the levels, without a visit to the home screen. The
    /// host may add content to it.
    virtual void NextLevelShown(Engine::SceneObject& /*window*/, int /*levelDifficulty*/) {}
    /// Whether another level, or another try, may begin without a visit to the home screen. False when the time of a
    /// contest is over, or when one has to begin first. Asked again whenever the player wants to play.
    virtual bool MayPlayOn() const { return true; }
    /// Whether the last victory has brought a key for the contest after the last level.
    virtual bool HasWonKey() const { return false; }
    /// Called when the player wants another try. Returns false if the player has no life left; the host then offers
    /// lives itself.
    virtual bool MayTryAgain() { return true; }
    /// True if the host reacts to the back button itself in this frame, because a window or cover of its own is open.
    virtual bool HandlesBackButton() const { return false; }
    /// True while losing a level costs no life.
    virtual bool HasEndlessLives() const { return false; }
    virtual bool IsEnableVantorre() const = 0; // pieces can carry tickets for an event
    virtual bool IsEnableSettingsButton() const = 0;
    virtual bool IsEnableBoostersPanel() const = 0;
    virtual bool IsEnableGoalsPanel() const = 0;
};

} // namespace Puzzle::Match3
