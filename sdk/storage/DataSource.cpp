/*
 * Ties a data model to its stored form. Load asks the concrete source for a stored model and makes
 * a new one if there is none; Save turns the model into JSON, as text or BSON, and hands the bytes
 * to the concrete source. Files and key-value stores differ in how they fetch and put down these
 * bytes, but both decode them with Read. The source owns the model, and the model points back to
 * it, so that its own Save and Close end up here.
 */
#include "sdk/storage/DataSource.h"

#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Base64.h"
#include "engine/files/Files.h"
#include "sdk/storage/KeyValueStorage.h"

#include <filesystem>
#include <stdexcept>

namespace Modules::Vorrel {

namespace Files = Engine::Files;
namespace Log = Engine::Log;
using Engine::FileResult;

bool DataModel::Save() { return dataSource && dataSource->Save(); }

// The source destroys this very object, so nothing may touch the model after the call.
void DataModel::Close() {
    if (dataSource) dataSource->Close(true);
}

// --- any place

DataSource::DataSource(DataModelClass modelClass, std::string identifier, DataFormat format)
    : modelClass(modelClass), identifier(identifier.empty() ? std::string(modelClass.name) : std::move(identifier)),
      format(format) {}

// A model that is still loaded is destroyed without being saved.
DataSource::~DataSource() = default;

void DataSource::CheckIs(Base::TypeKey type) const {
    if (type != modelClass.type)
        throw std::logic_error("Unable to reinterpret a data source of type " + std::string(modelClass.type.Name()) +
                               " as data source of type " + std::string(type.Name()));
}

void DataSource::Load() {
    if (model) return;
    auto loaded = LoadDataModel();
    if (!loaded) loaded = modelClass.make();
    // The model has no source yet: inside OnAfterLoad, DataSource() is null and Save() returns
    // false. If the hook throws, the source stays unloaded.
    loaded->OnAfterLoad();
    loaded->dataSource = this;
    model = std::move(loaded);
}

bool DataSource::Save() {
    if (!model) return false;
    model->OnBeforeSave();
    const auto data = Engine::ToJson(*model);
    return SaveDataModel(format == DataFormat::Bson ? data.ToBson() : data.ToText());
}

void DataSource::Close(bool save) {
    if (save) Save();
    model.reset();
}

// Decodes in two stages with different outcomes. Bytes that are no object give null, so that the
// caller can try another place or start anew; an object whose fields fit only in part still gives
// a model, and the error is logged.
std::unique_ptr<DataModel> DataSource::Read(std::string_view bytes, const std::string& place) const {
    const auto data = format == DataFormat::Bson ? Engine::Json::ParseBson(bytes) : Engine::Json::Parse(bytes);
    if (!data || !data->IsObject()) {
        const Base::Error error = data ? Base::Error{"this is no object", ""} : data.GetError();
        Log::Error("Failed to deserialize " + error.Within(place).ToText());
        return nullptr;
    }
    auto read = modelClass.make();
    if (const auto filled = Engine::FromJson(*data, *read, {.replace = true}); !filled)
        Log::Error("Some of the data is left out: " + filled.GetError().Within(place).ToText());
    return read;
}

// --- files

FileSystemDataSource::FileSystemDataSource(DataModelClass modelClass, std::string identifier, std::string path,
                                           DataFormat format, DataSourceBackupMode backupMode)
    : DataSource(modelClass, std::move(identifier), format), path(std::move(path)), backupMode(backupMode) {
    // The parameter of the same name has been moved from, so the member is checked.
    if (this->path.empty()) throw std::invalid_argument("path");
}

std::string FileSystemDataSource::GetAbsolutePath(DataSourceFileKind kind) const {
    if (backupMode == DataSourceBackupMode::Disabled || kind == DataSourceFileKind::Actual) return path;
    const std::filesystem::path actual(path);
    const char* const suffix = kind == DataSourceFileKind::Backup ? "_bak" : "_tmp";
    // stem() cuts off only the last extension: "a.b.dat" becomes "a.b_bak.dat".
    return actual.parent_path() / (actual.stem().string() + suffix + actual.extension().string());
}

bool FileSystemDataSource::Exists(DataSourceFileKind kind) const { return Files::Exists(GetAbsolutePath(kind)); }

void FileSystemDataSource::Delete(DataSourceFileKind kind) { Files::Delete(GetAbsolutePath(kind)); }

std::unique_ptr<DataModel> FileSystemDataSource::ReadFile(DataSourceFileKind kind) const {
    const std::string file = GetAbsolutePath(kind);
    if (!Files::Exists(file)) return nullptr;
    if (const auto bytes = Files::Read(file)) return Read(*bytes, file);
    Log::Error("Failed to load file '" + file + "'");
    return nullptr;
}

std::unique_ptr<DataModel> FileSystemDataSource::Peek(DataSourceFileKind kind) const {
    auto model = ReadFile(kind);
    if (model) model->OnAfterLoad();
    return model;
}

bool FileSystemDataSource::IsExists() const {
    return Exists(DataSourceFileKind::Actual) || Exists(DataSourceFileKind::Backup);
}

void FileSystemDataSource::Delete() {
    for (const auto kind : {DataSourceFileKind::Temp, DataSourceFileKind::Actual, DataSourceFileKind::Backup})
        Delete(kind);
}

std::unique_ptr<DataModel> FileSystemDataSource::LoadDataModel() const {
    if (backupMode == DataSourceBackupMode::Disabled) return ReadFile(DataSourceFileKind::Actual);
    // The temporary file is the only good one when a program dies while it replaces damaged files.
    for (const auto kind : {DataSourceFileKind::Actual, DataSourceFileKind::Backup, DataSourceFileKind::Temp})
        if (auto model = ReadFile(kind)) return model;
    return nullptr;
}

// With backups, the bytes go to the temporary file first, so that the actual one stays whole until
// the new one is complete. If A is stored and B is saved, the temporary file gets B, A moves to
// the backup, then B moves to the actual path. A death between the two moves leaves no actual
// file, and LoadDataModel takes A from the backup. Each step needs the one before it to succeed.
// Without backups the temporary path is the actual path, and the write is all there is.
bool FileSystemDataSource::SaveDataModel(const std::string& bytes) {
    const std::string temp = GetAbsolutePath(DataSourceFileKind::Temp);
    auto result = Files::Write(temp, bytes);
    if (backupMode == DataSourceBackupMode::KeepPreviousCopy) {
        if (result == FileResult::Done && Files::Exists(path))
            result = Files::Move(path, GetAbsolutePath(DataSourceFileKind::Backup));
        if (result == FileResult::Done) result = Files::Move(temp, path);
    }
    if (result != FileResult::Done) Log::Error("Failed to save file '" + path + "'");
    return result == FileResult::Done;
}

// --- stores of texts

KeyValueDataSource::KeyValueDataSource(DataModelClass modelClass, std::string identifier, std::string key,
                                       std::shared_ptr<IKeyValueStorage> storage, DataFormat format)
    : DataSource(modelClass, std::move(identifier), format), key(std::move(key)), storage(std::move(storage)) {
    if (this->key.empty()) throw std::invalid_argument("key");
}

std::unique_ptr<DataModel> KeyValueDataSource::Peek() const {
    auto model = LoadDataModel();
    if (model) model->OnAfterLoad();
    return model;
}

bool KeyValueDataSource::IsExists() const { return storage->ContainsKey(key); }

void KeyValueDataSource::Delete() { storage->Remove(key); }

std::unique_ptr<DataModel> KeyValueDataSource::LoadDataModel() const {
    auto text = storage->TryGetValue(key);
    // Text that is no Base64 becomes empty instead of none, so it goes through Read like other
    // damaged content and does not count as absent.
    if (text && format == DataFormat::Bson) text = Engine::FromBase64(*text).value_or("");
    return text ? Read(*text, key) : nullptr;
}

bool KeyValueDataSource::SaveDataModel(const std::string& bytes) {
    // BSON may hold any bytes, zeros included; Base64 makes them plain text for a store of texts.
    storage->Set(key, format == DataFormat::Bson ? Engine::ToBase64(bytes) : bytes);
    return storage->Save();
}

} // namespace Modules::Vorrel
