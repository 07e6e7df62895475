/*
 * Reads the values of feature configs from JSON, writes them back, and derives a config's name on
 * the server. TryDeserialize relies on two virtual methods that must fit together: what
 * SerializeToJToken writes is what Populate gets back when a reading fails. A subclass that
 * changes the format of one has to change the other.
 */
#include "online/configs/FeatureConfig.h"

#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"

#include <algorithm>

namespace ZephOnline {

void FeatureDeserializeBehaviours::Describe(Base::Fields& f) {
    FIELDS(f, updateStorageCacheBehaviour, notExistNetworkStash, failedNetworkDeserialize);
}

void BaseFeatureRemoteConfig::Describe(Base::Fields& f) {
    FIELDS(f, id);
    f("deserializeBehaviours", DeserializeBehaviours);
}

std::string BaseFeatureRemoteConfig::GetConfigName() const {
    // An id of nothing but spaces and tabs counts as not set.
    if (std::ranges::any_of(id, [](char c) { return c != ' ' && c != '\t'; })) return id;
    std::string_view className = ClassName();
    // The longer ending must be tried first: "RateUsRemoteConfig" also ends with "Config" and
    // would otherwise become "RateUsRemote".
    for (const std::string_view ending : {"RemoteConfig", "Config"})
        if (className.ends_with(ending)) {
            className.remove_suffix(ending.size());
            break;
        }
    return std::string(className);
}

Base::Result<> BaseFeatureRemoteConfig::Populate(const Engine::Json& json, const Engine::JsonReading& options) {
    if (!json.IsObject()) return Base::Error{"this is no object", ""};
    return Engine::ReadJson(json, Base::fieldType<BaseFeatureRemoteConfig>, this, options);
}

bool BaseFeatureRemoteConfig::TryDeserialize(const Engine::Json& json, FeatureConfigSource source) {
    const Engine::JsonReading trusted{.replace = true, .remote = true, .unchecked = true};
    // Must be taken before Populate, which may already have changed some fields when it fails.
    const Engine::Json oldValues = SerializeToJToken();
    const auto result =
        Populate(json, source == FeatureConfigSource::BuildCache ? trusted : Engine::JsonReading{.remote = true});
    if (result) {
        // Set after a success only, so after a failure Source still tells where the restored
        // values came from.
        Source = source;
    } else {
        Engine::Log::Error("Failed deserialize from json FeatureConfig with name: \"" + GetConfigName() +
                           "\": " + result.GetError().ToText());
        static_cast<void>(Populate(oldValues, trusted));
    }
    return bool(result);
}

Engine::Json BaseFeatureRemoteConfig::SerializeToJToken() const {
    return Engine::WriteJson(Base::fieldType<BaseFeatureRemoteConfig>, this, {.remote = true});
}

void EnableFeatureRemoteConfig::Describe(Base::Fields& f) {
    // A subclass with its own Describe has to call this one in the same way, or id, the behaviours
    // and enable are no longer read.
    BaseFeatureRemoteConfig::Describe(f);
    f("enable", enable, {.required = true, .remote = "enable", .remoteOrder = -100});
}

} // namespace ZephOnline
