/*
 * Builds analytics events about a pass and sends them through the game's analytics.
 * SendPassAnalytics() chooses the values by the name of the event, and ReportClaim() goes through
 * it; ReportPurchase() puts together its own set.
 */
#include "features/battlepass/PassReports.h"

#include "app/analytics/Analytics.h"
#include "features/battlepass/BattlePass.h"
#include "meta/MainManager.h"

namespace Dodi {

void SendPassAnalytics(MainManager& game, const BattlePassController& pass, const std::string& name,
                       std::initializer_list<Engine::Json::Member> extraValues) {
    EventHead head;
    // The score event alone sets a level in the head, one above ActiveLevel().
    if (name == "event_pass_score") head.level = game.analytics.ActiveLevel() + 1;
    Engine::Json json = game.analytics.CommonValues(head);
    json.Append("pass_id", pass.Save.InstanceId);
    if (name == "event_pass_stage" || name == "event_pass_finish") {
        json.Append("pass_stage", pass.Stage());
        json.Append("pass_bankbalance", pass.Save.BankGold);
    }
    // The start event goes out without the premium state.
    if (name != "event_pass_start") json.Append("pass_status", pass.Save.IsPremiumActive);
    for (auto& [key, value] : extraValues) json.Append(key, value);
    game.analytics.SendEvent(name, json);
}

void ReportPurchase(MainManager& game, const BattlePassController& pass, const char* fromScreen,
                    const std::string& offerId) {
    Engine::Json json = game.analytics.CommonValues();
    json.Append("pass_id", pass.Save.InstanceId);
    json.Append("from_screen", fromScreen);
    json.Append("pass_stage", pass.Stage());
    json.Append("pass_bankbalance", pass.Save.BankGold);
    json.Append("offer_id", offerId);
    game.analytics.SendEvent("event_pass_purchase", json);
}

// Adds up rewards of the same type and subtype, so amounts of 50 and 30 are reported as one entry
// of 80. The sums travel as JSON text inside a single value.
void ReportClaim(MainManager& game, const BattlePassController& pass, std::span<const RewardInfo> rewards) {
    Engine::Json amounts = Engine::Json::Object();
    for (const RewardInfo& reward : rewards) {
        const std::string kind = reward.Type + ' ' + reward.Subtype;
        amounts.Set(kind, amounts.At(kind).Integer() + reward.Amount);
    }
    SendPassAnalytics(game, pass, "event_pass_stage_clame", {{"pass_reward", amounts.ToText()}});
}

} // namespace Dodi
