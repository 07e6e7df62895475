/*
 * When the shop dies, puts new objects in place of chips, starting from the top of the board.
 * OnDie gets the object to copy from SpawnCellObjectData, where the shop's own record takes
 * precedence over the rules, lets MakeRoom empty some cells, and issues one object into each.
 * Element::OnDie comes last, because the issuing still needs the position of the shop's cell.
 */
#include "match3/rules/generators/ChineseShop.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/mechanisms/Artifacts.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/spawning/Issuance.h"
#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

IChineseShopCellObject::IChineseShopCellObject(const Origin& origin, const ChineseShopCellObjectFeature& feature)
    : Element(origin), feature(feature) {
    Add<IHealthCellObjectComponent>(
        Data().MaxHealth, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IMassCellObjectComponent>();
    AddSeekerTargetByHits();
    Cover(TwoByTwo);
    PinCell();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

const std::shared_ptr<ICellObjectData>& IChineseShopCellObject::SpawnCellObjectData() const {
    return Data().CellObjectPattern ? Data().CellObjectPattern : feature.CellObjectPattern;
}

void IChineseShopCellObject::OnDie() {
    const auto& pattern = SpawnCellObjectData();
    auto* issuance = game.Board().GetComponent<ICellObjectIssuanceBoardComponent>();
    // Checked before MakeRoom is called, so that no chip is removed when nothing can replace it.
    if (pattern && issuance) {
        int index = 0;
        // A negative count becomes 0, as the cast alone would turn -1 into a huge number. MakeRoom
        // may return fewer cells than asked for, and then fewer objects fly out.
        for (Cell* cell : MakeRoom(static_cast<std::size_t>(std::max(Data().CountSpawn, 0)))) {
            const ICellObject* object = issuance->IssueImmediateFromPosition(*pattern, Owner()->Position(), *cell);
            if (!object) continue;
            // The object is in its cell already, while its flight takes another 700 ms, so gravity
            // is locked there for that time. The index grows only for issued objects and has no
            // gaps when one fails.
            LockGravity(cell, FlightTime);
            Spawn.Raise(*object, index++);
        }
    }
    Element::OnDie();
}

/// Removes chips that no goal needs, at random, from the topmost rows. Returns their cells.
std::vector<Cell*> IChineseShopCellObject::MakeRoom(std::size_t count) {
    const auto* objectives = game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    const auto isGoal = [&](const IChipCellObject& chip) {
        return objectives && std::ranges::any_of(objectives->ObjectivesToWin(), [&](const ILevelObjective* goal) {
                   return goal->EntityData().Contains(chip.GetData());
               });
    };
    const auto* candies = game.Board().GetComponent<ICandyMachineConfigurationBoardComponent>();
    std::vector<Cell*> cells;
    // The highest row has the largest y. If 3 cells are needed and the top row has 2 suitable
    // chips and the next one 5, both chips of the top row go, and one random chip of the next.
    for (int y = game.Board().Height() - 1; y >= 0 && cells.size() < count; --y) {
        std::vector<IChipCellObject*> row;
        for (int x = 0; x < game.Board().Width(); ++x) {
            Cell& cell = *game.Board().GetCell({x, y});
            auto* chip = dynamic_cast<IChipCellObject*>(cell.FindTopObject());
            if (cell.IsActive() && !cell.IsLocked() && !(candies && candies->IsReserved(cell)) && chip &&
                !chip->IsDead() && !isGoal(*chip))
                row.push_back(chip);
        }
        game.RandomShuffle(row);
        for (IChipCellObject* chip : row) {
            if (cells.size() == count) break;
            // The cell is noted before Release, since a released chip can't be relied on to know
            // its owner.
            cells.push_back(chip->Owner());
            chip->Release();
        }
    }
    return cells;
}

std::vector<std::shared_ptr<ICellObjectActions>> ChineseShopCellObjectFeature::GetEditorActions(Game&) const {
    return {MasterTool(EntityType(),
                       std::make_shared<ChineseShopCellObjectData>(MaxHealth, CellObjectPattern, CountSpawn),
                       "Китайский магазин")};
}

void ChineseShopCellObjectFeature::CheckObjectState(const IChineseShopCellObject& shop, ProblemList& reporter) const {
    if (IArtifactReceiverCellObject::CountOn(shop.Owner()->Owner()) == 0)
        reporter.Error("No artifact receiver for Cat (Artifact) was added on board");
}

} // namespace Puzzle::Match3
