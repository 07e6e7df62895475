/*
 * Builds the events that games share, about sessions, ads, levels and currency, and hands them to
 * the AnalyticsManager. Ordinary events go through Send(), while ad revenue, which needs its own
 * kind and a list of numbers, goes straight to SendToManager(). SendSessionStart() writes the
 * session id that later events read, so it has to run before them. Increment() keeps totals in the
 * preferences, and the new total is either the number that an event reports or decides whether an
 * event is due at all.
 */
#include "sdk/analytics/CommonEvents.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Json.h"
#include "engine/time/Clock.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/services/Services.h"
#include "sdk/values/DataStateService.h"

#include <algorithm>

namespace Modules::General::CommonEvents {
namespace {

using Kind = AnalyticsEvent::Kind;

// Held by the application and found by its type, so all functions here share one id.
struct Session {
    std::string id;
};
// Returns a reference because SendSessionStart() assigns through it. The id is not cleared at the
// end of a session: events sent after session_finish carry the old id until the next start.
std::string& SessionId() { return Engine::App().The<Session>().id; }

// Without a manager the event is dropped silently, and a counter that was raised for it keeps its
// new value.
void SendToManager(AnalyticsEvent event) {
    if (auto* manager = Services::AnalyticsManager()) manager->Send(std::move(event));
}

// In UTC, while the session id and EventId() are taken from local time, so they cannot be compared
// directly.
std::string CurrentTimeText() { return Engine::App().clock.UtcNow().ToText("MM/dd/yyyy HH:mm:ss"); }
/// Distinguishes events that are sent within the same second.
std::string EventId() { return std::to_string(Engine::App().clock.LocalNow().TimeOfDay().Milliseconds()); }

// With the service "max", the module "video" and the action "show", the event is named
// max_video_show. The names thus depend on the caller's texts, and a service that looks events up
// by name, as Adjust does for its tokens, needs an entry for each combination.
void SendAdEvent(const AdEvent& ad, const char* action, AnalyticsParameters parameters) {
    Send(ad.serviceName + "_" + ad.adModule + "_" + action, std::move(parameters));
}

/// Adds to a counter in the preferences, and returns its new value.
int Increment(const std::string& path, int amount = 1) {
    // The path identifies the counter in the preferences: after a rename the count would start
    // anew, and events would report small numbers again.
    auto& states = DataStateService::Instance();
    const int count = states.Get<int>(path) + amount;
    states.Set(path, count, true);
    return count;
}

} // namespace

// Leaves kind and service at their defaults, so this is an ordinary event for all services. Its
// parameters, even counts, are not marked as numbers.
void Send(std::string name, AnalyticsParameters parameters) { SendToManager({std::move(name), std::move(parameters)}); }

// --- sessions

void SendSessionStart() {
    const Base::DateTime now = Engine::App().clock.LocalNow();
    // The cast makes this a floating-point division, which keeps the part below a millisecond. The
    // id is set before the event is sent, so session_start already carries the new one.
    SessionId() = Base::ToText(static_cast<double>(now.Ticks()) / Base::TimeSpan::TicksPerMillisecond, "F17");
    Send("session_start", {{"session_id", SessionId()}});
}

void SendSessionFinish(int seconds) {
    Send("session_finish", {{"time", std::to_string(seconds)}, {"session_id", SessionId()}});
}

void SendPlaytime(int minutes) { Send("playtime", {{"count", std::to_string(minutes)}}); }

// --- ads

void SendAdRequest(const AdEvent& ad) {
    SendAdEvent(ad, "request",
                {{"unit_id", ad.adIdentifier},
                 {"session_id", SessionId()},
                 {"ad_counter", std::to_string(ad.adCounter)},
                 {"eventId", EventId()}});
}

void SendAdRespond(const AdEvent& ad) {
    SendAdEvent(ad, "answer",
                {{"delay", std::to_string(ad.delay)},
                 {"unit_id", ad.adIdentifier},
                 {"status", ad.status},
                 {"error_description", ad.errorDescription},
                 {"session_id", SessionId()},
                 {"ad_counter", std::to_string(ad.adCounter)},
                 {"eventId", EventId()}});
}

void SendAdShow(const AdEvent& ad) {
    SendAdEvent(ad, "show",
                {{"delay", std::to_string(ad.delay)},
                 {"placement", ad.placement},
                 {"unit_id", ad.adIdentifier},
                 {"status", ad.status},
                 {"error_description", ad.errorDescription},
                 {"send_time", CurrentTimeText()},
                 {"session_id", SessionId()},
                 {"ad_counter", std::to_string(ad.adCounter)},
                 {"eventId", EventId()}});
}

// Has no ad_counter or eventId, so two clicks on the same unit and placement within a session have
// equal parameters.
void SendAdClick(const AdEvent& ad) {
    SendAdEvent(ad, "click", {{"placement", ad.placement}, {"unit_id", ad.adIdentifier}, {"session_id", SessionId()}});
}

void SendAdExpire(const AdEvent& ad) {
    SendAdEvent(ad, "expire",
                {{"unit_id", ad.adIdentifier}, {"delay", std::to_string(ad.delay)}, {"session_id", SessionId()}});
}

// The one ad event here without a unit_id; placement and ad_counter tell the checks apart.
void SendAdAvailabilityCheck(const AdEvent& ad, bool isAvailable) {
    SendAdEvent(ad, "availability_check",
                {{"ad_availability_status", Base::ToText(isAvailable)},
                 {"session_id", SessionId()},
                 {"placement", ad.placement},
                 {"error_description", ad.errorDescription},
                 {"send_time", CurrentTimeText()},
                 {"ad_counter", std::to_string(ad.adCounter)},
                 {"eventId", EventId()}});
}

void SendImpressionData(const std::string& serviceName, const std::string& impressionJsonData,
                        const std::string& adIdentifier, float revenue) {
    // One impression gives up to two events, and the services differ in which they accept:
    // AppsFlyer ignores the kind Conversion, Adjust ignores Impression, Firebase and Facebook take
    // both. This first event is sent even if the revenue is unknown, and then contains the
    // negative number.
    SendToManager({.name = "af_" + serviceName + "_ilrd_revenue",
                   .parameters = {{"unit_id", adIdentifier},
                                  {"revenue", Base::ToText(revenue)},
                                  {"impression_json_data", impressionJsonData},
                                  {"session_id", SessionId()}},
                   .kind = Kind::Impression,
                   .numbers = {"revenue"}});
    // A revenue of 0 counts as known and leads to the second event; with -1 only the first is
    // sent.
    if (revenue < 0) return;

    const auto json = Engine::Json::Parse(impressionJsonData);
    // If the text cannot be parsed, the event is still sent, with these fields empty.
    const auto textOf = [&](const char* key) { return json ? (*json)[key].Text() : ""; };
    // AdjustAnalytics copies value, ad_source, ad_unit_name, placement and ad_format to names of
    // its own. If one is renamed here only, Adjust gets an empty text for it.
    SendToManager({.name = "ad_impression",
                   .parameters = {{"ad_platform", serviceName},
                                  {"ad_source", textOf("network_name")},
                                  {"ad_unit_name", textOf("max_ad_unit_id")},
                                  {"ad_format", textOf("ad_format")},
                                  {"value", Base::ToText(revenue)},
                                  {"currency", "USD"},
                                  {"placement", textOf("placement")},
                                  {"network_placement", textOf("network_placement")},
                                  {"waterfall_info_name", textOf("waterfall_info_name")},
                                  {"waterfall_info_test_name", textOf("waterfall_info_test_name")}},
                   .kind = Kind::Conversion,
                   .numbers = {"value"}});
}

void SendAdShowOptimizationEvent(AdModule adModule) {
    const auto countShown = [](const char* counter, const char* event) {
        constexpr int chunk = 5;
        const int count = Increment("analytics.shown_" + std::string(counter));
        // Reports the counts 1, 5, 10, 15 and so on; the counts between them are stored but not
        // sent.
        if (count == 1 || count % chunk == 0) Send(event, {{"count", std::to_string(count)}});
    };
    if (adModule == AdModule::RewardedVideo)
        countShown("rewardedVideos", "rewarded_shown");
    else if (adModule == AdModule::Interstitial)
        countShown("interstitials", "interstitials_shown");
    else
        return;
    // A second counter for both kinds of ads; other modules have returned above. After three
    // rewarded videos and two interstitials, their own counters stand at 3 and 2, which are not
    // reported, but this one reaches 5 and sends its event.
    countShown("interstitials_and_rewarded_videos", "interstitials_and_rewarded_shown");
}

// --- levels and progress

namespace {

void SendLevelEvent(const char* name, AnalyticsParameters parameters, const std::string& levelId,
                    const AnalyticsParameters& extraParameters = {}) {
    // An empty id leaves the parameter out, instead of sending an empty text.
    if (!levelId.empty()) parameters["level_id"] = levelId;
    // Added last, so an extra parameter whose key is already in use, such as session_id, replaces
    // the value set before.
    for (auto& [key, value] : extraParameters) parameters[key] = value;
    Send(name, std::move(parameters));
}

/// `what` is "earned" or "spent".
void SendSoftCurrency(const std::string& what, int amount) {
    constexpr int chunk = 1000;
    const std::string total = "analytics." + what + "_soft_currency", reported = total + "_chunks";
    // A stored total of 900 and an amount of 1300 give 2200, so chunks is 2 and a single event
    // with 2000 is sent, not one for each thousand. Another 500 makes 2700: chunks is still 2, and
    // nothing is sent.
    const int chunks = Increment(total, amount) / chunk;
    auto& states = DataStateService::Instance();
    // Compares with the last reported thousand, not with the total before this call. If a negative
    // amount lowers the total, passing the same thousand again sends nothing.
    if (chunks <= states.Get<int>(reported)) return;
    states.Set(reported, chunks, true);
    Send(what + "_soft_currency", {{"amount", std::to_string(chunks * chunk)}});
}

} // namespace

void SendLevelStart(int levelNumber, const std::string& levelId, const AnalyticsParameters& extraParameters) {
    SendLevelEvent("level_start", {{"level_number", std::to_string(levelNumber)}, {"session_id", SessionId()}}, levelId,
                   extraParameters);
}

void SendLevelFinish(int levelNumber, int seconds, LevelResult result, const std::string& levelId,
                     const AnalyticsParameters& extraParameters) {
    // The status is the name of the enumerator, so renaming a LevelResult changes what the
    // services receive.
    SendLevelEvent("level_finish",
                   {{"level_number", std::to_string(levelNumber)},
                    {"time", std::to_string(seconds)},
                    {"status", Base::NameOf(result)},
                    {"session_id", SessionId()}},
                   levelId, extraParameters);
}

void SendSubLevelStart(int levelNumber, int subLevelNumber, const std::string& levelId) {
    SendLevelEvent("sublevel_start",
                   {{"sublevel_number", std::to_string(subLevelNumber)},
                    {"level_number", std::to_string(levelNumber)},
                    {"session_id", SessionId()}},
                   levelId);
}

void SendSubLevelFinish(int levelNumber, int subLevelNumber, int seconds, LevelResult result,
                        const std::string& levelId) {
    SendLevelEvent("sublevel_finish",
                   {{"sublevel_number", std::to_string(subLevelNumber)},
                    {"time", std::to_string(seconds)},
                    {"status", Base::NameOf(result)},
                    {"level_number", std::to_string(levelNumber)},
                    {"session_id", SessionId()}},
                   levelId);
}

void SendMatchesCount(int levelNumber) {
    constexpr int levelsToSend[] = {1, 3, 7, 10, 15, 20}, lastLevel = 200;
    // True for 1, 3, 7, 10, 15 and 20, then for each tenth level from 30 to 200. Levels 25 and 210
    // send nothing.
    const bool isSent = std::ranges::find(levelsToSend, levelNumber) != std::end(levelsToSend) ||
                        (levelNumber > 20 && levelNumber <= lastLevel && levelNumber % 10 == 0);
    if (isSent) Send("matches_count", {{"count", std::to_string(levelNumber)}});
}

void SendUnlockContent(int levelNumber, UnlockType type, const std::string& category, const std::string& name) {
    Send("unlock_content", {{"level_number", std::to_string(levelNumber)},
                            {"unlock_type", Base::NameOf(type)},
                            {"category", category},
                            {"name", name},
                            {"session_id", SessionId()}});
}

// Sends each new total, unlike the counters of shown ads, which skip most of theirs.
void SendSkinUnlocking() { Send("skins_unlocked", {{"count", std::to_string(Increment("analytics.unlocked_skins"))}}); }
void SendMiniGameUnlock() {
    Send("mini_games_unlocked", {{"count", std::to_string(Increment("analytics.unlocked_mini_games"))}});
}

// Earned and spent amounts have separate totals, so spending does not reduce what counts as
// earned. Spent amounts are passed as positive numbers, as a negative one would lower its total.
void SendEarnedSoftCurrency(int amount) { SendSoftCurrency("earned", amount); }
void SendSpentSoftCurrency(int amount) { SendSoftCurrency("spent", amount); }

} // namespace Modules::General::CommonEvents
