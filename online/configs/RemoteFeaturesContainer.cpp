#include "online/configs/RemoteFeaturesContainer.h"

#include "engine/app/Log.h"

#include <stdexcept>

namespace ZephOnline {

using Engine::Json;
using Source = FeatureConfigSource;
using Keep = UpdateStorageCacheBehaviour;

namespace {
RemoteFeaturesContainer* running = nullptr;
}

RemoteFeaturesContainer::RemoteFeaturesContainer(std::vector<std::shared_ptr<BaseFeatureRemoteConfig>> newConfigs)
    : configs(std::move(newConfigs)) {
    Initialize();
    running = this;
}

void RemoteFeaturesContainer::Initialize() {
    for (auto& config : configs) {
        byName[config->GetConfigName()] = config.get();
        byName[std::string(config->ClassName())] = config.get();
    }
}

RemoteFeaturesContainer::~RemoteFeaturesContainer() { running = nullptr; }

RemoteFeaturesContainer* RemoteFeaturesContainer::Application() { return running; }

const BaseFeatureRemoteConfig* RemoteFeaturesContainer::Find(std::string_view name) const {
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

bool RemoteFeaturesContainer::IsEnable(std::string_view name) const {
    const auto* config = Find(name);
    return config && config->Enabled();
}

void RemoteFeaturesContainer::Remove(const BaseFeatureRemoteConfig& config) {
    std::erase_if(byName, [&](auto& named) { return named.second == &config; });
}

Json RemoteFeaturesContainer::GetAsJson() const {
    Json result = Json::Object();
    for (auto& config : configs) {
        const std::string name = config->GetConfigName();
        if (SkipSerializeIfDisabled && !config->Enabled()) continue;
        if (result.Has(name)) throw std::logic_error("Duplicate config by name: \"" + name + "\"");
        result.Append(name, config->SerializeToJToken());
    }
    return result;
}

// --- answer of the server

/// One call of SyncConfigs().
class RemoteFeaturesContainer::Sync {
public:
    Sync(RemoteFeaturesContainer& container, const Json& network, const Json& storage)
        : container(container), network(network), storage(storage) {}

    Json Run() {
        for (auto& config : container.configs) // checked first, before any config is changed
            if (const std::string name = config->GetConfigName();
                IsAnswer() && !network.Has(name) &&
                config->DeserializeBehaviours.notExistNetworkStash == NotExistNetworkStash::Exception)
                throw std::runtime_error(ComplaintOf(name));
        for (auto& config : container.configs) {
            const std::string name = config->GetConfigName();
            const bool isInAnswer = network.Has(name); // true also for null, which fails later
            if (!(isInAnswer && !isAborted ? ApplyAnswer(*config, name) : HandleMissing(*config, name)))
                container.Remove(*config);
        }
        if (isAborted)
            for (auto& config : container.configs)
                if (const std::string name = config->GetConfigName();
                    config->Source == Source::Network && !ApplyStored(*config, name, true, previousValues[name]))
                    container.Remove(*config);
        return std::move(toStore);
    }

private:
    bool IsAnswer() const { return network.IsObject() && network.Size() > 0; }
    static std::string ComplaintOf(const std::string& name) {
        return "Failed fetch from network RemoteFeature with name \"" + name + "\"";
    }

    // The following functions set the values of one config. They return false if the feature must work without it.

    bool ApplyAnswer(BaseFeatureRemoteConfig& config, const std::string& name) {
        const auto keep = config.DeserializeBehaviours.updateStorageCacheBehaviour;
        const Json previous = previousValues[name] = config.SerializeToJToken();
        if (config.TryDeserialize(network[name], Source::Network)) {
            if (keep != Keep::AbortIfFailed && keep != Keep::AlwaysSkip) toStore.Set(name, network[name]);
            return true;
        }
        isAborted |= keep == Keep::AbortIfFailed;
        switch (config.DeserializeBehaviours.failedNetworkDeserialize) {
        case FailedNetworkDeserialize::SkipFeature: return false;
        case FailedNetworkDeserialize::UseBuildCache: return Restore(config, previous);
        case FailedNetworkDeserialize::UseStorageCache: break;
        }
        return storage[name].IsNone() ? Restore(config, previous) : ApplyStored(config, name, true, previous);
    }

    /// Handles a config that is not in the answer. After an invalid config with AbortIfFailed, also handles those that
    /// follow, as if they were not in the answer.
    bool HandleMissing(BaseFeatureRemoteConfig& config, const std::string& name) {
        auto fallback = config.DeserializeBehaviours.notExistNetworkStash;
        if (!IsAnswer() && fallback != NotExistNetworkStash::UseBuildCache)
            fallback = NotExistNetworkStash::UseStorageCache;
        Engine::Log::Warning(ComplaintOf(name));
        if (fallback == NotExistNetworkStash::UseBuildCache) return true;
        if (fallback != NotExistNetworkStash::UseStorageCache) return false;
        return storage[name].IsNone() || ApplyStored(config, name, false, config.SerializeToJToken());
    }

    /// Applies the stored values or, if that fails, the previous ones. `replacesAnswer` is true if the config
    /// has already read its values from the answer, and they were invalid or are discarded now.
    bool ApplyStored(BaseFeatureRemoteConfig& config, const std::string& name, bool replacesAnswer,
                     const Json& previous) {
        const Json& stored = storage[name];
        const bool isApplied = !stored.IsNone() && config.TryDeserialize(stored, Source::StorageCache);
        const auto keep = config.DeserializeBehaviours.updateStorageCacheBehaviour;
        if (!stored.IsNone() && (keep == Keep::Always || (isApplied && keep == Keep::LastSuccessIfFailed) ||
                                 (isApplied && keep == Keep::SkipIfFailed && !replacesAnswer)))
            toStore.Set(name, stored);
        if (isApplied) return true;
        Engine::Log::Error("Failed apply storage stash for RemoteFeature with name: \"" + name + "\"");
        return Restore(config, previous);
    }

    static bool Restore(BaseFeatureRemoteConfig& config, const Json& previous) {
        if (config.TryDeserialize(previous, Source::BuildCache)) return true;
        Engine::Log::Error("Failed restore local stash for RemoteFeature with name: \"" + config.GetConfigName() +
                           "\"");
        return false;
    }

    RemoteFeaturesContainer& container;
    const Json &network, &storage;
    Json toStore = Json::Object();
    std::map<std::string, Json> previousValues; // of configs that the answer has changed, by their names
    bool isAborted = false;
};

Json RemoteFeaturesContainer::SyncConfigs(const Json& network, const Json& storage) {
    Initialize(); // restores configs that an earlier call has removed
    return Sync(*this, network, storage).Run();
}

} // namespace ZephOnline
