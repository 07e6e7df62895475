/*
 * Spreads ice by at most one cell after a turn in which no ice was hit. The board component learns
 * of ice from the board's signals, which keep `positions` and the hit times up to date. A status
 * change calls TryGrowIce(), which picks a random neighbour and lets ReplaceWithIce() attach new
 * ice there; this ice is then registered through the same signals. A frozen chip disappears later,
 * through the scheduler that Tick() updates.
 */
#include "match3/rules/blockers/GrowingIce.h"

#include "base/Cast.h"
#include "base/Find.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/BoardStatus.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

// The ice itself and the tests for what covers it share this value, because they have to agree.
constexpr int icePriority = 10;

// An empty cell qualifies, and so does one with a chip or tile on top. Any other top object, such
// as grass, keeps the ice out.
bool CanFreeze(const Cell& cell) {
    const ICellObject* top = cell.FindTopObject();
    return cell.IsActive() && !IsCovered(cell, icePriority) &&
           (!top || dynamic_cast<const IChipCellObject*>(top) || dynamic_cast<const ITileCellObject*>(top));
}

} // namespace

IGrowingIceCellObject::IGrowingIceCellObject(const Origin& origin, const GrowingIceCellObjectFeature& feature)
    : Element(origin, icePriority) {
    Add<IMassCellObjectComponent>();
    // The data of this ice holds no health, so the feature supplies it.
    Add<IHealthCellObjectComponent>(feature.MaxHealthForIceCell,
                                    DefaultDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    AddSeekerTargetByHealth();
    PinCell();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

void GrowingIceCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> GrowingIceCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<OnOffCellObjectFeatureControl>(EntityType(), std::make_shared<GrowingIceCellObjectData>(),
                                                            "Растущий лёд")};
}

void IGrowingIceBoardComponent::OnPreInit() {
    BoardComponent::OnPreInit();
    Board& board = game.Board();
    // Ice added before this subscription would be missing from `positions`: it could not spread,
    // and hits on it would not count.
    connections += board.CellObjectAdded.Subscribe([this](ICellObject& object) {
        if (!Base::As<IGrowingIceCellObject>(&object)) return;
        positions.push_back(object.Owner()->Position());
        connections += object.GetComponent<IHealthCellObjectComponent>()->DamageApplied.Subscribe([this](auto&&...) {
            lastHit = game.CurrentTime();
            firstHit = std::min(firstHit, lastHit);
        });
        OnIceAdded.Raise(positions.back());
    });
    connections += board.CellObjectDestroyed.Subscribe([this](ICellObject& object) {
        if (!Base::As<IGrowingIceCellObject>(&object)) return;
        const CellPosition position = object.Owner()->Position();
        if (const auto found = std::ranges::find(positions, position); found != positions.end()) positions.erase(found);
        OnIceRemoved.Raise(position);
    });
}

void IGrowingIceBoardComponent::OnInit() {
    BoardComponent::OnInit();
    auto* status = game.Board().GetComponent<IBoardStatusBoardComponent>();
    // In the editor the positions are still tracked, but the ice doesn't spread by itself.
    if (game.IsEditorMode() || !status) return;
    connections += status->StatusChanged.Subscribe([this](BoardStatus from, BoardStatus to) {
        // The ice spreads after the cascade of a turn, or when the player makes the next move before the cascade has
        // begun. Turns without a cascade don't count.
        // A move is counted in the tick of its match, but after its hits: these belong to the turn that begins.
        if (from == BoardStatus::Cascade || (from == BoardStatus::PlayerTurnEnd && to == BoardStatus::PlayerTurn))
            TryGrowIce(to == BoardStatus::PlayerTurn ? game.CurrentTime() : Time::Infinity);
    });
}

void IGrowingIceBoardComponent::TryGrowIce(Time turnEnd) {
    // Take hits at 5 and 9 and a turnEnd of 9: the hit at 5 stops the ice this time, and firstHit
    // becomes 9 for the next turn. With a turnEnd of infinity both hits are used up. If there
    // never was a hit, lastHit is infinity, and so firstHit stays infinity.
    const bool wasHit = firstHit < turnEnd;
    firstHit = lastHit < turnEnd ? Time::Infinity : lastHit; // a later hit belongs to the next turn
    if (wasHit) return;
    const std::vector<Cell*> candidates = FindCellsForIce();
    if (!candidates.empty())
        ReplaceWithIce(*candidates[static_cast<std::size_t>(random.GetRandom(0, static_cast<int>(candidates.size())))]);
}

/// Returns the cells to which the ice can spread. A cell is listed once for each neighbour with ice, which makes it
/// more likely to be chosen.
std::vector<Cell*> IGrowingIceBoardComponent::FindCellsForIce() {
    constexpr CellOffset sides[] = {{0, 1}, {0, -1}, {1, 0}, {-1, 0}};
    std::vector<Cell*> candidates;
    for (const CellPosition position : positions) {
        // Ice under a cover doesn't spread, but it stays in `positions`.
        if (IsCovered(*game.Board().GetCell(position), icePriority)) continue;
        // A free cell between two cells with ice is listed twice; with two other candidates it
        // holds 2 of 4 entries. At the edge of the board there may be no cell, hence the null
        // test.
        for (const CellOffset side : sides)
            if (Cell* cell = game.Board().GetCell(position + side);
                cell && CanFreeze(*cell) && !Base::Contains(positions, cell->Position()))
                candidates.push_back(cell);
    }
    return candidates;
}

void IGrowingIceBoardComponent::ReplaceWithIce(Cell& cell) {
    if (auto* chip = dynamic_cast<IChipCellObject*>(cell.FindTopObject())) {
        // The chip stays under the ice until the delay is over. It may have been released in
        // another way by then, so the action checks first.
        actions.AddAction("ReplaceWithIce_" + cell.Position().ToString(), feature.FrozenObjectDeadDuration.Value(),
                          [chip] {
                              if (!chip->IsReleased()) chip->Release();
                          });
        // Tick() lets the component rest while there are no actions, so a new one has to wake it.
        Wake();
    }
    cell.Attach(*game.Factory().Build(*feature.IceCellObjectData));
}

void IGrowingIceBoardComponent::Tick(DeltaTime dt) {
    actions.Update(dt);
    if (actions.IsEmpty()) Rest();
}

void IGrowingIceBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(firstHit < Time::Infinity);
    // The next random number decides where the ice spreads, so two boards that look alike can
    // still differ in it. Without ice there is nothing to spread.
    if (!positions.empty()) digest.Add(EntropySource(random).GetRandom()); // from a copy, so that no number is used up
}

void GrowingIceBoardComponentFeature::CheckGameState(const Game& game, ProblemList& reporter) const {
    BoardComponentFeature::CheckGameState(game, reporter);
    const auto* objectives = game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    // An objective for ice that starts at 0 doesn't count, unless it asks for all objects.
    const auto isGoal = [&](const ILevelObjective* objective) {
        return TypeIdOf(objective->EntityData()) == IceCellObjectData->TypeId() &&
               (objective->ObjectiveType() == LevelObjectiveType::CollectAllObjects || objective->InitialValue() > 0);
    };
    if (objectives && std::ranges::any_of(objectives->ObjectivesToWin(), isGoal)) return;
    // Also reached when the board has no objectives component: then any ice is an error. The
    // search ends at the first ice, so the problem is reported once.
    for (const Cell& cell : game.Board().AllCells())
        for (const ICellObject* object : cell.Objects())
            if (object->TypeId() == CellFeatureTypeId) {
                reporter.Error("Лёд есть на поле, но отсутствует в целях!");
                return;
            }
}

} // namespace Puzzle::Match3
