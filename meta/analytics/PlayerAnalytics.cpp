/*
 * Reports facts about the player to analytics, the log and crash reports. The constructor
 * subscribes to changes of consumables, time, purchases, sessions and screens, and the handlers
 * send events or refresh properties and metadata. Launch counting, the referrer and room events
 * are called from outside. The facts are read afresh from the game's managers and storages for
 * each report. What must survive a restart is written to storage items, and each such change needs
 * a MarkForSaving() after it.
 */
#include "meta/analytics/PlayerAnalytics.h"

#include "app/analytics/AnalyticEventsConfig.h"
#include "app/analytics/Analytics.h"
#include "app/configs/Shipped.h"
#include "app/economy/Consumables.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "app/time/TimeCheckManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "meta/MainManager.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/services/Services.h"
#include "ui/states/GameSessionManager.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

using Engine::Json;
using Modules::General::Services;

PlayerAnalytics::PlayerAnalytics(MainManager& game)
    : game(game), data(LoadOrDefault<AnalyticsManagerData>("Data/AnalyticsManagerData")) {
    // The connections are kept in events, as the handlers hold this. Inside them the member is
    // reached as this->game, because the plain name would mean the constructor's parameter, which
    // isn't captured.
    events += game.consumables.Changed.Subscribe([this](const GameValuesChange& change) {
        const Analytics& analytics = this->game.analytics;
        analytics.SendEvent("game_values_change",
                            analytics.WithCommonValues({{"free_values_receive", change.FreeReceived},
                                                        {"free_values_spend", change.FreeSpent},
                                                        {"paid_values_receive", change.PaidReceived},
                                                        {"paid_values_spend", change.PaidSpent},
                                                        {"game_values_event", change.Reason},
                                                        {"hard_balance", this->game.currencies.GetHardCurrency()}}));
    });
    events += game.time.TimeUpdated.Subscribe([this] { NoteFirstDay(); }); // the time server may answer late
    events += game.shop.purchases.OnPurchaseComplete.Subscribe([this](PurchaseResult result, auto&) {
        if (result == PurchaseResult::Success) {
            SetUserProperty("segmentation", ""); // the player's segment has changed
            SetUserProperty("payer", std::to_string(PurchasesSavedData::PayerType()));
        }
        // A failed purchase refreshes the default properties as well; other results send nothing.
        if (result == PurchaseResult::Success || result == PurchaseResult::Fail) SendDefaultPlayerProperties();
    });
    events += game.sessions.OnSessionStart.Subscribe([this](auto) { WriteMetadata(); });
    events += game.states.GameStateChangedFadeOutCompleted.Subscribe([this](GameState from, GameState to) {
        // at home, the start of a session does it
        if (to != GameState::Match3 && to != GameState::Design) WriteMetadata();
        const Analytics& analytics = this->game.analytics;
        analytics.SendEvent("change_screen", analytics.WithCommonValues({{"from_screen", Base::NameOf(from)},
                                                                         {"to_screen", Base::NameOf(to)}}));
    });
}

void PlayerAnalytics::NoteFirstDay() const {
    const ITimeChecker& time = game.time.TimeChecker();
    auto& common = game.storage.GetOrCreateItem<CommonStorage>();
    // The order of the tests matters. While the time isn't known, the first one returns before
    // std::exchange() can set the flag, so a later call can still write the dates. Once it is
    // known, the flag is set and its old value tells whether the dates were there already, so they
    // are written once.
    if (!time.IsUpdated() || std::exchange(common.IsRegistrationDateSaved, true)) return;
    common.RegistrationTime = time.CheckedDate();
    common.RegistrationTimeUTC = time.CheckedDateUtc();
    game.storage.MarkForSaving<CommonStorage>();
}

void PlayerAnalytics::CountLaunch() const {
    auto& common = game.storage.GetOrCreateItem<CommonStorage>();
    const Base::DateTime now = game.time.TimeChecker().CheckedDateUtc();
    ++common.GameLaunchId;
    NoteFirstDay();
    auto& lastDay = common.LastTimeForOverallDaysCountUTC;
    // The first launch only sets the mark, so it adds no day.
    if (lastDay == Base::DateTime::Never) lastDay = now;
    // A day is a span of 24 hours since the last counted launch, not a calendar date. Counted on
    // Monday at 10:00, a launch on Tuesday at 9:00 adds nothing and one at 10:00 adds a day. After
    // a week away only one day is added, as the mark jumps to now.
    if (lastDay + Base::TimeSpan::FromDays(1) <= now) {
        lastDay = now;
        ++game.storage.GetOrCreateItem<Match3Storage>().OverallDaysPlayed;
        game.storage.MarkForSaving<Match3Storage>();
    }
    game.storage.MarkForSaving<CommonStorage>();
}

void PlayerAnalytics::StoreReferrer() const {
    auto& record = game.storage.GetOrCreateItem<ReferrerStorage>();
    // An invalid referrer is stored too, but read again and overwritten at the next launch. After
    // a valid one neither the storage nor the log is touched.
    if (record.IsReferrerChecked && record.IsReferrerValid) return;
    const auto& referrer = Modules::General::FeskActivity::Instance().referrer;
    record.IsReferrerChecked = true;
    record.IsReferrerValid = referrer.isValid;
    record.ReferrerInfo = referrer.info;
    record.ReferrerScheme = referrer.scheme;
    record.Referrer = referrer.text;
    game.storage.MarkForSaving<ReferrerStorage>();
    // The first and last texts are wrapped in std::string because the elements of a braced list in
    // a range loop must share one type.
    for (const std::string& line :
         {std::string("==== InstallChecker:Referrer info ====="),
          "InstallChecker:Referrer received " + Base::ToText(referrer.isValid),
          "InstallChecker:Referrer info " + referrer.info, "InstallChecker:Referrer scheme " + referrer.scheme,
          "InstallChecker:Referrer string " + referrer.text, std::string("==== ============= =====")})
        CustomDebug::Log(line);
}

void PlayerAnalytics::SendDefaultPlayerProperties() const {
    // Infinite lives are reported as 100, whatever the current count is.
    const int lives = game.lives.IsInfinityLives() ? 100 : game.lives.CurrentLivesCount();
    for (const auto& [name, value] :
         {std::pair<std::string, std::string>{"lvl_nm", std::to_string(game.progress.GetActiveBranchLevelNumber())},
          {"lives", std::to_string(lives)},
          {"location_id", Base::NameOf(game.meta.CurrentRoomType())},
          {"sound_enabled", Base::ToText(!Engine::App().device.mediaMuted)},
          {"internal_user_id", game.online.Authorization().PublicID()},
          {"app_version_current", Modules::General::TargetSettings::Instance().versionName}})
        SetUserProperty(name, value);
}

void PlayerAnalytics::SendRoomEvent(const std::string& name, const Json& extraValues) const {
    const std::string room = Base::NameOf(game.meta.CurrentRoomType());
    const bool isSoundActive = !Engine::App().device.mediaMuted;
    // Both branches are wrapped in Json because the conditional needs one type for a bool and a
    // text. room_finish gets the bool, other events the text.
    const Json sound =
        name == "room_finish" ? Json(isSoundActive) : Json(Base::ToText(isSoundActive)); // the type that reports expect
    Json values = game.analytics.WithCommonValues({{"room_id", room}, {"episode_id", room}, {"sound_enabled", sound}});
    // Set last, so a caller's value replaces a common one with the same key, such as room_id.
    for (auto& [key, value] : extraValues.Members()) values.Set(key, value);
    game.analytics.SendMetaEvent(name, values);
}

void PlayerAnalytics::WriteMetadata() const {
    constexpr float bigSpender = 50; // dollars
    const float spent = PurchasesSavedData::MoneySpent();
    const auto& common = game.storage.GetOrCreateItem<CommonStorage>();
    // A negative level number is written as 0. The limit for vip is exclusive: 50 spent gives
    // paying_user but not vip. The cast leaves sign_up_date in whole seconds.
    const std::pair<std::string, std::string> metadata[] = {
        {"progress", std::to_string(std::max(game.progress.GetMainBranchLevelNumber(), 0))},
        {"selected_room", Base::NameOf(game.meta.CurrentRoomType())},
        {"save_format_version", std::to_string(common.SaveFormatVersion)},
        {"sign_up_date", std::to_string(static_cast<std::int64_t>(common.RegistrationTime.UnixSeconds()))},
        {"paying_user", Base::ToText(spent > 0)},
        {"vip", Base::ToText(spent > bigSpender)}};
    // Without a manager the facts still reach the log.
    auto* manager = Services::AnalyticsManager(); // crash reports contain it, too
    std::string line;
    for (const auto& [name, value] : metadata) {
        line += (line.empty() ? "Player: " : ", ") + name + " " + value;
        if (manager) manager->SetCrashlyticsUserMetadata(name, value);
    }
    Engine::Log::Message(line);
}

} // namespace Dodi
