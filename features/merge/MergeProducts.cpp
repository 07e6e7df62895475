/*
 * Turns purchases and gifts of the merge events into rewards, and delivers them to the event's
 * save or to the open board. A purchase travels as JSON inside its reward: ProductOf() packs it,
 * and PayPurchase() unpacks it after the payment, even in a later session. What can't be delivered
 * yet is parked in the save, as PendingData or among the unclaimed rewards, until DeliverPending()
 * and PayKeptRewards() hand it out. Find() rebuilds a product from its store id alone.
 */
#include "features/merge/MergeProducts.h"

#include "app/economy/RewardEnroller.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "features/merge/MergeFeatureController.h"
#include "merge/rules/MainConfig.h"
#include "merge/window/Widgets.h"
#include "ui/rewards/RewardView.h"
#include "ui/shop/BankWindowController.h"

#include <algorithm>
#include <cstdlib>

namespace Dodi {

// Types of rewards.
static constexpr const char *PremiumReward = "MergeBattlePass", *PurchaseReward = "MergePurchase";

// The id is also the Subtype of the reward, by which PayPurchase() recognizes the purchase that is
// being waited for.
static ShopItem ProductOf(const std::string& id, const MergeGame::PurchasePendingData& data) {
    return {id, {{PurchaseReward, id, 1, Engine::ToJson(data).ToText()}}, "merge_" + id};
}

// Needs no JSON, unlike ProductOf(), because the reward just activates the pass of the running
// event.
ShopItem MergeProducts::Premium(const EventConfig& config) {
    return {config.BattlePass.InAppId, {{PremiumReward, "Premium", 1}}, "merge_" + config.Id};
}

/// Returns the item of the board that the reward brings, if it does.
static std::optional<MergeGame::StackItemInfo> ItemOf(const RewardInfo& reward) {
    // There are two notations. Either the Subtype stands for the object type and AdditionalInfo is
    // the stage as a plain number, or the Subtype is "MergeObject" and AdditionalInfo holds the
    // whole item as JSON. In the first one, a text without a number gives stage 0.
    if (const auto type = Base::ValueOf<MergeGame::ObjectType>(reward.Subtype))
        return MergeGame::StackItemInfo{.Type = *type, .ObjectStage = std::atoi(reward.AdditionalInfo.c_str())};
    MergeGame::StackItemInfo item;
    if (reward.Subtype == "MergeObject" && Engine::FromJsonText(reward.AdditionalInfo, item)) return item;
    return {};
}

/// Returns null if the reward is not an item of the board.
static std::shared_ptr<Engine::Sprite> SpriteOfItem(const MergeFeatureConfig::ConfigData& config,
                                                    const EventConfig* running, const RewardInfo& reward) {
    const auto item = ItemOf(reward);
    if (!item) return nullptr;
    // A configured icon takes precedence and needs no event. Any other picture comes from the
    // running event's MainConfig, so between events the result is null even for a real item.
    if (const auto icon = config.customIconData.find(item->Type); icon != config.customIconData.end())
        return Engine::App().content.Load<Engine::Sprite>(icon->second);
    return running ? MergeGame::IconOf(*MainConfigOf(running->MergeMainConfig), item->Type, item->ObjectStage)
                   : nullptr;
}

/// Returns the offer for players without energy: that of the event, or else that of the board.
static MergeGame::OutOfEnergyOfferConfig EnergyOfferOf(const EventConfig& config) {
    if (config.OutOfEnergyOffer) return *config.OutOfEnergyOffer;
    const auto main = MainConfigOf(config.MergeMainConfig);
    return main->Bank ? main->Bank->OutOfEnergyOffer : MergeGame::OutOfEnergyOfferConfig();
}

static std::optional<ShopItem> FindProduct(const EventConfig& config, const std::string& id) {
    if (config.BattlePass.InAppId == id) return MergeProducts::Premium(config);
    if (const auto offer = config.Offer.Find(id))
        return ProductOf(id, {.IsMergeOffer = true, .Id = id, .GroupId = "", .Bundle = {}, .Offer = offer});
    // EnergyOfferOf() returns a temporary. It lives through the loop because the loop binds
    // directly to its member; with another function call in between, it might not.
    for (const auto& offer : EnergyOfferOf(config).segments)
        if (offer.storeId == id) return ProductOf(id, {.Id = id, .GroupId = "", .EnergyOffer = offer.Info()});
    return {};
}

std::optional<ShopItem> MergeProducts::Find(const std::string& id) const {
    const MergeFeatureConfig::ConfigData& config = feature.Config().Data;
    for (const auto& offers : config.Bank.BigBundleOffers)
        for (const auto& bundle : offers.offers)
            if (bundle.id == id) return ProductOf(id, {.IsBigBundle = true, .Id = id, .GroupId = id, .Bundle = bundle});
    // Several events may use the same store id, so the running one is asked before the others. The
    // loop below still finds products while no event runs.
    if (const EventInstance* event = feature.CurrentEvent())
        if (auto item = FindProduct(event->Config, id)) return item;
    for (const EventConfig& eventConfig : config.EventsConfigs)
        if (auto item = FindProduct(eventConfig, id)) return item;
    return {};
}

MergeProducts::MergeProducts(MainManager& game, MergeFeatureController& feature, MergeStateSwitcher& board)
    : game(game), feature(feature), board(board) {
    // The reward types come before the seller, so that they are known when it returns items made
    // of them.
    RegisterRewards();
    RegisterPurchases();
    selling = game.shop.purchases.AddSeller(feature.FeatureName(), [this](const std::string& id) { return Find(id); });
}

// --- delivery

/// True for rewards of windows over the board: they fly to their place. All others appear at once.
static bool Flies(const std::string& reason) { return reason == "BattlePass" || reason == "LevelUp"; }

void MergeProducts::RegisterRewards() {
    // Without an event, or after its end, the reward waits for the next one.
    const auto canKeep = [this] {
        // KeepForBoard() needs a record to write to. Refusing the reward here prevents it from
        // being dropped there.
        return feature.CurrentEvent() || !game.storage.GetOrCreateItem<MergeFeatureSave>().Events.empty();
    };
    game.rewards.AddType(
        "MergeCurrency",
        [this](const RewardInfo& reward, const std::string& reason, ExpenseType expense) {
            PayCurrency(reward, reason, expense);
        },
        [canKeep](const RewardInfo& reward) {
            constexpr std::string_view subtypes[] = {"MergeEnergy", "Energy", "MergeQuestPoints", "MergeObject"};
            return canKeep() && std::ranges::count(subtypes, reward.Subtype) > 0;
        });
    // For this type the Subtype must stand for an object type. Items written as JSON come as
    // "MergeCurrency" with the Subtype "MergeObject".
    game.rewards.AddType(
        "MergeObject",
        [this](const RewardInfo& reward, const std::string& reason, auto&&...) {
            const EventInstance* const event = feature.CurrentEvent();
            if (!event || event->Save.IsCompleted) return KeepForBoard(reward);
            if (const auto item = ItemOf(reward)) Push(*item, reward.Amount, reason);
        },
        [canKeep](const RewardInfo& reward) {
            return canKeep() && Base::ValueOf<MergeGame::ObjectType>(reward.Subtype);
        });
    // The pictures are registered with the app and not with this object, hence the guard.
    for (const char* const type : {"MergeCurrency", "MergeObject"})
        Engine::App().The<RewardPictures>().OfType[type] = lifetime.Guard([this](const RewardInfo& reward) {
            const EventInstance* const event = feature.CurrentEvent();
            return SpriteOfItem(feature.Config().Data, event ? &event->Config : nullptr, reward);
        });
}

// Needs a running event. An amount of 3 makes three separate entries in the stack; zero or less
// adds nothing.
void MergeProducts::Push(MergeGame::StackItemInfo item, int amount, const std::string& reason) {
    for (int i = 0; i < amount; ++i) {
        if (!board.Board()) {
            feature.CurrentEvent()->Save.Game.Stack.Save.StackSaveInfos.push_back(item);
            feature.MarkForSaving();
            continue;
        }
        // The item enters the stack at once in either case. Only one that flies is marked as
        // reserved and also announced to the board.
        item.Reserved = Flies(reason);
        board.Board()->Stack().Push(item);
        if (item.Reserved) board.Receive({.Items = {item}, .IsShownInRow = true});
    }
}

void MergeProducts::PayCurrency(const RewardInfo& reward, const std::string& reason, ExpenseType expense) {
    EventInstance* const event = feature.CurrentEvent();
    // Apologies are paid when the player comes to the board.
    if (!event || event->Save.IsCompleted || reason == "apology") return KeepForBoard(reward);
    if (reward.Subtype == "MergeQuestPoints") return event->AddQuestPoints(reward.Amount, reason);
    if (reward.Subtype == "MergeObject") {
        if (const auto item = ItemOf(reward)) return Push(*item, reward.Amount, reason);
        return Engine::Log::Error("Couldn't parse additional info from rewardInfo=" + reward.AdditionalInfo);
    }
    if (reward.Subtype != "MergeEnergy" && reward.Subtype != "Energy")
        return Engine::Log::Warning("Not implemented Subtype=" + reward.Subtype);
    // The energy is booked here for any reason; the board is told in addition if the reward flies.
    event->AddEnergy(reward.Amount, expense, reason);
    if (Flies(reason)) board.Receive({.Items = {}, .Energy = reward.Amount, .IsShownInRow = true});
}

/// Purchases are rewards, so that the store can deliver them later if something interrupts them.
void MergeProducts::RegisterPurchases() {
    // Without an event, the store keeps the payment until the next one.
    const auto eventFor = [this](const RewardInfo&) {
        // The store may deliver before the event from the save has been continued, and then
        // CurrentEvent() would still be null.
        feature.CheckStartedEvent();
        return feature.CurrentEvent();
    };
    game.rewards.AddType(
        PremiumReward, [this](auto&&...) { feature.Pass().ActivatePremium(); },
        [eventFor](const RewardInfo& reward) {
            const EventInstance* const event = eventFor(reward);
            return event && event->Pass && !event->Save.BattlePass.IsPremiumActive;
        });
    game.rewards.AddType(
        PurchaseReward, [this](const RewardInfo& reward, auto&&...) { PayPurchase(reward); },
        // After its end, an event only pays its last rewards. The store keeps the purchase.
        [this, eventFor](const RewardInfo& reward) {
            const EventInstance* const event = eventFor(reward);
            return event && !event->Save.IsCompleted && game.now() < event->Save.EndDate;
        });
}

// This kind needs no open board, so it is tried before all that do. False means that the data is
// of another kind and still has to be delivered.
bool MergeProducts::PayOffer(const MergeGame::PurchasePendingData& data) {
    if (!data.IsMergeOffer || !data.Offer) return false;
    Engine::Log::Message("[MRG] ApplyRewards, IsMergeOffer True");
    feature.Offer().Pay(*data.Offer);
    return true;
}

bool MergeProducts::Deliver(MergeGame::MergeController& merge, const MergeGame::PurchasePendingData& data) {
    Engine::Log::Message("[MRG] ApplyRewards");
    if (PayOffer(data)) return true;
    const auto logFlag = [](const char* flag) {
        Engine::Log::Message(Base::Format("[MRG] ApplyRewards, {0} True", flag));
    };
    if (data.IsSpecialOffer) logFlag("IsSpecialOffer");
    if (data.IsBigBundle) logFlag("IsBigBundle");
    if (data.EnergyOffer) Engine::Log::Message("[MRG] ApplyRewards, EnergyOffer");
    if (data.IsSpecialOffer && data.Offer) merge.SpecialOffer().HandlePendedPurchase(*data.Offer);
    if (data.EnergyOffer) merge.EnergyOffer().HandlePendedPurchase(*data.EnergyOffer);
    // Only a big bundle can be refused, by the bank of the board. The other kinds count as
    // delivered once they are passed on. After false, the caller has to keep the data.
    return !data.IsBigBundle || merge.Bank().HandlePendedPurchase(data);
}

void MergeProducts::PayPurchase(const RewardInfo& reward) {
    const bool isAwaited = pendingPurchase.id == reward.Subtype; // false if it was bought in an earlier session
    // Clears the pending purchase before its function is called, so that it can't be answered
    // twice and the function may begin another one.
    const auto result = isAwaited ? std::exchange(pendingPurchase, {}).result : nullptr;
    // Whoever started the purchase may deliver it. If there is no such function or it returns
    // false, the delivery goes on below.
    if (result && result(true)) return;
    EventInstance* const event = feature.CurrentEvent();
    MergeGame::PurchasePendingData data;
    if (!event || !Engine::FromJsonText(reward.AdditionalInfo, data))
        return Engine::Log::Error(
            "A purchase can't be delivered, because no merge event runs or its data is damaged: " +
            reward.AdditionalInfo);
    if (PayOffer(data)) return;
    if (!isAwaited)
        Engine::Log::Message(
            Base::Format("[MRG] HandleDefferedPurchase, event active {0}, storeItemId {1}, PurchaseRestored {2}",
                         event->Save.IsActive, reward.Subtype, event->Save.PurchaseRestored));
    // PendingData has room for one purchase. If two energy offers arrive while no board is open,
    // the first is stored there, and the second is kept as a complete reward, which
    // PayKeptRewards() later sends through this method again.
    if (!board.Board() || !Deliver(*board.Board(), data)) {
        if (event->Save.PendingData) // another one is pending; this one waits with the gifts
            event->Save.NonClaimedApologyRewards.push_back(reward);
        else
            event->Save.PendingData = data;
    }
    feature.MarkForSaving();
}

// Uses the last record even if its event is completed; PayKeptRewards() collects from there for
// the event that runs then.
void MergeProducts::KeepForBoard(const RewardInfo& reward) {
    auto& events = game.storage.GetOrCreateItem<MergeFeatureSave>().Events;
    if (events.empty())
        return Engine::Log::Warning("Without any merge event, this reward can't be kept: " + reward.Subtype);
    events.back().NonClaimedApologyRewards.push_back(reward);
    feature.MarkForSaving();
}

void MergeProducts::TryBuy(const std::string& id, const MergeGame::PurchasePendingData& data, Result result) {
    // There is only one pendingPurchase, and a second call would overwrite the function of the
    // first. The result isn't called in this case.
    if (game.bank.Activity.IsPurchaseInProgress()) return;
    if (!game.shop.store.GetStoreItem(id)) Engine::Log::Error("[Merge]: Can`t find store item " + id);
    pendingPurchase = {id, std::move(result)};
    const auto onRefused = std::make_shared<Result>(); // called when the player has closed the message
    const auto answered = [this, id, onRefused](PurchaseResult outcome) {
        const EventInstance* const event = feature.CurrentEvent();
        // This also clears the id. A payment that is delivered after this answer thus counts as
        // not awaited, and PayPurchase() delivers it by itself.
        Engine::Log::Message(Base::Format("[Merge]: {0} {1} {2} {3}", event ? event->Config.Id : "", outcome,
                                          game.bank.Activity.FailureReason, id));
        *onRefused = std::exchange(pendingPurchase, {}).result;
    };
    const auto onMessageClosed = [onRefused](PurchaseResult outcome) {
        // The function is empty if PayPurchase() has already taken it, so nobody hears of both a
        // delivery and a refusal.
        if (outcome != PurchaseResult::Success && *onRefused) (*onRefused)(false);
    };
    game.bank.Activity.Buy(
        {.item = ProductOf(id, data), .onAnswered = answered, .onMessageClosed = onMessageClosed, .keepsWindow = true});
}

std::string MergeProducts::TryGetPrice(const std::string& id) const { return game.shop.store.GetPrice(id); }
const MergeGame::OfferInfo* MergeProducts::MergeOfferState() const { return feature.Offer().State(); }
void MergeProducts::MarkPurchased() { feature.Offer().MarkPurchased(); }

void MergeProducts::DeliverPending(MergeGame::MergeController& merge) {
    MergeEventSave& save = feature.CurrentEvent()->Save;
    Engine::Log::Message(Base::Format("[MRG] OnScreenActivatedHandler[1], event active {0}, IsMergeInitialized {1}",
                                      save.IsActive, true));
    // Taken out of the save before the delivery, so that a nested call can't deliver it again. A
    // refused purchase is put back below and waits for the next time.
    const auto purchase = std::exchange(save.PendingData, {});
    if (purchase) Engine::Log::Message("[MRG] OnScreenActivatedHandler[2], restore item " + purchase->Id);
    if (purchase && !Deliver(merge, *purchase)) save.PendingData = purchase;
}

// Needs a running event. The move comes first, because rewards may have been kept in the record of
// another event.
void MergeProducts::PayKeptRewards() {
    MergeEventSave& save = feature.CurrentEvent()->Save;
    game.storage.GetOrCreateItem<MergeFeatureSave>().MoveUndeliveredTo(save);
    // Each list is emptied before its rewards are applied, because applying may keep a reward
    // again. It then lands in the fresh list and not in the one being paid.
    game.rewards.ApplyRewards(std::exchange(save.NonClaimedBackToGameRewards, {}), "BackToGameReward", true);
    // The reason must differ from "apology", for which PayCurrency() would put the reward straight
    // back among the kept ones.
    game.rewards.ApplyRewards(std::exchange(save.NonClaimedApologyRewards, {}), "merge_apology", true);
    feature.MarkForSaving();
}

} // namespace Dodi
