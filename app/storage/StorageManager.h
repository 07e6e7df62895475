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

/// The player's save: records for each part of the game, all in one file. A record is changed in place and then marked
/// for saving; the file is written at checkpoints. Records keep their address in memory, even when a save from the
/// server replaces their contents.
class StorageManager {
public:
    explicit StorageManager(SaveFile file);
    StorageManager(const StorageManager&) = delete;
    ~StorageManager();

    /// Raised before the save is written as text. Subscribers that keep some progress elsewhere, such as a board that
    /// is being played, write it to their records now, so that each save shows one moment of the whole game.
    Base::Signal<> Formatting;
    /// Raised with the text that was written or loaded. After StorageLoaded, records have their old addresses, but
    /// pointers to anything inside them are invalid.
    Base::Signal<const std::string&> StorageSaved, StorageLoaded;
    Base::Signal<> StorageChanged, StorageDeleted;
    /// Raised when the player's data is deleted for good. Subscribers delete what they keep outside of the save.
    Base::Signal<> PlayerForgotten;
    /// Raised when a record is marked for saving, but not for records that are marked by its subscribers.
    Base::Signal<> StorageMarkedForSaving;

    /// Must be called before Load().
    template <class T>
    void RegisterStorageType() {
        Register(Base::TypeKey::Of<T>(),
                 {T::StorageTypeName, T::StorageVersion,
                  []() -> std::unique_ptr<StorageItem> { return std::make_unique<T>(); },
                  [](StorageItem& to, StorageItem& from) { static_cast<T&>(to) = std::move(static_cast<T&>(from)); }});
    }
    /// Returns -1 for an unknown name.
    int GetStorageActualVersion(std::string_view typeName) const;

    // --- records, always of the latest version; older classes are refused

    /// Returns null if the save doesn't have the record.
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
    /// Removes the record from the save.
    template <class T>
    void SetItem(std::nullopt_t) {
        Set(Base::TypeKey::Of<T>(), nullptr);
    }
    /// Must be called after a change of the record, or the change may be missing in the file.
    template <class T>
    void MarkForSaving() {
        MarkForSaving(Base::TypeKey::Of<T>());
    }
    void MarkForSaving(const StorageItem& record);
    void MarkForSaving();

    // --- the whole save

    /// Returns false if there is no valid file.
    bool Load();
    /// Returns true if the file was written by a later version of the game. Nothing is written then, so that this
    /// version can still use it.
    bool IsOfLaterVersion() const { return isOfLaterVersion; }
    /// Returns false if the file has not been written: without records, while there is a lock, or after an error. After
    /// an error the next Flush() tries again.
    bool Save();
    /// Saves if anything is marked for saving.
    void Flush();
    /// Marks all records for saving.
    void InvalidateCache();
    void Clear();
    /// Removes all records and deletes the files: the next start begins a new game.
    void DeleteFiles();
    /// Like DeleteFiles(), but also deletes everything that is kept elsewhere for this player (see PlayerForgotten).
    void Delete();

    std::string FormatJson();
    /// Replaces all records by those of a text, as if they had been loaded. Returns false, and changes nothing, if the
    /// text is no save.
    bool ParseJson(const std::string& text);

    /// Result of taking over a save from another device.
    enum class Takeover { Done, Useless, OfLaterVersion };
    friend ENUM_NAMES(Takeover, Done, Useless, OfLaterVersion);
    /// Replaces the save by one from another device, if that has all `needed` records, and if this version of the game
    /// can read all of it. A copy of the present file is kept. With `hasNothingToLose`, a save that can only be read in
    /// part is taken, too.
    Takeover TakeOver(const std::string& text, std::span<const std::string_view> needed, bool hasNothingToLose);

    /// Nothing is written until each lock has been removed with Unlock().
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
    struct Entry {
        std::unique_ptr<StorageItem> item; // null: this version of the game doesn't know the class
        bool isInSave = false;             // the save has the record
        std::string json;                  // text of the record; empty after a change
    };

    void Register(Base::TypeKey key, const Type& type);
    const Type* FindType(std::string_view name, int version) const;
    /// Returns null for an older class, and logs `refusal`.
    const Type* ActualType(Base::TypeKey key, std::string_view refusal) const;

    StorageItem* Find(Base::TypeKey key);
    /// Returns null for an older class.
    StorageItem* TryFindOrCreate(Base::TypeKey key);
    StorageItem& FindOrCreate(Base::TypeKey key);
    StorageItem* Set(Base::TypeKey key, std::unique_ptr<StorageItem> item);
    void MarkForSaving(Base::TypeKey key);
    StorageItem& Put(const Type& type, std::unique_ptr<StorageItem> item);

    struct ReadRecord {
        std::string name, json;
        int version;
        std::unique_ptr<StorageItem> item; // null: this version of the game doesn't know the class
    };
    struct ReadSave {
        std::vector<ReadRecord> records;
        bool isComplete = true; // everything could be read
    };
    ReadSave Read(const Engine::Json& document) const;
    bool IsOfLaterVersion(const Engine::Json& document) const;
    void ReplaceRecords(ReadSave save, const std::string& text);

    /// Converts a record to the latest version. Returns null if a step fails.
    std::unique_ptr<StorageItem> Migrate(std::string_view name, int version, std::unique_ptr<StorageItem> item);
    /// Resets records that the save doesn't have any more, because other objects may still refer to them.
    void ResetMissing();
    bool IsEmpty() const;

    SaveFile file;
    std::map<std::string_view, std::map<int, Type>> types;
    std::unordered_map<Base::TypeKey, Type> typesByClass;
    Base::OrderedMap<std::string, Entry> items;
    std::map<std::string, int> locks;
    /// isMarked: there are changes to save. isMarkSilent: MarkForSaving() does not raise StorageMarkedForSaving.
    bool isMarked = false, isMarkSilent = false, isOfLaterVersion = false;
};

/// Access to the storage of the running game from anywhere.
class Storage {
public:
    /// Returns null before the start.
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
