#pragma once

#include "sdk/host/AppHost.h"
#include "sdk/storage/DataSourceHub.h"

namespace Modules::Vorrel {

/// Makes the data sources that serve where nobody asks for anything else. Derive from it to change how they are made.
class DataSourceFactory {
public:
    virtual ~DataSourceFactory() = default;
    virtual std::unique_ptr<DataSource> CreateFileSystemDataSource(DataModelClass modelClass, std::string identifier,
                                                                   std::string path) const;
    virtual std::unique_ptr<DataSource> CreateKeyValueDataSource(DataModelClass modelClass, std::string identifier,
                                                                 std::string key) const;
};

enum class StorageScope { Undefined, Roaming, Local, Cache };

/// The data sources of an application host, and where their files go. Whenever the application is paused it saves every
/// model that is loaded.
class StorageService : public IAppLifecycleHandler {
public:
    explicit StorageService(std::shared_ptr<const DataSourceFactory> factory) : factory(std::move(factory)) {}

    DataSourceHub dataSources;

    /// A full path. `Undefined` has none and is an error.
    std::string GetScopeLocation(StorageScope scope) const;

    // The sources made here do not enter the hub by themselves. Without an identifier it is the name of the class.

    template <class T>
    std::unique_ptr<DataSource> CreateDefaultDataSource(std::string identifier = {}) const {
        return CreateDefaultDataSource(DataModelClass::Of<T>(), std::move(identifier));
    }
    template <class T>
    std::unique_ptr<DataSource> CreateDefaultKeyValueDataSource(std::string key, std::string identifier = {}) const {
        return factory->CreateKeyValueDataSource(DataModelClass::Of<T>(), std::move(identifier), std::move(key));
    }
    /// A full path stands for itself, whatever the scope.
    template <class T>
    std::unique_ptr<DataSource> CreateDefaultFileSystemDataSource(std::string path, StorageScope scope,
                                                                  std::string identifier = {}) const {
        return factory->CreateFileSystemDataSource(DataModelClass::Of<T>(), std::move(identifier),
                                                   GetAbsolutePath(std::move(path), scope));
    }

    void OnAppPause() override { dataSources.SaveAll(); }

private:
    friend struct SingletonModels;
    std::unique_ptr<DataSource> CreateDefaultDataSource(DataModelClass modelClass, std::string identifier) const;
    std::string GetAbsolutePath(std::string path, StorageScope scope) const;

    const std::shared_ptr<const DataSourceFactory> factory;
};

/// Gives an application host its storage service.
class StorageServicePlugin : public IAppHostPlugin {
public:
    /// May be replaced until the host runs.
    std::shared_ptr<const DataSourceFactory> factory = std::make_shared<DataSourceFactory>();

    AppHostLayer Layer() const override { return AppHostLayer::PostInternal; }
    Engine::Routine ConfigureAsync(AppHost& host) override;
    Engine::Routine RunAsync(AppHost& host) override;
};

/// What DataModelSingleton does for every class.
struct SingletonModels {
    static DataModel& Get(const DataModelClass& modelClass);
    static void Close(DataModel& model);
};

/// A model of which there is one, in the storage of the application host that runs.
template <class T>
class DataModelSingleton : public DataModel {
public:
    static T& Instance() { return static_cast<T&>(SingletonModels::Get(DataModelClass::Of<T>())); }

    /// Saves the model, which is gone then. The next one who asks for the instance has it loaded anew.
    void Close() override { SingletonModels::Close(*this); }
};

} // namespace Modules::Vorrel
