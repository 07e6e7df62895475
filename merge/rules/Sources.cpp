/*
 * Hands sources of the start board to a game that is already running. It first collects the types
 * that the player has on the board, on the stack or among the known objects. Then it walks the
 * start board and puts each source of another type into the same cell, if that is still closed, or
 * on the stack.
 */
#include "merge/rules/Sources.h"

#include <set>

namespace MergeGame {

/// Stays for as long as the event, and gives things all the time.
static bool IsSource(const MainConfig& config, const ObjectData& item) {
    // Must come first: the stage is used as an index below.
    if (!config.Has(item.Type, item.Stage)) return false;
    const ObjectStage& stage = config.Find(item.Type)->Stages[std::size_t(item.Stage)];
    return !stage.canBeDeleted && stage.Find<GeneratorConfig>();
}

void AddNewSources(MergeSaveData& save, StackData& stack, const BoardData& start, const MainConfig& config) {
    if (!save.Board) return;
    // Holds types without stages, so a source of another stage counts as owned too.
    std::set<ObjectType> had;
    for (auto& row : save.Board->Cells.Rows)
        for (auto& cell : row.Row)
            if (cell && cell->Object) had.insert(cell->Object->Type);
    for (auto& item : stack.Save.StackSaveInfos) had.insert(item.Type);
    if (save.KnownChainObjects)
        for (auto& item : save.KnownChainObjects->KnownObjectInfos) had.insert(item.type);

    for (int y = 0; y < start.Height(); ++y)
        for (int x = 0; x < start.Width(); ++x) {
            const CellData* const cell = start.GetCell(x, y);
            if (!cell || !cell->Object || !IsSource(config, *cell->Object) || had.contains(cell->Object->Type))
                continue;
            const int level = cell->Blocker ? cell->Blocker->UnlockLevelIndex : 0;
            CellData* const own = save.Board->GetCell(x, y);
            // The box must be closed by the same level as on the start board. If both have level
            // 3, the source goes inside, unless another source lies there already; with level 0 it
            // goes to the stack.
            const bool isClosed = level > 0 && own && own->Blocker && own->Blocker->UnlockLevelIndex == level;
            if (isClosed && !(own->Object && IsSource(config, *own->Object)))
                own->Object = cell->Object; // nobody has seen what lay there
            else
                stack.Save.StackSaveInfos.push_back({cell->Object->Type, cell->Object->Stage});
        }
}

} // namespace MergeGame
