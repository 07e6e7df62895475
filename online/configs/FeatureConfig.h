#pragma once

#include "base/EnumNames.h"
#include "base/TypeName.h"
#include "engine/content/Config.h"
#include "engine/content/Json.h"

namespace Engine {
struct JsonReading;
}

namespace ZephOnline {

/// Limit for the length of lists from the server that have entries for all rooms.
inline constexpr double MaxRoomEntries = 100'000;

/// Source of a config's values: the shipped game, the stored last answer of the server, or a new answer.
enum class FeatureConfigSource { BuildCache, StorageCache, Network };

/// What is stored for the next start. Valid values from the server are stored, except with AbortIfFailed and
/// AlwaysSkip. If older stored values are used instead of the server's (see FailedNetworkDeserialize), each constant
/// says whether they stay stored. With AbortIfFailed, one invalid config makes the game ignore the server's whole
/// answer; values of other configs that were read before it may still be stored.
enum class UpdateStorageCacheBehaviour {
    Always,              // keeps older values, even if they are invalid
    AbortIfFailed,       // never stores values of this config
    LastSuccessIfFailed, // keeps older values if they are valid
    SkipIfFailed,        // keeps older values if they are valid, and the server has not sent invalid ones
    AlwaysSkip           // never stores values of this config
};
/// What happens if the server's answer does not contain the config. SkipFeature: the feature gets no config.
enum class NotExistNetworkStash { Exception, SkipFeature, UseStorageCache, UseBuildCache };
/// What happens if the server's values cannot be read.
enum class FailedNetworkDeserialize { UseStorageCache, UseBuildCache, SkipFeature };
ENUM_NAMES(UpdateStorageCacheBehaviour, Always, AbortIfFailed, LastSuccessIfFailed, SkipIfFailed, AlwaysSkip);
ENUM_NAMES(NotExistNetworkStash, Exception, SkipFeature, UseStorageCache, UseBuildCache);
ENUM_NAMES(FailedNetworkDeserialize, UseStorageCache, UseBuildCache, SkipFeature);

struct FeatureDeserializeBehaviours {
    UpdateStorageCacheBehaviour updateStorageCacheBehaviour = UpdateStorageCacheBehaviour::Always;
    NotExistNetworkStash notExistNetworkStash = NotExistNetworkStash::Exception;
    FailedNetworkDeserialize failedNetworkDeserialize = FailedNetworkDeserialize::UseStorageCache;

    void Describe(Base::Fields& f);
};

/// Config of a feature. Designers set all fields. The server can replace those with a remote name (see
/// Base::FieldMarks), for all players or for some.
class BaseFeatureRemoteConfig : public Engine::Config {
public:
    FeatureConfigSource Source = FeatureConfigSource::BuildCache;
    FeatureDeserializeBehaviours DeserializeBehaviours;

    /// Name of the class without namespaces, by which features find the config.
    virtual std::string_view ClassName() const = 0;
    /// Name of the config on the server: the class name without "RemoteConfig" or "Config", unless designers have set
    /// an `id`.
    std::string GetConfigName() const;
    virtual bool Enabled() const { return true; }

    /// Reads values from JSON. If anything is invalid, returns false, and leaves the config unchanged.
    bool TryDeserialize(const Engine::Json& json, FeatureConfigSource source);
    virtual Engine::Json SerializeToJToken() const;

    void Describe(Base::Fields& f) override;

protected:
    virtual Base::Result<> Populate(const Engine::Json& json, const Engine::JsonReading& options);

private:
    std::string id;
};

/// Config of a feature that can be switched off.
class EnableFeatureRemoteConfig : public BaseFeatureRemoteConfig {
public:
    bool Enabled() const override { return enable; }
    void Describe(Base::Fields& f) override;

protected:
    bool enable = false;
};

class RemoteFeaturesContainer;

/// Gives features access to their config:
///
///     class RateUsConfig final : public RemoteConfigWithInstance<RateUsConfig, EnableFeatureRemoteConfig> {…};
///     if (const RateUsConfig* config = RateUsConfig::Instance()) …
template <class Self, class Parent = BaseFeatureRemoteConfig>
class RemoteConfigWithInstance : public Parent {
public:
    std::string_view ClassName() const override { return Base::TypeName<Self>(); }
    /// Returns null if the feature has no config. Needs `#include "online/configs/RemoteFeaturesContainer.h"`.
    static const Self* Instance();
};

/// Config that is a list, also on the server. Each item has a unique `ID`.
template <class Self, class Item>
class CollectionRemoteConfigsFor : public RemoteConfigWithInstance<Self> {
public:
    const std::vector<Item>& Items() const { return items; }
    /// Returns the last item with this id, or null.
    const Item* GetItem(std::string_view id) const {
        for (auto item = items.rbegin(); item != items.rend(); ++item)
            if (item->ID == id) return &*item;
        return nullptr;
    }

    Engine::Json SerializeToJToken() const override;
    void Describe(Base::Fields& f) override {
        BaseFeatureRemoteConfig::Describe(f);
        FIELDS(f, items);
    }

protected:
    Base::Result<> Populate(const Engine::Json& json, const Engine::JsonReading& options) override;

private:
    std::vector<Item> items;
};

} // namespace ZephOnline
