#pragma once

#include "engine/content/AssetLoad.h"

#include <optional>
#include <string>

namespace Modules::General {

/// Refers to an asset by the identifier that it keeps when it is moved. Those below a folder "Resources" are found in
/// the content, those below "StreamingAssets" are read as files.
class AssetLink {
public:
    AssetLink() = default;
    static AssetLink ToPath(std::string fullPath);

    /// Empty when the identifier is not known.
    const std::string& FullPath() const;
    /// Without folders and extension.
    std::string Name() const;
    /// The address in the content, and the path of the file; empty for assets of the other kind.
    std::string ResourcePath() const;
    std::string StreamingAssetPath() const;

    bool IsAssetExists() const { return !FullPath().empty(); }
    bool IsResource() const { return !ResourcePath().empty(); }
    bool IsStreamingAsset() const { return !StreamingAssetPath().empty(); }

    /// Loads it when it is not there yet; none when it cannot be had.
    template <class T>
    std::shared_ptr<T> GetAsset() {
        const auto loading = Load<T>();
        loading.Wait();
        return loading.Result();
    }
    /// Calls once, maybe at once.
    template <class T>
    Base::Connection GetAssetAsync(std::function<void(std::shared_ptr<T>)> callback) {
        const auto loading = Load<T>();
        if (loading.IsValid()) return loading.WhenDone(std::move(callback));
        callback(nullptr);
        return {};
    }
    /// A new copy of a template, or none.
    Engine::SceneObject* GetInstance();
    /// What stands in a streaming asset.
    std::optional<std::string> GetWeb() const;

    bool IsLoaded() const { return load.IsDone() && !load.HasFailed(); }
    /// Answers whether it was loaded.
    bool Unload();

    const std::string& ToText() const { return assetGUID; }
    static std::optional<AssetLink> FromText(std::string_view text);

private:
    template <class T>
    Engine::Loading<T> Load() {
        if (const auto wanted = Engine::AssetKinds::Of<T>(); !load.IsValid() || load.HasFailed() || kind != wanted) {
            load.Release();
            kind = wanted;
            load = IsResource() ? Engine::StartLoading(kind, ResourcePath()) : Engine::AssetLoad();
        }
        return Engine::Loading<T>(load);
    }

    std::string assetGUID;
    mutable std::string fullPath;
    Engine::AssetLoad load;
    Base::TypeKey kind;
};

namespace GUIDMapper {

/// Where the asset with this identifier is; empty when that is not known. The build writes the table, a JSON object in
/// the file "guids".
std::string GUIDToAssetPath(const std::string& guid);

} // namespace GUIDMapper
} // namespace Modules::General
