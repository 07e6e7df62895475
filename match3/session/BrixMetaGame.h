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

/// What has gone into the piggy bank, and how full it is with it.
struct PiggyBankFill {
    int Got = 0, Content = 0, Capacity = 0;
};

/// What `PackSize` boosters cost together, in soft currency.
template <class Booster>
struct BoosterLot {
    Booster Type;
    bool CanBuy;
    int PackSize, Price;
    std::string NameTerm = {}, DescriptionTerm = {}; // empty for the usual words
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

/// What the place of a booster says besides its number.
struct StartBoosterNote {
    int UnlockLevel = 0;     // 0: the player may use it
    bool IsEndless = false;  // there are as many as he wants,
    std::string EndlessTime; // for so long; empty: for ever
};

/// More moves, and special pieces that come with them.
struct AdditionalStepsLot {
    int Price, StepsNumber;
    std::vector<std::pair<InGameBonusType, int>> Boosters;
};

/// What the player would lose with the level: pieces for an event, a bonus.
struct LevelLoss {
    std::shared_ptr<Engine::Sprite> Icon;
    std::string Amount;
    std::shared_ptr<Engine::Sprite> Prize = {};           // that a victory would bring with it,
    std::string PrizeAmount = {};                         // and how much; empty for a chest
    std::string Name = {};                                // a term
    int Priority = 0;                                     // the highest is named first
    std::string TextFontMaterial = {};                    // of its name; empty for that of the sentence
    Base::Color TextColor = Base::Color::Clear;           // clear is the usual one, or that of the material
    std::string View = {};                                // a template of its own for the icon with the amount,
    std::function<void(Engine::SceneObject&)> SetUp = {}; // and who fills the rest of it
    // The event may say more in a bubble of its own: a template with a `Dodi::Panel`, and who fills it.
    std::string Bubble = {};
    std::function<void(Engine::SceneObject&)> SetUpBubble = {};
};

/// The host of a level. It owns everything that outlives one level: currencies, lives, boosters and their prices, the
/// order of the levels, the player's switches, and which events are running. Its answers are asked for often.
class IBrixMetaGame : public IMetaGame {
public:
    using Icon = std::shared_ptr<Engine::Sprite>;

    // --- the player

    virtual int Money() const = 0;
    /// Lets the player buy coins, and brings him back when he has as many as he wanted; below 0: he has asked for the
    /// bank himself. False when the host has none.
    virtual bool ShowBank(int /*wanted*/, std::function<void()> /*closed*/) { return false; }
    virtual std::vector<LevelLoss> GetLosses() const { return {}; }
    /// The host may sell something below the window that tells of the last move. The level goes on with the lot that is
    /// on sale when it is called back.
    virtual void OfferWithoutMoves(Engine::SceneObject& /*place*/, std::function<void()> /*goOn*/) {}
    /// So many moves would a film bring him there; 0 when there is none now.
    virtual int MovesForFilm() const { return 0; }
    /// The level goes on when he has seen it.
    virtual void ShowFilmForMoves() {}
    virtual int Energy() const = 0;
    virtual int Lives() const = 0;
    virtual int LevelAttempts() const = 0; // at the present level; the game counts the one under way, too

    virtual bool IsSFXMuted() const = 0;
    virtual bool IsMusicMuted() const = 0;
    virtual bool IsHapticEnable() const = 0;
    virtual bool IsHapticAvailable() const = 0;
    /// The settings of a level let the player choose.
    virtual bool HasHapticSwitch() const { return IsHapticAvailable(); }
    /// 0: all effects; else the device is too weak for some.
    virtual int PerformanceDevice() const = 0;

    // --- the level

    /// Moves that are left become special pieces at the end.
    virtual bool AllowFinishSequence() const = 0;
    /// A victory puts coins into a piggy bank, too. None when the player needs not see it.
    virtual std::optional<PiggyBankFill> FillPiggyBank(int rewardMoney) = 0;
    virtual int GetAdditionalMovesOnStart() const = 0;
    virtual int GetReducedMovesOnStart() const = 0;
    virtual Icon GetCurrentLevelBackground() const = 0;

    virtual LevelCompletionReward GetCurrentLevelCompletionReward(int levelDifficulty) const = 0;
    /// As soon as it is known what it will come to. The host pays it now, before the board celebrates.
    virtual void PredictCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) = 0;
    /// Once for each level that is won.
    virtual bool AwardCurrentLevelCompletionReward(int levelDifficulty, int bonusMoney) = 0;

    /// The offer that is on sale, and the answer whether it was bought.
    virtual AdditionalStepsLot GetCurrentAdditionalStepsLot() const = 0;
    virtual bool BuyCurrentAdditionalStepsLot() = 0;
    /// The host may offer something first. Calls back once, when the level may begin anew.
    virtual void CheckRestartExtraSteps(std::function<void()> onCompleted) = 0;

    // --- boosters for the start

    virtual int GetStateBoostersNumber(StartBoosterType type) const = 0;
    virtual StartBoosterLotInfo GetStartBoosterLotInfo(StartBoosterType type) const = 0;
    virtual bool BuyStartBooster(StartBoosterType type) = 0;
    virtual StartBoosterNote GetStartBoosterNote(StartBoosterType /*type*/) const { return {}; }
    virtual StartBoosterPresentInfo GetStartBoosterPresentInfo(StartBoosterType type) const = 0;
    virtual Icon GetStartBoosterIcon(StartBoosterType type, bool isEnabled) const = 0;
    /// The player wants to take it along. He may change his mind until the level begins.
    virtual bool IsStartBoosterSelected(StartBoosterType type) const = 0;
    virtual void SelectStartBooster(StartBoosterType type, bool isSelected) = 0;
    /// Those that he has taken along.
    virtual std::map<StartBoosterType, int> GetStartBoosterActivity() const = 0;
    virtual std::vector<StartBoosterType> GetWinStreakBoosters() const = 0;
    virtual int GetWinStreakLevel() const = 0;

    // --- boosters for the board

    virtual int GetInGameBoosterNumber(InGameBoosterType type) const = 0;
    virtual InGameBoosterInfoLot GetInGameBoosterLotInfo(InGameBoosterType type) const = 0;
    virtual bool BuyInGameBooster(InGameBoosterType type) = 0;
    virtual bool SpendInGameBooster(InGameBoosterType type) = 0;
    virtual bool IsInGameBoosterAvailable(InGameBoosterType type) const = 0;
    virtual LevelMetaData GetInGameBoosterAccessibilityLevel(InGameBoosterType type) const = 0;
    virtual InGameBoosterPresentInfo GetInGameBoosterPresentInfo(InGameBoosterType type) const = 0;
    virtual Icon GetInGameBoosterIcon(InGameBoosterType type, bool isEnabled) const = 0;
    virtual Icon GetInGameBoosterShadow(InGameBoosterType type) const = 0;
    virtual Icon GetInGameBonusSprite(InGameBonusType type) const = 0;

    // --- events that are running

    /// What they count on the board.
    virtual std::vector<std::shared_ptr<ICellObjectData>> GetEventObjects() const = 0;
    virtual bool IsPvpEvent() const = 0;
    /// Announces the duel that the level counts for, and says when that is over. False when the host has nothing to
    /// show.
    virtual bool ShowPvpEvent(std::function<void()> /*done*/) { return false; }
    /// The level is won, and the player sees it: the host may add something above the window, and offer something. What
    /// that brings flies to the `coins`.
    virtual void VictoryShown(Engine::SceneObject& /*above*/, Engine::SceneObject& /*offer*/,
                              Engine::SceneObject& /*coins*/) {}
    /// A moment later there is room below it, too.
    virtual void VictoryBottomShown(Engine::SceneObject& /*below*/) {}
    /// The same when it is lost, and the player may try it again.
    virtual void RestartShown(Engine::SceneObject& /*above*/) {}
    /// The same in the window before the next level, when the player goes on without coming home.
    virtual void NextLevelShown(Engine::SceneObject& /*window*/, int /*levelDifficulty*/) {}
    /// False when the player has no life for another try. The host offers some.
    virtual bool MayTryAgain() { return true; }
    /// Something that the host shows over the level has answered it, or is yet to.
    virtual bool AnswersBackButton() const { return false; }
    /// A level that is lost costs none.
    virtual bool HasEndlessLives() const { return false; }
    virtual bool IsEnableVantorre() const = 0;
    virtual bool IsEnableSettingsButton() const = 0;
    virtual bool IsEnableBoostersPanel() const = 0;
    virtual bool IsEnableGoalsPanel() const = 0;
};

} // namespace Puzzle::Match3
