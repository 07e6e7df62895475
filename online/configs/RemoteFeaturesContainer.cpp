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
    Json all = Json::Object();
    for (auto& config : configs) {
        const std::string name = config->GetConfigName();
        if (SkipSerializeIfDisabled && !config->Enabled()) continue;
        if (all.Has(name)) throw std::logic_error("Duplicate config by name: \"" + name + "\"");
        all.Append(name, config->SerializeToJToken());
    }
    return all;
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
            const bool isThere = network.Has(name); // true also for null, which fails later
            if (!(isThere && !isAborted ? Take(*config, name) : DoWithout(*config, name))) container.Remove(*config);
        }
        if (isAborted)
            for (auto& config : container.configs)
                if (const std::string name = config->GetConfigName();
                    config->Source == Source::Network && !TakeStored(*config, name, true, before[name]))
                    container.Remove(*config);
        return std::move(next);
    }

private:
    bool IsAnswer() const { return network.IsObject() && network.Size() > 0; }
    static std::string ComplaintOf(const std::string& name) {
        return "Failed fetch from network RemoteFeature with name \"" + name + "\"";
    }

    bool Take(BaseFeatureRemoteConfig& config, const std::string& name) {
        const auto keep = config.DeserializeBehaviours.updateStorageCacheBehaviour;
        const Json own = before[name] = config.SerializeToJToken();
        if (config.TryDeserialize(network[name], Source::Network)) {
            if (keep != Keep::AbortIfFailed && keep != Keep::AlwaysSkip) next.Set(name, network[name]);
            return true;
        }
        isAborted |= keep == Keep::AbortIfFailed;
        switch (config.DeserializeBehaviours.failedNetworkDeserialize) {
        case FailedNetworkDeserialize::SkipFeature: return false;
        case FailedNetworkDeserialize::UseBuildCache: return TakeOwn(config, own);
        case FailedNetworkDeserialize::UseStorageCache: break;
        }
        return storage[name].IsNone() ? TakeOwn(config, own) : TakeStored(config, name, true, own);
    }

    /// Handles a config that is not in the answer.
    bool DoWithout(BaseFeatureRemoteConfig& config, const std::string& name) {
        auto instead = config.DeserializeBehaviours.notExistNetworkStash;
        if (!IsAnswer() && instead != NotExistNetworkStash::UseBuildCache)
            instead = NotExistNetworkStash::UseStorageCache;
        Engine::Log::Warning(ComplaintOf(name));
        if (instead == NotExistNetworkStash::UseBuildCache) return true;
        if (instead != NotExistNetworkStash::UseStorageCache) return false;
        return storage[name].IsNone() || TakeStored(config, name, false, config.SerializeToJToken());
    }

    bool TakeStored(BaseFeatureRemoteConfig& config, const std::string& name, bool hasAnswer, const Json& own) {
        const Json& stored = storage[name];
        const bool isGood = !stored.IsNone() && config.TryDeserialize(stored, Source::StorageCache);
        const auto keep = config.DeserializeBehaviours.updateStorageCacheBehaviour;
        if (!stored.IsNone() && (keep == Keep::Always || (isGood && keep == Keep::LastSuccessIfFailed) ||
                                 (isGood && keep == Keep::SkipIfFailed && !hasAnswer)))
            next.Set(name, stored);
        if (isGood) return true;
        Engine::Log::Error("Failed apply storage stash for RemoteFeature with name: \"" + name + "\"");
        return TakeOwn(config, own);
    }

    static bool TakeOwn(BaseFeatureRemoteConfig& config, const Json& own) {
        if (config.TryDeserialize(own, Source::BuildCache)) return true;
        Engine::Log::Error("Failed restore local stash for RemoteFeature with name: \"" + config.GetConfigName() +
                           "\"");
        return false;
    }

    RemoteFeaturesContainer& container;
    const Json &network, &storage;
    Json next = Json::Object();
    std::map<std::string, Json> before; // values before this call
    bool isAborted = false;
};

Json RemoteFeaturesContainer::SyncConfigs(const Json& network, const Json& storage) {
    Initialize(); // restores configs that an earlier call has removed
    return Sync(*this, network, storage).Run();
}

} // namespace ZephOnline
