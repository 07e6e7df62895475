/*
 * Gets the configs of features from the server, hands them to the features and stores them for the
 * next start. LoadRemoteConfig goes through Request to Apply, which lets SyncConfigs combine the
 * answer with the stored config and passes the result to the saves.
 * RequestRemoteConfigChangesAvailability uses the same Request but only compares. The callbacks
 * hold a plain pointer to the RemoteConfigs object, so none may run after its end.
 */
#include "online/configs/RemoteConfigs.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "sdk/utilities/HashUtilities.h"

#include <algorithm>

namespace ZephOnline {

using Engine::Json;

namespace {

enum class RemoteConfigsProcess { GetConfig = 1 };
ENUM_NAMES(RemoteConfigsProcess, GetConfig);

struct GetConfigRequest {
    static constexpr auto ProcessType = RemoteConfigsProcess::GetConfig;
    using Data = RemoteConfigResponse;
    ConditionInput conditionInput;
    UsingConfig usingConfig;
    std::string userKey;
    void Describe(Base::Fields& f) { FIELDS(f, conditionInput, usingConfig, userKey); }
};

/// Returns an empty object if the text is invalid.
Json ParseObject(const std::string& text) {
    // Empty text is a normal case, with nothing stored or nothing sent, so no error is logged.
    if (Base::Trim(text).empty()) return Json::Object();
    auto json = Json::Parse(text, Json::Repeated::FirstCounts);
    if (json && json->IsObject()) return *std::move(json);
    const auto error = json ? Base::Error{"this is no object", ""} : json.GetError();
    Engine::Log::Error(error.Within("remote config").ToText());
    return Json::Object();
}

// The order of members does not matter. The sizes are compared because {"x":1} would otherwise
// match {"x":1,"y":2}.
bool HaveSameMembers(const Json& a, const Json& b) {
    return a.Size() == b.Size() &&
           std::ranges::all_of(a.Members(), [&](auto& member) { return b[member.name] == member.value; });
}

} // namespace

void RemoteConfigsConfig::Describe(Base::Fields& f) {
    ZephOnlineFeatureConfig::Describe(f);
    FIELDS(f, BuildConfigSource, DiscardObsoleteCache);
}

// The config and the container are kept by reference and must outlive this object. Constructing
// the saves already reads the stored config, so it is there before the first request.
RemoteConfigs::RemoteConfigs(Network& network, const RemoteConfigsConfig& config, RemoteFeaturesContainer& features)
    : ZephOnlineFeature(network, config), config(config), features(features), saves(config.DiscardObsoleteCache) {}

void RemoteConfigs::Request(const RCUserDataBase& userData, const std::string& userId,
                            const std::string& forcedConfigUserID,
                            std::function<void(const std::optional<RemoteConfigResponse>&)> onAnswer) {
    GetConfigRequest request{UserDataAccumulator::FillConditionsInput(userData, forcedConfigUserID), UsingConfig(),
                             userId};
    // If the hash fits the stored config, the server does not send the config again.
    std::string& hash = request.usingConfig.ResultConfigHash;
    // The request holds a copy, so clearing the hash here does not touch the saved one.
    if (hash != Modules::General::HashUtilities::Sha256Hash(saves.ConfigJson())) hash.clear();
    Send(request, std::move(onAnswer));
}

void RemoteConfigs::LoadRemoteConfig(const RCUserDataBase& userData, const std::string& userId,
                                     const std::string& forcedConfigUserID, std::function<void()> onFinish) {
    if (config.BuildConfigSource == ConfigSource::Local || !config.HasServer()) {
        // Keeps the stored text but resets its UsingConfig, as no choice of the server applies
        // now. SyncConfigs is not called on this path.
        saves.TrySet(saves.ConfigJson(), {});
        return onFinish();
    }
    Request(userData, userId, forcedConfigUserID, [this, onFinish = std::move(onFinish)](const auto& answer) {
        Apply(answer);
        onFinish();
    });
}

// Uses the answer if there is one that has not been rejected, and the stored config otherwise or
// when the answer fails.
void RemoteConfigs::Apply(const std::optional<RemoteConfigResponse>& answer) {
    const Json stored = ParseObject(saves.ConfigJson());
    const bool isRejected = answer && saves.IsRejected(answer->json);
    if (isRejected) Engine::Log::Error("The server's config is ignored: the game ended unexpectedly with it before");
    // Counted before SyncConfigs, so that a crash while the configs are applied counts too. The
    // empty text means that this start uses the stored config.
    saves.CountStart(answer && !isRejected ? answer->json : "");
    if (answer && !isRejected) {
        // This may refer to the object inside the saves. TrySet takes its arguments by value and
        // so can still replace that object.
        const ZephOnline::UsingConfig& chosen = answer->usingConfig ? *answer->usingConfig : UsingConfig();
        // An empty text alone does not mean "unchanged": the hashes must agree as well, and two
        // missing hashes do not count as agreement.
        const bool isUnchanged = answer->json.empty() && !chosen.ResultConfigHash.empty() &&
                                 chosen.ResultConfigHash == UsingConfig().ResultConfigHash;
        const Json network = isUnchanged ? stored : ParseObject(answer->json);
        try {
            // If this throws, neither the saves nor lastStateChanging have been touched by the
            // answer, and the stored config is tried below.
            const Json toStore = features.SyncConfigs(network, stored);
            if (answer->usingConfig) Engine::Log::Message("Received remote config: " + chosen.AsString());
            lastStateChanging = answer->testStateChanging;
            // The server's own text is stored if possible, because its hash is only valid for that.
            const bool canStoreAnswer = !answer->json.empty() && HaveSameMembers(toStore, network);
            // An unchanged config keeps its stored text. A text written anew from toStore usually
            // no longer fits the server's hash; Request then clears the hash, and the server sends
            // the whole config again.
            saves.TrySet(isUnchanged ? saves.ConfigJson() : canStoreAnswer ? answer->json : toStore.ToText(), chosen);
            return;
        } catch (...) {
            Engine::Log::Exception("the remote config"); // a config is missing that the server must send
        }
    }
    // Reached without an answer, with a rejected one, or after an exception. The guard lets
    // LoadRemoteConfig go on to onFinish even if the stored config fails too.
    Engine::Guarded("the stored remote config", [&] { features.SyncConfigs(Json::Object(), stored); });
}

void RemoteConfigs::RequestRemoteConfigChangesAvailability(const RCUserDataBase& userData, const std::string& userId,
                                                           const std::string& forcedConfigUserID,
                                                           std::function<void(bool)> onComplete) {
    if (config.BuildConfigSource == ConfigSource::Local || !config.HasServer()) return onComplete(false);
    Request(userData, userId, forcedConfigUserID, [this, onComplete = std::move(onComplete)](const auto& answer) {
        // The conditional makes a temporary string, which this reference keeps alive until the end
        // of the handler.
        const std::string& hash = answer && answer->usingConfig ? answer->usingConfig->ResultConfigHash : "";
        // The text alone is not enough: if a combined config was stored, it differs from the
        // server's text although the hash is the same. An answer without a hash is judged by its
        // text.
        const bool isNew = answer && !answer->json.empty() && answer->json != saves.ConfigJson() &&
                           (hash.empty() || hash != UsingConfig().ResultConfigHash);
        if (isNew) lastStateChanging = answer->testStateChanging;
        onComplete(isNew);
    });
}

} // namespace ZephOnline
