/*
 * Finds the offer that runs at a given time, picks the template and button to show for it, and
 * adds up what its packs give. Offers, segments and packs come from configs, while the running
 * offer is kept in a stored record that ClearOfferState() resets. Lookups that return pointers
 * point into the config's own lists, so the results must not outlive them. GetChestRewards()
 * stands apart: it parses the text of a table and throws on bad input.
 */
#include "app/shop/Offers.h"

#include "app/economy/Amounts.h"
#include "base/Find.h"
#include "base/Text.h"

#include <algorithm>
#include <ranges>
#include <stdexcept>

namespace Dodi {

// An entry whose link is empty counts like a missing one. If an id occurs twice, the first entry
// is used.
std::string TemplateOf(std::span<const OfferAsset> templates, std::string_view offerId, const char* fallback) {
    const auto found = std::ranges::find(templates, offerId, [](auto& asset) -> std::string_view { return asset.id; });
    return found == templates.end() || !found->assetReference ? fallback : found->assetReference.Address();
}

FeatureMetaWidgetConfig WidgetOf(FeatureMetaWidgetConfig widget, const std::string& offerId,
                                 const FeatureMetaWidgetConfig& shared) {
    // Replaces the whole widget, not just its template, so Id must be set afterwards. Link comes
    // from the shared button even if the offer has its own template. `widget` is a copy, so the
    // config stays as it is.
    if (widget.Prefab.empty()) widget = shared;
    widget.Id = offerId;
    widget.Link = shared.Link;
    return widget;
}

FeatureMetaWidgetConfig WidgetOf(std::span<const FeatureMetaWidgetConfig> widgets, const std::string& offerId,
                                 const FeatureMetaWidgetConfig& shared) {
    const auto found = std::ranges::find(widgets, offerId, &FeatureMetaWidgetConfig::Id);
    // Without an entry the shared button goes in as the offer's own and comes out with the offer's
    // id.
    return WidgetOf(found == widgets.end() ? shared : *found, offerId, shared);
}

void OfferPack::Describe(Base::Fields& f) { FIELDS(f, id, chest, rewards, groupedViewRewards, discount); }

void OfferPackData::Describe(Base::Fields& f) { FIELDS(f, type, shopItemId, priceTier, pack, skinType, skinId); }

// Keeps the order in which kinds first appear, the pack's before the chest's. With 50 of a kind in
// the pack and 20 alike in the chest, the result has one entry of 70. Works on copies, so the pack
// itself doesn't change.
std::vector<RewardInfo> OfferPackData::AllRewards() const {
    std::vector<RewardInfo> merged;
    for (const auto* rewards : {&pack.rewards, &pack.chest.rewards})
        for (const RewardInfo& reward : *rewards) {
            const auto alike = std::ranges::find_if(merged, [&](auto& other) { return other.IsAlike(reward); });
            if (alike == merged.end())
                merged.push_back(reward);
            else
                alike->Amount = AddLimited(alike->Amount, reward.Amount);
        }
    return merged;
}

const OfferPackData* OfferSegment::TryGetPackById(std::string_view id) const {
    return Base::FindBy(packs, id, [](auto& data) -> std::string_view { return data.pack.id; });
}

std::map<OfferPackChestType, std::vector<RewardInfo>> GetChestRewards(const std::string& chestPacksData) {
    std::map<OfferPackChestType, std::vector<RewardInfo>> rewards;
    for (const std::string& line : Base::Split(chestPacksData, "\n")) {
        if (line.empty()) continue; // the table's last line break
        const std::vector<std::string> parts = Base::Split(line, "|");
        const auto chest = Base::ValueOf<OfferPackChestType>(parts.front());
        // An unknown name is entered under None just to get a list; the throw below then discards
        // the whole map. A line with only a chest's name is valid and gives an empty list.
        const auto [chestRewards, isNew] = rewards.try_emplace(chest.value_or(OfferPackChestType::None));
        if (!chest || !isNew)
            throw std::invalid_argument("Unknown kind of chest, or two lines for the same one: " + line);
        for (const std::string& part : parts | std::views::drop(1)) {
            const std::vector<std::string> reward = Base::Split(part, ".");
            const auto amount = Base::ParseNumber<std::int32_t>(reward.back());
            // "Currency.Hard.50" gives "Currency", "Hard" and 50. Exactly three parts are
            // required, so "Currency.Hard.1.5" is refused for having four, although its last part
            // is a number.
            if (reward.size() != 3 || !amount) throw std::invalid_argument("No reward: " + part);
            chestRewards->second.push_back({reward[0], reward[1], *amount});
        }
    }
    return rewards;
}

void OfferSegment::Describe(Base::Fields& f) {
    f("id", Id)("active", Active)("priority", Priority)("condition", Condition);
    FIELDS(f, packs, enableToBuyOnlyOnePack);
}

void OfferStateStorageBase::Describe(Base::Fields& f) {
    f("OfferId", OfferId)("OfferSegmentId", OfferSegmentId)("EndTime", EndTime)("CurrentStep", CurrentStep);
    f("OfferUniqueId", OfferUniqueId);
}

void ClearOfferState() {
    auto& state = Storage::GetOrCreate<OfferStateStorage>();
    // Read before the reset, which would set it back to 0: after offer 7 the record must say 8.
    const int number = state.OfferUniqueId + 1;
    state = {};
    state.OfferUniqueId = number;
    Storage::MarkForSaving<OfferStateStorage>();
}

void CascadeOffer::Describe(Base::Fields& f) {
    f("id", id)("offerSkinType", offerSkinType, {.atLeast = 0}); // a server may send looks of newer versions
    FIELDS(f, startConditions, metaWidgetConfig, OfferDateConfig, SpriteAtlasRefs, OfferSegments);
}

// If the dates of several offers overlap, the first in the config's order wins. Looks at dates
// only; startConditions are not checked here.
const CascadeOffer* OffersRemoteConfig::GetOfferForDate(Base::DateTime currentTime) const {
    const auto isOn = [currentTime](const CascadeOffer& offer) { return IsOn(offer.OfferDateConfig, currentTime); };
    const auto offer = std::ranges::find_if(Offers, isOn);
    return offer == Offers.end() ? nullptr : &*offer;
}

bool IsOn(const FeatureStartEventTimeInfo& time, Base::DateTime now) {
    // GetStartEventTimeInfo() takes a list of events, so the single one is passed as a span of
    // length 1.
    return GetStartEventTimeInfo({&time, 1}, now).CanBeStarted(now);
}

void OffersRemoteConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f.Remote("SpriteAtlasReferences", spriteAtlasRefs, {.was = "spriteAtlasRefs"});
    REMOTE_FIELDS(f, ApplyRewardPriority, ShowPriority, EndLevelAnimationOrder, Offers);
}

} // namespace Dodi
