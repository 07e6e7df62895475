/*
 * Decides where the models of an application host are stored, and gives out singleton models. The
 * plugin registers the service with the host, then adds it to the lifecycle, so that a pause saves
 * the loaded models. SingletonModels finds the source of a class in the service's hub, or has one
 * made and added, and loads it; closing a singleton takes its source out of the hub again.
 */
#include "sdk/storage/StorageService.h"

#include "sdk/host/NativeHostLibrary.h"
#include "sdk/storage/KeyValueStorage.h"

#include <filesystem>
#include <stdexcept>

namespace Modules::Vorrel {

std::unique_ptr<DataSource> DataSourceFactory::CreateFileSystemDataSource(DataModelClass modelClass,
                                                                          std::string identifier,
                                                                          std::string path) const {
    return std::make_unique<FileSystemDataSource>(modelClass, std::move(identifier), std::move(path));
}

std::unique_ptr<DataSource> DataSourceFactory::CreateKeyValueDataSource(DataModelClass modelClass,
                                                                        std::string identifier, std::string key) const {
    return std::make_unique<KeyValueDataSource>(modelClass, std::move(identifier), std::move(key),
                                                std::make_shared<PrefsStorage>());
}

std::string StorageService::GetScopeLocation(StorageScope scope) const {
    switch (scope) {
    case StorageScope::Roaming: return NativeHostLibrary::InternalStoragePath() + "/Roaming";
    case StorageScope::Local: return NativeHostLibrary::InternalStoragePath() + "/Local";
    case StorageScope::Cache: return NativeHostLibrary::CacheStoragePath();
    case StorageScope::Undefined: break;
    }
    throw std::invalid_argument("Unable to determine a root path for storage scope 'Undefined'");
}

std::string StorageService::GetAbsolutePath(std::string path, StorageScope scope) const {
    // A relative path with `Undefined` comes back unchanged and never reaches GetScopeLocation,
    // which would throw. "a.dat" in `Local` becomes the internal storage path plus "/Local/a.dat".
    if (scope == StorageScope::Undefined || path.empty() || std::filesystem::path(path).is_absolute()) return path;
    return GetScopeLocation(scope) + "/" + path;
}

std::unique_ptr<DataSource> StorageService::CreateDefaultDataSource(DataModelClass modelClass,
                                                                    std::string identifier) const {
    // Has to come before the path, which is built from the identifier: an empty one would give the
    // file name ".dat".
    if (identifier.empty()) identifier = modelClass.name;
    std::string path = GetAbsolutePath(identifier + ".dat", StorageScope::Roaming);
    return factory->CreateFileSystemDataSource(modelClass, std::move(identifier), std::move(path));
}

Engine::Routine StorageServicePlugin::ConfigureAsync(AppHost& host) {
    // The lambda copies the plugin's factory now; one that is set later does not reach the
    // service.
    host.services
        .CreateService<StorageService>([factory = factory](auto&) { return std::make_unique<StorageService>(factory); })
        .BindTo<StorageService>(General::ServiceBindingOptions::Exclusive)
        .AsSingleton();
    return {};
}

Engine::Routine StorageServicePlugin::RunAsync(AppHost& host) {
    host.lifecycle.Add(host.StorageService(), AppHostLayer::PostInternal, -1000);
    return {};
}

DataModel& SingletonModels::Get(const DataModelClass& modelClass) {
    AppHost* const host = AppHost::Instance();
    if (!host) throw std::logic_error("No application host runs that could keep " + std::string(modelClass.name));
    StorageService& storage = host->StorageService();
    DataSource* source = storage.dataSources.GetDataSource(modelClass.name);
    if (!source) source = &storage.dataSources.Add(storage.CreateDefaultDataSource(modelClass, {}));
    // The lookup goes by name alone, and a source under this name may have been added for another
    // class.
    source->CheckIs(modelClass.type);
    source->Load();
    return *source->Model();
}

void SingletonModels::Close(DataModel& model) {
    DataSource* const source = model.DataSource();
    if (!source) return;
    AppHost* const host = AppHost::Instance();
    // `removed` keeps the source alive until it has saved and closed its model; without it,
    // `source` would dangle in the next line. A source that the hub does not hold is closed all
    // the same and stays with its owner.
    const auto removed = host ? host->StorageService().dataSources.Remove(*source) : nullptr;
    source->Close(true);
}

} // namespace Modules::Vorrel
