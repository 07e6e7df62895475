/*
 * Turns the state of the current merge event and the signals of its board into analytics events.
 * ReportEvent and ReportBoardEvent start from the common values, add the id of the event and the
 * caller's values, and send the result at once; pass reports go through SendPassAnalytics. One
 * Follow subscribes to the pass of an event, the other to an open board, whose subscriptions
 * belong to the caller. The start, end and pass reports need a current event when they are called.
 */
#include "features/merge/MergeReports.h"

#include "app/analytics/Analytics.h"
#include "base/Text.h"
#include "features/battlepass/PassReports.h"
#include "features/merge/MergeFeatureController.h"
#include "merge/rules/Addons.h"
#include "meta/MainManager.h"

#include <map>
#include <vector>

namespace Dodi {

std::string MergePurpose(const std::string& reason) { return "merge_" + reason; }

void MergeReports::ReportEvent(const std::string& name, Values values) const {
    Engine::Json json = game.analytics.CommonValues({.uid = false});
    json.Append("merge_id", EventId());
    // The list only refers to the caller's temporary values, which are gone after the call, so it
    // has to be read here and must not be kept for later.
    for (auto& [key, value] : values) json.Append(key, value);
    game.analytics.SendEvent(name, json);
}

void MergeReports::ReportStart() const {
    const EventInstance* const event = feature.CurrentEvent();
    ReportEvent("event_merge_start");
    if (event->Pass) SendPassAnalytics(game, *event->Pass, "event_pass_start");
}

// An event without a pass is reported with stage 0.
void MergeReports::ReportEnd() const {
    const EventInstance* const event = feature.CurrentEvent();
    ReportEvent("event_merge_finish", {{"merge_quest_active", ActiveQuests()},
                                       {"merge_sp_stage_end", event->Pass ? event->Pass->Stage() : 0}});
}

void MergeReports::ReportPassEnd() const {
    const EventInstance* const event = feature.CurrentEvent();
    if (event->Pass)
        SendPassAnalytics(game, *event->Pass, "event_pass_finish",
                          {{"pass_finalscore", event->Pass->TotalKeysProgress()}});
}

// The handlers hold this object and a reference to the pass, so both must exist for as long as the
// signals can be raised. Call this once for each event, because a second call would subscribe
// again and send every report twice.
void MergeReports::Follow(EventInstance& event) const {
    if (!event.Pass) return;
    const BattlePassController& pass = *event.Pass;
    event.PassScored
        .Subscribe([this, &pass](int count) {
            SendPassAnalytics(game, pass, "event_pass_score", {{"pass_score", count}});
        })
        .Release();
    event.Pass->StageCompleted.Subscribe([this, &pass] { SendPassAnalytics(game, pass, "event_pass_stage"); })
        .Release();
}

// Unlike ReportEvent, this asks for the common values without `quest` and adds the active quests
// of the merge event instead.
void MergeReports::ReportBoardEvent(const std::string& name, Values values) const {
    Engine::Json json = game.analytics.CommonValues({.uid = false, .quest = false});
    json.Append("merge_quest_active", ActiveQuests());
    json.Append("merge_id", EventId());
    for (auto& [key, value] : values) json.Append(key, value);
    game.analytics.SendEvent(name, json);
}

// Returns an empty id when no event is running, so that a late report can still be built.
std::string MergeReports::EventId() const {
    const EventInstance* const event = feature.CurrentEvent();
    return event ? event->Config.Id : "";
}

// An open board is asked first, because it holds the live quests. Otherwise the saved quests are
// used; these include inactive ones, which are filtered out. Without a board or saved quests the
// result is "{}".
std::string MergeReports::ActiveQuests() const {
    std::vector<std::string> active;
    const EventInstance* const event = feature.CurrentEvent();
    if (const auto* merge = board.Board()) {
        for (auto& quest : merge->Quests().ActiveQuests()) active.push_back(quest.ChainID());
    } else if (event && event->Save.Game.Quests) {
        for (auto& quest : event->Save.Game.Quests->Save.QuestSaveInfos)
            if (quest.IsActive) active.push_back(quest.ChainID);
    }
    return "{" + Base::Join(active, ", ") + "}";
}

/// Statistics know some items by other names.
static std::string NameForStatistics(MergeGame::ObjectType type) {
    using enum MergeGame::ObjectType;
    // A type that is not listed here is sent under its own enum name. These strings are what the
    // statistics receive, so changing one makes the item appear there as a different one.
    static const std::map<MergeGame::ObjectType, const char*> names{
        {DefaultObject1Mail, "Sleds"},       {DefaultObject2Talismans, "Socks"},
        {DefaultObject3Sweets, "Bears"},     {DefaultObject4Gifts, "Coockies"},
        {DefaultObject5Furniture, "Toys"},   {DefaultObject6Caskets, "Bags"},
        {DefaultObject8Plants, "Sweets"},    {DefaultObject9Keys, "Snowman"},
        {DefaultObject11Coins, "Gifts"},     {DefaultObject13Jewellery, "Tree_toys"},
        {DefaultObject16Mails, "Fireplace"}, {DefaultObject17PhotoSets, "Wreath"},
        {DefaultObject18Lamp, "Bells"},      {DefaultObject19Cameras, "Trees"}};
    const auto name = names.find(type);
    return name == names.end() ? std::string(Base::NameOf(type)) : name->second;
}

// Any kind that is not tested here counts as "Main", and so would a newly added kind.
static const char* NameForStatistics(MergeGame::QuestItemType kind) {
    if (kind == MergeGame::QuestItemType::Fillers) return "Filer";
    if (kind == MergeGame::QuestItemType::FillersMaxLevel) return "Item_quest";
    return kind == MergeGame::QuestItemType::Paywalls ? "Paywall" : "Main";
}

// The item handlers keep a reference to `merge`, so `events` must be cleared before that
// controller is destroyed.
void MergeReports::Follow(MergeGame::MergeController& merge, Base::Connections& events) const {
    using Quest = MergeGame::QuestsManager::Quest;
    // Quest number 3 of the chain "Baker" becomes "Baker_3".
    const auto idOf = [](const Quest& quest) { return Base::Format("{0}_{1}", quest.ChainID(), quest.Number); };
    events += merge.Quests().QuestStarted.Subscribe([this, idOf](const Quest& quest) {
        ReportBoardEvent("event_quest_start",
                         {{"merge_quest_id", idOf(quest)}, {"merge_quest_tipe", NameForStatistics(quest.Chain->Kind)}});
    });
    events += merge.Quests().HandedIn.Subscribe([this, idOf](const Quest& quest) {
        ReportBoardEvent("event_quest_finished", {{"merge_quest_id", idOf(quest)},
                                                  {"merge_quest_score", quest.Stage.Rewards.CamerasRewardAmount}});
    });
    events += merge.Quests().RewardsClaimed.Subscribe([this] {
        // Rewards can be claimed without reaching a new level. In that case `event` stays null and
        // nothing is sent.
        const EventInstance* const event = feature.Pass().IsLevelUp() ? feature.CurrentEvent() : nullptr;
        if (event && event->Pass)
            ReportBoardEvent("merge_sp_stage", {{"merge_sp_stage", event->Pass->Stage()},
                                                {"merge_sp_status", event->Save.BattlePass.IsPremiumActive}});
    });

    // Shared by bank purchases and bubbles. An item at stage 4 for 5 coins is sent as [name, 4, 1]
    // with the price ["coins", 5]. The balances are read when the signal arrives, not when the
    // handler is subscribed.
    const auto reportItem = [this, &merge](MergeGame::ObjectType type, int stage, int price, const char* source) {
        auto item = Engine::Json::List({Engine::Json(NameForStatistics(type)), stage, 1});
        ReportBoardEvent("merge_items_change", {{"merge_paid_values_receive", item},
                                                {"merge_type_price", Engine::Json::List({"coins", price})},
                                                {"merge_values_even", source},
                                                {"merge_energy_balance", merge.Board().Energy.Amount()},
                                                {"hard_balance", merge.Board().Coins.Amount()}});
    };
    events += merge.Bank().Delivered.Subscribe([reportItem](const MergeGame::Purchase& purchase) {
        // Only tutorial purchases are reported here, and only by their first item, so such a
        // purchase must contain at least one.
        if (purchase.IsFromTutorial)
            reportItem(purchase.Items.front().Type, purchase.Items.front().ObjectStage, purchase.Price,
                       purchase.Source);
    });
    // The signal also covers other changes of items. The addon is looked up only for a bought
    // bubble, since the price comes from it, and an item without the addon is not reported.
    events += merge.Board().Changed.Subscribe([reportItem](const MergeGame::ObjectLogic& item, auto change) {
        if (const auto* bubble =
                change == MergeGame::ItemChange::BubbleBought ? item.Get<MergeGame::BubbleAddon>() : nullptr)
            reportItem(item.Type, item.Stage(), bubble->GetBubblePoppingPrice(), "merge_bubble");
    });
}

} // namespace Dodi
