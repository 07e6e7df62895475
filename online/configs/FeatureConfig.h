#pragma once

#include "base/EnumNames.h"
#include "base/TypeName.h"
#include "engine/content/Config.h"
#include "engine/content/Json.h"

namespace Engine {
struct JsonReading;
}

namespace ZephOnline {

/// How long a list of a server may be that has entries for all rooms.
inline constexpr double MostOfAllRooms = 100'000;

/// Where the values of a config come from: the game as it was shipped, the last answer that was kept, a new answer.
enum class FeatureConfigSource { BuildCache, StorageCache, Network };

/// What the next cache keeps of a config.
enum class UpdateStorageCacheBehaviour { Always, AbortIfFailed, LastSuccessIfFailed, SkipIfFailed, AlwaysSkip };
/// What happens when the server says nothing of it.
enum class NotExistNetworkStash { Exception, SkipFeature, UseStorageCache, UseBuildCache };
/// What happens when the server's value cannot be read.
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

/// The settings of a feature. Designers set them all; the server may replace those that have a remote name, for all
/// players or for some.
class BaseFeatureRemoteConfig : public Engine::Config {
public:
    FeatureConfigSource Source = FeatureConfigSource::BuildCache;
    FeatureDeserializeBehaviours DeserializeBehaviours;

    /// The class without its namespace, under which features ask for it.
    virtual std::string_view ClassName() const = 0;
    /// The name in the remote form: that of the class without "Config", unless designers have chosen another.
    std::string GetConfigName() const;
    virtual bool Enabled() const { return true; }

    /// Answers whether all of it could be read and is sound. If not, the config stays as it was.
    bool TryDeserialize(const Engine::Json& json, FeatureConfigSource source);
    virtual Engine::Json SerializeToJToken() const;

    void Describe(Base::Fields& f) override;

protected:
    virtual Base::Result<> Populate(const Engine::Json& json, const Engine::JsonReading& how);

private:
    std::string id;
};

/// One that can be switched off.
class EnableFeatureRemoteConfig : public BaseFeatureRemoteConfig {
public:
    bool Enabled() const override { return enable; }
    void Describe(Base::Fields& f) override;

protected:
    bool enable = false;
};

class RemoteFeaturesContainer;

/// Lets the features of the application read a config:
///
///     class RateUsConfig final : public RemoteConfigWithInstance<RateUsConfig, EnableFeatureRemoteConfig> {…};
///     if (const RateUsConfig* config = RateUsConfig::Instance()) …
template <class Self, class Parent = BaseFeatureRemoteConfig>
class RemoteConfigWithInstance : public Parent {
public:
    std::string_view ClassName() const override { return Base::TypeName<Self>(); }
    /// Null for a feature without settings. Takes "online/configs/RemoteFeaturesContainer.h".
    static const Self* Instance();
};

/// A config that is a list; its remote form is one, too. Each item has an `ID`, by which it is found.
template <class Self, class Item>
class CollectionRemoteConfigsFor : public RemoteConfigWithInstance<Self> {
public:
    const std::vector<Item>& Items() const { return items; }
    /// The last one of that name, or null.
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
    Base::Result<> Populate(const Engine::Json& json, const Engine::JsonReading& how) override;

private:
    std::vector<Item> items;
};

} // namespace ZephOnline
