/*
 * Turns rewards, given as type, subtype and amount, into calls on the managers of currencies,
 * lives, boosters and the multiplier. Constant tables tie the names in configs and saves to enum
 * values and hold the traits of each type; checking and displaying a reward reads only them.
 * Giving one goes through a map of handlers by type, which the constructor fills and AddType()
 * extends. Currency stands outside this map: ApplyReward() and CanApplyReward() treat it
 * themselves. ApplyReward() doesn't ask whether a reward can be applied, so a caller that needs
 * all or nothing must call CanApplyRewards() first.
 */
#include "app/economy/RewardEnroller.h"

#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"

#include <algorithm>

namespace Dodi {

using Base::TimeSpan;

namespace {

// Serves both as the whole subtype of unlimited lives and as the prefix of unlimited start
// boosters, as in "InfinityBomb".
constexpr std::string_view Infinity = "Infinity";

// Returns a pointer into the table, or null for an unknown name. The tables are constants of the
// program, so the pointer stays valid after `name` is gone.
template <class Booster, std::size_t N>
const Booster* Find(const std::pair<std::string_view, Booster> (&names)[N], std::string_view name) {
    const auto* found = std::ranges::find(names, name, &std::pair<std::string_view, Booster>::first);
    return found == std::end(names) ? nullptr : &found->second;
}

// The names on the left are the ones in reward data and needn't match the enum: "DiscoBall" is
// ColorBall. Renaming one makes rewards that are already stored unknown.
constexpr std::pair<std::string_view, StartBoosterType> StartBoosters[] = {
    {"Bomb", StartBoosterType::Bomb}, {"Rocket", StartBoosterType::Rocket}, {"DiscoBall", StartBoosterType::ColorBall}};
constexpr std::pair<std::string_view, InGameBoosterType> InGameBoosters[] = {{"Dart", InGameBoosterType::Single},
                                                                             {"Saw", InGameBoosterType::Horizontal},
                                                                             {"Anvil", InGameBoosterType::Vertical},
                                                                             {"Reshuffle", InGameBoosterType::Shuffle}};

// Keys are the type, one space and the subtype, and must match exactly. Unlimited boosters have
// ids of their own, because their amounts are minutes and can't be added to numbers of boosters.
constexpr std::pair<std::string_view, const char*> StatisticsIds[] = {{"Currency Hard", "hard_currency"},
                                                                      {"Lives Infinity", "infinity_lives"},
                                                                      {"StartLevelBooster Bomb", "b1"},
                                                                      {"StartLevelBooster DiscoBall", "b2"},
                                                                      {"StartLevelBooster Rocket", "b3"},
                                                                      {"StartLevelBooster InfinityBomb", "b1i"},
                                                                      {"StartLevelBooster InfinityDiscoBall", "b2i"},
                                                                      {"StartLevelBooster InfinityRocket", "b3i"},
                                                                      {"IngameBooster Dart", "b4"},
                                                                      {"IngameBooster Reshuffle", "b6"},
                                                                      {"IngameBooster Anvil", "b8"},
                                                                      {"IngameBooster Saw", "b10"}};

/// Returns the booster's name without "Infinity": "InfinityBomb" is the bomb, for a while.
std::string_view WithoutInfinity(std::string_view subtype) {
    // "Infinity" alone leaves an empty name, which is not in StartBoosters, so IsStartBooster()
    // rejects it. The result is a view into the argument's text and must not outlive it.
    if (subtype.starts_with(Infinity)) subtype.remove_prefix(Infinity.size());
    return subtype;
}

bool IsStartBooster(std::string_view subtype) { return Find(StartBoosters, WithoutInfinity(subtype)) != nullptr; }

/// A type of rewards.
struct Kind {
    // Empty only in the default Kind that stands for unknown types; IsKnown() relies on this.
    std::string_view type;
    bool (*isValidSubtype)(std::string_view subtype) = nullptr; // null: only the feature knows its subtypes
    std::string_view sign = "x";
    bool isLevelButtonTarget = false, isTimer = false;
};

/// All types of rewards. Those of features are given by functions that RewardEnroller::AddType() adds.
constexpr Kind Kinds[] = {
    {.type = "Currency", .isValidSubtype = [](std::string_view subtype) { return subtype == "Hard"; }, .sign = ""},
    {"Lives", [](std::string_view subtype) { return subtype == Infinity || subtype == "Count"; }},
    {.type = "Multiplier",
     .isValidSubtype = [](std::string_view subtype) { return subtype == "x2" || subtype == "Count"; },
     .isLevelButtonTarget = true,
     .isTimer = true},
    {.type = "IngameBooster",
     .isValidSubtype = [](std::string_view subtype) { return Find(InGameBoosters, subtype) != nullptr; },
     .isLevelButtonTarget = true},
    {.type = "StartLevelBooster", .isValidSubtype = IsStartBooster, .isLevelButtonTarget = true},
    {"AdsStartLevelBooster", IsStartBooster},
    {.type = "InfinityMultiReward", .sign = "", .isTimer = true}, // several in one picture, for a while
    {"MultiReward"},                                              // several in one picture, with a number
    {.type = "Steps", .sign = "+", .isLevelButtonTarget = true},
    {"BattlePass"},
    {"MergeCurrency"},
    {"MergeObject"},
    {"MergePurchase"},
    {"MergeBattlePass"},
};

// Unknown types get a shared default instead of null, so that callers can read the traits without
// a check: the sign is then "x" and both flags are false.
const Kind& KindOf(const RewardInfo& reward) {
    static constexpr Kind unknown;
    const auto* found = std::ranges::find(Kinds, reward.Type, &Kind::type);
    return found == std::end(Kinds) ? unknown : *found;
}

// Types without a check of their own accept any subtype, even an empty one. The constructor also
// passes this function to AddType() as the condition for its types.
bool IsKnown(const RewardInfo& reward) {
    const Kind& kind = KindOf(reward);
    return !kind.type.empty() && (!kind.isValidSubtype || kind.isValidSubtype(reward.Subtype));
}

} // namespace

Base::Result<> RewardInfo::Check() const {
    // All three must be empty. A reward with an amount but no type goes on to the next check and
    // is reported as unknown.
    if (Type.empty() && Subtype.empty() && Amount == 0) return {};
    if (!IsKnown(*this)) return Base::Error{"there is no reward '" + Type + " " + Subtype + "'", ""};
    if (Amount < 1 || Amount > MaxAmount())
        return Base::Error{
            Base::Format("the amount of this reward must be from 1 to {0}, not {1}", MaxAmount(), Amount), ""};
    return {};
}

/// Limited for items of a merge board, because each needs a place of its own in the save.
std::int32_t RewardInfo::MaxAmount() const {
    // The name may stand in either place, so both are compared. Check() rejects amounts above this
    // limit, while ApplyReward() cuts them down to it.
    return Type == "MergeObject" || Subtype == "MergeObject" ? 100 : 1'000'000;
}

std::string RewardsJson(std::span<const RewardInfo> rewards) {
    Engine::Json json = Engine::Json::Object();
    // Rewards without an id are left out. Those with the same id are added up: two of "Currency
    // Hard" with 10 and 5 become one "hard_currency" of 15.
    for (const RewardInfo& reward : rewards)
        if (const char* const* id = Find(StatisticsIds, reward.Type + ' ' + reward.Subtype))
            json.Set(*id, json.At(*id).Integer() + reward.Amount);
    return json.ToText();
}

void RewardInfo::Describe(Base::Fields& f) {
    f("Type", Type)("Subtype", Subtype)("Amount", Amount)("AdditionalInfo", AdditionalInfo);
    f("IsEventReward", IsEventReward);
}

// Searches the table backwards, from the enum value to the name. Without an entry the subtype
// stays empty, and Check() then returns an error for the reward.
RewardInfo AsReward(InGameBoosterType type, int amount) {
    const auto* found =
        std::ranges::find(InGameBoosters, type, &std::pair<std::string_view, InGameBoosterType>::second);
    return {"IngameBooster", found == std::end(InGameBoosters) ? "" : std::string(found->first), amount};
}

std::optional<StartBoosterType> RewardInfo::StartBooster() const {
    // The subtype is looked up whole, without removing "Infinity", so "InfinityBomb" isn't found
    // and gives nullopt.
    const auto* type = Type == "StartLevelBooster" ? Find(StartBoosters, Subtype) : nullptr;
    return type ? std::optional(*type) : std::nullopt;
}

bool RewardInfo::IsTimer() const {
    // The flag covers types that are timers as a whole. For the other two the subtype decides:
    // "Lives Infinity" is a timer, "Lives Count" is not.
    return KindOf(*this).isTimer || ((Type == "StartLevelBooster" || Type == "Lives") && Subtype.starts_with(Infinity));
}

std::string_view RewardInfo::Sign() const { return KindOf(*this).sign; }

bool RewardInfo::IsLevelButtonTarget() const { return KindOf(*this).isLevelButtonTarget; }

// The handlers keep references to the managers, which must therefore outlive this object.
RewardEnroller::RewardEnroller(Currencies& currencies, LivesManager& lives, BoostersManager& boosters,
                               MultiplierManager& multiplier)
    : currencies(currencies) {
    AddType(
        "Lives",
        [&lives](const RewardInfo& reward, const std::string& reason, ExpenseType expenseType) {
            // The amount is minutes here, but a number of lives for "Count": with a reward of 3
            // and 5 lives at hand, FillLivesCount() gets 5.
            if (reward.Subtype == Infinity)
                lives.StartOrExtendInfinityLivesMode(TimeSpan::FromMinutes(reward.Amount), expenseType, reason);
            // Never fewer than before: lives may have been restored while the player watched a video ad.
            if (reward.Subtype == "Count") lives.FillLivesCount(std::max(reward.Amount, lives.CurrentLivesCount()));
        },
        IsKnown);
    // Both types share one handler. It copies `isForAds`, since the loop variable no longer exists
    // when the handler runs.
    for (const bool isForAds : {false, true})
        AddType(
            isForAds ? "AdsStartLevelBooster" : "StartLevelBooster",
            [&boosters, isForAds](const RewardInfo& reward, const std::string& reason, ExpenseType expenseType) {
                // Has to be read from the full subtype, because the lookup on the next line drops
                // the prefix.
                const bool isInfinite = reward.Subtype.starts_with(Infinity);
                const auto* type = Find(StartBoosters, WithoutInfinity(reward.Subtype));
                if (!type) return;
                // Comes before the question of ads: unlimited boosters start the same mode
                // wherever they come from, and only counted ones are kept apart.
                if (isInfinite)
                    boosters.StartOrExtendInfinityMode(*type, TimeSpan::FromMinutes(reward.Amount), expenseType,
                                                       reason);
                else if (isForAds)
                    boosters.AddAdsStartBoostersCount(*type, reward.Amount, expenseType, reason);
                else
                    boosters.AddStartBoostersCount(*type, reward.Amount, expenseType, reason);
            },
            IsKnown);
    AddType(
        "IngameBooster",
        [&boosters](const RewardInfo& reward, const std::string& reason, ExpenseType expenseType) {
            if (const auto* type = Find(InGameBoosters, reward.Subtype))
                boosters.AddInGameBooster(*type, reward.Amount, expenseType, reason);
        },
        IsKnown);
    AddType(
        "Multiplier",
        [&multiplier](const RewardInfo& reward, const std::string&, ExpenseType) {
            // For "x2" the amount is minutes, for "Count" a number of plays. The manager gets
            // neither the reason nor the expense type.
            if (reward.Subtype == "x2") multiplier.StartOrExtendMultiplierMode(TimeSpan::FromMinutes(reward.Amount));
            if (reward.Subtype == "Count") multiplier.IncreaseAvailablePlaysCount(reward.Amount);
        },
        IsKnown);
}

void RewardEnroller::ApplyReward(const RewardInfo& requested, const std::string& receiveReason, bool notify,
                                 ExpenseType expenseType) const {
    RewardInfo reward = requested; // a save may have more than configs may give
    // Cuts the amount instead of refusing the reward: 5000 of "MergeObject" become 100. Only the
    // upper limit is applied here; CanApplyReward() tests the lower one.
    reward.Amount = std::min(reward.Amount, reward.MaxAmount());
    // Returns before the map is searched, so a handler added for "Currency" would never be called.
    // Only this branch uses `notify`; the handlers don't receive it.
    if (reward.Type == "Currency") {
        if (reward.Subtype == "Hard") currencies.AddHardCurrency(reward.Amount, expenseType, receiveReason, notify);
        return;
    }
    const auto type = types.find(reward.Type);
    if (type == types.end())
        Engine::Log::Warning("Not implemented Receive reward for type: " + reward.Type);
    else
        type->second.apply(reward, receiveReason, expenseType);
}

bool RewardEnroller::CanApplyRewards(std::span<const RewardInfo> rewards) const {
    // Each reward is tested alone against the present state, without regard to what the others in
    // the list would change. An empty list gives true.
    return std::ranges::all_of(rewards, [this](const RewardInfo& reward) { return CanApplyReward(reward); });
}

bool RewardEnroller::CanApplyReward(const RewardInfo& reward) const {
    if (reward.Amount < 1) return false;
    if (reward.Type == "Currency") return IsKnown(reward);
    const auto type = types.find(reward.Type);
    // A handler must have been added, so a type that Check() accepts may still be refused here.
    // Too large an amount is no obstacle, as ApplyReward() limits it.
    return type != types.end() && (!type->second.canApply || type->second.canApply(reward));
}

std::vector<RewardInfo> RewardEnroller::ApplyRewards(std::span<const RewardInfo> rewards,
                                                     const std::string& receiveReason, bool notify,
                                                     ExpenseType expenseType) const {
    std::vector<RewardInfo> failed;
    for (const RewardInfo& reward : rewards) {
        // Set to true only as the last step of the guarded call, so it stays false if
        // ApplyReward() throws.
        bool isGiven = false;
        Engine::Guarded("reward", reward.Type, [&] {
            ApplyReward(reward, receiveReason, notify, expenseType);
            isGiven = true;
        });
        // Keeps the reward as it was requested, with its amount not yet limited, so that the
        // caller can try it again.
        if (!isGiven) failed.push_back(reward);
    }
    return failed;
}

} // namespace Dodi
