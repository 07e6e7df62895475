#include "match3/rules/mechanisms/Conveyor.h"

#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/objectives/GoalRecount.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/BoardStatus.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

IConveyorCellObject::IConveyorCellObject(const Origin& origin, const ConveyorCellObjectFeature& feature)
    : Element(origin), feature(feature) {
    Add<IFusionCellObjectComponent>()->SetFuseCriteria([](const ICellObject&) { return false; });
    Add<IHealthCellObjectComponent>(1,
                                    InfinityHealthDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IShakableCellObjectComponent>();
    Add<ISeekerTargetCellObjectComponent>();
    Add<IRichSeekerTargetCellObjectComponent>();
    PinCell();
    CloseCellsAfterDeath(feature.ReleaseTime);

    CellOffset offset;
    for (const Direction direction : Data().Belt) {
        const std::size_t i = segments.size();
        segments.push_back({direction, offset});
        parcels.push_back({static_cast<int>(i), i < Data().Parcels.size() ? Data().Parcels[i] : 0});
        offset = offset + ToOffset(direction);
    }
}

DeltaTime IConveyorCellObject::MoveTime() const { return feature.MoveTime.Value(); }

bool IConveyorCellObject::IsLooped() const {
    return !segments.empty() &&
           std::ranges::count(segments, segments.back().Offset + ToOffset(segments.back().Direction),
                              &Segment::Offset) > 0;
}

int IConveyorCellObject::FindSegment(CellPosition position) const {
    const auto found =
        Owner() ? std::ranges::find(segments, position - Owner()->Position(), &Segment::Offset) : segments.end();
    return found == segments.end() ? -1 : static_cast<int>(found - segments.begin());
}

void IConveyorCellObject::OnPreInit() {
    Element::OnPreInit();
    std::vector<CellOffset> offsets;
    for (std::size_t i = 1; i < segments.size(); ++i) offsets.push_back(segments[i].Offset);
    if (!offsets.empty()) MakeMaster(std::move(offsets), std::make_shared<SlaveCellObjectData>(/*health*/ 2));
}

void IConveyorCellObject::OnInit() {
    Element::OnInit();
    if (auto* status = game.Board().GetComponent<IBoardStatusBoardComponent>())
        connections += status->StatusChanged.Subscribe([this](BoardStatus, BoardStatus now) {
            if (now != BoardStatus::PlayerTurnEnd) return;
            ++movesToCome;
            if (!isMoving) Move();
        });
}

std::vector<ICellObject*> IConveyorCellObject::Parts() {
    std::vector<ICellObject*> parts{this};
    parts.insert(parts.end(), Slaves().begin(), Slaves().end());
    return parts;
}

void IConveyorCellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    Element::OnChangeOwner(oldOwner, newOwner);
    if (oldOwner || !newOwner || game.IsEditorMode()) return;
    const auto* priority = TryGetParameter<SeekerTargetFeatureParameter>();
    for (ICellObject* part : Parts()) {
        const int segment = part->Owner() ? FindSegment(part->Owner()->Position()) : -1;
        if (segment < 0) continue;
        connections += part->Components().Get<IHealthCellObjectComponent>()->DamageApplied.Subscribe(
            [this, part](auto&&...) { Hit(*part); });
        if (priority)
            part->Components().Get<ISeekerTargetCellObjectComponent>()->Priority = priority->PriorityOutTargets;
        const auto grade = [this, segment] { return parcels[static_cast<std::size_t>(segment)].Grade; };
        part->Components().Get<IRichSeekerTargetCellObjectComponent>()->BeginWithFirstLayer(
            std::make_shared<RichSeekerLayerValidator>(
                *part, [grade](int hits) { return hits < grade(); },
                [this, grade] { return IsDead() || grade() < 1; }));
    }
    UpdateLayers();
}

/// Full parcels are seen in the first layer, empty ones in the last.
void IConveyorCellObject::UpdateLayers() {
    auto* targets = game.Board().GetComponent<ITargetsManagerBoardComponent>();
    for (ICellObject* part : Parts()) {
        const int segment = part->Owner() ? FindSegment(part->Owner()->Position()) : -1;
        const int grade = segment < 0 ? 0 : parcels[static_cast<std::size_t>(segment)].Grade;
        part->Components().Get<IRichSeekerTargetCellObjectComponent>()->SetLayer(2 - grade);
        if (targets && part->Owner()) targets->ForceUpdateCell(part->Owner()->Position());
    }
}

void IConveyorCellObject::Move() {
    isMoving = movesToCome > 0;
    if (!isMoving) return;
    --movesToCome;
    StartMove.Raise();
    After(DeltaTime(MoveTime().Milliseconds() / 2), "shift", [this] { ShiftParcels(); });
    After(MoveTime(), "stop", [this] {
        isMoving = false;
        StopMove.Raise();
        Move();
    });
}

void IConveyorCellObject::ShiftParcels() {
    if (!parcels.empty()) std::ranges::rotate(parcels, parcels.end() - 1);
    UpdateLayers();
    for (ICellObject* part : Parts()) part->Portal();
}

void IConveyorCellObject::Hit(const ICellObject& part) {
    const int segment = part.Owner() ? FindSegment(part.Owner()->Position()) : -1;
    if (segment < 0 || IsDead()) return;
    Parcel& parcel = parcels[static_cast<std::size_t>(segment)];
    if (parcel.Grade < 1) return;
    if (--parcel.Grade < 1)
        if (ICellObject* token = game.Factory().Build(ConveyorParcelObjectiveCellObjectData())) Owner()->Attach(*token);
    UpdateLayers();
    Damaged.Raise(segment);
    if (std::ranges::all_of(parcels, [](const Parcel& each) { return each.Grade < 1; })) Die();
}

void IConveyorCellObject::OnDie() {
    for (ICellObject* part : Parts())
        if (part->Owner()) part->Owner()->LockByDelay(feature.ReleaseTime.Value());
    Element::OnDie();
}

void IConveyorCellObject::AddState(StateDigest& digest) const {
    for (const Parcel& parcel : parcels) digest.Add(parcel.Grade);
    digest.Add(movesToCome);
    digest.Add(isMoving);
}

namespace {

using ConveyorData = ConveyorCellObjectData;

/// Belts are drawn with the way that they run. The goal asks for all parcels of the level.
class ConveyorTool final : public ICellObjectActions {
public:
    std::string EditorHint() const override { return "Конвейер"; }
    std::shared_ptr<ICellObjectData> GetDefaultCellObjectData() const override {
        return std::make_shared<ConveyorData>();
    }

    bool Connect(Cell& inCell, Cell& outCell) override {
        const CellPosition from = inCell.Position(), to = outCell.Position();
        const CellOffset way = to - from;
        const Direction direction = ToDirection(way.X != 0 ? CellOffset{way.X, 0} : way);
        const CellPosition start = way.X != 0 ? CellPosition{from.X, to.Y} : from;

        IConveyorCellObject* old = Find(inCell) ? Find(inCell) : Find(outCell);
        std::vector<Direction> belt;
        if (old)
            for (auto& segment : old->Segments()) belt.push_back(segment.Direction);
        for (CellPosition at = start;; at = at + ToOffset(direction)) {
            const int segment = old ? old->FindSegment(at) : -1;
            if (segment < 0)
                belt.push_back(direction);
            else if (at != to)
                belt[static_cast<std::size_t>(segment)] = direction;
            if (at == to || direction == Direction::None) break;
        }
        return Replace(old, old ? *old->Owner() : inCell, std::make_shared<ConveyorData>(std::move(belt)));
    }

    bool Increment(Cell& cell) override { return AddToGrade(cell, 1); }
    bool Decrement(Cell& cell) override { return AddToGrade(cell, -1); }

private:
    static IConveyorCellObject* Find(Cell& cell) {
        for (ICellObject* object : cell.Objects())
            if (auto* conveyor = dynamic_cast<IConveyorCellObject*>(object->Master() ? object->Master() : object))
                return conveyor;
        return nullptr;
    }

    static bool AddToGrade(Cell& cell, int change) {
        IConveyorCellObject* conveyor = Find(cell);
        if (!conveyor) return false;
        auto data = OrderedSerializer::CopyClass(static_cast<const ConveyorData&>(conveyor->GetData()));
        data->Parcels.resize(data->Belt.size());
        std::int32_t& grade = data->Parcels[static_cast<std::size_t>(conveyor->FindSegment(cell.Position()))];
        grade = std::clamp(grade + change, 0, 2);
        return Replace(conveyor, *conveyor->Owner(), data);
    }

    /// Where the new one has no room, the old one stays.
    static bool Replace(IConveyorCellObject* old, Cell& cell, const std::shared_ptr<ConveyorData>& data) {
        const auto before =
            old ? OrderedSerializer::CopyClass(static_cast<const ConveyorData&>(old->GetData())) : nullptr;
        if (old) old->Release();
        const bool isPut = PutNewObject(cell, data);
        if (!isPut) PutNewObject(cell, before);
        int count = 0;
        for (Cell& each : cell.Owner().AllCells())
            if (const auto* conveyor = each.GetFirstObject<IConveyorCellObject>())
                count += static_cast<int>(std::ranges::count_if(
                    conveyor->Parcels(), [](const IConveyorCellObject::Parcel& parcel) { return parcel.Grade > 0; }));
        RecountGoal(cell.Owner(), std::make_shared<ConveyorParcelObjectiveCellObjectData>(), count,
                    GoalWithoutRecord::IsAdded);
        return isPut;
    }
};

} // namespace

std::vector<std::shared_ptr<ICellObjectActions>> ConveyorCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<ConveyorTool>()};
}

} // namespace Puzzle::Match3
