/*
 * Holds the records of the save in memory, at most one for each name, and converts them to and
 * from the text in the SaveFile. Loading parses the text, creates each record by its name and
 * version, migrates it step by step to the newest version and puts it in place. Saving joins the
 * records' cached texts; marking a record drops its cached text, so a change that isn't marked may
 * not reach the file. Removed records stay as objects, reset and flagged as outside the save, so
 * that references to them remain valid. Locks block saving and deleting.
 */
#include "app/storage/StorageManager.h"

#include "app/storage/CommonStorage.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "online/network/Packing.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/BuildInfo.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Dodi {

using Base::Format;
using Engine::Json;
namespace Log = Engine::Log;

namespace {
constexpr const char* VersionName = "Version";
// The manager that was created last. The destructor clears it only if it still points to that same
// manager, so an older one can go without cutting off its successor.
StorageManager* instance = nullptr;
} // namespace

StorageManager::StorageManager(SaveFile file) : file(std::move(file)) { instance = this; }
StorageManager::~StorageManager() {
    if (instance == this) instance = nullptr;
}

// --- classes of records

void StorageManager::Register(Base::TypeKey key, const Type& type) {
    // A class whose name and version are already taken isn't added to typesByClass either, so
    // asking for its record later throws.
    if (!types[type.name].emplace(type.version, type).second)
        return Log::Error(Format("Error registered '{0}' storage. Version={1} already added", type.name, type.version));
    typesByClass.emplace(key, type);
}

int StorageManager::GetStorageActualVersion(std::string_view typeName) const {
    const auto versions = types.find(typeName);
    // The versions are sorted, so the last is the newest: with 1, 2 and 3 registered, the result
    // is 3. An unknown name gives -1, which is below any registered version.
    return versions == types.end() ? -1 : versions->second.rbegin()->first;
}

auto StorageManager::FindType(std::string_view name, int version) const -> const Type* {
    const auto versions = types.find(name);
    if (versions == types.end()) return nullptr;
    const auto type = versions->second.find(version);
    return type == versions->second.end() ? nullptr : &type->second;
}

auto StorageManager::ActualType(Base::TypeKey key, std::string_view refusal) const -> const Type* {
    const auto found = typesByClass.find(key);
    // An unregistered class is a programming error and throws, while a registered but outdated one
    // is only logged with `refusal` and gives null.
    if (found == typesByClass.end()) throw std::logic_error(Format("{0} is not registered as a storage", key.Name()));
    const Type& type = found->second;
    if (type.version == GetStorageActualVersion(type.name)) return &type;
    Log::Error(Format(refusal, type.name, type.version));
    return nullptr;
}

// --- records

StorageItem* StorageManager::Find(Base::TypeKey key) {
    const Type* type = ActualType(key, "Trying to get '{0}' save storage with not actual version={1}");
    const auto entry = type ? items.find(type->name) : items.end();
    // An entry can exist without being part of the save, after a removal, or can hold only the
    // text of a record that couldn't be read. Both count as not found.
    return entry != items.end() && entry->second.isInSave ? entry->second.item.get() : nullptr;
}

StorageItem* StorageManager::TryFindOrCreate(Base::TypeKey key) {
    const Type* type = ActualType(key, "Trying to get or create '{0}' save storage with not actual version={1}");
    if (!type) return nullptr;
    const auto entry = items.find(type->name);
    // An entry without an object holds just the text of an unknown version; Put replaces that text
    // with a new record.
    if (entry == items.end() || !entry->second.item) return &Put(*type, type->make());
    if (!std::exchange(entry->second.isInSave, true)) entry->second.json.clear();
    return entry->second.item.get(); // it was reset when it was removed, and may have been changed since
}

StorageItem& StorageManager::FindOrCreate(Base::TypeKey key) {
    if (StorageItem* item = TryFindOrCreate(key)) return *item;
    throw std::logic_error(Format("{0} is an older version of its storage, and can't be created any more", key.Name()));
}

// The returned reference is to the object that the entry owns. If there was one already, only the
// contents of `item` move into it, and `item` itself is discarded.
StorageItem& StorageManager::Put(const Type& type, std::unique_ptr<StorageItem> item) {
    Entry& entry = items.try_emplace(std::string(type.name)).first->second;
    if (entry.item)
        type.move(*entry.item, *item); // other objects may refer to the record
    else
        entry.item = std::move(item);
    entry.isInSave = true;
    entry.json.clear();
    return *entry.item;
}

// Null removes the record from the save. Null is also returned then, just as for an outdated
// class, but only the removal raises StorageChanged. Nothing is marked for saving here.
StorageItem* StorageManager::Set(Base::TypeKey key, std::unique_ptr<StorageItem> item) {
    const Type* type = ActualType(key, "Trying to set '{0}' storage with not actual version={1}");
    if (!type) return nullptr;
    StorageItem* const set = item ? &Put(*type, std::move(item)) : nullptr;
    if (!set) {
        if (const auto entry = items.find(type->name); entry != items.end()) entry->second.isInSave = false;
        ResetMissing();
    }
    StorageChanged.Raise();
    return set;
}

void StorageManager::MarkForSaving(Base::TypeKey key) {
    // Marking a record that isn't in the save creates it or brings it back.
    if (!TryFindOrCreate(key)) return;
    items.find(typesByClass.at(key).name)->second.json.clear();
    MarkForSaving();
}

void StorageManager::MarkForSaving(const StorageItem& record) {
    // The record is recognized by its address. A copy matches no entry, and then no cached text is
    // dropped.
    for (auto& [name, entry] : items)
        if (entry.item.get() == &record) {
            entry.isInSave = true;
            entry.json.clear();
        }
    MarkForSaving();
}

void StorageManager::MarkForSaving() {
    // Set before the check for silence, so that a mark during FormatJson or from within a
    // subscriber is noted even though no signal goes out. The silence also keeps a subscriber that
    // marks something from raising the signal endlessly.
    isMarked = true;
    if (isMarkSilent) return;
    isMarkSilent = true;
    StorageMarkedForSaving.RaiseGuarded([] { Engine::Log::Exception("a subscriber to StorageMarkedForSaving"); });
    isMarkSilent = false;
}

void StorageManager::InvalidateCache() {
    // Entries without an object keep their text, as it is the only copy of their data.
    for (auto& [name, entry] : items)
        if (entry.item) entry.json.clear();
    MarkForSaving();
}

void StorageManager::Clear() {
    for (auto& [name, entry] : items) {
        entry.isInSave = false;
        // With the text gone, a record of an unknown version is dropped for good. Texts of the
        // other entries may stay, because they are cleared when the record returns to the save.
        if (!entry.item) entry.json.clear();
    }
    ResetMissing();
    StorageChanged.Raise();
}

// Moves a fresh record into each object that is outside the save, so whoever still refers to it
// sees default values instead of the previous player's.
void StorageManager::ResetMissing() {
    for (auto& [name, entry] : items)
        if (const Type* type = FindType(name, GetStorageActualVersion(name)); type && entry.item && !entry.isInSave)
            type->move(*entry.item, *type->make());
}

bool StorageManager::IsEmpty() const {
    return std::ranges::none_of(items, [](auto& item) { return item.second.isInSave; });
}

// --- the text of the save

static std::string FormatRecord(StorageItem& item, int version) {
    Json json = Engine::ToJson(item);
    // Added after the fields, at the same level, so a record can't have a field of its own with
    // this name.
    json.Set(VersionName, version);
    return json.ToText();
}

std::string StorageManager::FormatJson() {
    // Subscribers mark the records that they update for this text. This must not raise StorageMarkedForSaving.
    const bool wasSilent = std::exchange(isMarkSilent, true);
    Formatting.RaiseGuarded([] { Engine::Log::Exception("a subscriber to StorageManager::Formatting"); });
    isMarkSilent = wasSilent;
    std::string text = "{";
    for (auto& [name, entry] : items) {
        if (!entry.isInSave) continue;
        // Debug builds format each cached record again to find changes that nobody marked. This
        // only warns: the outdated text is still what gets written.
        if (Modules::General::BuildInfo::IsDebugBuild && !entry.json.empty() && entry.item &&
            FormatRecord(*entry.item, GetStorageActualVersion(name)) != entry.json)
            Log::Warning(Format("{0} was changed and not marked for saving", name));
        // An empty text means that the record is new or was marked. An entry without an object has
        // the text that ReplaceRecords gave it, so there is an object to format here.
        if (entry.json.empty()) entry.json = FormatRecord(*entry.item, GetStorageActualVersion(name));
        if (text.size() > 1) text += ',';
        text += Json(name).ToText() + ":" + entry.json;
    }
    return text + '}';
}

/// Returns nullopt if the text is no save. A save has at least one record, and each record has a version.
static std::optional<Json> ParseSave(const std::string& text) {
    // {"Common":{"Version":1}} passes, while {} and {"Common":{}} don't. One record without an
    // integer version makes the whole text invalid.
    auto document = Json::Parse(text);
    const auto isRecord = [](const Json::Member& member) {
        return member.value[VersionName].GetKind() == Json::Kind::Integer;
    };
    if (!document || document->Members().empty() || !std::ranges::all_of(document->Members(), isRecord)) return {};
    return *std::move(document);
}

// Changes nothing in the manager, so a caller can look at the result and still refuse it. A record
// of an unknown type has no object but keeps its text, and therefore doesn't make the save
// incomplete; one that could be filled only in part does.
auto StorageManager::Read(const Json& document) const -> ReadSave {
    ReadSave save;
    for (auto& [name, json] : document.Members()) {
        const int version = static_cast<int>(json[VersionName].Integer());
        const Type* type = FindType(name, version);
        auto& record =
            save.records.emplace_back(ReadRecord{name, json.ToText(), version, type ? type->make() : nullptr});
        if (!type) {
            Log::Error(Format("Storage type not found! Storage type name '{0}' version='{1}'", name, version));
        } else if (const auto filled = Engine::FromJson(json, *record.item); !filled) {
            Log::Warning(Format("Can't populate save storage item for '{0}'\n{1}", name, filled.GetError().ToText()));
            save.isComplete = false;
        }
    }
    return save;
}

void StorageManager::ReplaceRecords(ReadSave save, const std::string& text) {
    // Every record leaves the save first, and those found in the new one return below.
    // ResetMissing then handles the rest, including records whose migration failed.
    for (auto& [name, entry] : items) entry.isInSave = false;
    for (auto& [name, json, version, item] : save.records) {
        if (item) {
            if (auto latest = Migrate(name, version, std::move(item)))
                Put(*FindType(name, GetStorageActualVersion(name)), std::move(latest));
        } else if (Entry& entry = items.try_emplace(name).first->second; !entry.item) {
            // Maybe of a newer version of the game. It stays in the file until this version has a record with the same
            // name.
            entry.json = std::move(json);
            entry.isInSave = true;
        }
    }
    ResetMissing();
    StorageLoaded.Raise(text);
}

// Takes any valid save, even an incomplete one or one of a later version, and keeps no copy of the
// file. TakeOver is the way with checks.
bool StorageManager::ParseJson(const std::string& text) {
    const auto document = ParseSave(text);
    if (document) ReplaceRecords(Read(*document), text);
    return document.has_value();
}

bool StorageManager::IsOfLaterVersion(const Json& document) const {
    return std::ranges::any_of(document.Members(), [this](const Json::Member& record) {
        const int currentVersion = GetStorageActualVersion(record.name);
        // With version 3 as the newest, a record of version 4 is later. Names that aren't
        // registered at all don't count.
        return currentVersion >= 0 && record.value[VersionName].Integer() > currentVersion;
    });
}

// All refusals come before the first change, so the current records survive them. Each name in
// `needed` must be present in a version that is registered here; `hasNothingToLose` also admits a
// save with records that could be read only in part.
auto StorageManager::TakeOver(const std::string& text, std::span<const std::string_view> needed, bool hasNothingToLose)
    -> Takeover {
    const auto document = ParseSave(text);
    if (!document) return Takeover::Useless;
    if (IsOfLaterVersion(*document)) return Takeover::OfLaterVersion;
    auto save = Read(*document);
    const auto hasRecord = [&](std::string_view name) {
        const auto record = std::ranges::find(save.records, name, &ReadRecord::name);
        return record != save.records.end() && record->item;
    };
    if (!std::ranges::all_of(needed, hasRecord) || !(save.isComplete || hasNothingToLose)) return Takeover::Useless;
    std::size_t size = 0; // a short text may become too large to be read again
    for (const ReadRecord& record : save.records)
        if (record.item) size += FormatRecord(*record.item, record.version).size();
    if (size > ZephOnline::GZIPCompression::MaxBytes) return Takeover::Useless;
    // The file still holds the previous progress, and the next Save would overwrite it.
    file.KeepReplaced();
    ReplaceRecords(std::move(save), text);
    return Takeover::Done;
}

std::unique_ptr<StorageItem> StorageManager::Migrate(std::string_view name, int version,
                                                     std::unique_ptr<StorageItem> item) {
    // Goes up one version at a time: a Sample of version 1 becomes 2, then 3. If a class in
    // between isn't registered or refuses, the whole record is given up. One that is already up to
    // date passes through unchanged.
    for (const int actual = GetStorageActualVersion(name); version < actual; ++version) {
        const Type* next = FindType(name, version + 1);
        auto newer = next ? next->make() : nullptr;
        if (!newer || !newer->MigrateFormPrevVersion(*this, *item)) {
            Log::Error(Format("Migration error: can't migrate '{0}' storage form version={1} to version {2}", name,
                              version, version + 1));
            return nullptr;
        }
        item = std::move(newer);
    }
    return item;
}

// --- the file

bool StorageManager::Load() {
    // ParseSave serves as the test, so a correctly signed file whose text is no save makes
    // SaveFile turn to the backup.
    const std::string text = file.Load([](const std::string& found) { return ParseSave(found).has_value(); });
    const auto document = ParseSave(text);
    if (!document) return false;
    auto save = Read(*document);
    const std::string writtenBy = (*document)[CommonStorage::StorageTypeName]["ApplicationVersion"].Text();
    const bool isSameVersion = writtenBy == Modules::General::TargetSettings::Instance().versionName;
    isOfLaterVersion = !isSameVersion && IsOfLaterVersion(*document);
    // The records are loaded nevertheless, but the lock keeps this version of the game from
    // overwriting a file that it doesn't fully understand.
    if (isOfLaterVersion)
        Lock("a later version");
    else if (!save.isComplete)
        file.KeepReplaced(); // what can't be read will be missing in the next save
    ReplaceRecords(std::move(save), text);
    return true;
}

bool StorageManager::Save() {
    // An empty save would be refused by ParseSave when it is loaded again, so it isn't written at
    // all.
    if (IsEmpty() || !locks.empty()) {
        Log::Warning(IsEmpty() ? "Can't save storage because it's empty" : "Can't save storage because it's locked");
        return false;
    }
    const std::string text = FormatJson();
    // After a failed write the mark stays, and Flush tries again. It is cleared before
    // StorageSaved is raised, so changes that a subscriber marks there wait for the next save.
    isMarked = !file.Save(text);
    if (isMarked) return false;
    Log::Message("##### Game storage saved!");
    StorageSaved.Raise(text);
    return true;
}

/// Exceptions, such as for lack of memory, are only logged.
void StorageManager::Flush() {
    // Tests the same conditions as Save beforehand, so frequent calls neither write without need
    // nor fill the log with warnings.
    if (isMarked && locks.empty() && !IsEmpty()) Engine::Guarded("the save", [this] { Save(); });
}

void StorageManager::DeleteFiles() {
    if (!locks.empty()) return Log::Warning("Can't delete storage because it's locked");
    Clear();
    file.Delete();
    StorageDeleted.Raise();
}

void StorageManager::Delete() {
    DeleteFiles();
    // DeleteFiles doesn't report whether it was refused, so the locks are checked again: a player
    // whose save is still there isn't forgotten.
    if (locks.empty()) PlayerForgotten.Raise();
}

bool StorageManager::Unlock(const std::string& key) {
    const auto lock = locks.find(key);
    if (lock == locks.end()) {
        Log::Warning(Format("Key '{0}' for storage saving lock can't be found!", key));
        return false;
    }
    // Locks are counted by key: a count of 2 needs two calls before the key is gone, and a single
    // remaining key is enough to block saving.
    if (--lock->second == 0) locks.erase(lock);
    return true;
}

// --- Storage

StorageManager* Storage::Instance() { return instance; }

// For callers that can't do without a manager. Save and Flush below simply do nothing if there is
// none.
StorageManager& Storage::Required() {
    return instance ? *instance : throw std::logic_error("The StorageManager has not been created yet");
}

void Storage::Save() {
    if (instance) instance->Save();
}

void Storage::Flush() {
    if (instance) instance->Flush();
}

} // namespace Dodi
