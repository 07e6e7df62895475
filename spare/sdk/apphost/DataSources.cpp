#include "spare/sdk/apphost/DataSources.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/files/Base64.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "spare/sdk/native/FeskAndroidJava.h"

#include <nlohmann/json.hpp>

#include <filesystem>
#include <stdexcept>

namespace Modules::Vorrel::Storage {

using Engine::App;
namespace Files = Engine::Files;

void DataModel::Close() {
    if (DataSource) DataSource->Close(true);
}

bool DataModel::Save() { return DataSource && DataSource->Save(); }

// --- formats

using json = nlohmann::ordered_json;

static Base::Result<> ReadText(std::string_view text, const Base::FieldType& type, void* value,
                               const Engine::JsonReading& options) {
    const auto parsed = Engine::Json::Parse(text);
    return parsed ? Engine::ReadJson(*parsed, type, value, options) : Base::Result<>(parsed.GetError());
}

std::string JsonDataSerializer::Write(const Base::FieldType& type, const void* value) const {
    return Engine::WriteJson(type, value, settings.writing).ToText();
}

Base::Result<> JsonDataSerializer::Read(std::string_view data, const Base::FieldType& type, void* value) const {
    return ReadText(data, type, value, settings.reading);
}

/// Lists are written as documents whose keys are the indices.
std::string BsonDataSerializer::Write(const Base::FieldType& type, const void* value) const {
    json document = json::parse(Engine::WriteJson(type, value, settings.writing).ToText());
    if (document.is_array()) {
        json::object_t list;
        for (std::size_t i = 0; i < document.size(); ++i)
            list.Container::emplace_back(std::to_string(i), std::move(document[i]));
        document = std::move(list);
    }
    std::string bytes;
    json::to_bson(document, bytes);
    return bytes;
}

/// Rejects documents that are nested too deeply: parsing is recursive and could overflow the stack.
struct DepthCheck final : nlohmann::json_sax<json> {
    static constexpr int MaxDepth = 256;
    int depth = 0;
    bool null() override { return true; }
    bool boolean(bool) override { return true; }
    bool number_integer(json::number_integer_t) override { return true; }
    bool number_unsigned(json::number_unsigned_t) override { return true; }
    bool number_float(json::number_float_t, const std::string&) override { return true; }
    bool string(std::string&) override { return true; }
    bool binary(json::binary_t&) override { return true; }
    bool start_object(std::size_t) override { return ++depth <= MaxDepth; }
    bool key(std::string&) override { return true; }
    bool end_object() override { return --depth, true; }
    bool start_array(std::size_t) override { return ++depth <= MaxDepth; }
    bool end_array() override { return --depth, true; }
    bool parse_error(std::size_t, const std::string&, const json::exception&) override { return false; }
};

Base::Result<> BsonDataSerializer::Read(std::string_view data, const Base::FieldType& type, void* value) const {
    DepthCheck check;
    json document = json::value_t::discarded;
    if (json::sax_parse(data, &check, json::input_format_t::bson)) document = json::from_bson(data, true, false);
    if (document.is_discarded()) return Base::Error{"This is no BSON document", ""};
    if (type.kind == Base::FieldKind::List) {
        json list = json::array_t(document.size());
        for (auto& entry : document.items()) // in any order: older files sort "10" before "2"
            if (const auto index = Base::ParseNumber<std::size_t>(entry.key()); index && *index < list.size())
                list[*index] = std::move(entry.value());
        document = std::move(list);
    }
    return ReadText(document.dump(-1, ' ', false, json::error_handler_t::replace), type, value, settings.reading);
}

// --- storages

bool CommonFileSystemStorage::DirectoryExists(const std::string& path) const {
    std::error_code error; // a path that can't be accessed counts as missing
    return std::filesystem::is_directory(path, error);
}

static void Check(Engine::FileResult result, const std::string& path) {
    using enum Engine::FileResult;
    if (result != Done)
        throw std::runtime_error(path + (result == Missing    ? " does not exist"
                                         : result == DiskFull ? " finds no room on the disk"
                                                              : " cannot be reached"));
}

static void CheckIsNew(const std::string& path) {
    if (Files::Exists(path)) throw std::runtime_error(path + " exists already");
}

void CommonFileSystemStorage::CreateDirectory(const std::string& path) { Check(Files::MakeFolder(path), path); }

void CommonFileSystemStorage::DeleteDirectory(const std::string& path) {
    Check(DirectoryExists(path) ? Files::Delete(path) : Engine::FileResult::Missing, path);
}

std::string CommonFileSystemStorage::GetRootPath(StorageScope scope) const {
    return StorageService::GetScopeLocation(scope);
}

bool CommonFileSystemStorage::FileExists(const std::string& path) const {
    return Files::Exists(path) && !DirectoryExists(path);
}

std::string CommonFileSystemStorage::OpenFile(const std::string& path) const {
    auto content = Files::Read(path);
    if (!content) throw std::runtime_error(path + " cannot be read");
    return std::move(*content);
}

void CommonFileSystemStorage::CreateFile(const std::string& path, std::string_view content) {
    Check(Files::Write(path, content), path);
}

void CommonFileSystemStorage::CopyFile(const std::string& source, const std::string& destination) {
    CheckIsNew(destination);
    Check(Files::Copy(source, destination), source);
}

void CommonFileSystemStorage::MoveFile(const std::string& source, const std::string& destination) {
    CheckIsNew(destination);
    Check(Files::Move(source, destination), source);
}

void CommonFileSystemStorage::DeleteFile(const std::string& path) {
    if (FileExists(path)) Check(Files::Delete(path), path);
}

std::optional<std::string> PrefsStorage::TryGetValue(const std::string& key) const {
    return App().preferences.Has(key) ? std::optional(App().preferences.GetText(key)) : std::nullopt;
}

void PrefsStorage::Set(const std::string& key, std::string value) { App().preferences.SetText(key, std::move(value)); }

bool PrefsStorage::Remove(const std::string& key) {
    const bool exists = App().preferences.Has(key);
    if (exists) App().preferences.Delete(key, true);
    return exists;
}

void PrefsStorage::Save() {
    if (!App().preferences.Save()) throw std::runtime_error("The preferences cannot be written");
}

std::optional<std::string> InMemoryKeyValueStorage::TryGetValue(const std::string& key) const {
    const auto found = find(key);
    return found == end() ? std::nullopt : std::optional(found->second);
}

// --- data sources

void IDataSource::Load() {
    if (model) return;
    auto loaded = LoadDataModel();
    if (!loaded) loaded = make();
    loaded->OnAfterLoad();
    loaded->DataSource = this;
    model = std::move(loaded);
}

bool IDataSource::Save() {
    if (!model) return false;
    model->OnBeforeSave();
    return SaveDataModel(*model);
}

void IDataSource::Close(bool save) {
    if (model && save) Save();
    model.reset();
}

std::unique_ptr<DataModel> IDataSource::Read(const std::optional<std::string>& data, const ISerializer& serializer,
                                             const std::string& origin) const {
    if (!data) return nullptr;
    auto loaded = make();
    const bool isRead = Try("Failed to deserialize object from " + origin, [&] {
        const auto result = serializer.Deserialize(*data, *loaded);
        if (!result) throw std::runtime_error(result.GetError().ToText());
    });
    return isRead ? std::move(loaded) : nullptr;
}

bool IDataSource::Try(const std::string& failure, const std::function<void()>& action) {
    try {
        action();
        return true;
    } catch (...) {
        Engine::Log::Error(failure + ". See below for details.");
        Engine::Log::Exception("a data source");
        return false;
    }
}

/// Removes the scope of an absolute path.
static FileDataSource::Place WithoutUnusedScope(FileDataSource::Place place) {
    if (place.Path.starts_with('/')) place.Scope = StorageScope::Undefined;
    return place;
}

FileDataSource::FileDataSource(std::string identifier, Make make, Place newPlace)
    : IDataSource(std::move(identifier), make), place(WithoutUnusedScope(std::move(newPlace))) {
    if (Base::Trim(place.Path).empty()) throw std::invalid_argument("path");
    if (!place.Storage) throw std::invalid_argument("storage");
    if (!place.Serializer) throw std::invalid_argument("serializer");
}

std::string FileDataSource::GetAbsolutePath(DataSourceFileKind kind) const {
    if (absolutePath.empty())
        absolutePath = place.Scope == StorageScope::Undefined
                           ? place.Path
                           : place.Storage->GetRootPath(place.Scope) + "/" + place.Path;
    if (place.BackupMode == DataSourceBackupMode::Disabled || kind == DataSourceFileKind::Actual) return absolutePath;
    const std::filesystem::path path(absolutePath);
    const char* const suffix = kind == DataSourceFileKind::Backup ? "_bak" : "_tmp";
    return (path.parent_path() / (path.stem().string() + suffix + path.extension().string())).string();
}

bool FileDataSource::Exists(DataSourceFileKind kind) const { return place.Storage->FileExists(GetAbsolutePath(kind)); }
bool FileDataSource::IsExists() const {
    return Exists(DataSourceFileKind::Actual) || Exists(DataSourceFileKind::Backup);
}

void FileDataSource::Delete(DataSourceFileKind kind) { place.Storage->DeleteFile(GetAbsolutePath(kind)); }
void FileDataSource::Delete() {
    for (const auto kind : {DataSourceFileKind::Temp, DataSourceFileKind::Actual, DataSourceFileKind::Backup})
        Delete(kind);
}

std::unique_ptr<DataModel> FileDataSource::ReadFile(DataSourceFileKind kind) const {
    const std::string path = GetAbsolutePath(kind);
    if (!place.Storage->FileExists(path)) return nullptr;
    std::optional<std::string> data;
    Try("Failed to load file '" + path + "'", [&] { data = place.Storage->OpenFile(path); });
    return Read(data, *place.Serializer, "file '" + path + "'");
}

std::unique_ptr<DataModel> FileDataSource::Peek(DataSourceFileKind kind) const {
    auto read = ReadFile(kind);
    if (read) read->OnAfterLoad();
    return read;
}

std::unique_ptr<DataModel> FileDataSource::LoadDataModel() const {
    auto read = ReadFile(DataSourceFileKind::Actual);
    const bool hasBackup = place.BackupMode == DataSourceBackupMode::KeepPreviousCopy;
    return read || !hasBackup ? std::move(read) : ReadFile(DataSourceFileKind::Backup);
}

bool FileDataSource::SaveDataModel(const DataModel& saved) {
    using enum DataSourceFileKind;
    const std::string actual = GetAbsolutePath(Actual), temporary = GetAbsolutePath(Temp);
    IFileSystemStorage& files = *place.Storage;
    std::string data;
    if (!Try("Failed to serialize object to file '" + temporary + "'",
             [&] { data = place.Serializer->Serialize(saved); }) ||
        !Try("Failed to save file '" + temporary + "'", [&] { files.CreateFile(temporary, data); }))
        return false;
    if (temporary == actual) return true; // without backups, the file itself was written
    if (files.FileExists(actual)) {
        Delete(Backup);
        files.MoveFile(actual, GetAbsolutePath(Backup));
    }
    files.MoveFile(temporary, actual);
    return true;
}

KeyDataSource::KeyDataSource(std::string identifier, Make make, Place newPlace)
    : IDataSource(std::move(identifier), make), place(std::move(newPlace)) {
    if (Base::Trim(place.Key).empty()) throw std::invalid_argument("key");
    if (!place.Storage) throw std::invalid_argument("storage");
    if (!place.Serializer) throw std::invalid_argument("serializer");
}

std::unique_ptr<DataModel> KeyDataSource::Peek() const {
    auto read = LoadDataModel();
    if (read) read->OnAfterLoad();
    return read;
}

std::unique_ptr<DataModel> KeyDataSource::LoadDataModel() const {
    const std::string origin = "data by key '" + place.Key + "'";
    std::unique_ptr<DataModel> read;
    Try("Failed to deserialize object from " + origin, [&] {
        auto data = place.Storage->TryGetValue(place.Key);
        if (data && !place.Serializer->IsText()) data = Engine::FromBase64(*data).value_or("");
        read = Read(data, *place.Serializer, origin);
    });
    return read;
}

bool KeyDataSource::SaveDataModel(const DataModel& saved) {
    return Try("Failed to serialize object for key '" + place.Key + "'", [&] {
        std::string data = place.Serializer->Serialize(saved);
        place.Storage->Set(place.Key, place.Serializer->IsText() ? std::move(data) : Engine::ToBase64(data));
        place.Storage->Save();
    });
}

// --- storage service

void DataSourceHub::Add(std::shared_ptr<IDataSource> dataSource) {
    const std::string& identifier = dataSource->Identifier;
    if (!dataSources.try_emplace(identifier, dataSource).second)
        throw std::invalid_argument("There is a data source of this name already: " + identifier);
}

IDataSource* DataSourceHub::GetDataSource(const std::string& identifier) const {
    const auto found = dataSources.find(identifier);
    return found == dataSources.end() ? nullptr : found->second.get();
}

IDataSource* DataSourceHub::Checked(IDataSource* source, Base::TypeKey type) {
    if (source && source->DataModelType() != type)
        throw std::logic_error(
            Base::Format("Unable to reinterpret a data source of type {0} as data source of type {1}",
                         source->DataModelType().Name(), type.Name()));
    return source;
}

void DataSourceHub::ForEach(const char* methodName, const std::function<void(IDataSource&)>& action) {
    std::vector<std::exception_ptr> errors;
    for (auto& [identifier, source] : dataSources) try {
            action(*source);
        } catch (...) {
            errors.push_back(std::current_exception());
        }
    if (!errors.empty())
        throw AggregateException("One or more exceptions occurred in method '" + std::string(methodName) + "'.",
                                 std::move(errors));
}

void DataSourceHub::SaveAll() {
    ForEach("SaveAll", [](IDataSource& source) { source.Save(); });
}
void DataSourceHub::CloseAll(bool save) {
    ForEach("CloseAll", [save](IDataSource& source) { source.Close(save); });
}
void DataSourceHub::DeleteAll() {
    ForEach("DeleteAll", [](IDataSource& source) { source.Delete(); });
}

StorageService& StorageService::Instance() {
    const AppHost* const host = AppHost::Instance();
    if (!host) throw std::logic_error("There is no application host that runs");
    return host->StorageService();
}

/// Returns the path that the phone names for the game's files, or `defaultPath` where there is no Java.
static std::string PathOnPhone(const std::string& method, const std::string& defaultPath) {
    const auto result =
        App().The<General::AndroidJava>().callStatic("org.vorrel.foundation.storage.StorageService", method, {});
    const auto* path = std::get_if<std::string>(&result);
    return path ? *path : defaultPath;
}

std::string StorageService::GetScopeLocation(StorageScope scope) {
    const std::string& root = App().settings.dataFolder;
    switch (scope) {
    case StorageScope::Roaming: return PathOnPhone("getInternalStoragePath", root) + "/Roaming";
    case StorageScope::Local: return PathOnPhone("getInternalStoragePath", root) + "/Local";
    case StorageScope::Cache: return PathOnPhone("getCacheStoragePath", root + "/cache");
    case StorageScope::Undefined: break;
    }
    throw std::logic_error("Unable to determine a root path for storage scope '$" + Base::NameOf(scope) + "'");
}

Engine::Routine StorageServicePlugin::ConfigureAsync(AppHost& host) {
    host.ServiceContainer()
        .CreateService<StorageService>()
        .BindTo<StorageService>(General::ServiceBindingOptions::Exclusive)
        .AsSingleton();
    co_return;
}

Engine::Routine StorageServicePlugin::RunAsync(AppHost& host) {
    StorageService& service = host.StorageService();
    static_cast<StorageServiceConfig&>(service) = Config;
    host.AppLifecycleDispatcher().Add(service, AppHostLayer::PostInternal, -1000);
    co_return;
}

CommonAppHostBuilder& ConfigureStorageService(CommonAppHostBuilder& builder,
                                              const std::function<void(StorageServiceConfig&)>& action) {
    if (auto* const plugin = builder.GetPlugin<StorageServicePlugin>()) action(plugin->Config);
    return builder;
}

} // namespace Modules::Vorrel::Storage
