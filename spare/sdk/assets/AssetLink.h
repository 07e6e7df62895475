#pragma once

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/time/OwnRoutine.h"

#include <map>

// Assets that are named by the GUIDs of their files, for the old sound system. New code uses Engine::AssetLink, which
// has addresses.
namespace Modules::General::HelperClasses {

/// Maps GUIDs to paths of asset files. The table is the content's file "guids", a JSON object.
class GUIDMapper {
public:
    /// Returns nothing, and logs it, if the GUID is unknown.
    static std::optional<std::string> GUIDToAssetPath(const std::string& guid);

private:
    struct Table {
        Table();
        std::map<std::string, std::string> guidMap;
    };
};

/// Something that can be loaded and unloaded.
class Asset {
public:
    virtual ~Asset() = default;
    void Dispose() { Unload(); }
    virtual bool IsLoaded() const = 0;
    virtual void Load() = 0;
    /// Calls `callback` when loading has ended, also after a failure. Never calls it if the asset is loaded already, or
    /// there is nothing to load.
    virtual void LoadAsync(std::function<void()> callback) = 0;
    /// Returns whether something was unloaded.
    virtual bool Unload() = 0;
    /// Returns this same object, not a duplicate.
    virtual Asset& Copy() { return *this; }
};

/// Asset by its path in the project. "Assets/Sounds/Resources/ui/Click.wav" is the content's asset "ui/Click".
/// "Assets/StreamingAssets/music.ogg" is the content's file "music.ogg", whose bytes are loaded.
class AssetPath : public Asset {
public:
    explicit AssetPath(std::string assetGUID) : assetGUID(std::move(assetGUID)) {}
    static AssetPath Of(std::string fullPath);

    const std::string& GUID() const { return assetGUID; }
    /// Empty if the GUID is unknown.
    std::string FullPath() const;
    bool IsAssetExists() const { return !FullPath().empty(); }
    std::string Name() const;
    std::string ResourcePath() const;
    std::string StreamingAssetPath() const;
    bool IsResource() const { return !ResourcePath().empty(); }
    bool IsStreamingAsset() const { return !StreamingAssetPath().empty(); }

    bool IsLoaded() const override { return loadedWeb != nullptr; }
    void Load() override;
    void LoadAsync(std::function<void()> callback) override;
    bool Unload() override { return std::exchange(loadedWeb, nullptr) != nullptr; }

    /// Returns the bytes of a streaming asset, and loads them if needed. Null if there are none.
    std::shared_ptr<const std::string> GetWeb();

    void Describe(Base::Fields& f) { FIELDS(f, assetGUID); }

protected:
    std::string assetGUID;
    mutable std::optional<std::string> fullPath;
    std::shared_ptr<const std::string> loadedWeb; // bytes of a streaming asset; null = not loaded

private:
    Engine::Routine Read();
    /// Not copied with the asset: the running request belongs to one object, and a copy starts its own.
    struct Reading {
        Reading() = default;
        Reading(const Reading&) {}
        Reading& operator=(const Reading&) {
            routine.Stop();
            callbacks.clear();
            return *this;
        }
        std::vector<std::function<void()>> callbacks;
        Engine::OwnRoutine routine;
    } reading;
};

/// Asset of the type T from the content, or the bytes of a file.
template <class T>
class AssetLink final : public AssetPath {
public:
    explicit AssetLink(std::string assetGUID = {}) : AssetPath(std::move(assetGUID)) {}
    AssetLink(const AssetPath& path) : AssetPath(path) {}
    AssetLink(const AssetLink& other) : AssetPath(other), loadedAsset(other.loadedAsset) {}
    AssetLink& operator=(const AssetLink& other) {
        loading.Release(); // this load belongs to the old asset
        AssetPath::operator=(other);
        loadedAsset = other.loadedAsset;
        return *this;
    }

    bool IsLoaded() const override { return loadedAsset || AssetPath::IsLoaded(); }
    void Load() override {
        if (IsLoaded()) return;
        if (!IsResource()) return AssetPath::Load();
        StartLoading();
        loading.Wait();
        loadedAsset = loading.Result();
    }
    void LoadAsync(std::function<void()> callback) override {
        if (IsLoaded()) return;
        if (!IsResource()) return AssetPath::LoadAsync(std::move(callback));
        StartLoading();
        loadConnections += loading.WhenDone([this, callback = std::move(callback)](std::shared_ptr<T> asset) {
            loadedAsset = std::move(asset);
            if (callback) callback();
        });
    }
    /// Returns false if nothing was loaded, and for templates, which stay loaded as a part of the content.
    bool Unload() override {
        if (!IsLoaded()) return false; // a running LoadAsync() is not cancelled
        const bool wasAsset = std::exchange(loadedAsset, nullptr) != nullptr;
        loading.Release();
        return wasAsset ? !std::is_base_of_v<Engine::SceneObject, T> : AssetPath::Unload();
    }

    /// The functions below load the asset if needed. They return or pass null if that fails. If the GUID is unknown,
    /// the callbacks are never called.
    std::shared_ptr<T> GetAsset() {
        Load();
        return loadedAsset;
    }
    void GetAssetAsync(std::function<void(std::shared_ptr<T>)> callback) { GetAsync(loadedAsset, callback); }
    void GetWebAsync(std::function<void(std::shared_ptr<const std::string>)> callback) {
        GetAsync(loadedWeb, callback);
    }
    /// Returns a new copy of the template.
    T* GetInstance() requires std::is_base_of_v<Engine::SceneObject, T> {
        const auto original = GetAsset();
        return original ? &Engine::Copy(*original) : nullptr;
    }
    void GetInstanceAsync(std::function<void(T*)> callback) requires std::is_base_of_v<Engine::SceneObject, T> {
        GetAssetAsync([callback = std::move(callback)](std::shared_ptr<T> original) {
            if (callback) callback(original ? &Engine::Copy(*original) : nullptr);
        });
    }

private:
    /// Starts loading, or continues to use a load that is still running.
    void StartLoading() {
        if (!loading.IsValid() || loading.HasFailed())
            loading = Engine::App().content.template StartLoading<T>(ResourcePath());
    }
    /// Without a callback, this only loads the asset.
    template <class Value>
    void GetAsync(const Value& value, const std::function<void(Value)>& callback) {
        const auto passValue = [&value, callback] {
            if (callback) callback(value);
        };
        if (IsLoaded())
            passValue();
        else
            LoadAsync(passValue);
    }

    std::shared_ptr<T> loadedAsset;
    Engine::Loading<T> loading;
    Base::Connections loadConnections; // callbacks of LoadAsync()
};

} // namespace Modules::General::HelperClasses
