#pragma once

#include "app/shop/SingleOffers.h"
#include "app/time/CheckedTime.h"
#include "base/Find.h"

// Offers that depend on the player's situation. After its end an offer can't start again for a while.
namespace Dodi {

/// Time after the end of an offer in which it can't start again.
struct CooldownData {
    Base::DateTime startTime, endTime;
    void Describe(Base::Fields& f) { f("startTime", startTime)("endTime", endTime); }
};

/// Cooldowns by the ids of the offers.
class OfferCooldowns {
public:
    std::map<std::string, CooldownData> OffersInCooldown;

    void AddOfferToCooldown(const std::string& id, CooldownData cooldown) { OffersInCooldown[id] = cooldown; }
    /// Returns true while the offer can't start again.
    bool CheckOfferCooldown(const std::string& id, Base::DateTime now) const;

    /// Removes cooldowns of the config's offers that are over. One that began with a wrong clock begins again. Returns
    /// true if anything has changed.
    template <class Config>
    bool UpdateOffersInCooldown(const Config& config, Base::DateTime now) {
        bool hasChanged = false;
        for (const auto& offer : config.Offers()) {
            const auto found = OffersInCooldown.find(offer.Id());
            if (found == OffersInCooldown.end()) continue;
            CooldownData& cooldown = found->second;
            const Base::TimeSpan length = cooldown.endTime - cooldown.startTime;
            if (CorrectSavedTime(cooldown.startTime, now))
                cooldown.endTime = now + length;
            else if (now > cooldown.endTime)
                OffersInCooldown.erase(found);
            else
                continue;
            hasChanged = true;
        }
        return hasChanged;
    }
};

/// Conditions for the start of an offer.
struct ContextOfferRules {
    bool Enabled = true;
    bool IsOneShotOffer = false; // can start on any date
    std::int32_t Priority = 0, CooldownMinutes = 0;
    std::string StartCondition, FrameType;
};

/// Offer with several packs.
class ContextOffer : public PackOffer, public ContextOfferRules {
public:
    ConditionData ForConditions() const { return {.triggerId = id}; }
    void Describe(Base::Fields& f);
};

/// Offer with one bundle.
class ContextSingleOffer : public SingleOffer, public ContextOfferRules {
public:
    bool HoldStartCondition = false; // ends as soon as StartCondition is false

    const std::string& Id() const { return NameKey; }
    ConditionData ForConditions() const { return {.triggerId = NameKey, .offer = this}; }
    void Describe(Base::Fields& f);
};

/// Returns true if the player has spent at least the price of the offer while it runs, on whatever products.
bool HasSpentPriceOf(const ContextSingleOffer& offer, const IStoreManager& store, Base::DateTime now);

/// Returns the offer to start: of those that can start now, the first with the highest priority. Null if there is none.
/// Always evaluates the conditions of all these offers, because some conditions are true only once for each offer (see
/// ConditionData::triggerId).
template <class Offer>
const Offer* ChooseContextOffer(const std::vector<Offer>& offers, const OfferCooldowns& cooldowns,
                                const ConditionsChecker& checker, Base::DateTime now) {
    const Offer* best = nullptr;
    for (const Offer& offer : offers) {
        if (cooldowns.CheckOfferCooldown(offer.Id(), now)) continue;
        if (!offer.IsOneShotOffer && !IsOn(offer.OfferDateConfig, now)) continue;
        if (!checker.Check(offer.StartCondition, offer.ForConditions()).IsTrue) continue;
        if (offer.Enabled && (!best || offer.Priority > best->Priority)) best = &offer;
    }
    return best;
}

/// Returns null if no offer has this id.
template <class Offer>
const Offer* FindOffer(const std::vector<Offer>& offers, std::string_view id) {
    return Base::FindBy(offers, id, [](const Offer& offer) -> std::string_view { return offer.Id(); });
}

// --- configs

class ContextOffersRemoteConfig final : public RemoteConfigForControllerWithInstance<ContextOffersRemoteConfig> {
public:
    std::vector<ContextOffer> offers;
    std::int32_t ShowPriority = 0;
    std::vector<FeatureMetaWidgetConfig> WidgetsAssets; // by the ids of the offers
    // Also sent by servers, but not used.
    std::int32_t CountOffersInPeriod = 2, ContextOffersCooldownHours = 8;

    const std::vector<ContextOffer>& Offers() const { return offers; }
    void Describe(Base::Fields& f) override;
};

/// Place of an offer in the bank.
struct ContextOfferBankItem {
    std::string Id;
    bool IsFullBank = false;
    std::int32_t ShortBankIndex = 0, FullBankIndex = 0;
    void Describe(Base::Fields& f) { FIELDS(f, Id, IsFullBank, ShortBankIndex, FullBankIndex); }
};

/// Settings that all families of single offers have.
class ContextSingleOffersSettings : public ControllerConfig {
public:
    std::vector<ContextSingleOffer> SingleOfferConfigs;
    std::vector<ContextOfferBankItem> BankItems;
    /// Templates and buttons of particular offers, by their ids.
    std::vector<FeatureMetaWidgetConfig> WidgetConfigs;
    std::vector<OfferAsset> LivesWindowItemPrefabs, BankItemPrefabs, OutOfMovesItemPrefabs;
    std::int32_t BankItemOrder = 0, ShowPriority = 0;
    // Also sent by servers, but not used.
    std::int32_t CountOffersInPeriod = 2, ContextOffersCooldownHours = 8;

    const std::vector<ContextSingleOffer>& Offers() const { return SingleOfferConfigs; }
    void Describe(Base::Fields& f) override;
};

template <class Self>
using ContextBankOffersRemoteConfig = ZephOnline::RemoteConfigWithInstance<Self, ContextSingleOffersSettings>;

class ContextSingleOffersRemoteConfig final : public ContextBankOffersRemoteConfig<ContextSingleOffersRemoteConfig> {};
class ContextDailyBankOffersRemoteConfig final
    : public ContextBankOffersRemoteConfig<ContextDailyBankOffersRemoteConfig> {};
class ContextWeeklyBankOffersRemoteConfig final
    : public ContextBankOffersRemoteConfig<ContextWeeklyBankOffersRemoteConfig> {};
class ContextCheckPromotionBankOffersRemoteConfig final
    : public ContextBankOffersRemoteConfig<ContextCheckPromotionBankOffersRemoteConfig> {};

// --- records

class ContextOfferStateStorage final : public OfferStateStorageBase, public OfferCooldowns {
public:
    static constexpr std::string_view StorageTypeName = "ContextOfferState";
    static constexpr int StorageVersion = 1;

    CooldownData StartTime;                    // not used; saves have it
    std::vector<std::string> PurchasedPackIds; // in the running offer, including free ones

    void Describe(Base::Fields& f) override;
};

/// Ends the offer. The next one gets a new number; cooldowns are kept.
void ClearContextOfferState();

class ContextSingleOfferStorageBase : public SingleOfferState, public OfferCooldowns {
public:
    static constexpr int StorageVersion = 1;
    void Describe(Base::Fields& f) override;
};

class ContextSingleOfferStorage final : public ContextSingleOfferStorageBase {
public:
    static constexpr std::string_view StorageTypeName = "ContextSingleOfferState";
};
class ContextDailyBankOfferStorage final : public ContextSingleOfferStorageBase {
public:
    static constexpr std::string_view StorageTypeName = "ContextDailyBankOfferState";
};
class ContextWeeklyBankOfferStorage final : public ContextSingleOfferStorageBase {
public:
    static constexpr std::string_view StorageTypeName = "ContextWeeklyBankOfferState";
};
class ContextCheckPromotionBankOfferStorage final : public ContextSingleOfferStorageBase {
public:
    static constexpr std::string_view StorageTypeName = "ContextCheckPromotionBankOfferState";
};

} // namespace Dodi
