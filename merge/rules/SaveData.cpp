/*
 * Converts merge boards and saves between records and JSON in which each record is named by its
 * type. Writing turns the record into a tree, then Combine() adds to each item one list with all
 * its addons. Reading goes the other way: Distribute() splits that list before the fields are
 * filled, because ObjectData knows only one list per kind. Both directions share the type names
 * from Types(). ReadStartBoard() builds a new player's save on top of this.
 */
#include "merge/rules/SaveData.h"

#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"

#include <algorithm>

namespace MergeGame {

void ObjectData::Describe(Base::Fields& f) {
    f("Stage", Stage)("Type", Type);
    // Writes or reads one list per kind, in the order of the tuple. A kind added to the tuple is
    // included here, in Types() and in AddonLists without further changes, but needs its own
    // `Key`.
    std::apply([&f]<class... Data>(std::vector<Data>&... lists) { (f(Data::Key, lists), ...); }, addons);
}

// Negative positions are ruled out before the casts to unsigned. `x` is checked against the length
// of its own row, not Width(), so rows may differ in length.
const CellData* BoardData::GetCell(int x, int y) const {
    if (x < 0 || y < 0 || y >= Height()) return nullptr;
    const auto& row = Cells.Rows[std::size_t(y)].Row;
    return std::size_t(x) < row.size() && row[std::size_t(x)] ? &*row[std::size_t(x)] : nullptr;
}

void MergeSaveData::Upgrade() {
    if (Version == CurrentVersion) return;
    if (Board)
        for (auto& row : Board->Cells.Rows)
            for (auto& cell : row.Row)
                if (cell && cell->Object && cell->Object->Type == ObjectType::DefaultObject1Mail)
                    cell->Object->Stage = 0;
    // Set even without a board, so that a second call changes nothing and can't reset mail items
    // that the player has merged since.
    Version = CurrentVersion;
}

namespace BoardSerializer {

using Engine::Json;

namespace {

/// Names a record and a list of such records.
template <class Record, class Entry = Record>
void AddType(Engine::JsonTypes& names, const std::string& name) {
    names.Add<Record>(name).template Add<std::vector<Entry>>(name + "[]");
}

const Engine::JsonTypes& Types() {
    static const auto types = [] {
        Engine::JsonTypes names;
        const std::string data = "MergeGame.Data.", addons = "MergeGame.ObjectsAddons.Data.";
        AddType<MergeSaveData>(names, data + "MergeSaveData");
        AddType<BoardData>(names, data + "BoardData");
        AddType<BoardData::GridInfo>(names, data + "CellDataGridInfo");
        AddType<BoardData::RowInfo>(names, data + "CellDataGridRowInfo");
        // Rows hold optional cells because of the holes, so the list type differs from that of the
        // other records.
        AddType<CellData, std::optional<CellData>>(names, data + "CellData");
        AddType<ObjectData>(names, data + "ObjectData");
        AddType<ObjectBlockerData>(names, data + "ObjectBlockerData");
        AddType<TutorialsData>(names, data + "TutorialsData");
        AddType<TutorialsData::TutorialsSave>(names, data + "TutorialsSave");
        AddType<TutorialsData::TutorFlowInfo>(names, data + "TutorialsSave+TutorFlowInfo");
        AddType<KnownChainObjectsData>(names, "MergeGame.KnownChainObjects.Data.KnownChainObjectsData");
        AddType<KnownObjectInfo>(names, "MergeGame.KnownChainObjects.Data.KnownObjectInfo");
        AddType<ScriptedIndexerData>(names, "MergeGame.Helpers.ScriptedIndexerData");
        AddType<MultiMergeAddonData::MergeTargetInfo>(names, addons + "MultiMergeAddonData+MergeTargetInfo");
        // The empty ObjectData only supplies the types of the tuple. The names of the addon
        // structs become part of the JSON, so renaming a struct changes the format.
        std::apply(
            [&]<class... Data>(const std::vector<Data>&...) {
                (AddType<Data>(names, addons + std::string(Base::TypeName<Data>())), ...);
            },
            ObjectData().addons);
        names.assembly = "Merge.Core";
        return names;
    }();
    return types;
}

/// For each kind of addon: the name of its record, and that of its list in an item.
constexpr auto AddonLists = []<class... Data>(std::type_identity<std::tuple<std::vector<Data>...>>) {
    return std::array{std::pair(Base::TypeName<Data>(), Data::Key)...};
}(std::type_identity<decltype(ObjectData::addons)>());
constexpr const char* CombinedList = "AddonsData"; // all addons in one list; only in designers' boards

// Accepts a list wrapped in an object with its type as well as a plain one.
const std::vector<Json>& EntriesOf(const Json& list) { return (list.IsObject() ? list["$values"] : list).Entries(); }

/// Returns a copy of the tree in which `change` was applied to every object.
template <class Change>
Json ForObjects(const Json& json, Change&& change) {
    if (json.IsList()) {
        Json list = Json::List();
        for (const Json& entry : json.Entries()) list.Add(ForObjects(entry, change));
        return list;
    }
    if (!json.IsObject()) return json;
    Json object = Json::Object();
    // Inner objects are changed before the one that holds them, so members that `change` adds are
    // not visited again.
    for (const auto& [name, value] : json.Members()) object.Append(name, ForObjects(value, change));
    change(object);
    return object;
}

void Combine(Json& item) {
    // The list of the first kind, "B", marks an object as an item; all other objects stay as they
    // are.
    if (!item.Has(AddonLists[0].second)) return;
    Json combined = Json::List();
    for (const auto& [kind, list] : AddonLists)
        for (const Json& addon : EntriesOf(item[std::string_view(list)])) combined.Add(Json(addon));
    const std::string type = "MergeGame.ObjectsAddons.Data.IAddonData[], " + Types().assembly;
    // The single lists stay in the item next to the combined one. When the text is read again, the
    // combined one wins.
    item.Append(CombinedList, Json::Object({{"$type", type}, {"$values", std::move(combined)}}));
}

/// Splits the combined list, if there is one. It replaces the lists of the single kinds.
void Distribute(Json& item) {
    const Json combined = item[std::string_view(CombinedList)];
    // Without a combined list, the single lists are kept as they were read.
    if (!combined.IsObject() && !combined.IsList()) return;
    for (const auto& [kind, list] : AddonLists) {
        Json entries = Json::List();
        // The dot and the comma make the whole name match: "SpawnerAddonData" is also the end of
        // "DelayedSpawnerAddonData", but there no dot comes before it. An addon of an unknown type
        // ends up in no list.
        for (const Json& addon : EntriesOf(combined))
            if (addon["$type"].Text().find("." + std::string(kind) + ",") != std::string::npos)
                entries.Add(Json(addon));
        item.Set(list, std::move(entries));
    }
}

template <class Record>
std::optional<Record> Read(std::string_view text) {
    if (text.empty()) return {};
    Record record;
    auto json = Json::Parse(text);
    // A syntax error and a field that can't be read end in the same result, so both are logged
    // below and a half-filled record is never returned.
    const auto result =
        json ? Engine::FromJson(ForObjects(*json, Distribute), record, {.ignoreCase = true, .types = &Types()})
             : Base::Result<>(json.GetError());
    if (result) return record;
    Engine::Log::Error("The merge board cannot be read: " + result.GetError().text);
    return {};
}

template <class Record>
std::string Write(const Record& record) {
    return ForObjects(Engine::ToJson(record, {.types = &Types()}), Combine).ToText();
}

} // namespace

std::string SerializeBoardData(const BoardData& board) { return Write(board); }
std::string SerializeSave(const MergeSaveData& save) { return Write(save); }
std::optional<BoardData> DeserializeBoardData(std::string_view text) { return Read<BoardData>(text); }
std::optional<MergeSaveData> DeserializeSave(std::string_view text) { return Read<MergeSaveData>(text); }

std::optional<MergeSaveData> ReadStartBoard(const std::string& config) {
    // The name comes from the server, so it must be checked before it becomes a path.
    const bool isSafe = std::ranges::all_of(Base::Split(config, "/"), Engine::Files::IsName);
    const std::string path = Engine::App().settings.contentFolder + "/configs/" + config + ".json";
    // A name that fails the check is not read and ends in the same error as a missing file.
    const auto text = isSafe ? Engine::Files::Read(path) : std::nullopt;
    auto board = text ? DeserializeBoardData(*text) : std::nullopt;
    // The save gets the current version, so Upgrade() leaves the stages of mail items on a
    // designed board alone. Width() looks at the first row only, so a board whose first row is
    // empty is refused.
    if (board && board->Width() > 0) return MergeSaveData{MergeSaveData::CurrentVersion, std::move(board)};
    Engine::Log::Error("There is no board in " + config);
    return {};
}

} // namespace BoardSerializer

} // namespace MergeGame
