/*
 * Runs a belt of cells that carries parcels one cell further after each turn of the player, and
 * provides the editor tool that draws it. `segments` holds the fixed cells, and `parcels` holds
 * what lies on them: the parcel at an index lies on the segment with the same index. Hits, seekers
 * and the hammer look up a cell's segment first and then the parcel that is there at that moment.
 * Turn ends are counted in `pendingMoves`, which OnTick() works off one by one. The conveyor dies
 * when its last closed parcel opens.
 */
#include "match3/rules/mechanisms/Conveyor.h"

#include "match3/rules/elements/Parameters.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/BoardStatus.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

constexpr int Open = 0, Full = ConveyorCellObjectData::NewGrade;

} // namespace

IConveyorCellObject::IConveyorCellObject(const Origin& origin, const ConveyorCellObjectFeature& feature)
    : Element(origin), feature(feature) {
    CellOffset offset;
    std::vector<CellOffset> otherCells;
    for (const Match3::Direction direction : Data().Belt) {
        const std::size_t index = segments.size();
        segments.push_back({direction, offset});
        // Cells beyond the end of the stored list get an open parcel: a belt of three with one
        // stored grade has two open ones. The id is the starting index, and it travels with the
        // parcel.
        parcels.push_back({static_cast<int>(index), index < Data().Parcels.size() ? Data().Parcels[index] : Open});
        // The first cell holds the conveyor itself, so only the others are covered by slaves.
        if (index > 0) otherCells.push_back(offset);
        offset = segments.back().Next();
    }
    // The health never falls; the grades of the parcels count the hits instead.
    Add<IHealthCellObjectComponent>(1,
                                    InfinityHealthDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IShakableCellObjectComponent>();
    Add<ISeekerTargetCellObjectComponent>();
    Add<IRichSeekerTargetCellObjectComponent>();
    PinCell();
    LockCellsAfterDeath(feature.ReleaseTime);
    Cover(std::move(otherCells), std::make_shared<SlaveCellObjectData>(2));
    // A hammer is useless on an open parcel. The answer depends on the single cell, not on the
    // whole belt.
    RefuseUselessHammer([this](CellOffset cell) {
        const int segment = FindSegment(cell);
        return segment >= 0 && parcels[static_cast<std::size_t>(segment)].Grade <= Open;
    });
}

int IConveyorCellObject::FindSegment(CellOffset offset) const {
    const auto found = std::ranges::find(segments, offset, &Segment::Offset);
    return found == segments.end() ? -1 : static_cast<int>(found - segments.begin());
}

int IConveyorCellObject::FindSegmentIndexAtPosition(CellPosition position) const {
    return Owner() ? FindSegment(position - Owner()->Position()) : -1;
}

// True if the belt leads from its last cell back onto any of its own cells, not just the first.
// Parcels go from the last cell to the first in either case.
bool IConveyorCellObject::IsLooped() const { return !segments.empty() && FindSegment(segments.back().Next()) >= 0; }

void IConveyorCellObject::OnInit() {
    Element::OnInit();
    if (auto* status = game.Board().GetComponent<IBoardStatusBoardComponent>())
        connections += status->StatusChanged.Subscribe([this](BoardStatus, BoardStatus now) {
            // A turn can end while the belt is still moving, so moves are counted rather than
            // started here. Waking is needed because OnTick() puts an idle conveyor to rest.
            if (now != BoardStatus::PlayerTurnEnd || IsDead()) return;
            ++pendingMoves;
            Wake();
        });
}

void IConveyorCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    Element::OnChangeOwner(oldOwner, newOwner);
    // Continues only when the conveyor first gets a cell in the game. Watching the parts again on
    // a later change would subscribe to their hits twice, and one hit would then count as two.
    if (!newOwner || oldOwner || game.IsEditorMode()) return;
    WatchPart(*this);
    for (ICellObject* part : Slaves()) WatchPart(*part);
}

/// Makes one cell of the belt a separate target for hits and seekers.
void IConveyorCellObject::WatchPart(ICellObject& part) {
    const int segment = part.Owner() ? FindSegmentIndexAtPosition(part.Owner()->Position()) : -1;
    if (segment < 0) return;
    connections += part.GetComponent<IHealthCellObjectComponent>()->DamageApplied.Subscribe(
        [this](const IHealthCellObjectComponent& health, const Damage&) { OnDamageApplied(health); });
    if (const auto* priorities = TryGetParameter<SeekerTargetFeatureParameter>())
        part.GetComponent<ISeekerTargetCellObjectComponent>()->Priority = priorities->PriorityOutTargets;
    // Captures the segment, not the parcel. After a shift, the same cell is therefore judged by
    // the parcel that has just arrived.
    const auto grade = [this, segment] { return parcels[static_cast<std::size_t>(segment)].Grade; };
    part.GetComponent<IRichSeekerTargetCellObjectComponent>()->BeginWithFirstLayer(
        std::make_shared<RichSeekerLayerValidator>(
            part, [grade](int hits) { return hits == 1 && grade() != Open; },
            [this, grade] { return IsDead() || grade() <= Open; }));
    UpdateSeekerLayer(part);
}

void IConveyorCellObject::UpdateSeekerLayer(ICellObject& part) {
    const int segment = part.Owner() ? FindSegmentIndexAtPosition(part.Owner()->Position()) : -1;
    if (segment < 0) return;
    // The layer rises as the grade falls: a full parcel is on layer 0, and an open one on layer
    // `Full`.
    part.GetComponent<IRichSeekerTargetCellObjectComponent>()->SetLayer(
        Full - parcels[static_cast<std::size_t>(segment)].Grade);
    if (auto* targets = game.Board().GetComponent<ITargetsManagerBoardComponent>())
        targets->ForceUpdateCell(part.Owner()->Position());
}

Fixed IConveyorCellObject::MoveProgress() const {
    // The lower limit of 1 avoids a division by zero if the move time is set to 0.
    return isMoving ? Fixed(moveElapsed.Milliseconds(), std::max(feature.MoveTime.Value().Milliseconds(), 1))
                    : Fixed(0);
}

void IConveyorCellObject::StartMove() {
    --pendingMoves;
    isMoving = true;
    isShifted = false;
    moveElapsed = DeltaTime::Zero;
    OnStartMove.Raise();
}

void IConveyorCellObject::OnTick(DeltaTime dt) {
    if (isMoving) {
        const DeltaTime time = feature.MoveTime.Value();
        moveElapsed += dt;
        // Parcels change cells halfway: with a move time of 300, hits count for the old order
        // until 150 have passed. This check comes before the end of the move, so a single long
        // tick still shifts the parcels.
        if (!isShifted && moveElapsed * 2 >= time) ShiftParcels();
        if (moveElapsed >= time) {
            isMoving = false;
            OnStopMove.Raise();
        }
    }
    // A waiting move starts in the same tick in which the last one ended, but from zero: time
    // beyond the end of the old move is not carried over.
    if (!isMoving && pendingMoves > 0) StartMove();
    if (!isMoving) Rest();
}

void IConveyorCellObject::ShiftParcels() {
    isShifted = true;
    // Moves the last parcel to the front and the others one place on, so ids 0, 1, 2 become 2, 0,
    // 1. An empty list has no last element to rotate.
    if (!parcels.empty()) std::ranges::rotate(parcels, parcels.end() - 1);
    UpdateSeekerLayer(*this);
    for (ICellObject* part : Slaves()) UpdateSeekerLayer(*part);
    // Makes helicopters on their way check whether there is still something to hit in their cell.
    Portal();
    for (ICellObject* part : Slaves()) part->Portal();
}

void IConveyorCellObject::OnDamageApplied(const IHealthCellObjectComponent& health) {
    ICellObject& part = const_cast<ICellObject&>(*health.Owner());
    const CellPosition position = part.Owner()->Position();
    const int segment = FindSegmentIndexAtPosition(position);
    Parcel& parcel = parcels[static_cast<std::size_t>(segment)];
    // Hits on open parcels are ignored, so a parcel opens once and gives one piece of the goal.
    if (IsDead() || parcel.Grade <= Open) return;
    // The piece is attached to the cell of the conveyor itself, whichever cell was hit.
    if (--parcel.Grade == Open) Owner()->Attach(*game.Factory().Build(ConveyorParcelObjectiveCellObjectData()));
    UpdateSeekerLayer(part);
    OnDamaged.Raise(position, segment);
    if (std::ranges::all_of(parcels, [](const Parcel& p) { return p.Grade <= Open; })) Die();
}

bool IConveyorCellObject::SetParcelGrade(CellPosition position, int grade) {
    const int index = FindSegmentIndexAtPosition(position);
    if (index < 0) return false;
    const auto segment = static_cast<std::size_t>(index);
    parcels[segment].Grade = grade;
    // In the game only the live parcel changes. The editor also has to store the grade, in a copy
    // of the data whose list is first extended to one entry per cell.
    if (game.IsEditorMode()) {
        auto data = std::make_shared<ConveyorCellObjectData>(Data());
        data->Parcels.resize(parcels.size(), Open);
        data->Parcels[segment] = grade;
        UpdateData(std::move(data));
        ParcelGradeChanged.Raise(index);
    }
    return true;
}

void IConveyorCellObject::AddState(StateDigest& digest) const {
    // Multiplying by `Full` + 1 leaves room for each grade from `Open` to `Full`, so id and grade
    // can't be confused. Adding the parcels in belt order records their places, too.
    for (const Parcel& parcel : parcels) digest.Add(parcel.Id * (Full + 1) + parcel.Grade);
    digest.Add(pendingMoves);
    // -1 tells a resting belt from one whose move has just begun at 0.
    digest.Add(isMoving ? moveElapsed.Milliseconds() : -1);
}

// The editor

namespace {

/// Returns the direction of a drag: along the row if the cells are in different columns, else along the column.
Direction DragDirection(CellPosition from, CellPosition to) {
    const Direction direction = ToDirection(to - from);
    if (GetX(direction) == 0) return direction;
    return Has(direction, Direction::Right) ? Direction::Right : Direction::Left;
}

/// Editor tool: drags draw belts, and clicks change the number of hits that a parcel needs. Connect() and Decrement()
/// also set the goal of the level to the number of closed parcels.
class ConveyorTool : public ICellObjectActions {
public:
    explicit ConveyorTool(std::shared_ptr<CellObjectGroupData> goal) : goal(std::move(goal)) {}

    std::string EditorHint() const override { return "Конвейер"; }
    std::shared_ptr<ICellObjectData> GetDefaultCellObjectData() const override {
        return std::make_shared<ConveyorCellObjectData>();
    }
    bool Increment(Cell& cell) override { return ChangeGrade(cell, 1); }
    bool Decrement(Cell& cell) override {
        const bool isChanged = ChangeGrade(cell, -1);
        if (isChanged) UpdateGoal(cell.Owner());
        return isChanged;
    }
    bool Connect(Cell& inCell, Cell& outCell) override;

private:
    // Returns true for each click on a belt, even if the clamp leaves the grade at its limit.
    static bool ChangeGrade(Cell& cell, int change) {
        IConveyorCellObject* conveyor = FindCovering<IConveyorCellObject>(cell);
        const int segment = conveyor ? conveyor->FindSegmentIndexAtPosition(cell.Position()) : -1;
        return segment >= 0 &&
               conveyor->SetParcelGrade(
                   cell.Position(),
                   std::clamp(conveyor->Parcels()[static_cast<std::size_t>(segment)].Grade + change, Open, Full));
    }
    void UpdateGoal(Board& board) const;

    const std::shared_ptr<CellObjectGroupData> goal;
};

/// Draws a belt. A drag that begins or ends on a belt turns and lengthens that one instead. If there is no room for the
/// result, the old belt stays.
bool ConveyorTool::Connect(Cell& inCell, Cell& outCell) {
    const CellPosition from = inCell.Position(), to = outCell.Position();
    const Direction direction = DragDirection(from, to);
    const bool isRow = GetX(direction) != 0;
    const int length = isRow ? std::abs(to.X - from.X) + 1 : std::abs(to.Y - from.Y) + 1;

    IConveyorCellObject* conveyor = FindCovering<IConveyorCellObject>(inCell);
    if (!conveyor) conveyor = FindCovering<IConveyorCellObject>(outCell);
    CellPosition position{from.X, isRow ? to.Y : from.Y}; // a drag along a row counts for the row where it ends
    Cell& firstCell = conveyor ? *conveyor->Owner() : inCell;
    std::vector<IConveyorCellObject::Segment> segments;
    // Starts from the old belt, so cells that the drag doesn't touch keep their directions. For
    // example, a belt of three cells along a row, dragged from its last cell to the one two rows
    // away, turns that last cell and gains two, which makes five.
    if (conveyor) segments = conveyor->Segments();
    for (int i = 0; i < length; ++i, position = GetAdjacent(position, direction)) {
        const CellOffset offset = position - firstCell.Position();
        const auto existing = std::ranges::find(segments, offset, &IConveyorCellObject::Segment::Offset);
        if (existing == segments.end())
            segments.push_back({direction, segments.empty() ? CellOffset() : segments.back().Next()});
        else if (position != to)
            existing->Direction = direction;
    }
    std::vector<Direction> belt;
    for (auto& segment : segments) belt.push_back(segment.Direction);

    // The copy must be made before Destroy(), as it is needed to restore the belt. Destroying
    // comes before placing because the new belt usually needs the same cells.
    const auto oldData = conveyor ? std::make_shared<ConveyorCellObjectData>(conveyor->Data()) : nullptr;
    if (conveyor) firstCell.Destroy(*conveyor);
    const bool isPlaced = PutNewObject(firstCell, std::make_shared<ConveyorCellObjectData>(std::move(belt)));
    if (!isPlaced && oldData) PutNewObject(firstCell, oldData);
    UpdateGoal(firstCell.Owner());
    return isPlaced;
}

void ConveyorTool::UpdateGoal(Board& board) const {
    // Counts closed parcels, not the hits they need, since each one gives a single piece: grades
    // 1, 0 and 1 make a goal of 2. Belts count once, as their other cells hold slaves.
    int count = 0;
    for (const Cell& cell : board.AllCells())
        if (const auto* conveyor = cell.GetFirstObject<IConveyorCellObject>())
            count += static_cast<int>(
                std::ranges::count_if(conveyor->Parcels(), [](auto& parcel) { return parcel.Grade > Open; }));
    if (auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>()) objectives->ChangeGoal(goal, count);
}

} // namespace

std::vector<std::shared_ptr<ICellObjectActions>> ConveyorCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<ConveyorTool>(GoalCellObjectData)};
}

} // namespace Puzzle::Match3
