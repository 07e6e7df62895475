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

/// Something that the player gets, as configs, saves and servers write it.
struct RewardInfo {
    std::string Type, Subtype;
    std::int32_t Amount = 0; // minutes for what lasts for a while
    std::string AdditionalInfo;
    bool IsEventReward = false;

    static RewardInfo HardCurrency(int amount) { return {"Currency", "Hard", amount}; }
    /// Moves more in a level.
    static RewardInfo Steps(int amount) { return {"Steps", "", amount}; }

    /// How many of it there may be at once.
    std::int32_t MostAmount() const;
    /// There is such a thing, and at least one of it, but not too many. A reward without a type is none, and nothing is
    /// wrong with that.
    Base::Result<> Check() const;
    bool IsHardCurrency() const { return Type == "Currency" && Subtype == "Hard"; }
    bool IsSteps() const { return Type == "Steps"; }
    /// So many of them, and not a booster that lasts for a while.
    std::optional<Puzzle::Match3::StartBoosterType> StartBooster() const;
    /// The amount is a time.
    bool IsTimer() const;
    /// What stands before the amount: "x3" or "+3".
    std::string_view Sign() const;
    /// It flies to the button of the next level.
    bool IsLevelButtonTarget() const;
    /// Of the same kind, whatever the amount.
    bool IsAlike(const RewardInfo& other) const {
        return Type == other.Type && Subtype == other.Subtype && AdditionalInfo == other.AdditionalInfo;
    }
    void Describe(Base::Fields& f);
};

/// So many boosters for the board. Without a subtype when they are never given.
RewardInfo AsReward(Puzzle::Match3::InGameBoosterType type, int amount);

/// How statistics read rewards: {"hard_currency":15,"b1":1}.
std::string RewardsJson(std::span<const RewardInfo> rewards);

/// Gives the player his rewards. Parts of the game that have things of their own add their kinds.
class RewardEnroller {
public:
    using Apply = std::function<void(const RewardInfo& reward, const std::string& reason, ExpenseType expenseType)>;
    using CanApply = std::function<bool(const RewardInfo& reward)>;

    RewardEnroller(Currencies& currencies, LivesManager& lives, BoostersManager& boosters,
                   MultiplierManager& multiplier);
    RewardEnroller(const RewardEnroller&) = delete;

    /// In place of what was known under this type. `canApply` says no where the player would get nothing, as for a
    /// golden pass while no pass runs. Who has paid for it then waits for it.
    void AddType(const std::string& type, Apply apply, CanApply canApply = {}) {
        types[type] = {std::move(apply), std::move(canApply)};
    }
    /// Each of them would bring the player something now.
    bool CanApplyRewards(std::span<const RewardInfo> rewards) const;
    bool CanApplyReward(const RewardInfo& reward) const;

    /// Without `notify` the counters on the screen wait until somebody has shown where the coins come from.
    void ApplyReward(const RewardInfo& reward, const std::string& receiveReason, bool notify = true,
                     ExpenseType expenseType = ExpenseType::Free) const;
    /// Answers those that could not be given; one that fails does not cost the player the others.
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
