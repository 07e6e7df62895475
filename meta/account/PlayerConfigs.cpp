/*
 * Collects facts about the player and passes them, with two ids, to the base class, which requests
 * the configs or asks whether others are available. The answer to the second question is kept in a
 * flag. When the game quits, that flag decides whether the last change of the A/B test is reported
 * to analytics. Two more methods copy configs or variables to the clipboard as JSON.
 */
#include "meta/account/PlayerConfigs.h"

#include "app/analytics/Analytics.h"
#include "app/configs/Environment.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "meta/account/Account.h"
#include "meta/match3/Match3Progress.h"

namespace Dodi {

using Engine::App;

namespace {

/// Facts about the player by which the server chooses the configs.
struct RCUserData final : ZephOnline::RCUserDataBase {
    bool hasProgress = false, hasPurchases = false;
    std::string debugVariable;
    std::int32_t match3MainBranchLevel = 0;

    void Describe(Base::Fields& f) override {
        RCUserDataBase::Describe(f);
        FIELDS(f, hasProgress, debugVariable, match3MainBranchLevel, hasPurchases);
    }
    // A new field needs an entry here as well as in Describe(); without one, the base class is
    // asked to explain it.
    Explanation Explain(std::string_view field) const override {
        if (field == "hasProgress") return {"User has game progress"};
        if (field == "debugVariable") return {"Custom variable"};
        if (field == "match3MainBranchLevel") return {"Match3 main branch level"};
        if (field == "hasPurchases") return {"User has bought something for real money"};
        return RCUserDataBase::Explain(field);
    }
};

// Builds the facts anew for each request, so progress or a purchase since the last one can change
// the server's choice. Reading HasProgress creates the record if there is none, so this also works
// for a new player.
RCUserData GetRCUserData(const Match3Progress& progress) {
    RCUserData user;
    user.hasProgress = Storage::GetOrCreate<CommonStorage>().HasProgress;
    user.match3MainBranchLevel = progress.GetMainBranchLevelNumber();
    user.hasPurchases = !PurchasesSavedData::AllPurchases().empty();
    return user;
}

} // namespace

PlayerConfigs::PlayerConfigs(ZephOnline::Network& network, const ZephOnline::RemoteConfigsConfig& settings,
                             ZephOnline::RemoteFeaturesContainer& features,
                             const ZephOnlineCurrentAuthorization& authorization, const Match3Progress& progress,
                             const Analytics& analytics)
    : RemoteConfigs(network, settings, features), features(features), authorization(authorization), progress(progress),
      analytics(analytics), quitting(App().Quitting.Subscribe([this] {
          // `quitting` is the last member, so the fields that this handler reads exist before it
          // is subscribed.
          if (isNewAvailable) ReportTest();
      })) {}

std::string PlayerConfigs::ConfigUserID() const {
    return Environment::IsProd() ? authorization.UserName() : authorization.UserID();
}

void PlayerConfigs::Load(std::function<void()> onFinish) {
    // Uses the same facts and ids as CheckRemoteConfigChangesAvailability(). If the two differed,
    // the check would ask about another player than the one for whom the configs were loaded.
    LoadRemoteConfig(GetRCUserData(progress), authorization.UserID(), ConfigUserID(), std::move(onFinish));
}

void PlayerConfigs::CheckRemoteConfigChangesAvailability(std::function<void()> onResponseReceived) {
    RequestRemoteConfigChangesAvailability(GetRCUserData(progress), authorization.UserID(), ConfigUserID(),
                                           [this, onResponseReceived = std::move(onResponseReceived)](bool isNew) {
                                               // Each answer replaces the one before: if a later
                                               // check finds nothing new, no test is reported at
                                               // the end.
                                               isNewAvailable = isNew;
                                               authorization.LogVerbose(isNew ? "the server has other configs"
                                                                              : "the configs are those of the server");
                                               // A caller can pass an empty function in place of
                                               // the default, and calling that would throw.
                                               if (onResponseReceived) onResponseReceived();
                                           });
}

void PlayerConfigs::ReportTest() const {
    using enum ZephOnline::UsingConfig::StateChange;
    // Moving straight from one test to another counts as joining: ReenterInOtherTest sends
    // "ab_test_join" and no "ab_test_exit" for the former test. Changes other than these three
    // send nothing.
    const auto change = LastStateChanging();
    const bool isJoined = change == EnterInTest || change == ReenterInOtherTest;
    if (!isJoined && change != ExitFromTest) return;
    const ZephOnline::UsingConfig& config = UsingConfig();
    analytics.SendEvent(isJoined ? "ab_test_join" : "ab_test_exit",
                        Engine::Json::Object({{"config_id", config.ConfigId},
                                              {"version_name", config.VersionName},
                                              {"version_id", config.VersionId},
                                              {"test_name", config.TestName},
                                              {"test_id", config.TestId},
                                              {"group_name", config.GroupName},
                                              {"group_id", config.GroupId}}));
}

void PlayerConfigs::CopyClientConfigToClipboardAsJson() const {
    App().device.SetClipboard(features.GetAsJson().ToText());
}

// Works on a fresh RCUserData, so it needs no player and can be static. The player's real values
// aren't filled in.
void PlayerConfigs::CopyClientVariablesToClipboardAsJson() {
    App().device.SetClipboard(
        Engine::ToJson(ZephOnline::UserDataAccumulator::GetClientUserDataFields(RCUserData())).ToText());
}

} // namespace Dodi
