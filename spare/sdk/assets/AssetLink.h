#pragma once

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/time/OwnRoutine.h"

#include <map>

/// Assets by the ids that the project gave their files, as the older sounds know them. Whatever is new has an
/// Engine::AssetLink, with an address.
namespace Modules::General::HelperClasses {

/// Where the files of these ids lie in the project: the content's file "guids", an object of texts.
class GUIDMapper {
public:
    /// None, and a line in the log, for an id that it does not know.
    static std::optional<std::string> GUIDToAssetPath(const std::string& guid);

private:
    struct Table {
        Table();
        std::map<std::string, std::string> guidMap;
    };
};

class Asset {
public:
    virtual ~Asset() = default;
    void Dispose() { Unload(); }
    virtual bool IsLoaded() const = 0;
    virtual void Load() = 0;
    /// Called back when it is there, or has failed; not at all when there is nothing to load.
    virtual void LoadAsync(std::function<void()> callback) = 0;
    virtual bool Unload() = 0;
    virtual Asset& Copy() { return *this; }
};

/// "Assets/Sounds/Resources/ui/Click.wav" is the content's asset "ui/Click"; "Assets/StreamingAssets/music.ogg" is the
/// file "music.ogg" of the content, whose bytes it brings.
class AssetPath : public Asset {
public:
    explicit AssetPath(std::string assetGUID) : assetGUID(std::move(assetGUID)) {}
    static AssetPath Of(std::string fullPath);

    const std::string& GUID() const { return assetGUID; }
    /// Empty when nobody knows it.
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

    /// The bytes of a streaming asset; loads it when needed. None when there are none.
    std::shared_ptr<const std::string> GetWeb();

    void Describe(Base::Fields& f) { FIELDS(f, assetGUID); }

protected:
    std::string assetGUID;
    mutable std::optional<std::string> fullPath;
    std::shared_ptr<const std::string> loadedWeb;

private:
    Engine::Routine Read();
    /// Belongs to one link: a copy reads for itself.
    struct Reading {
        Reading() = default;
        Reading(const Reading&) {}
        Reading& operator=(const Reading&) {
            routine.Stop();
            waiting.clear();
            return *this;
        }
        std::vector<std::function<void()>> waiting;
        Engine::OwnRoutine routine;
    } reading;
};

template <class T>
class AssetLink final : public AssetPath {
public:
    explicit AssetLink(std::string assetGUID = {}) : AssetPath(std::move(assetGUID)) {}
    AssetLink(const AssetPath& path) : AssetPath(path) {}
    AssetLink(const AssetLink& other) : AssetPath(other), loadedAsset(other.loadedAsset) {}
    AssetLink& operator=(const AssetLink& other) {
        loading.Release(); // it was for another asset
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
        arrivals += loading.WhenDone([this, callback = std::move(callback)](std::shared_ptr<T> asset) {
            loadedAsset = std::move(asset);
            if (callback) callback();
        });
    }
    /// False for what was not loaded, and for templates, which stay with the content.
    bool Unload() override {
        if (!IsLoaded()) return false; // what is still on its way arrives
        const bool wasAsset = std::exchange(loadedAsset, nullptr) != nullptr;
        loading.Release();
        return wasAsset ? !std::is_base_of_v<Engine::SceneObject, T> : AssetPath::Unload();
    }

    /// These load when needed. None when that has failed.
    std::shared_ptr<T> GetAsset() {
        Load();
        return loadedAsset;
    }
    void GetAssetAsync(std::function<void(std::shared_ptr<T>)> callback) { GetAsync(loadedAsset, callback); }
    void GetWebAsync(std::function<void(std::shared_ptr<const std::string>)> callback) {
        GetAsync(loadedWeb, callback);
    }
    /// A copy of a template.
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
    /// Takes the load that is under way, if there is one.
    void StartLoading() {
        if (!loading.IsValid() || loading.HasFailed())
            loading = Engine::App().content.template StartLoading<T>(ResourcePath());
    }
    /// Who hands in no callback only wants it to be there.
    template <class Value>
    void GetAsync(const Value& value, const std::function<void(Value)>& callback) {
        const auto tell = [&value, callback] {
            if (callback) callback(value);
        };
        IsLoaded() ? tell() : LoadAsync(tell);
    }

    std::shared_ptr<T> loadedAsset;
    Engine::Loading<T> loading;
    Base::Connections arrivals; // each who asks meanwhile is told
};

} // namespace Modules::General::HelperClasses
