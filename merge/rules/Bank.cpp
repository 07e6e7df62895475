/*
 * Sells goods for coins and for real money: bundles in a bank whose offers change by timers,
 * energy at a price that depends on earlier purchases, and two kinds of special offers. Coin
 * purchases are paid from the board's coins at once, while real money purchases go to IPurchaser
 * and are delivered when its callback reports success. Items go to the StackLogic, energy and
 * coins to the board, and an event then tells listeners what was received. UpdateBank() moves the
 * timers on and empties the small bundles, which FillSmallBundles() must then fill again.
 */
#include "merge/rules/Bank.h"

#include "app/time/CheckedTime.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Log.h"

#include <cmath>

namespace MergeGame {

namespace {

// Returns null if no bundle has this id. The pointer leads into the given vector, so it is valid
// only while that vector stays unchanged.
template <class Bundle>
const Bundle* Find(const std::vector<Bundle>& bundles, const std::string& id) {
    const auto found = std::ranges::find(bundles, id, &Bundle::id);
    return found == bundles.end() ? nullptr : &*found;
}

// Amounts of 0 or less are not added to the board. The returned Purchase has no items yet;
// Deliver() adds them for bundles.
Purchase Reserve(BoardLogic& board, int energy, int coins, const std::string& reason) {
    if (energy > 0) board.Energy.AddReserved(energy, reason, true);
    if (coins > 0) board.Coins.AddReserved(coins, reason, true);
    board.MarkChanged();
    return {{}, energy, coins};
}

/// Logs an error if the configs have no such item, so that typing errors in bundles are found.
bool CheckIsKnown(const BoardLogic& board, ObjectType type, int stage) {
    const bool isKnown = board.Config.Has(type, stage);
    if (!isKnown) Engine::Log::Error(Base::Format("Shit on {0}_{1}", stage, type));
    return isKnown;
}

/// Returns the big bundles without those that contain unknown items: the player would pay for them and never see them.
std::vector<BigBankBundle> BundlesFor(const BoardLogic& board, const FeatureBankConfig& feature) {
    // Only the first entry of BigBundleOffers is used. Its bundles are copied, so erasing some of
    // them leaves the config as it is.
    if (feature.BigBundleOffers.empty()) return {};
    auto bundles = feature.BigBundleOffers[0].offers;
    std::erase_if(bundles, [&](const BigBankBundle& bundle) {
        // One unknown item is enough to drop the whole bundle. The search stops there, so further
        // unknown items of the same bundle are not logged.
        return !std::ranges::all_of(bundle.objectBundleItems,
                                    [&](auto& item) { return CheckIsKnown(board, item.Type, item.stage); });
    });
    return bundles;
}

} // namespace

BankController::BankController(BoardLogic& board, StackLogic& stack, const BankConfig& config,
                               const FeatureBankConfig& feature, IPurchaser& purchaser, const BankData* saved)
    : board(board), stack(stack), config(config), feature(feature), bigBundles(BundlesFor(board, feature)),
      purchaser(purchaser) {
    // Small bundles with unknown items are only logged here. They stay in the config, and
    // ChooseSmallBundles() passes over them.
    for (auto& bundle : config.SmallBundles)
        CheckIsKnown(board, bundle.objectBundleItems.Type, bundle.objectBundleItems.stage);
    // Adds up the energy spent since the bundles were last chosen, as UpdateBundles() sets the sum
    // back to 0.
    connections += board.Energy.Spent.Subscribe([this](int amount) { data.Segmentation.EnergySpentCount += amount; });
    if (saved) {
        data = *saved;
        // An id that is no longer in the config stays in the saved list. This does no harm to the
        // display, because ActiveBigBundles() leaves out ids that it can't find.
        for (const std::string& id : data.Save.ActiveBigBankIDs)
            if (!FindBig(id)) Engine::Log::Error("[Merge.Bank] Can not find " + id);
        return;
    }
    // Without saved data, all timers start with a full period and big bundles are chosen at once.
    // The small ones stay empty until FillSmallBundles().
    data.Save.SmallBankUpdateTime = board.Now() + Base::TimeSpan::FromSeconds(config.SmallBundlesUpdatePeriodSeconds);
    data.Save.BigBankUpdateTimeFirst = data.Save.BigBankUpdateTimeSecond =
        board.Now() + Base::TimeSpan::FromSeconds(feature.BigBundlesUpdatePeriodSeconds);
    UpdateBundles();
}

const SmallBankBundle* BankController::FindSmall(const std::string& id) const { return Find(config.SmallBundles, id); }
const BigBankBundle* BankController::FindBig(const std::string& id) const { return Find(bigBundles, id); }

double BankController::SecondsUntil(Base::DateTime time) const {
    // A time that has passed gives 0, so a countdown doesn't become negative.
    return std::max(0.0, (time - board.Now()).TotalSeconds());
}

// Moves a timer that has run out to its next future end, and returns whether it had run out.
// Periods that were missed while the game was closed count as one update.
bool BankController::AdvanceIfDue(Base::DateTime& time, int period) const {
    Dodi::CorrectSavedTime(time, board.Now(), Base::TimeSpan::FromSeconds(period));
    const double overdue = (board.Now() - time).TotalSeconds();
    if (overdue <= 0) return false;
    const double periodSeconds = std::max(1, period);
    // The remainder keeps the timer in its old rhythm. With a period of 100 seconds and a timer
    // 250 seconds overdue, 50 seconds of the current period are gone, so the next end is 50
    // seconds from now. The minimum of 1 in the line above avoids a division by zero.
    time = board.Now() + Base::TimeSpan::FromSeconds(periodSeconds - std::fmod(overdue, periodSeconds));
    return true;
}

void BankController::UpdateBank() {
    auto& save = data.Save;
    // The three results are stored before they are combined. Calls joined directly with || would
    // stop at the first true one and leave the other timers where they were.
    const bool isSmall = AdvanceIfDue(save.SmallBankUpdateTime, config.SmallBundlesUpdatePeriodSeconds);
    const bool isFirst = AdvanceIfDue(save.BigBankUpdateTimeFirst, feature.BigBundlesUpdatePeriodSeconds);
    const bool isSecond = AdvanceIfDue(save.BigBankUpdateTimeSecond, feature.BigBundlesUpdatePeriodSeconds);
    if (!isSmall && !isFirst && !isSecond) return;
    // The map holds both which bundles are on display and how often each was bought, so clearing
    // it also takes prices and stock back to their beginning.
    if (isSmall) save.SmallPurchases.clear();
    if (isFirst || isSecond) UpdateBundles();
    save.UserHasSeenOffers = false;
    if (isSmall) OnSmallPurchasesRefresh.Raise();
    Saving.Raise();
}

void BankController::UserSawOffers() {
    data.Save.UserHasSeenOffers = true;
    Saving.Raise();
}

// Pays for something in the bank. On failure NotEnoughHard is raised, so callers only have to
// stop.
bool BankController::TrySpend(int price, const std::string& reason) {
    if (board.Coins.TrySpend(price, reason)) return true;
    NotEnoughHard.Raise();
    return false;
}

static void AddGoods(BankController::Goods& goods, const BigBankBundle& bundle) {
    for (auto& item : bundle.objectBundleItems) goods[item.Type].push_back(item.stage);
}

// Collects all that the bank could sell at some time, by type, whether it is on display or not. A
// stage is listed once for each bundle that has it, so there can be duplicates.
BankController::Goods BankController::CanBuy(bool onlySmall) const {
    Goods goods;
    if (!onlySmall)
        for (const BigBankBundle& bundle : bigBundles) AddGoods(goods, bundle);
    for (const SmallBankBundle& bundle : config.SmallBundles)
        goods[bundle.objectBundleItems.Type].push_back(bundle.objectBundleItems.stage);
    return goods;
}

// Unlike CanBuy(), this takes only the active big bundles, and those small ones on display that
// are not sold out.
BankController::Goods BankController::CanBuyRightNow(bool onlySmall) const {
    Goods goods;
    if (!onlySmall)
        for (const BigBankBundle* bundle : ActiveBigBundles()) AddGoods(goods, *bundle);
    for (const SmallBankBundle* bundle : SmallItems())
        if (AvailableHardBundleCount(bundle->id) > 0)
            goods[bundle->objectBundleItems.Type].push_back(bundle->objectBundleItems.stage);
    return goods;
}

// Answers whether the bank sells the item at all. For a small bundle that can be bought now, use
// FindOnSale().
bool BankController::IsInShop(ObjectType type, int stage, bool onlySmall) const {
    const Goods goods = CanBuy(onlySmall);
    const auto chain = goods.find(type);
    return chain != goods.end() && std::ranges::find(chain->second, stage) != chain->second.end();
}

// --- for coins

std::vector<std::string> BankController::ChooseSmallBundles() const {
    // Lower ranks come first: 0 for items that a quest asks for, 1 for those that an item on the
    // board could merge with, 2 for the rest.
    const auto rank = [this](const SmallBankBundle* bundle) {
        const auto& [type, stage] = bundle->objectBundleItems;
        if (IsQuestTarget(type, stage)) return 0;
        const auto canMerge = [&](auto& item) { return item->CanMerge({type, stage}); };
        return std::ranges::any_of(board.ObjectsList(), canMerge) ? 1 : 2;
    };
    std::vector<const SmallBankBundle*> bundles;
    for (auto& bundle : config.SmallBundles)
        if (board.Config.Has(bundle.objectBundleItems.Type, bundle.objectBundleItems.stage)) bundles.push_back(&bundle);
    // The stable sort keeps the order of the config within a rank. If bundles A, B, C, D have the
    // ranks 2, 0, 1, 2 and three fit on the screen, the choice is B, C, A.
    std::ranges::stable_sort(bundles, {}, rank);
    // A negative count in the config is taken as 0 before the cast, which would otherwise turn it
    // into a huge number.
    bundles.resize(std::min(bundles.size(), static_cast<std::size_t>(std::max(0, config.SmallBundlesOnScreenCount))));
    std::vector<std::string> ids;
    for (const SmallBankBundle* bundle : bundles) ids.push_back(bundle->id);
    return ids;
}

bool BankController::FillSmallBundles() {
    // A display that has bundles is left alone, so calling this again neither changes the offers
    // nor resets the purchases.
    if (!data.Save.SmallPurchases.empty()) return false;
    std::vector<std::string> ids = ChooseSmallBundles();
    // Uses a generator of its own, seeded with the current time, so the shuffle takes no numbers
    // from board.Chance.
    Base::Random(static_cast<std::uint64_t>(board.Now().Ticks())).Shuffle(ids);
    SetCurrentSmallBundles(ids);
    Saving.Raise();
    return true;
}

// A refresh is worth paying for if something on display was already bought, or if a new choice
// would no longer contain it. An empty display gives false.
bool BankController::IsShopRefreshAvailable() const {
    const auto next = ChooseSmallBundles();
    return std::ranges::any_of(data.Save.SmallPurchases, [&](auto& purchase) {
        return purchase.second > 0 || std::ranges::find(next, purchase.first) == next.end();
    });
}

void BankController::SetCurrentSmallBundles(const std::vector<std::string>& ids) {
    if (ids.empty()) return;
    // try_emplace() leaves existing entries alone, so a bundle that is already on display keeps
    // its count of purchases.
    for (const std::string& id : ids) data.Save.SmallPurchases.try_emplace(id, 0);
    OnSmallPurchasesRefresh.Raise();
}

std::vector<const SmallBankBundle*> BankController::SmallItems() const {
    std::vector<const SmallBankBundle*> bundles;
    for (auto& [id, count] : data.Save.SmallPurchases)
        if (const SmallBankBundle* bundle = FindSmall(id)) bundles.push_back(bundle);
    return bundles;
}

int BankController::BoughtCount(const std::string& id) const {
    const auto bought = data.Save.SmallPurchases.find(id);
    return bought == data.Save.SmallPurchases.end() ? 0 : bought->second;
}

int BankController::PriceInHardCurrencyFor(const std::string& id) const {
    const SmallBankBundle* const bundle = FindSmall(id);
    // The count of purchases is the index into the prices. With prices 10, 20, 30 and one purchase
    // so far, the next one costs 20. An unknown id gives 0 as well as the free bundle, so a price
    // of 0 doesn't prove that the bundle exists.
    return bundle && id != freeBundle ? AtOrLast(bundle->pricesProgression, BoughtCount(id)) : 0;
}

void BankController::SetFreeBundle(const std::string& id) {
    // exchange() returns the previous id, so listeners are told only when the free bundle really
    // changes. An empty id takes the free bundle away.
    if (std::exchange(freeBundle, id) != id) OnSmallPurchasesRefresh.Raise();
}

int BankController::AvailableHardBundleCount(const std::string& id) const {
    const SmallBankBundle* const bundle = FindSmall(id);
    // The number of prices is also the stock: three prices allow three purchases until the display
    // is cleared. The free bundle uses up stock like any other.
    return bundle ? std::max(0, static_cast<int>(bundle->pricesProgression.size()) - BoughtCount(id)) : 0;
}

const SmallBankBundle* BankController::FindOnSale(ObjectType type, int stage) const {
    for (const SmallBankBundle* bundle : SmallItems())
        if (bundle->objectBundleItems.Type == type && bundle->objectBundleItems.stage == stage &&
            AvailableHardBundleCount(bundle->id) > 0)
            return bundle;
    return nullptr;
}

// Returns the first bundle in the order of the config that sells this type, whatever its stage and
// whether or not it is on display. The result is empty if there is none.
std::string BankController::GetBundleIdByType(ObjectType type) const {
    const auto sells = [type](const SmallBankBundle& bundle) { return bundle.objectBundleItems.Type == type; };
    const auto found = std::ranges::find_if(config.SmallBundles, sells);
    return found == config.SmallBundles.end() ? "" : found->id;
}

bool BankController::TryBuyHardCurrency(const std::string& id, const char* source) {
    const SmallBankBundle* const bundle = FindSmall(id);
    // Read before the count goes up, because the price depends on it. The same value is later
    // reported in Delivered.
    const int paid = PriceInHardCurrencyFor(id);
    const bool isFromTutorial = IsTutorialActive; // read now, as this purchase may end the tutorial
    // Spending must stay the last condition: coins are taken only once the bundle is known to
    // exist and to be in stock.
    if (!bundle || !AvailableHardBundleCount(id) || !TrySpend(paid, isFromTutorial ? source : "merge_shop"))
        return false;
    const StackItemInfo item{bundle->objectBundleItems.Type, bundle->objectBundleItems.stage, true};
    ++data.Save.SmallPurchases[id];
    // The free bundle is free for one purchase. It is cleared before the refresh event, so
    // listeners already see the normal price.
    if (id == freeBundle) freeBundle.clear();
    stack.Push(item);
    OnSmallPurchasesRefresh.Raise();
    Delivered.Raise(
        {.Items = {item}, .Price = paid, .Source = source, .IsFromTutorial = isFromTutorial, .IsShownInRow = true});
    Saving.Raise();
    return true;
}

// The player pays to empty the display early. The timer starts a full new period, and
// FillSmallBundles() then makes the new choice.
bool BankController::ResetSmallBundles() {
    if (!TrySpend(config.SmallBankResetPrice, "merge_shop_refresh")) return false;
    data.Save.SmallBankUpdateTime = board.Now() + Base::TimeSpan::FromSeconds(config.SmallBundlesUpdatePeriodSeconds);
    data.Save.SmallPurchases.clear();
    OnSmallPurchasesRefresh.Raise();
    Saving.Raise();
    return true;
}

// --- for real money

std::vector<const BigBankBundle*> BankController::ActiveBigBundles() const {
    std::vector<const BigBankBundle*> bundles;
    for (const std::string& id : data.Save.ActiveBigBankIDs)
        if (const BigBankBundle* bundle = FindBig(id)) bundles.push_back(bundle);
    return bundles;
}

// Picks one bundle at random for the player's current segment, or returns an empty string if none
// fits. Bundles that are active now are passed over, and so are those above the player's progress:
// one with level 5 is possible from level 5 on.
std::string BankController::ChooseBigBundle(const std::string& avoided) const {
    const int segment = data.Segmentation.LastSegmentGroup;
    std::vector<std::string> candidates;
    for (const BigBankBundle& bundle : bigBundles) {
        if (bundle.id == avoided || std::ranges::find(bundle.segments, segment) == bundle.segments.end() ||
            std::ranges::find(data.Save.ActiveBigBankIDs, bundle.id) != data.Save.ActiveBigBankIDs.end() ||
            bundle.seasonPassLevel > board.Host.CurrentProgressLevel())
            continue;
        candidates.push_back(bundle.id);
    }
    return candidates.empty() ? "" : candidates[std::size_t(board.Chance.Choose(static_cast<int>(candidates.size())))];
}

std::vector<std::string> BankController::GetBigBundleIds(BigBundleUpdateType kind) const {
    std::vector<std::string> ids;
    switch (kind) {
    case BigBundleUpdateType::First:
    case BigBundleUpdateType::Second: ids = {ChooseBigBundle("")}; break;
    case BigBundleUpdateType::Both:
        ids = {ChooseBigBundle("")};
        // The first id is passed as the one to avoid, because it isn't in ActiveBigBankIDs yet and
        // could be drawn twice.
        ids.push_back(ChooseBigBundle(ids.front()));
        break;
    case BigBundleUpdateType::None: Engine::Log::Error("Error during segmentation processing"); break;
    }
    // An empty string means that no bundle was found, so the result can be shorter than the number
    // of places.
    std::erase(ids, "");
    return ids;
}

void BankController::UpdateBundles() {
    auto& segment = data.Segmentation.LastSegmentGroup;
    // The first group whose condition is met wins, so the order in the config matters. If none is
    // met, the segment from the last time stays.
    for (const SegmentationGroup& group : feature.SegmentationGroups)
        if (board.Host.CheckCondition(group.condition)) {
            segment = group.id;
            Engine::Log::Message(
                Base::Format("[MRG] current segment id = {0}, condition : {1}", group.id, group.condition));
            break;
        }
    auto& ids = data.Save.ActiveBigBankIDs;
    // The old ids are still in the list while the new one is chosen, so the bundle that was just
    // on offer isn't drawn again.
    ids = GetBigBundleIds(BigBundleUpdateType::First);
    // Replaces the bundle at a place, or appends it if the list is too short. If nothing was
    // chosen and only the second bundle is forced, it therefore ends up first.
    const auto force = [&ids](std::size_t index, const std::string& id) {
        if (id.empty()) return;
        if (index < ids.size())
            ids[index] = id;
        else
            ids.push_back(id);
    };
    force(0, forcedBundles.first);
    force(1, forcedBundles.second);
    if (!ids.empty()) Engine::Log::Message("[Merge Bank] Update. Current bak IDs:\n" + Base::Join(ids, "\n"));
    data.Segmentation.EnergySpentCount = 0;
}

void BankController::SetBankBundlesByCheat(const std::string& first, const std::string& second) {
    // The forced ids are kept, so they also override later updates. An empty id leaves its place
    // to the normal choice.
    forcedBundles = {first, second};
    data.Save.BigBankUpdateTimeFirst = data.Save.BigBankUpdateTimeSecond = board.Now() + Base::TimeSpan::FromDays(1);
    UpdateBundles();
    Saving.Raise();
}

void BankController::Debug_ResetOffersTimers() {
    auto& save = data.Save;
    save.SmallBankUpdateTime = save.BigBankUpdateTimeFirst = save.BigBankUpdateTimeSecond =
        board.Now() + Base::TimeSpan::FromSeconds(6);
    Saving.Raise();
}

void BankController::TryBuyInApp(const std::string& id) {
    const BigBankBundle* const bundle = FindBig(id);
    if (!bundle) return;
    // The whole bundle goes along with the request, so that the player gets what was paid for even
    // if the config has another content by then.
    const PurchasePendingData sold{.IsBigBundle = true, .Id = id, .GroupId = id, .Bundle = *bundle};
    purchaser.TryBuy(id, sold, lifetime.Guard([this, sold](bool bought) {
        if (!bought) Engine::Log::Message("FAILED PURCHASE");
        // The purchaser gets true only if the payment succeeded and the goods were really handed
        // out.
        return bought && HandlePendedPurchase(sold);
    }));
}

bool BankController::HandlePendedPurchase(const PurchasePendingData& pended) {
    if (!pended.Bundle && pended.GroupId.empty())
        Engine::Log::Warning("[MRG] HandlePendedPurchase bigBankBundle -> group is Null");
    // The copy made at the time of the sale comes first. The search by id is for pending purchases
    // that were stored without a bundle.
    const BigBankBundle* const bundle = pended.Bundle ? &*pended.Bundle : FindBig(pended.GroupId);
    if (bundle)
        Deliver(*bundle);
    else
        Engine::Log::Warning("[MRG] HandlePendedPurchase big Bundle is Null");
    // A null pointer becomes false, which tells the caller that nothing was delivered.
    return bundle;
}

void BankController::Deliver(const BigBankBundle& bundle) {
    const std::string reason = "bank_" + bundle.id;
    // The coins are given as 0 because they are added directly below instead of being reserved.
    // The Purchase in the event therefore reports no coins.
    Purchase purchase = Reserve(board, bundle.energyCount, 0, reason);
    purchase.IsShownInRow = true;
    if (bundle.hardCurrencyCount > 0) board.Coins.Add(bundle.hardCurrencyCount, reason, true); // shown at once
    for (auto& item : bundle.objectBundleItems)
        purchase.Items.insert(purchase.Items.end(), static_cast<std::size_t>(std::max(0, item.count)),
                              {item.Type, item.stage, true});
    for (const StackItemInfo& item : purchase.Items) stack.Push(item);
    // If this bundle was still on offer, the timer of its place starts again.
    auto& save = data.Save;
    // The place must be found before UpdateBundles() replaces the list. If the bundle is no longer
    // active, the index equals the size and no timer is touched.
    const auto index = std::ranges::find(save.ActiveBigBankIDs, bundle.id) - save.ActiveBigBankIDs.begin();
    if (index < std::ssize(save.ActiveBigBankIDs))
        (index == 0 ? save.BigBankUpdateTimeFirst : save.BigBankUpdateTimeSecond) =
            board.Now() + Base::TimeSpan::FromSeconds(feature.BigBundlesUpdatePeriodSeconds);
    UpdateBundles();
    Delivered.Raise(purchase);
    Saving.Raise();
}

// --- energy for coins

EnergyShop::EnergyShop(BoardLogic& board, const EnergyConfig& config, const EnergyData& saved)
    : board(board), config(config), data(saved) {
    Dodi::CorrectSavedTime(data.LastPurchaseDate, board.Now());
    // The price goes back to the first one when the last purchase is long enough ago.
    if ((board.Now() - data.LastPurchaseDate).TotalHours() >= config.EnergyPriceRestoreTimerH) data.PurchasedCount = 0;
}

int EnergyShop::GetCurrentPurchasePrice() const { return AtOrLast(config.EnergyPurchasePrices, data.PurchasedCount); }

bool EnergyShop::TryBuy() {
    if (!board.Coins.TrySpend(GetCurrentPurchasePrice(), "bank", false)) return false; // reported with the purchase
    // The price was taken with the old count, and only a paid purchase raises it. With prices 10
    // and 20, the first purchase costs 10 and the next one 20.
    const Purchase purchase = Reserve(board, EnergyAddAmount, 0, "merge_bank");
    ++data.PurchasedCount;
    data.LastPurchaseDate = board.Now();
    Bought.Raise(purchase);
    Saving.Raise();
    return true;
}

// --- offer for players without energy

static double InMinutes(Base::DateTime time) { return (time - Base::DateTime::Never).TotalMinutes(); }

EnergyOutOfferLogic::EnergyOutOfferLogic(BoardLogic& board, const OutOfEnergyOfferConfig& config, IPurchaser& purchaser,
                                         const EnergyOutOfferData& saved)
    : board(board), config(config), purchaser(purchaser), data(saved) {
    Base::DateTime lastPurchase = Base::DateTime::Never + Base::TimeSpan::FromMinutes(data.LastPurchaseMinutes);
    // The saved number is written only if the time had to be corrected; otherwise it keeps its
    // exact value.
    if (Dodi::CorrectSavedTime(lastPurchase, board.Now())) data.LastPurchaseMinutes = InMinutes(lastPurchase);
}

std::optional<OutOfEnergyOfferInfo> EnergyOutOfferLogic::FindOffer() const {
    // Segments are tried in the order of the config, and the first one whose condition is met
    // decides the offer.
    if (config.enabled)
        for (auto& segment : config.segments)
            if (board.Host.CheckCondition(segment.condition)) return segment.Info();
    return {};
}

void EnergyOutOfferLogic::TryShow() {
    constexpr double Day = 24 * 60;
    // After a purchase the offer stays away for a day, which is 1440 minutes. With a purchase at
    // minute 10000 it can appear again after minute 11440.
    if (InMinutes(board.Now()) <= data.LastPurchaseMinutes + Day) return;
    if (const auto offer = FindOffer()) Offered.Raise(*offer);
}

void EnergyOutOfferLogic::TryBuy(const OutOfEnergyOfferInfo& offer) {
    purchaser.TryBuy(offer.storeId, {.Id = offer.storeId, .EnergyOffer = offer},
                     lifetime.Guard([this, offer](bool bought) {
                         if (bought)
                             HandlePendedPurchase(offer);
                         else if (const auto currentOffer = FindOffer())
                             Offered.Raise(*currentOffer);
                         return bought;
                     }));
}

void EnergyOutOfferLogic::HandlePendedPurchase(const OutOfEnergyOfferInfo& offer) {
    // The time is set before the event is raised, so a TryShow() called by a listener doesn't
    // offer the same thing again.
    data.LastPurchaseMinutes = InMinutes(board.Now());
    Bought.Raise(Reserve(board, offer.energyCount, offer.coinsCount, "OfferEnergy"));
    Saving.Raise();
}

// --- the special offer

void SpecialOfferLogic::TryBuy() {
    if (const OfferInfo* offer = purchaser.MergeOfferState())
        purchaser.TryBuy(offer->storeId, {.IsSpecialOffer = true, .Id = offer->storeId, .Offer = *offer},
                         lifetime.Guard([this, offer = *offer](bool bought) {
                             if (bought)
                                 HandlePendedPurchase(offer);
                             else
                                 Engine::Log::Message("FAILED PURCHASE");
                             return bought;
                         }));
}

void SpecialOfferLogic::HandlePendedPurchase(const OfferInfo& offer) {
    // The offer is marked before the goods are handed out, so listeners of Bought find it already
    // used.
    purchaser.MarkPurchased();
    Bought.Raise(Reserve(board, offer.energyCount, offer.coinsCount, "offer"));
}

} // namespace MergeGame
