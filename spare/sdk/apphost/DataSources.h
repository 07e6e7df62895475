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

// Records that applications with an AppHost keep in files of their own. The game's save is kept by app/storage
// instead.
namespace Modules::Vorrel::Storage {

/// Folder of a file: Roaming for files that belong to the player, Local for files of this device, Cache for files that
/// the system may delete. Undefined stands for absolute paths.
enum class StorageScope { Undefined, Roaming, Local, Cache };
ENUM_NAMES(StorageScope, Undefined, Roaming, Local, Cache);
enum class DataSourceFileKind { Actual, Backup, Temp };
enum class DataSourceBackupMode { Disabled, KeepPreviousCopy };

class IDataSource;

/// Base of records that a data source loads and saves.
class DataModel {
public:
    virtual ~DataModel() = default;
    virtual void Describe(Base::Fields& f) = 0;
    virtual void OnAfterLoad() {}
    virtual void OnBeforeSave() {}
    /// Saves the record and unloads it, which destroys this object. If the record can't be written, its changes are
    /// lost.
    virtual void Close();
    bool Save();

    IDataSource* DataSource = nullptr; // the source that has loaded this record
};

// --- formats

/// Settings of both serializers.
struct SerializerSettings {
    Engine::JsonReading reading{.replace = true};
    Engine::JsonWriting writing;
};

/// Converts data models, and all other values that fields can have, to bytes and back.
class ISerializer {
public:
    virtual ~ISerializer() = default;
    /// Throws if the format can't store such a value.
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

/// Stores values as JSON.
class JsonDataSerializer final : public ISerializer {
public:
    explicit JsonDataSerializer(SerializerSettings settings = {}) : settings(settings) {}
    std::string Write(const Base::FieldType& type, const void* value) const override;
    Base::Result<> Read(std::string_view data, const Base::FieldType& type, void* value) const override;
    bool IsText() const override { return true; }

private:
    const SerializerSettings settings;
};

/// Stores records, lists and maps as BSON. Single numbers and texts are not possible.
class BsonDataSerializer final : public ISerializer {
public:
    explicit BsonDataSerializer(SerializerSettings settings = {}) : settings(settings) {}
    std::string Write(const Base::FieldType& type, const void* value) const override;
    Base::Result<> Read(std::string_view data, const Base::FieldType& type, void* value) const override;
    bool IsText() const override { return false; }

private:
    const SerializerSettings settings;
};

// --- storages

/// Reads and writes whole files. Writing creates missing folders. Failures throw.
class IFileSystemStorage {
public:
    virtual ~IFileSystemStorage() = default;
    virtual std::string GetRootPath(StorageScope scope) const = 0;
    virtual bool FileExists(const std::string& path) const = 0;
    virtual std::string OpenFile(const std::string& path) const = 0;
    // CreateFile() overwrites an existing file; CopyFile() and MoveFile() throw if the destination exists.
    virtual void CreateFile(const std::string& path, std::string_view content) = 0;
    virtual void CopyFile(const std::string& source, const std::string& destination) = 0;
    virtual void MoveFile(const std::string& source, const std::string& destination) = 0;
    virtual void DeleteFile(const std::string& path) = 0;
};

/// File storage that also has functions for folders.
class IHierarchicalFileSystemStorage : public IFileSystemStorage {
public:
    virtual bool DirectoryExists(const std::string& path) const = 0;
    virtual void CreateDirectory(const std::string& path) = 0;
    /// Deletes the folder with all its contents.
    virtual void DeleteDirectory(const std::string& path) = 0;
};

/// Stores files in the file system of the device.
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

/// Stores texts by keys.
class IKeyValueStorage {
public:
    virtual ~IKeyValueStorage() = default;
    virtual std::optional<std::string> TryGetValue(const std::string& key) const = 0;
    virtual void Set(const std::string& key, std::string value) = 0;
    /// Returns whether the key existed.
    virtual bool Remove(const std::string& key) = 0;
    virtual void Save() {}
    bool ContainsKey(const std::string& key) const { return TryGetValue(key).has_value(); }
};

/// Stores values in the application's preferences.
class PrefsStorage final : public IKeyValueStorage {
public:
    std::optional<std::string> TryGetValue(const std::string& key) const override;
    void Set(const std::string& key, std::string value) override;
    bool Remove(const std::string& key) override;
    void Save() override;
};

/// Stores values in memory only.
class InMemoryKeyValueStorage final : public IKeyValueStorage, public std::map<std::string, std::string> {
public:
    std::optional<std::string> TryGetValue(const std::string& key) const override;
    void Set(const std::string& key, std::string value) override { (*this)[key] = std::move(value); }
    bool Remove(const std::string& key) override { return erase(key) > 0; }
};

// --- data sources

/// One record, and the place where it is kept. If the record can't be read, Load() creates a new one.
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
    /// Returns false if no record is loaded or it can't be written. Throws if the written file can't be moved to its
    /// place.
    bool Save();
    /// Unloads the record, even if Save() returns false.
    void Close(bool save);
    virtual bool IsExists() const = 0;
    virtual Base::TypeKey DataModelType() const = 0;
    /// Deletes the stored data. A loaded record stays loaded.
    virtual void Delete() = 0;

protected:
    virtual std::unique_ptr<DataModel> LoadDataModel() const = 0;
    virtual bool SaveDataModel(const DataModel& saved) = 0;
    // Both log an error on failure. Try() returns false then, and Read() null.
    static bool Try(const std::string& failure, const std::function<void()>& action);
    std::unique_ptr<DataModel> Read(const std::optional<std::string>& data, const ISerializer& serializer,
                                    const std::string& origin) const;

private:
    const Make make;
    std::unique_ptr<DataModel> model;
};

/// Keeps a record in a file. With KeepPreviousCopy the previous version stays beside it, for example as
/// "Settings_bak.dat", and is loaded if the newest one can't be read.
class FileDataSource : public IDataSource {
public:
    struct Place {
        std::string Path;
        StorageScope Scope = StorageScope::Roaming; // ignored if Path is absolute
        DataSourceBackupMode BackupMode = DataSourceBackupMode::KeepPreviousCopy;
        std::shared_ptr<IFileSystemStorage> Storage = std::make_shared<CommonFileSystemStorage>();
        std::shared_ptr<const ISerializer> Serializer = std::make_shared<BsonDataSerializer>();
    };
    FileDataSource(std::string identifier, Make make, Place place);
    const Place place;

    bool IsExists() const override;
    bool Exists(DataSourceFileKind kind) const;
    /// Reads the file into a new record, without loading the source.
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

/// Keeps a record as a value of a key-value storage.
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

/// Data source for records of class T. Without an identifier, it is named after that class.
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

/// Data source, or null, whose records are known to be of class T.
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

/// Creates data sources with default settings: in a file of the Roaming folder, or in the preferences. An application
/// that wants others passes its own factory to the StorageService.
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

// --- storage service

/// All data sources of an application, by identifier. SaveAll(), CloseAll() and DeleteAll() continue after an
/// exception, and throw all of them at the end.
class DataSourceHub {
public:
    /// Throws if there is a source with the same identifier.
    void Add(std::shared_ptr<IDataSource> dataSource);
    bool Remove(const std::string& identifier) { return dataSources.erase(identifier) > 0; }
    /// Removes the source only if it is this very object.
    bool Remove(const IDataSource& dataSource) { return Contains(dataSource) && Remove(dataSource.Identifier); }
    /// Removes all sources without closing them.
    void Clear() { dataSources.clear(); }
    bool Contains(const std::string& identifier) const { return GetDataSource(identifier) != nullptr; }
    bool Contains(const IDataSource& dataSource) const { return GetDataSource(dataSource.Identifier) == &dataSource; }
    IDataSource* GetDataSource(const std::string& identifier) const;
    /// Throws if the source keeps records of another class.
    template <class T>
    DataSourcePtr<T> GetDataSource(const std::string& identifier = std::string(Base::TypeName<T>())) const {
        return DataSourcePtr<T>(Checked(GetDataSource(identifier), Base::TypeKey::Of<T>()));
    }
    std::size_t Count() const { return dataSources.size(); }
    /// Returns the sources in the order in which they were added.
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

/// Keeps the data sources of an AppHost, and saves them when the application is paused.
class StorageService final : public StorageServiceConfig, public IAppLifecycleHandler {
public:
    /// Returns the service of the running host. Throws if there is none.
    static StorageService& Instance();

    static std::string GetScopeLocation(StorageScope scope);
    void OnAppPause() override { DataSources->SaveAll(); }

    // sources of DataModelSingleton, by class name, until they are closed
    std::map<std::string, std::shared_ptr<IDataSource>> Singletons;
};

/// Adds the StorageService to a host.
class StorageServicePlugin final : public IAppHostPlugin {
public:
    StorageServiceConfig Config; // initial settings of the service

    AppHostLayer Layer() const override { return AppHostLayer::PostInternal; }
    Engine::Routine ConfigureAsync(AppHost& host) override;
    Engine::Routine RunAsync(AppHost& host) override;
};

/// Changes the settings of the storage service before the host is built:
/// `ConfigureStorageService(builder, [](auto& config) { ... });`
CommonAppHostBuilder& ConfigureStorageService(CommonAppHostBuilder& builder,
                                              const std::function<void(StorageServiceConfig&)>& action);

/// Record of which there is one instance: `class Options : public DataModelSingleton<Options>`. Needs a running
/// AppHost.
template <class T>
class DataModelSingleton : public DataModel {
public:
    /// Returns the record, and loads it at the first call. The reference is valid until Close(), even if the source is
    /// removed from the hub.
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
    /// Saves and unloads the record. The next call of Instance() loads it again.
    void Close() override {
        const IDataSource* const source = DataSource;
        DataModel::Close(); // destroys this object
        if (!source) return;
        auto& service = StorageService::Instance();
        service.DataSources->Remove(*source);
        std::erase_if(service.Singletons, [source](auto& kept) { return kept.second.get() == source; });
    }
};

} // namespace Modules::Vorrel::Storage
