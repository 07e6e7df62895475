#pragma once

#include "app/economy/Consumables.h"
#include "base/Result.h"

#include <functional>
#include <map>
#include <optional>
#include <span>

namespace Puzzle::Match3 {
enum class InGameBoosterType : std::int32_t;
enum class StartBoosterType : std::int32_t;
} // namespace Puzzle::Match3

namespace Dodi {

class BoostersManager;
class Currencies;
class LivesManager;
class MultiplierManager;

/// Reward for the player, as configs, saves and servers write it.
struct RewardInfo {
    std::string Type, Subtype;
    std::int32_t Amount = 0; // minutes, for rewards that last for a while
    std::string AdditionalInfo;
    bool IsEventReward = false; // belongs to an event, which shows it to the player itself

    static RewardInfo HardCurrency(int amount) { return {"Currency", "Hard", amount}; }
    /// Returns a reward of additional moves in a level.
    static RewardInfo Steps(int amount) { return {"Steps", "", amount}; }

    /// Returns the largest amount that a reward of this kind may have.
    std::int32_t MaxAmount() const;
    /// Returns an error if there is no such reward, or if the amount is not allowed. An empty reward is valid.
    Base::Result<> Check() const;
    bool IsHardCurrency() const { return Type == "Currency" && Subtype == "Hard"; }
    bool IsSteps() const { return Type == "Steps"; }
    /// Returns the booster if the reward is a number of boosters for the start of a level. For unlimited ones, those
    /// from ads, and all other rewards, returns nullopt.
    std::optional<Puzzle::Match3::StartBoosterType> StartBooster() const;
    /// Returns true if the amount is shown as a time, in minutes. True for every "Multiplier", even with the
    /// subtype "Count".
    bool IsTimer() const;
    /// Returns what stands before the amount, such as "x" in "x3" and "+" in "+3".
    std::string_view Sign() const;
    /// Returns true if the reward flies to the button that starts the next level.
    bool IsLevelButtonTarget() const;
    /// Returns true if the rewards are of the same kind, whatever their amounts.
    bool IsAlike(const RewardInfo& other) const {
        return Type == other.Type && Subtype == other.Subtype && AdditionalInfo == other.AdditionalInfo;
    }
    void Describe(Base::Fields& f);
};

/// Returns a reward of boosters for use during a level. It has no subtype if these are never given as a reward.
RewardInfo AsReward(Puzzle::Match3::InGameBoosterType type, int amount);

/// Returns rewards in the form that analytics needs: {"hard_currency":15,"b1":1}.
std::string RewardsJson(std::span<const RewardInfo> rewards);

/// Gives rewards to the player. Parts of the game that have rewards of their own add their types.
class RewardEnroller {
public:
    using Apply = std::function<void(const RewardInfo& reward, const std::string& reason, ExpenseType expenseType)>;
    using CanApply = std::function<bool(const RewardInfo& reward)>;

    RewardEnroller(Currencies& currencies, LivesManager& lives, BoostersManager& boosters,
                   MultiplierManager& multiplier);
    RewardEnroller(const RewardEnroller&) = delete;

    /// Adds a type of rewards, or replaces it. `canApply` returns false if the player would get nothing now, as for a
    /// golden pass while no pass is running: a purchase that contains it is delivered later.
    void AddType(const std::string& type, Apply apply, CanApply canApply = {}) {
        types[type] = {std::move(apply), std::move(canApply)};
    }
    /// Returns true if the player would get all of these rewards now.
    bool CanApplyRewards(std::span<const RewardInfo> rewards) const;
    bool CanApplyReward(const RewardInfo& reward) const;

    /// Without `notify` the counters on the screen don't change yet, so that the caller can show first where the coins
    /// come from.
    void ApplyReward(const RewardInfo& reward, const std::string& receiveReason, bool notify = true,
                     ExpenseType expenseType = ExpenseType::Free) const;
    /// Returns the rewards that could not be given. The others are given all the same.
    std::vector<RewardInfo> ApplyRewards(std::span<const RewardInfo> rewards, const std::string& receiveReason,
                                         bool notify = true, ExpenseType expenseType = ExpenseType::Free) const;

private:
    Currencies& currencies;
    struct Type {
        Apply apply;
        CanApply canApply; // empty: always
    };
    std::map<std::string, Type> types;
};

} // namespace Dodi
