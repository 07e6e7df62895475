#pragma once

#include "engine/content/JsonFields.h"
#include "online/configs/FeatureConfig.h"

#include <map>
#include <memory>
#include <vector>

namespace ZephOnline {

/// All configs of the game's features, as they hold for this player.
class RemoteFeaturesContainer {
public:
    explicit RemoteFeaturesContainer(std::vector<std::shared_ptr<BaseFeatureRemoteConfig>> configs);
    RemoteFeaturesContainer(const RemoteFeaturesContainer&) = delete;
    ~RemoteFeaturesContainer();

    /// That of the running application; null before it has loaded its configs.
    static RemoteFeaturesContainer* Application();

    /// By the name of the class or of the config. Null when there is none, or when the feature has to do without.
    const BaseFeatureRemoteConfig* Find(std::string_view name) const;
    bool IsEnable(std::string_view name) const;
    template <class T>
    const T* Get() const {
        return static_cast<const T*>(Find(Base::TypeName<T>()));
    }

    /// Gives each config its value from the server's answer or, as its behaviours want it, the one that was kept last
    /// or the one that it was shipped with. Answers what is to be kept for the next start. An empty answer, as of a
    /// request that has failed, changes nothing that was kept. Throws when the server has forgotten a config that needs
    /// it.
    Engine::Json SyncConfigs(const Engine::Json& network, const Engine::Json& storage);

    /// The remote form of all: what a server begins with. It has to name also those that are switched off when the game
    /// can't do without them in an answer.
    Engine::Json GetAsJson() const;
    bool SkipSerializeIfDisabled = true;

private:
    class Sync;
    void Remove(const BaseFeatureRemoteConfig& config);

    std::vector<std::shared_ptr<BaseFeatureRemoteConfig>> configs;
    void Initialize();
    std::map<std::string, BaseFeatureRemoteConfig*, std::less<>> byName;
};

template <class Self, class Parent>
const Self* RemoteConfigWithInstance<Self, Parent>::Instance() {
    const auto* configs = RemoteFeaturesContainer::Application();
    return configs ? configs->Get<Self>() : nullptr;
}

template <class Self, class Item>
Engine::Json CollectionRemoteConfigsFor<Self, Item>::SerializeToJToken() const {
    return Engine::ToJson(items);
}

template <class Self, class Item>
Base::Result<> CollectionRemoteConfigsFor<Self, Item>::Populate(const Engine::Json& json,
                                                                const Engine::JsonReading& how) {
    if (!json.IsList()) return Base::Error{"this is no list", ""};
    Engine::JsonReading longer = how;
    longer.mostEntries = MostOfAllRooms;
    return Engine::FromJson(json, items, longer);
}

} // namespace ZephOnline
