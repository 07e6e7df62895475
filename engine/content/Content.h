#pragma once

#include "base/NamedClasses.h"
#include "base/Result.h"
#include "engine/content/AssetLoad.h"
#include "engine/content/ComponentClasses.h"
#include "engine/content/StandIns.h"

namespace Engine {

/// How the assets of one kind are found and loaded.
struct AssetKind {
    /// The address "Frames/Shop" means the file <folder>/Frames/Shop<extension>. It may begin with the folder, in upper
    /// or lower case: "Configs/Records/UiConfig" is the same as "Records/UiConfig". `extension` is empty if the assets
    /// are not files of their own.
    std::string folder, extension;
    /// Loads an asset. Success with null means that there is no such asset. The place of an error is within the file.
    std::function<Base::Result<std::shared_ptr<void>>(const std::string& address, const std::string& path)> load;
    /// Returns the addresses in a folder. Only needed if the assets are not files of their own.
    std::function<std::vector<std::string>(const std::string& folder)> list = {};
    /// If true, `load` is called even if there is no file.
    bool hasStandIns = false;
    /// If true, the assets are never unloaded, since they may be changed in place.
    bool isLasting = false;
    /// If true, the assets are parts of something larger, such as the sprites of an atlas, which stays loaded while any
    /// of them is used.
    bool areParts = false;
};

/// Handle of a copy that is made as soon as its template is loaded. Copies of the handle are the same request.
class Copying {
public:
    bool IsValid() const { return state && state->source.IsValid(); }
    bool IsDone() const { return state && state->source.IsDone(); }
    /// Null until the copy is made, after a failure, and after the copy was destroyed.
    SceneObject* Result() const { return state ? state->copy.Get() : nullptr; }
    /// See AssetLoad::WhenDone().
    Base::Connection WhenDone(std::function<void(SceneObject*)> call) const;
    /// Ends the request, and destroys the copy.
    void Release();

private:
    friend class Content;
    struct State {
        Loading<SceneObject> source;
        Ref<SceneObject> copy;
    };
    std::shared_ptr<State> state;
};

/// Finds and loads the assets that were shipped with the game or downloaded. Each is loaded once, and shared by all who
/// use it.
class Content {
public:
    explicit Content(std::string folder);
    ~Content();

    /// Classes that templates and configs may name.
    ComponentClasses components;
    Base::NamedClasses<Config> configs;
    StandIns standIns{components};

    template <class T>
    void AddKind(AssetKind kind) {
        AddKind(Base::TypeKey::Of<T>(), std::move(kind));
    }

    /// Registers a kind of asset that is a JSON file with the described fields of T. A field `name` gets the name of
    /// the file.
    template <class T>
    void AddRecords(std::string recordFolder) {
        AddKind<T>({std::move(recordFolder), ".json", [this](const std::string& address, const std::string& path) {
                        auto record = std::make_shared<T>();
                        if constexpr (requires { record->name = address; })
                            record->name = address.substr(address.rfind('/') + 1);
                        return LoadRecord(Base::fieldType<T>, std::move(record), path);
                    }});
    }

    /// Loads an asset inside this call. Returns null, without an error, if there is no such asset; errors inside a file
    /// are reported. The asset stays loaded until UnloadUnused(), even if nothing uses it.
    template <class T>
    std::shared_ptr<T> Load(std::string_view address) {
        return AssetKinds::Cast<T>(Load(AssetKinds::Of<T>(), address));
    }
    /// True if this asset exists. Loads it to find that out, except for configs: they need a file here, although Load()
    /// also returns a config without one, with its default values, if the address ends with the name of its class.
    template <class T>
    bool Has(std::string_view address) {
        return Has(AssetKinds::Of<T>(), address);
    }
    /// Loads all assets in a folder and its subfolders that are a T, sorted by address. Leaves out files that were
    /// downloaded.
    template <class T>
    std::vector<std::shared_ptr<T>> LoadAll(std::string_view folder) {
        std::vector<std::shared_ptr<T>> all;
        for (const std::string& address : List(AssetKinds::Of<T>(), folder))
            if (auto asset = Load<T>(address)) all.push_back(std::move(asset));
        return all;
    }

    /// Requests an asset. It is loaded in a later frame, unless it is loaded already.
    template <class T>
    Loading<T> StartLoading(std::string_view address) {
        return Loading<T>(StartLoading(AssetKinds::Of<T>(), address));
    }
    /// Requests a template, and copies it to `parent`, or to the top of the active scene, when it is loaded.
    Copying StartCopying(std::string_view address, SceneObject* parent = nullptr);
    /// Checks in the next frame whether there is a folder with content. The returned request fails if there is none.
    AssetLoad CheckFolder();

    /// Unloads all assets that nothing uses, and all templates that nothing outside them refers to. Configs always
    /// stay.
    void UnloadUnused();

    /// Returns a config with the values of another one, to be changed without an effect on others.
    template <class T>
    std::unique_ptr<T> CopyOf(const T& config) const {
        auto copy = configs.Make(configs.NameOf(config));
        Base::CopyFields(Base::fieldType<Config>, static_cast<const Config*>(&config), copy.get());
        copy->name = config.name;
        return std::unique_ptr<T>(static_cast<T*>(copy.release()));
    }

    /// Raised for everything that cannot be loaded, or only in part.
    Base::Signal<const Base::Error&> LoadingFailed;
    /// Logs an error, and raises LoadingFailed.
    void Report(const Base::Error& error);

    std::shared_ptr<void> Load(Base::TypeKey kind, std::string_view address);
    bool Has(Base::TypeKey kind, std::string_view address);
    AssetLoad StartLoading(Base::TypeKey kind, std::string_view address);
    std::vector<std::string> List(Base::TypeKey kind, std::string_view folder) const;
    /// Returns the address from which an asset was loaded; empty if it was not loaded.
    std::string AddressOf(const void* asset) const;

    /// For loaders: makes an asset available while it is still being loaded, so that assets can refer to each other in
    /// a circle.
    void Publish(Base::TypeKey kind, const std::string& address, const std::shared_ptr<void>& asset);
    bool IsBeingLoaded(Base::TypeKey kind, std::string_view address);

    /// Called once a frame: loads requested assets, for a few milliseconds.
    void Run();

private:
    friend class AssetLoad;
    struct Store;

    void AddKind(Base::TypeKey key, AssetKind kind);
    Base::Result<std::shared_ptr<void>> LoadRecord(const Base::RecordType& type, std::shared_ptr<void> record,
                                                   const std::string& path);

    std::unique_ptr<Store> store;
};

} // namespace Engine
