/*
 * Chooses the bank segment whose condition fits the player, and turns its packs into products with
 * the coins they bring at the moment. The chosen segment is shared state: the item list, the
 * lookup for purchases and the analytics all start from it. It is null at first, so the bank is
 * empty until `UpdateCurrentSegment` has found a match. Middlewares raise coins only in the
 * products that are built, never in the config.
 */
#include "app/shop/Bank.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/shop/Segments.h"
#include "base/Find.h"
#include "base/Numbers.h"

#include <algorithm>
#include <ranges>

namespace Dodi {

using Engine::Json;

void BankPack::Describe(Base::Fields& f) { FIELDS(f, ID, ShopItemId, StickerLocalizeTerm, ViewId, RewardInfos); }

const BankPack* BankSegmentations::FindPack(std::string_view id) const {
    return Base::FindBy(Packs, id, &BankPack::ID);
}

std::string ABBankSegmentations::GetCondition(std::string_view id) const {
    const auto segment = std::ranges::find(Segments, id, &Segment::Id);
    return segment == Segments.end() ? "" : segment->Condition;
}

void ABBankSegmentations::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    REMOTE_FIELDS(f, Segments);
}

BankSegmentationManager::BankSegmentationManager(const BankSegmentations& config, const ABBankSegmentations& conditions,
                                                 const ConditionVariables& variables, PurchaseManager& purchases,
                                                 const ShopGame& game)
    : config(config), conditions(conditions), checker(variables), store(purchases.Store), game(game) {
    // The purchase manager looks up products through this object from now on, so this object has
    // to live as long as such lookups can happen.
    purchases.FindItem = [this](const std::string& id) { return FindItem(id); };
    // Conditions may depend on what the player has bought, so a purchase or a restore can move the
    // player to another segment.
    purchased += purchases.OnPurchaseComplete.Subscribe([this](auto, auto&) { UpdateCurrentSegment(); });
    purchased += purchases.RestorePurchasesComplete.Subscribe([this](auto&) { UpdateCurrentSegment(); });
}

void BankSegmentationManager::UpdateCurrentSegment() {
    const BankSegment* found = FirstSegmentByPriority(config.Segments, [this](const BankSegment& segment) {
        return checker.Check(conditions.GetCondition(segment.ID)).IsTrue;
    });
    // Listeners are only told of a real change. The comparison is by address, so the segments in
    // the config have to stay where they are.
    if (!found || found == currentSegment) return;
    currentSegment = found;
    Engine::Log::Message("BankSegmentation selected: " + currentSegment->ID);
    OnItemsChanged.Raise();
}

std::vector<BankItem> BankSegmentationManager::GetBankItems() const {
    std::vector<BankItem> items;
    if (!currentSegment) return items;
    for (const BankPackData& data : currentSegment->Packs)
        if (const BankPack* pack = config.FindPack(data.Pack))
            items.push_back({*pack, data.IsFullBank, data.ShortBankIndex, data.FullBankIndex});
        else
            Engine::Log::Error("The bank has no pack " + data.Pack);
    return items;
}

// --- middlewares

void BankSegmentationManager::AddMiddleware(const IBankSegmentationMiddleware& middleware) {
    // Kept once even if added twice, because `MultiplierOf` would otherwise add its factor twice.
    // Only the address is stored, so a middleware has to be removed before it is destroyed.
    if (std::ranges::find(middlewares, &middleware) == middlewares.end()) middlewares.push_back(&middleware);
    OnItemsChanged.Raise();
}

void BankSegmentationManager::RemoveMiddleware(const IBankSegmentationMiddleware& middleware) {
    std::erase(middlewares, &middleware);
    OnItemsChanged.Raise();
}

float BankSegmentationManager::MultiplierOf(const std::string& shopItemId, bool isByDefault) const {
    const StoreItem* product = store.GetStoreItem(shopItemId);
    float sum = 0;
    for (const auto* middleware : middlewares)
        sum += middleware->HardCurrencyMultiplier(product ? product->ProductId : "", isByDefault);
    // Factors of 1.5 and 2 give 3.5. With no factor the sum is 0, and the lower bound turns it
    // into 1, so a product never brings fewer coins than its pack says.
    return std::max(sum, 1.0f);
}

ShopItem BankSegmentationManager::CreateShopItem(const BankPack& pack, bool isByDefault) const {
    // The rewards are copied, so the multiplier always applies to the amounts of the config and
    // can't build up over several calls.
    ShopItem item{pack.ShopItemId, pack.RewardInfos, pack.ViewId};
    const float multiplier = MultiplierOf(pack.ShopItemId, isByDefault);
    for (RewardInfo& reward : item.RewardInfos)
        if (reward.IsHardCurrency()) reward.Amount = Base::Round(multiplier * static_cast<float>(reward.Amount));
    return item;
}

/// Returns the product as it is sold to this player, or else as it is sold to others.
std::optional<ShopItem> BankSegmentationManager::FindItem(const std::string& shopItemId) const {
    // The current segment goes first, because packs with the same product may differ in their
    // rewards. The false marks a delivery, for which middlewares may answer differently than for
    // display.
    for (const BankItem& item : GetBankItems())
        if (item.ShopItemId == shopItemId) return CreateShopItem(item, false);
    // A product outside the current segment is still found, for example if the segment changed
    // between order and delivery.
    const auto pack = std::ranges::find(config.Packs, shopItemId, &BankPack::ShopItemId);
    return pack == config.Packs.end() ? std::nullopt : std::optional(CreateShopItem(*pack, false));
}

// --- analytics

void BankSegmentationManager::SendBankOpenEvent(bool isOpenByUser, const std::string& fromScreen) const {
    Json values = game.analytics.CommonValues({.level = game.mainLevel()});
    std::string packs;
    if (currentSegment)
        for (const BankPackData& data : currentSegment->Packs | std::views::take(2)) // analytics gets no more than two
            packs += (packs.empty() ? "" : ",") + data.Pack;
    values.Set("from_screen", fromScreen);
    values.Set("segment_name", currentSegment ? currentSegment->ID : "");
    values.Set("packs", "{" + packs + "}");
    values.Set("hard_balance", game.currencies.GetHardCurrency());
    values.Set("open_by_user", isOpenByUser ? 1 : 0);
    game.analytics.SendEvent("bank_open", values);
}

void BankSegmentationManager::SendMoreItemsEvent() const {
    game.analytics.SendEvent("more_offers_clicked", Json::Object());
}

} // namespace Dodi
