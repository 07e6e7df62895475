#include "features/merge/MergeProducts.h"

#include "app/economy/RewardEnroller.h"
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

ShopItem MergeProduct(const std::string& id, const MergeGame::PurchasePendingData& data) {
    return {id, {{MergePurchaseReward, id, 1, Engine::ToJson(data).ToText()}}, "merge_" + id};
}

ShopItem MergePremium(const EventConfig& config) {
    return {config.BattlePass.InAppId, {{MergeFeatureController::PremiumReward, "Premium", 1}}, "merge_" + config.Id};
}

static std::shared_ptr<MergeGame::MainConfig> MainConfigOf(const EventConfig& config) {
    return Engine::App().content.Load<MergeGame::MainConfig>(config.MergeMainConfig.empty() ? "merge/MainConfig"
                                                                                            : config.MergeMainConfig);
}

/// Null for what is no item of the board.
static std::shared_ptr<Engine::Sprite> PictureOfItem(const MergeFeatureConfig::ConfigData& config,
                                                     const EventConfig* running, const RewardInfo& reward) {
    MergeGame::StackItemInfo item;
    const auto type = Base::ValueOf<MergeGame::ObjectType>(reward.Subtype);
    if (type)
        item = {.Type = *type, .ObjectStage = std::atoi(reward.AdditionalInfo.c_str())};
    else if (reward.Subtype != "MergeObject" || !Engine::FromJsonText(reward.AdditionalInfo, item))
        return nullptr;
    if (const auto own = config.customIconData.find(item.Type); own != config.customIconData.end())
        return Engine::App().content.Load<Engine::Sprite>(own->second);
    const auto main = running ? MainConfigOf(*running) : nullptr;
    return main ? MergeGame::IconOf(*main, item.Type, item.ObjectStage) : nullptr;
}

/// For who has no energy left.
static MergeGame::OutOfEnergyOfferConfig EnergyOfferOf(const EventConfig& config) {
    if (config.OutOfEnergyOffer) return *config.OutOfEnergyOffer;
    const auto main = MainConfigOf(config);
    return main && main->Bank ? main->Bank->OutOfEnergyOffer : MergeGame::OutOfEnergyOfferConfig();
}

static std::optional<ShopItem> FindProduct(const EventConfig& config, const std::string& id) {
    if (config.BattlePass.InAppId == id) return MergePremium(config);
    if (const auto offer = config.Offer.Find(id))
        return MergeProduct(id, {.IsMergeOffer = true, .Id = id, .GroupId = "", .Bundle = {}, .Offer = offer});
    for (const auto& offer : EnergyOfferOf(config).segments)
        if (offer.storeId == id) return MergeProduct(id, {.Id = id, .GroupId = "", .EnergyOffer = offer});
    return {};
}

std::optional<ShopItem> FindMergeProduct(const MergeFeatureConfig::ConfigData& config, const EventConfig* running,
                                         const std::string& id) {
    for (const auto& offers : config.Bank.BigBundleOffers)
        for (const auto& bundle : offers.offers)
            if (bundle.id == id)
                return MergeProduct(id, {.IsBigBundle = true, .Id = id, .GroupId = id, .Bundle = bundle});
    if (running)
        if (auto item = FindProduct(*running, id)) return item;
    for (const EventConfig& one : config.EventsConfigs)
        if (auto item = FindProduct(one, id)) return item;
    return {};
}

// --- what becomes of them

void MergeFeatureController::RegisterRewards() {
    // These come from windows over the board; all others are simply there.
    const auto flies = [](const std::string& reason) { return reason == "BattlePass" || reason == "LevelUp"; };
    const auto push = [this, flies](MergeGame::StackItemInfo item, int amount, const std::string& reason) {
        for (int i = 0; i < amount; ++i) {
            if (!board.Board()) {
                event->Save.Game.Stack.Save.StackSaveInfos.push_back(item);
                MarkForSaving();
                continue;
            }
            item.Reserved = flies(reason);
            board.Board()->Stack().Push(item);
            if (item.Reserved) board.Receive({.Items = {item}});
        }
    };
    // Without an event it waits for the next one.
    const auto canKeep = [this] { return event || !save.Events.empty(); };
    const auto isCurrency = [canKeep](const RewardInfo& reward) {
        constexpr std::string_view all[] = {"MergeEnergy", "Energy", "MergeQuestPoints", "MergeObject"};
        return canKeep() && std::ranges::count(all, reward.Subtype) > 0;
    };
    const auto isItem = [canKeep](const RewardInfo& reward) {
        return canKeep() && Base::ValueOf<MergeGame::ObjectType>(reward.Subtype);
    };
    const auto payCurrency = [=, this](const RewardInfo& reward, const std::string& reason, ExpenseType expense) {
        const bool isForLater = !event || reason == "apology"; // he is to see on the board what he gets for his trouble
        if (isForLater) return KeepForBoard(reward);
        if (reward.Subtype == "MergeQuestPoints") return AddQuestPoints(reward.Amount, reason);
        if (reward.Subtype == "MergeObject") {
            MergeGame::StackItemInfo item;
            if (Engine::FromJsonText(reward.AdditionalInfo, item)) return push(item, reward.Amount, reason);
            return Engine::Log::Error("Couldn't parse additional info from rewardInfo=" + reward.AdditionalInfo);
        }
        if (reward.Subtype != "MergeEnergy" && reward.Subtype != "Energy")
            return Engine::Log::Warning("Not implemented Subtype=" + reward.Subtype);
        AddEnergy(reward.Amount, reason, expense);
        if (flies(reason)) board.Receive({.Items = {}, .Energy = reward.Amount});
    };
    game.rewards.AddType("MergeCurrency", payCurrency, isCurrency);
    const auto payItem = [=, this](const RewardInfo& reward, const std::string& reason, auto&&...) {
        const auto type = Base::ValueOf<MergeGame::ObjectType>(reward.Subtype);
        if (!event) return KeepForBoard(reward);
        if (type) push({.Type = *type, .ObjectStage = std::atoi(reward.AdditionalInfo.c_str())}, reward.Amount, reason);
    };
    game.rewards.AddType("MergeObject", payItem, isItem);
    for (const char* const type : {"MergeCurrency", "MergeObject"})
        Engine::App().The<RewardPictures>().OfType[type] = lifetime.Guard([this](const RewardInfo& reward) {
            return PictureOfItem(config.Data, event ? &event->Config : nullptr, reward);
        });
}

/// They are rewards, too, so that the store delivers them whatever happens in between.
void MergeFeatureController::RegisterPurchases() {
    // What was paid between two events waits with the store for the next one.
    const auto canHave = [this](const RewardInfo&) {
        CheckStartedEvent();
        return event.has_value();
    };
    game.rewards.AddType(
        PremiumReward, [this](auto&&...) { pass.PremiumBought(); },
        [this, canHave](const RewardInfo& reward) {
            return canHave(reward) && event->Pass && !event->Save.BattlePass.IsPremiumActive;
        });
    game.rewards.AddType(
        MergePurchaseReward,
        [this](const RewardInfo& reward, auto&&...) {
            const bool isAwaited = waiting.id == reward.Subtype; // it may have been bought long ago
            const auto result = isAwaited ? std::exchange(waiting, {}).result : nullptr;
            if (result && result(true)) return;
            MergeGame::PurchasePendingData data;
            if (!event || !Engine::FromJsonText(reward.AdditionalInfo, data))
                return Engine::Log::Error("Nobody can read what was bought: " + reward.AdditionalInfo);
            if (data.IsMergeOffer && data.Offer) {
                Engine::Log::Message("[MRG] ApplyRewards, IsMergeOffer True");
                return offer.Pay(*data.Offer);
            }
            if (!isAwaited)
                Engine::Log::Message(Base::Format(
                    "[MRG] HandleDefferedPurchase, event active {0}, storeItemId {1}, PurchaseRestored {2}",
                    event->Save.IsActive, reward.Subtype, event->Save.PurchaseRestored));
            if (!board.Board() || !Deliver(*board.Board(), data)) {
                if (event->Save.PendingData) // waits with what was given
                    event->Save.NonClaimedApologyRewards.push_back(reward);
                else
                    event->Save.PendingData = data;
            }
            MarkForSaving();
        },
        // Nobody plays any more where only the last rewards are still to be taken.
        [this, canHave](const RewardInfo& reward) {
            return canHave(reward) && !event->Save.IsCompleted && game.now() < event->Save.EndDate;
        });
}

void MergeFeatureController::KeepForBoard(const RewardInfo& reward) {
    if (save.Events.empty()) return Engine::Log::Warning("There has never been a merge event for " + reward.Subtype);
    save.Events.back().NonClaimedApologyRewards.push_back(reward);
    MarkForSaving();
}

void MergeFeatureController::TryBuy(const std::string& id, const MergeGame::PurchasePendingData& data,
                                    MergeGame::IPurchaser::Result result) {
    if (game.bank.Activity.IsPurchaseInProgress()) return;
    waiting = {id, std::move(result)};
    const auto answered = [this, id](PurchaseResult answer) {
        Engine::Log::Message(Base::Format("[Merge]: {0} {1} {2} {3}", event ? event->Config.Id : "", answer,
                                          game.bank.Activity.FailureReason, id));
        const auto failed = std::exchange(waiting, {}).result;
        if (answer != PurchaseResult::Success && failed) failed(false);
    };
    game.bank.Activity.Buy({.item = MergeProduct(id, data), .answered = answered, .keepsWindow = true});
}

bool MergeFeatureController::Deliver(MergeGame::MergeController& merge, const MergeGame::PurchasePendingData& data) {
    Engine::Log::Message("[MRG] ApplyRewards");
    const auto tell = [](const char* flag) {
        Engine::Log::Message(Base::Format("[MRG] ApplyRewards, {0} True", flag));
    };
    if (data.IsSpecialOffer) tell("IsSpecialOffer");
    if (data.IsBigBundle) tell("IsBigBundle");
    if (data.EnergyOffer) Engine::Log::Message("[MRG] ApplyRewards, EnergyOffer");
    if (data.IsSpecialOffer && data.Offer) merge.SpecialOffer().HandlePendedPurchase(*data.Offer);
    if (data.EnergyOffer) merge.EnergyOffer().HandlePendedPurchase(*data.EnergyOffer);
    return !data.IsBigBundle || merge.Bank().HandlePendedPurchase(data);
}

void MergeFeatureController::DeliverPending(MergeGame::MergeController& merge) {
    Engine::Log::Message(Base::Format("[MRG] OnScreenActivatedHandler[1], event active {0}, IsMergeInitialized {1}",
                                      event->Save.IsActive, true));
    const auto paid = std::exchange(event->Save.PendingData, {});
    if (paid) Engine::Log::Message("[MRG] OnScreenActivatedHandler[2], restore item " + paid->Id);
    if (paid && !Deliver(merge, *paid)) event->Save.PendingData = paid;
}

void MergeFeatureController::PayKept() {
    game.rewards.ApplyRewards(std::exchange(event->Save.NonClaimedBackToGameRewards, {}), "BackToGameReward", true);
    game.rewards.ApplyRewards(std::exchange(event->Save.NonClaimedApologyRewards, {}), "merge_apology", true);
    MarkForSaving();
}

} // namespace Dodi
