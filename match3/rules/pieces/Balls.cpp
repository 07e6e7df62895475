/*
 * Builds two ball pieces from shared components and changes them later through signals. The colour
 * ball stays pinned in its cell, and its colour lives in two places, its data and its damage
 * applicator, which ChangeColor() keeps in step. The disco ball is pinned as well, until a damage
 * signal finds one point of health left. The features supply the editor tools that place the balls
 * and, for the colour ball, a check of the colours on the board.
 */
#include "match3/rules/pieces/Balls.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/spawning/ColorProvider.h"
#include "match3/rules/spawning/SharedColor.h"

namespace Puzzle::Match3 {

namespace {

SingleColorDamageApplicator DamageApplicatorFor(Color color) {
    return SingleColorDamageApplicator({DamageType::Explosion, DamageType::MatchSibling, color});
}

} // namespace

// --- the colour ball

std::vector<std::shared_ptr<ICellObjectComponentData>> ColorBallCellObjectData::BuildComponents() const {
    return {std::make_shared<HealthCellObjectComponentData>(Health, DamageApplicatorFor(Color)),
            std::make_shared<ColorCellObjectComponentData>(Color)};
}

// Reading and writing share one path: the components are built from the current fields and passed
// to the serializer, and only a reader copies values back. A component that is null after reading
// leaves its field as it was.
void ColorBallCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    auto health = std::make_shared<HealthCellObjectComponentData>(Health, DamageApplicatorFor(Color));
    auto color = std::make_shared<ColorCellObjectComponentData>(Color);
    auto shakable = std::make_shared<ShakableCellObjectComponentData>();
    s.AddAny(health, color, shakable);
    if (s.IsWriter()) return;
    if (color) Color = color->Color;
    if (health) Health = health->HealthValue;
}

IColoredCellObject::IColoredCellObject(const Origin& origin) : Element(origin) {
    Add<IHealthCellObjectComponent>(Data().Health, DamageApplicatorFor(Color()));
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHealth();
    PinCell();
}

void IColoredCellObject::OnInit() {
    Element::OnInit();
    const auto* colors = game.Board().GetComponent<IGlobalColorBoardComponent>();
    // The signal names the type of piece whose colour changes, so the ball ignores changes meant
    // for other types.
    connections += colors->ColorChange.Subscribe([this](const Puzzle::EntityTypeId& kind, Match3::Color color) {
        if (kind == TypeId()) ChangeColor(color);
    });
}

// Data and applicator must change together, or the ball would show one colour and be damaged by
// another. The signal comes last, so that listeners find both up to date.
void IColoredCellObject::ChangeColor(Match3::Color color) {
    Data().Color = color;
    auto& applicator = *GetComponent<IHealthCellObjectComponent>()->Data().Applicator;
    dynamic_cast<SingleColorDamageApplicator&>(applicator).UpdateColor(color);
    ColorChange.Raise();
}

std::vector<std::shared_ptr<ICellObjectActions>> ColorBallCellObjectFeature::GetEditorActions(Game&) const {
    std::vector<std::shared_ptr<ICellObjectActions>> tools;
    for (const Color color : SharedColors)
        tools.push_back(std::make_shared<SharedColorTool<IColoredCellObject, OnOffCellObjectFeatureControl>>(
            color, EntityType(), std::make_shared<ColorBallCellObjectData>(color),
            color.IsColorless() ? "Бесцветный шар" : "Цветной шар " + std::string(GetEditorColorName(color))));
    return tools;
}

void ColorBallCellObjectFeature::CheckGameState(const Game& game, ProblemList& reporter) const {
    CellObjectFeature::CheckGameState(game, reporter);
    CheckSharedColor<IColoredCellObject>(game.Board(), "Color ball", reporter);
}

// --- the disco ball

IDiscoBallCellObject::IDiscoBallCellObject(const Origin& origin, const DiscoBallCellObjectFeature& feature)
    : Element(origin) {
    Add<IMassCellObjectComponent>(true);
    Add<IMoveCellObjectComponent>();
    auto* health = Add<IHealthCellObjectComponent>(
        Data().Health, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    AddSeekerTargetByHealth();
    PinCell();
    CloseCellsAfterDeath(feature.ReleaseTime);
    // With the default health of 2, a hit of one point leaves 1: the pin goes, and the gravity
    // lock keeps the ball in place for ReleaseTime before it can fall. The handler keeps a
    // reference to `feature`, which must outlive the ball.
    connections += health->DamageApplied.Subscribe([this, &feature](const auto& component, const Damage&) {
        if (component.Health() != 1 || !Owner()) return;
        UnpinCell();
        LockGravity(Owner(), feature.ReleaseTime.Value());
    });
}

std::vector<std::shared_ptr<ICellObjectActions>> DiscoBallCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<OnOffCellObjectFeatureControl>(
        EntityType(), std::make_shared<DiscoBallCellObjectData>(Health), "Шар в коробке")};
}

} // namespace Puzzle::Match3
