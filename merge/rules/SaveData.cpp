#include "merge/rules/SaveData.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"

#include <algorithm>

namespace MergeGame {

void ObjectData::Describe(Base::Fields& f) {
    f("Stage", Stage)("Type", Type);
    f("B", Of<BubbleAddonData>())("DM", Of<DefaultMergeAddonData>())("DS", Of<DelayedSpawnerAddonData>());
    f("MM", Of<MultiMergeAddonData>())("MMT", Of<MultiMergeTargetAddonData>());
    f("RA", Of<RechargeAcceleratorAddonData>())("RSA", Of<RechargeableSpawnerAccumulativeAddonData>());
    f("RS", Of<RechargeableSpawnerAddonData>())("RSLA", Of<RechargeableSpawnerLimitedAccumulativeAddonData>());
    f("RSL", Of<RechargeableSpawnerLimitedAddonData>())("S", Of<SpawnerAddonData>());
    f("SMM", Of<SpawnerMultiMergeableAddonData>());
}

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
    Version = CurrentVersion;
}

namespace BoardSerializer {

namespace {

const Engine::JsonTypes& Types() {
    static const auto types = [] {
        Engine::JsonTypes names;
        names.Add<MergeSaveData>("MergeGame.Data.MergeSaveData").Add<BoardData>("MergeGame.Data.BoardData");
        names.Add<BoardData::GridInfo>("MergeGame.Data.CellDataGridInfo");
        names.Add<BoardData::RowInfo>("MergeGame.Data.CellDataGridRowInfo");
        names.Add<CellData>("MergeGame.Data.CellData").Add<ObjectData>("MergeGame.Data.ObjectData");
        names.Add<ObjectBlockerData>("MergeGame.Data.ObjectBlockerData");
        names.assembly = "Merge.Core";
        return names;
    }();
    return types;
}

template <class Record>
std::optional<Record> Read(std::string_view text) {
    if (text.empty()) return {};
    Record record;
    const auto result = Engine::FromJsonText(text, record, {.ignoreCase = true, .types = &Types()});
    if (result) return record;
    Engine::Log::Error("The merge board cannot be read: " + result.GetError().text);
    return {};
}

} // namespace

std::string SerializeBoardData(const BoardData& board) { return Engine::ToJson(board, {.types = &Types()}).ToText(); }
std::string SerializeSave(const MergeSaveData& save) { return Engine::ToJson(save, {.types = &Types()}).ToText(); }
std::optional<BoardData> DeserializeBoardData(std::string_view text) { return Read<BoardData>(text); }
std::optional<MergeSaveData> DeserializeSave(std::string_view text) { return Read<MergeSaveData>(text); }

std::optional<MergeSaveData> ReadStartBoard(const std::string& config) {
    // The name comes from the server.
    const bool isSafe = std::ranges::all_of(Base::Split(config, "/"), Engine::Files::IsName);
    const std::string path = Engine::App().settings.contentFolder + "/configs/" + config + ".json";
    const auto text = isSafe ? Engine::Files::Read(path) : std::nullopt;
    auto board = text ? DeserializeBoardData(*text) : std::nullopt;
    if (board && board->Width() > 0) return MergeSaveData{MergeSaveData::CurrentVersion, std::move(board)};
    Engine::Log::Error("There is no board in " + config);
    return {};
}

} // namespace BoardSerializer

} // namespace MergeGame
