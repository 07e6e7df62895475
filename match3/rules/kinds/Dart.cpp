/*
 * Turns the death of a coloured piece into a flight that knocks down one target. Colour and health
 * go from the record into the parts of the object. On death, the piece gets a cell from the
 * shooting range, locks its own cell, announces the path and completes its death only when the
 * flight time is over.
 */
#include "match3/rules/kinds/Dart.h"

#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/pieces/FlightPaths.h"

namespace Puzzle::Match3 {

namespace {

ColoredPieceParts PartsOf(const DartCellObjectData& data) {
    ColoredPieceParts parts(data.Color);
    parts.Health->HealthValue = data.Health;
    return parts;
}

} // namespace

std::vector<std::shared_ptr<ICellObjectComponentData>> DartCellObjectData::BuildComponents() const {
    const ColoredPieceParts parts = PartsOf(*this);
    return {parts.ColorComponent, parts.Health};
}

void DartCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    auto color = std::make_shared<ColorCellObjectComponentData>(Color);
    s.AddAny(color, Health);
    // If no colour was read, the record keeps the one it has.
    if (!s.IsWriter() && color) Color = color->Color;
}

IDartCellObject::IDartCellObject(const Origin& origin, const DartCellObjectFeature& feature)
    : EntityOf(origin), feature(feature) {
    SetUp(PartsOf(Data()), feature.DeathDuration);
}

void IDartCellObject::OnDie() {
    auto* range = game.Board().GetComponent<IShootingRangeBoardComponent>();
    // This check must come first: with no position available, GetPrioritizedPosition() returns
    // just a default position.
    if (game.IsEditorMode() || !range || !range->HasPositions()) return EntityOf::OnDie();
    Cell& targetCell = *game.Board().GetCell(range->GetPrioritizedPosition());
    const CellOffset offset = targetCell.Position() - Owner()->Position();
    // Mirrors the turn by the parity of the offset: (2, 1) gives -1, (2, 2) gives 1.
    const int side = (offset.X + offset.Y) % 2 ? -1 : 1;
    const std::shared_ptr<const IPath> path =
        SeekerPath::GetPath({.Delay = Fixed(feature.FlyAnimationOverhead.Value(), 1000),
                             .From = {},
                             .To = {offset.X, offset.Y},
                             .Offset = feature.FlyOffset.Value(),
                             .AngleStart = feature.FlyAngleStart.Value(),
                             .AngleEnd = feature.FlyAngleEnd.Value(),
                             .Angular = feature.FlyAngular.Value() * side,
                             .Linear = feature.FlyLinear.Value()})
            .Path;
    // In milliseconds: a path of 6 cells at 3 cells per second takes 6 * 1000 / 3 = 2000.
    const DeltaTime duration((path->GetLength() * 1000 / feature.FlyLinear.Value()).ToInt());
    GetComponent<IMoveCellObjectComponent>()->AddLock(ForeverLock::Instance()); // keeps the cell until it has flown
    StartFlyToTarget.Raise(path, duration);
    After(duration, "die", [this, &targetCell] {
        // Looked up only on landing, since the target may have gone during the flight.
        if (auto* target = targetCell.GetFirstObject<IShootingRangeCellObject>()) target->Die();
        EntityOf::OnDie();
    });
}

void DartCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(FlyOffset, FlyAngleStart, FlyAngleEnd, FlyAngular, FlyLinear);
    s.AddAny(FlyAnimationOverhead, FlyAnimationOverheadMerged, DeathDuration);
}

} // namespace Puzzle::Match3
