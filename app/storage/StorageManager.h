#pragma once

#include "app/storage/SaveFile.h"
#include "app/storage/StorageItem.h"
#include "base/EnumNames.h"
#include "base/OrderedMap.h"
#include "base/Signal.h"
#include "base/TypeKey.h"

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

namespace Engine {
class Json;
}

namespace Dodi {

/// Has all progress of the player: a record for each feature, all of them in one file. A record is changed in place and
/// then marked for saving; the file is written at checkpoints. Records stay where they are in memory, also when a copy
/// from the server takes their place.
class StorageManager {
public:
    explicit StorageManager(SaveFile file);
    StorageManager(const StorageManager&) = delete;
    ~StorageManager();

    /// Whoever keeps some of his progress elsewhere, as a board that is played, puts it into his record now: every text
    /// of a save shows one moment of the whole game.
    Base::Signal<> Formatting;
    /// With the text that is on the disk now, or was read. After the second one, what records hold (not they
    /// themselves) is elsewhere in memory.
    Base::Signal<const std::string&> StorageSaved, StorageLoaded;
    Base::Signal<> StorageChanged, StorageDeleted;
    /// For whoever keeps something for the player elsewhere.
    Base::Signal<> PlayerForgotten;
    /// Not again for records that are marked by those who hear of it.
    Base::Signal<> StorageMarkedForSaving;

    /// Before the file is loaded.
    template <class T>
    void RegisterStorageType() {
        Register(Base::TypeKey::Of<T>(),
                 {T::StorageTypeName, T::StorageVersion,
                  []() -> std::unique_ptr<StorageItem> { return std::make_unique<T>(); },
                  [](StorageItem& to, StorageItem& from) { static_cast<T&>(to) = std::move(static_cast<T&>(from)); }});
    }
    /// -1 for a name that nobody has registered.
    int GetStorageActualVersion(std::string_view typeName) const;

    // --- records, always of the latest version: of an older class there is none

    template <class T>
    T* GetItem() {
        return static_cast<T*>(Find(Base::TypeKey::Of<T>()));
    }
    template <class T>
    T& GetOrCreateItem() {
        return static_cast<T&>(FindOrCreate(Base::TypeKey::Of<T>()));
    }
    template <class T>
    T* SetItem(T item) {
        return static_cast<T*>(Set(Base::TypeKey::Of<T>(), std::make_unique<T>(std::move(item))));
    }
    /// Takes it out of the save.
    template <class T>
    void SetItem(std::nullopt_t) {
        Set(Base::TypeKey::Of<T>(), nullptr);
    }
    /// What was changed and not marked may be missing in the file.
    template <class T>
    void MarkForSaving() {
        MarkForSaving(Base::TypeKey::Of<T>());
    }
    void MarkForSaving(const StorageItem& record);
    void MarkForSaving();

    // --- the whole

    bool Load();
    /// The file was written by a later version of the game. It waits for that one: nothing is written here.
    bool IsOfLaterVersion() const { return isOfLaterVersion; }
    /// Answers whether the file has been written. Without records, or while a lock holds, it is not. Where it could not
    /// be, the next flush tries again.
    bool Save();
    /// Saves if something was marked.
    void Flush();
    /// Has all records written anew.
    void InvalidateCache();
    void Clear();
    /// The files, too: whoever plays here next begins anew.
    void DeleteFiles();
    /// And nothing of it ever comes back to this player.
    void Delete();

    std::string FormatJson();
    /// Takes the records of a text in place of the present ones: they are loaded then. A text that is no save changes
    /// nothing.
    bool ParseJson(const std::string& text);

    /// What can come of a save that was written on another device.
    enum class Takeover { Done, Useless, OfLaterVersion };
    friend ENUM_NAMES(Takeover, Done, Useless, OfLaterVersion);
    /// Takes it over if it has all of these records and this version of the game can use everything in it. The present
    /// save stays under another name. Whoever has none to lose also takes one of which only a part can be read.
    Takeover TakeOver(const std::string& text, std::span<const std::string_view> needed, bool hasNothingToLose);

    /// Nothing is written while somebody holds a lock.
    void Lock(const std::string& key) { ++locks[key]; }
    bool IsLocked() const { return !locks.empty(); }
    bool Unlock(const std::string& key);

private:
    struct Type {
        std::string_view name;
        int version;
        std::unique_ptr<StorageItem> (*make)();
        void (*move)(StorageItem& to, StorageItem& from);
    };
    struct Place {
        std::unique_ptr<StorageItem> item; // none for a record of a class that this version of the game does not know
        bool isThere = false;
        std::string json; // as it was last written; empty when that has changed
    };

    void Register(Base::TypeKey key, const Type& type);
    const Type* FindType(std::string_view name, int version) const;
    /// Null for an older class. The log says so in these words.
    const Type* ActualType(Base::TypeKey key, std::string_view refusal) const;

    StorageItem* Find(Base::TypeKey key);
    StorageItem* TryCreate(Base::TypeKey key);
    StorageItem& FindOrCreate(Base::TypeKey key);
    StorageItem* Set(Base::TypeKey key, std::unique_ptr<StorageItem> item);
    void MarkForSaving(Base::TypeKey key);
    StorageItem& Put(const Type& type, std::unique_ptr<StorageItem> item);

    struct ReadRecord {
        std::string name, json;
        int version;
        std::unique_ptr<StorageItem> item; // none for a class that this version of the game does not know
    };
    struct ReadSave {
        std::vector<ReadRecord> records;
        bool isWhole = true; // all of it could be read
    };
    ReadSave Read(const Engine::Json& document) const;
    bool IsOfLaterVersion(const Engine::Json& document) const;
    void Take(ReadSave save, const std::string& text);

    /// The record in the latest version; none when a step fails.
    std::unique_ptr<StorageItem> Migrate(std::string_view name, int version, std::unique_ptr<StorageItem> item);
    /// Whoever still refers to records that have gone sees them as new ones.
    void EmptyMissing();
    bool IsEmpty() const;

    SaveFile file;
    std::map<std::string_view, std::map<int, Type>> types;
    std::unordered_map<Base::TypeKey, Type> typesByClass;
    Base::OrderedMap<std::string, Place> items;
    std::map<std::string, int> locks;
    bool isMarked = false, isTelling = false, isOfLaterVersion = false;
};

/// The storage of the running game, from anywhere.
class Storage {
public:
    /// Null before the start.
    static StorageManager* Instance();

    template <class T>
    static T* Get() {
        return Instance() ? Instance()->GetItem<T>() : nullptr;
    }
    template <class T>
    static T& GetOrCreate() {
        return Required().GetOrCreateItem<T>();
    }
    template <class T>
    static void MarkForSaving() {
        if (Instance()) Instance()->MarkForSaving<T>();
    }
    static void Save();
    static void Flush();

private:
    static StorageManager& Required();
};

} // namespace Dodi
