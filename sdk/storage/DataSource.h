#pragma once

#include "sdk/storage/DataModel.h"

#include <functional>
#include <optional>
#include <string>

namespace Modules::Vorrel {

class IKeyValueStorage;

/// How data are written down: as text or as binary JSON.
enum class DataFormat { Json, Bson };

/// Binds a data model to the place where it is stored. A stored model that cannot be read is replaced by a new one.
class DataSource {
public:
    /// Without an identifier it is the name of the model's class.
    DataSource(DataModelClass modelClass, std::string identifier, DataFormat format);
    DataSource(const DataSource&) = delete;
    virtual ~DataSource();

    const DataModelClass modelClass;
    const std::string identifier;
    const DataFormat format;

    /// None while it is not loaded.
    DataModel* Model() const { return model.get(); }
    /// The same as what it is; to ask for another class is an error.
    template <class T>
    T* Model() const {
        CheckIs(Base::TypeKey::Of<T>());
        return static_cast<T*>(model.get());
    }
    void CheckIs(Base::TypeKey type) const;

    bool IsLoaded() const { return model != nullptr; }
    /// A model that is loaded already stays.
    void Load();
    /// False also when nothing is loaded.
    bool Save();
    /// The model goes, saved or not.
    void Close(bool save);

    /// Whether anything is stored.
    virtual bool IsExists() const = 0;
    /// What is stored goes; a loaded model stays and can be saved again.
    virtual void Delete() = 0;

protected:
    /// None when nothing usable is stored.
    virtual std::unique_ptr<DataModel> LoadDataModel() const = 0;
    virtual bool SaveDataModel(const std::string& bytes) = 0;

    /// `place` is for the log.
    std::unique_ptr<DataModel> Read(std::string_view bytes, const std::string& place) const;

private:
    std::unique_ptr<DataModel> model;
};

enum class DataSourceFileKind { Actual, Backup, Temp };
enum class DataSourceBackupMode { Disabled, KeepPreviousCopy };

/// Keeps a model in a file and, if so wanted, the file of the last save but one next to it. Whenever the program dies,
/// either the old or the new state can be loaded.
class FileSystemDataSource : public DataSource {
public:
    FileSystemDataSource(DataModelClass modelClass, std::string identifier, std::string path,
                         DataFormat format = DataFormat::Bson,
                         DataSourceBackupMode backupMode = DataSourceBackupMode::KeepPreviousCopy);

    const std::string path;
    const DataSourceBackupMode backupMode;

    /// "Settings.dat" has "Settings_bak.dat" and, during a save, "Settings_tmp.dat" beside it. Without backups every
    /// kind means the one file.
    std::string GetAbsolutePath(DataSourceFileKind kind) const;
    bool Exists(DataSourceFileKind kind) const;
    /// A look at what is stored there, or none. The model has no source.
    std::unique_ptr<DataModel> Peek(DataSourceFileKind kind) const;
    void Delete(DataSourceFileKind kind);

    bool IsExists() const override;
    void Delete() override;

protected:
    std::unique_ptr<DataModel> LoadDataModel() const override;
    bool SaveDataModel(const std::string& bytes) override;

private:
    std::unique_ptr<DataModel> ReadFile(DataSourceFileKind kind) const;
};

/// Keeps a model under a key of a store of texts.
class KeyValueDataSource : public DataSource {
public:
    KeyValueDataSource(DataModelClass modelClass, std::string identifier, std::string key,
                       std::shared_ptr<IKeyValueStorage> storage, DataFormat format = DataFormat::Json);

    const std::string key;

    std::unique_ptr<DataModel> Peek() const;
    bool IsExists() const override;
    void Delete() override;

protected:
    std::unique_ptr<DataModel> LoadDataModel() const override;
    bool SaveDataModel(const std::string& bytes) override;

private:
    const std::shared_ptr<IKeyValueStorage> storage;
};

} // namespace Modules::Vorrel
