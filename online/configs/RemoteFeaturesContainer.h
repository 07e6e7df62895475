#pragma once

#include "engine/content/JsonFields.h"
#include "online/configs/FeatureConfig.h"

#include <map>
#include <memory>
#include <vector>

namespace ZephOnline {

/// Configs of all features of the game, with the values for this player.
class RemoteFeaturesContainer {
public:
    explicit RemoteFeaturesContainer(std::vector<std::shared_ptr<BaseFeatureRemoteConfig>> configs);
    RemoteFeaturesContainer(const RemoteFeaturesContainer&) = delete;
    ~RemoteFeaturesContainer();

    /// Returns the container of the running application, or null while its configs are not loaded yet.
    static RemoteFeaturesContainer* Application();

    /// Finds a config by its class name or config name. Returns null if there is none, or if the feature has to work
    /// without it (see FeatureDeserializeBehaviours).
    const BaseFeatureRemoteConfig* Find(std::string_view name) const;
    bool IsEnable(std::string_view name) const;
    template <class T>
    const T* Get() const {
        return static_cast<const T*>(Find(Base::TypeName<T>()));
    }

    /// Sets the values of all configs: from the server's answer (`network`) or, depending on their
    /// FeatureDeserializeBehaviours, from the stored answer (`storage`) or the shipped game. Returns what should be
    /// stored for the next start. If `network` is empty, as after a failed request, the stored values are used, except
    /// for configs with UseBuildCache. Throws if the answer lacks a config that must be in it.
    Engine::Json SyncConfigs(const Engine::Json& network, const Engine::Json& storage);

    /// Returns all configs in the form of the server, as a template for its developers. Configs that are switched off
    /// are left out if SkipSerializeIfDisabled is set; the server must still send those that are required in an answer.
    Engine::Json GetAsJson() const;
    bool SkipSerializeIfDisabled = true;

private:
    class Sync;
    void Initialize(); // fills `byName` again, with all configs
    void Remove(const BaseFeatureRemoteConfig& config);

    std::vector<std::shared_ptr<BaseFeatureRemoteConfig>> configs;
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
                                                                const Engine::JsonReading& options) {
    if (!json.IsList()) return Base::Error{"this is no list", ""};
    Engine::JsonReading allRooms = options;
    allRooms.maxEntries = MaxRoomEntries;
    return Engine::FromJson(json, items, allRooms);
}

} // namespace ZephOnline
