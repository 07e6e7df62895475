#pragma once

#include "engine/content/AssetLoad.h"

#include <map>
#include <string>

namespace Dodi {

/// The windows, widgets and pictures of a feature, which are loaded while it is on.
class FeatureAssets {
public:
    explicit FeatureAssets(const std::string& featureName) : featureName(featureName) {}

    /// From then on it is needed under this name.
    template <class T>
    void AddAssetRef(const std::string& id, const std::string& address) {
        wanted[id] = {Engine::AssetKinds::Of<T>(), address};
    }

    /// Answers when all are there, or have failed.
    void LoadAssets(std::function<void()> completeCallback);
    /// None when it could not be loaded.
    template <class T>
    std::shared_ptr<T> GetLoadedAsset(std::string_view id) const {
        const auto load = loads.find(id);
        return load == loads.end() ? nullptr : Engine::Loading<T>(load->second).Result();
    }
    /// They go, and nothing is needed any more.
    void UnloadAssets();

private:
    struct Wanted {
        Base::TypeKey kind;
        std::string address;
    };
    void Arrived();

    const std::string& featureName;
    std::map<std::string, Wanted, std::less<>> wanted;
    std::map<std::string, Engine::AssetLoad, std::less<>> loads;
    Base::Connections arrivals;
    std::function<void()> complete;
    std::size_t missing = 0;
};

} // namespace Dodi
