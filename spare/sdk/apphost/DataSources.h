#pragma once

#include "base/EnumNames.h"
#include "base/OrderedMap.h"
#include "base/TypeKey.h"
#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/content/JsonFields.h"
#include "spare/sdk/apphost/AppHost.h"

#include <map>
#include <memory>
#include <optional>

/// Records that applications with a host keep in files of their own. What the game's player has is kept by
/// app/storage.
namespace Modules::Vorrel::Storage {

/// Where a file lies: with the player's other files, on this device only, or where the system may delete it.
enum class StorageScope { Undefined, Roaming, Local, Cache };
ENUM_NAMES(StorageScope, Undefined, Roaming, Local, Cache);
enum class DataSourceFileKind { Actual, Backup, Temp };
enum class DataSourceBackupMode { Disabled, KeepPreviousCopy };

class IDataSource;

class DataModel {
public:
    virtual ~DataModel() = default;
    virtual void Describe(Base::Fields& f) = 0;
    virtual void OnAfterLoad() {}
    virtual void OnBeforeSave() {}
    /// Saves it, and lets go of it.
    virtual void Close();
    bool Save();

    IDataSource* DataSource = nullptr; // that has loaded it
};

// --- in which form

/// How both serializers read and write, whatever they are given.
struct SerializerSettings {
    Engine::JsonReading reading{.replace = true};
    Engine::JsonWriting writing;
};

/// Of models, and of whatever else can be a field.
class ISerializer {
public:
    virtual ~ISerializer() = default;
    /// Throws when this form has no place for such a value.
    template <class T>
    std::string Serialize(const T& value) const {
        return Write(Base::fieldType<T>, &value);
    }
    template <class T>
    Base::Result<> Deserialize(std::string_view data, T& value) const {
        return Read(data, Base::fieldType<T>, &value);
    }
    virtual bool IsText() const = 0;

protected:
    virtual std::string Write(const Base::FieldType& type, const void* value) const = 0;
    virtual Base::Result<> Read(std::string_view data, const Base::FieldType& type, void* value) const = 0;
};

class JsonDataSerializer final : public ISerializer {
public:
    explicit JsonDataSerializer(SerializerSettings settings = {}) : settings(settings) {}
    std::string Write(const Base::FieldType& type, const void* value) const override;
    Base::Result<> Read(std::string_view data, const Base::FieldType& type, void* value) const override;
    bool IsText() const override { return true; }

private:
    const SerializerSettings settings;
};

/// Only of what has parts: records, lists and maps.
class BsonDataSerializer final : public ISerializer {
public:
    explicit BsonDataSerializer(SerializerSettings settings = {}) : settings(settings) {}
    std::string Write(const Base::FieldType& type, const void* value) const override;
    Base::Result<> Read(std::string_view data, const Base::FieldType& type, void* value) const override;
    bool IsText() const override { return false; }

private:
    const SerializerSettings settings;
};

// --- where

/// Whole files at once. The folders on the way to one are made with it. What cannot be done is thrown.
class IFileSystemStorage {
public:
    virtual ~IFileSystemStorage() = default;
    virtual std::string GetRootPath(StorageScope scope) const = 0;
    virtual bool FileExists(const std::string& path) const = 0;
    virtual std::string OpenFile(const std::string& path) const = 0;
    // Only the first one takes the place of what is there.
    virtual void CreateFile(const std::string& path, std::string_view content) = 0;
    virtual void CopyFile(const std::string& source, const std::string& destination) = 0;
    virtual void MoveFile(const std::string& source, const std::string& destination) = 0;
    virtual void DeleteFile(const std::string& path) = 0;
};

/// One whose folders can be asked for, made and deleted by themselves.
class IHierarchicalFileSystemStorage : public IFileSystemStorage {
public:
    virtual bool DirectoryExists(const std::string& path) const = 0;
    virtual void CreateDirectory(const std::string& path) = 0;
    /// With all that is in it.
    virtual void DeleteDirectory(const std::string& path) = 0;
};

/// The device's files.
class CommonFileSystemStorage final : public IHierarchicalFileSystemStorage {
public:
    bool DirectoryExists(const std::string& path) const override;
    void CreateDirectory(const std::string& path) override;
    void DeleteDirectory(const std::string& path) override;
    std::string GetRootPath(StorageScope scope) const override;
    bool FileExists(const std::string& path) const override;
    std::string OpenFile(const std::string& path) const override;
    void CreateFile(const std::string& path, std::string_view content) override;
    void CopyFile(const std::string& source, const std::string& destination) override;
    void MoveFile(const std::string& source, const std::string& destination) override;
    void DeleteFile(const std::string& path) override;
};

class IKeyValueStorage {
public:
    virtual ~IKeyValueStorage() = default;
    virtual std::optional<std::string> TryGetValue(const std::string& key) const = 0;
    virtual void Set(const std::string& key, std::string value) = 0;
    /// Answers whether there was one.
    virtual bool Remove(const std::string& key) = 0;
    virtual void Save() {}
    bool ContainsKey(const std::string& key) const { return TryGetValue(key).has_value(); }
};

/// The application's preferences.
class PrefsStorage final : public IKeyValueStorage {
public:
    std::optional<std::string> TryGetValue(const std::string& key) const override;
    void Set(const std::string& key, std::string value) override;
    bool Remove(const std::string& key) override;
    void Save() override;
};

/// A map like any other.
class InMemoryKeyValueStorage final : public IKeyValueStorage, public std::map<std::string, std::string> {
public:
    std::optional<std::string> TryGetValue(const std::string& key) const override;
    void Set(const std::string& key, std::string value) override { (*this)[key] = std::move(value); }
    bool Remove(const std::string& key) override { return erase(key) > 0; }
};

// --- sources

/// One record and the place where it is kept. What cannot be read begins anew.
class IDataSource {
public:
    using Make = std::unique_ptr<DataModel> (*)();

    IDataSource(std::string identifier, Make make) : Identifier(std::move(identifier)), make(make) {}
    IDataSource(const IDataSource&) = delete;
    virtual ~IDataSource() = default;

    const std::string Identifier;

    DataModel* Model() const { return model.get(); }
    bool IsLoaded() const { return model != nullptr; }
    void Load();
    /// False when nothing is loaded, or it cannot be written; throws when the files can't be moved.
    bool Save();
    void Close(bool save);
    virtual bool IsExists() const = 0;
    virtual Base::TypeKey DataModelType() const = 0;
    /// What is kept; what is loaded stays.
    virtual void Delete() = 0;

protected:
    virtual std::unique_ptr<DataModel> LoadDataModel() const = 0;
    virtual bool SaveDataModel(const DataModel& saved) = 0;
    // What cannot be read or written is none, and in the log.
    static bool Try(const std::string& failure, const std::function<void()>& act);
    std::unique_ptr<DataModel> Read(const std::optional<std::string>& data, const ISerializer& serializer,
                                    const std::string& place) const;

private:
    const Make make;
    std::unique_ptr<DataModel> model;
};

/// With a backup it keeps the copy before the last one, "Settings_bak.dat", and goes back to that when the last one
/// cannot be read.
class FileDataSource : public IDataSource {
public:
    struct Place {
        std::string Path;
        StorageScope Scope = StorageScope::Roaming; // a whole path has none
        DataSourceBackupMode BackupMode = DataSourceBackupMode::KeepPreviousCopy;
        std::shared_ptr<IFileSystemStorage> Storage = std::make_shared<CommonFileSystemStorage>();
        std::shared_ptr<const ISerializer> Serializer = std::make_shared<BsonDataSerializer>();
    };
    FileDataSource(std::string identifier, Make make, Place place);
    const Place place;

    bool IsExists() const override;
    bool Exists(DataSourceFileKind kind) const;
    /// Reads it for whoever only wants to look.
    std::unique_ptr<DataModel> Peek(DataSourceFileKind kind) const;
    void Delete() override;
    void Delete(DataSourceFileKind kind);

protected:
    std::unique_ptr<DataModel> LoadDataModel() const override;
    bool SaveDataModel(const DataModel& saved) override;

private:
    std::string GetAbsolutePath(DataSourceFileKind kind) const;
    std::unique_ptr<DataModel> ReadFile(DataSourceFileKind kind) const;

    mutable std::string absolutePath;
};

class KeyDataSource : public IDataSource {
public:
    struct Place {
        std::string Key;
        std::shared_ptr<IKeyValueStorage> Storage = std::make_shared<PrefsStorage>();
        std::shared_ptr<const ISerializer> Serializer = std::make_shared<JsonDataSerializer>();
    };
    KeyDataSource(std::string identifier, Make make, Place place);
    const Place place;

    bool IsExists() const override { return place.Storage->ContainsKey(place.Key); }
    std::unique_ptr<DataModel> Peek() const;
    void Delete() override { place.Storage->Remove(place.Key); }

protected:
    std::unique_ptr<DataModel> LoadDataModel() const override;
    bool SaveDataModel(const DataModel& saved) override;
};

/// Without an identifier it has the name of the record's class.
template <class T, class Source>
class DataSourceOf final : public Source {
public:
    explicit DataSourceOf(typename Source::Place place, std::string identifier = {})
        : Source(
              identifier.empty() ? std::string(Base::TypeName<T>()) : std::move(identifier),
              []() -> std::unique_ptr<Storage::DataModel> { return std::make_unique<T>(); }, std::move(place)) {}
    T* DataModel() const { return static_cast<T*>(this->Model()); }
    template <class... Kind>
    std::unique_ptr<T> Peek(Kind... kind) const {
        return std::unique_ptr<T>(static_cast<T*>(Source::Peek(kind...).release()));
    }
    Base::TypeKey DataModelType() const override { return Base::TypeKey::Of<T>(); }
};
template <class T>
using FileSystemDataSource = DataSourceOf<T, FileDataSource>;
template <class T>
using KeyValueDataSource = DataSourceOf<T, KeyDataSource>;

/// A source that is known to keep such records, or none.
template <class T>
class DataSourcePtr {
public:
    explicit DataSourcePtr(IDataSource* source) : source(source) {}
    explicit operator bool() const { return source != nullptr; }
    IDataSource* operator->() const { return source; }
    T* DataModel() const { return static_cast<T*>(source->Model()); }

private:
    IDataSource* source;
};

/// As records are kept when nobody says otherwise: in a file with the player's others, or in the preferences. An
/// application that wants it otherwise hands its own to the StorageService.
class DataSourceFactory {
public:
    virtual ~DataSourceFactory() = default;

    template <class T>
    auto CreateDefaultDataSource(std::string identifier = {}) const {
        if (identifier.empty()) identifier = Base::TypeName<T>();
        return CreateDefaultFileSystemDataSource<T>(identifier + ".dat", StorageScope::Roaming, identifier);
    }
    template <class T>
    auto CreateDefaultFileSystemDataSource(std::string path, StorageScope scope, std::string identifier = {}) const {
        return std::make_shared<FileSystemDataSource<T>>(FilePlace(std::move(path), scope), std::move(identifier));
    }
    template <class T>
    auto CreateDefaultKeyValueDataSource(std::string key, std::string identifier = {}) const {
        return std::make_shared<KeyValueDataSource<T>>(KeyPlace(std::move(key)), std::move(identifier));
    }

protected:
    virtual FileDataSource::Place FilePlace(std::string path, StorageScope scope) const {
        return {std::move(path), scope};
    }
    virtual KeyDataSource::Place KeyPlace(std::string key) const { return {std::move(key)}; }
};

// --- all of them

/// The sources of an application by their identifiers. The last three go on after an error, and throw it then.
class DataSourceHub {
public:
    /// Throws when there is one of that name.
    void Add(std::shared_ptr<IDataSource> dataSource);
    bool Remove(const std::string& identifier) { return dataSources.erase(identifier) > 0; }
    /// Only this very one.
    bool Remove(const IDataSource& dataSource) { return Contains(dataSource) && Remove(dataSource.Identifier); }
    /// They are not closed.
    void Clear() { dataSources.clear(); }
    bool Contains(const std::string& identifier) const { return GetDataSource(identifier) != nullptr; }
    bool Contains(const IDataSource& dataSource) const { return GetDataSource(dataSource.Identifier) == &dataSource; }
    IDataSource* GetDataSource(const std::string& identifier) const;
    /// Throws when it keeps records of another class.
    template <class T>
    DataSourcePtr<T> GetDataSource(const std::string& identifier = std::string(Base::TypeName<T>())) const {
        return DataSourcePtr<T>(Checked(GetDataSource(identifier), Base::TypeKey::Of<T>()));
    }
    std::size_t Count() const { return dataSources.size(); }
    /// In the order in which they came.
    const Base::OrderedMap<std::string, std::shared_ptr<IDataSource>>& All() const { return dataSources; }

    void SaveAll();
    void CloseAll(bool save);
    void DeleteAll();

private:
    static IDataSource* Checked(IDataSource* source, Base::TypeKey type);
    void ForEach(const char* methodName, const std::function<void(IDataSource&)>& action);
    Base::OrderedMap<std::string, std::shared_ptr<IDataSource>> dataSources;
};

struct StorageServiceConfig {
    std::shared_ptr<DataSourceHub> DataSources = std::make_shared<DataSourceHub>();
    std::shared_ptr<const Storage::DataSourceFactory> DataSourceFactory =
        std::make_shared<const Storage::DataSourceFactory>();
};

/// Saves all sources when the application is paused.
class StorageService final : public StorageServiceConfig, public IAppLifecycleHandler {
public:
    /// That of the host that runs; throws when there is none.
    static StorageService& Instance();

    static std::string GetScopeLocation(StorageScope scope);
    void OnAppPause() override { DataSources->SaveAll(); }

    std::map<std::string, std::shared_ptr<IDataSource>> Singletons; // by their classes, until they are closed
};

class StorageServicePlugin final : public IAppHostPlugin {
public:
    StorageServiceConfig Config; // with which the service begins

    AppHostLayer Layer() const override { return AppHostLayer::PostInternal; }
    Engine::Routine ConfigureAsync(AppHost& host) override;
    Engine::Routine RunAsync(AppHost& host) override;
};

/// Before the host is built: `ConfigureStorageService(builder, [](auto& config) { ... });`
CommonAppHostBuilder& ConfigureStorageService(CommonAppHostBuilder& builder,
                                              const std::function<void(StorageServiceConfig&)>& action);

/// A record that exists once: `class Options : public DataModelSingleton<Options>`. It takes a host that runs.
template <class T>
class DataModelSingleton : public DataModel {
public:
    /// Until it is closed, whatever becomes of its place in the hub.
    static T& Instance() {
        const std::string name(Base::TypeName<T>());
        auto& service = StorageService::Instance();
        auto& source = service.Singletons[name];
        if (!source) {
            DataSourceHub& hub = *service.DataSources;
            if (!hub.GetDataSource<T>()) hub.Add(service.DataSourceFactory->template CreateDefaultDataSource<T>());
            source = hub.All().find(name)->second;
        }
        source->Load();
        return static_cast<T&>(*source->Model());
    }
    /// The next one to ask loads it again.
    void Close() override {
        const IDataSource* const source = DataSource;
        DataModel::Close(); // it is gone now
        if (!source) return;
        auto& service = StorageService::Instance();
        service.DataSources->Remove(*source);
        std::erase_if(service.Singletons, [source](auto& kept) { return kept.second.get() == source; });
    }
};

} // namespace Modules::Vorrel::Storage
