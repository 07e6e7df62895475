#pragma once

#include "base/NamedClasses.h"
#include "base/Result.h"
#include "engine/content/AssetLoad.h"
#include "engine/content/ComponentClasses.h"
#include "engine/content/StandIns.h"

namespace Engine {

/// How the assets of one kind are found and loaded.
struct AssetKind {
    /// The address "Frames/Shop" is the file <folder>/Frames/Shop<extension>. It may begin with the folder, whatever
    /// the case of its letters: "Configs/Records/UiConfig" is the same as "Records/UiConfig". What is no file of its
    /// own has no extension.
    std::string folder, extension;
    /// Success with none means that there is no such asset. The error names the place within the file.
    std::function<Base::Result<std::shared_ptr<void>>(const std::string& address, const std::string& path)> load;
    /// The addresses in a folder, for kinds that are not a file each.
    std::function<std::vector<std::string>(const std::string& folder)> list = {};
    /// Where there is no file, `load` is asked all the same.
    bool hasStandIns = false;
    /// Stays until the end, since it may be changed in place.
    bool isLasting = false;
    /// Parts of something larger, which stays for as long as anybody has one of them.
    bool areParts = false;
};

/// A copy of a template that comes as soon as the template is loaded. Copies of this are the same request.
class Copying {
public:
    bool IsValid() const { return state && state->source.IsValid(); }
    bool IsDone() const { return state && state->source.IsDone(); }
    /// None before it is done, after a failure, and when the copy has been destroyed.
    SceneObject* Result() const { return state ? state->copy.Get() : nullptr; }
    /// As of AssetLoad.
    Base::Connection WhenDone(std::function<void(SceneObject*)> call) const;
    /// Destroys the copy.
    void Release();

private:
    friend class Content;
    struct State {
        Loading<SceneObject> source;
        Ref<SceneObject> copy;
    };
    std::shared_ptr<State> state;
};

/// Finds and loads what was shipped with the game. Whatever has been loaded is shared by all who ask for it.
class Content {
public:
    explicit Content(std::string folder);
    ~Content();

    /// What templates and configs may name.
    ComponentClasses components;
    Base::NamedClasses<Config> configs;
    StandIns standIns{components};

    template <class T>
    void AddKind(AssetKind kind) {
        AddKind(Base::TypeKey::Of<T>(), std::move(kind));
    }

    /// Described records, each in a JSON file. One that has a name gets that of its file.
    template <class T>
    void AddRecords(std::string recordFolder) {
        AddKind<T>({std::move(recordFolder), ".json", [this](const std::string& address, const std::string& path) {
                        auto record = std::make_shared<T>();
                        if constexpr (requires { record->name = address; })
                            record->name = address.substr(address.rfind('/') + 1);
                        return LoadRecord(Base::fieldType<T>, std::move(record), path);
                    }});
    }

    /// Now. None, without a complaint, when there is no such asset; a broken one is reported. What was loaded this way
    /// stays until UnloadUnused().
    template <class T>
    std::shared_ptr<T> Load(std::string_view address) {
        return AssetKinds::Cast<T>(Load(AssetKinds::Of<T>(), address));
    }
    /// Somebody has made it. A config that nobody has made loads all the same where its address ends with the name of
    /// its class, and has the values of that.
    template <class T>
    bool Has(std::string_view address) {
        return Has(AssetKinds::Of<T>(), address);
    }
    /// All in a folder and those below it that are a T, by name.
    template <class T>
    std::vector<std::shared_ptr<T>> LoadAll(std::string_view folder) {
        std::vector<std::shared_ptr<T>> all;
        for (const std::string& address : List(AssetKinds::Of<T>(), folder))
            if (auto asset = Load<T>(address)) all.push_back(std::move(asset));
        return all;
    }

    /// In a later frame, unless it is there already.
    template <class T>
    Loading<T> StartLoading(std::string_view address) {
        return Loading<T>(StartLoading(AssetKinds::Of<T>(), address));
    }
    Copying StartCopying(std::string_view address, SceneObject* parent = nullptr);
    /// Done, a frame or more later, when content can be loaded, and failed when there is none.
    AssetLoad Start();

    /// What stays unused goes: assets that nobody holds, and templates that nothing outside them refers to.
    void UnloadUnused();

    /// A config of one's own, with the values of another.
    template <class T>
    std::unique_ptr<T> CopyOf(const T& config) const {
        auto copy = configs.Make(configs.NameOf(config));
        Base::CopyFields(Base::fieldType<Config>, static_cast<const Config*>(&config), copy.get());
        copy->name = config.name;
        return std::unique_ptr<T>(static_cast<T*>(copy.release()));
    }

    /// Everything that cannot be loaded, or not as it was meant.
    Base::Signal<const Base::Error&> LoadingFailed;
    void Report(const Base::Error& error);

    std::shared_ptr<void> Load(Base::TypeKey kind, std::string_view address);
    bool Has(Base::TypeKey kind, std::string_view address);
    AssetLoad StartLoading(Base::TypeKey kind, std::string_view address);
    std::vector<std::string> List(Base::TypeKey kind, std::string_view folder) const;
    /// Where it was loaded from; empty for what was not.
    std::string AddressOf(const void* asset) const;

    /// For loaders: what is being loaded can be found already, so that assets may refer to each other in a circle.
    void Publish(Base::TypeKey kind, const std::string& address, const std::shared_ptr<void>& asset);
    bool IsBeingLoaded(Base::TypeKey kind, std::string_view address);

    /// Serves the requests, for a few milliseconds a frame.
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
