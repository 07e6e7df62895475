/*
 * Sets up a three by three bar whose colour decides which matches hurt it, and keeps that colour
 * in step with the board. The colour lives both in the data and in the damage applicator;
 * ChangeColor() updates the two when the board component announces a new colour for this type of
 * element. The editor offers one tool for each shared colour.
 */
#include "match3/rules/mechanisms/ColorBar.h"

#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/spawning/ColorProvider.h"
#include "match3/rules/spawning/SharedColor.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

void ColorBarCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    std::shared_ptr<HealthCellObjectComponentData> droppedHealth;
    std::shared_ptr<ShakableCellObjectComponentData> droppedShakable;
    auto color = std::make_shared<ColorCellObjectComponentData>(Color);
    // Records before version 1 hold health, colour and shakable data in this order. The dropped
    // parts must still be passed at their places, or the colour would be read from the wrong
    // position.
    if (s.Version() < 1) s.AddAny(droppedHealth);
    s.AddAny(color);
    if (s.Version() < 1) s.AddAny(droppedShakable);
    // A record without a colour leaves the present one unchanged.
    if (!s.IsWriter() && color) Color = color->Color;
}

IColorBarCellObject::IColorBarCellObject(const Origin& origin, const ColorBarCellObjectFeature& feature)
    : EntityOf(origin) {
    Fill(*Add<IHealthCellObjectComponent>(
             MaxHealth, SingleColorWithIdDamageApplicator({DamageType::Explosion, DamageType::MatchSibling, Color()})),
         MaxHealth);
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHits();
    // The eight offsets and the bar's own cell at {0, 0} make up the nine cells.
    Cover({{1, 0}, {2, 0}, {0, 1}, {1, 1}, {2, 1}, {0, 2}, {1, 2}, {2, 2}});
    PinCell();
    RefuseUpperLayers();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

void IColorBarCellObject::OnInit() {
    EntityOf::OnInit();
    const auto* colors = game.Board().GetComponent<IGlobalColorBoardComponent>();
    if (!colors) return;
    connections += colors->ColorChange.Subscribe([this](const Puzzle::EntityTypeId& kind, Match3::Color color) {
        // The signal names the type of element that changes colour, so bars ignore changes meant
        // for others.
        if (kind == TypeId()) ChangeColor(color);
    });
}

void IColorBarCellObject::ChangeColor(Match3::Color color) {
    Data().Color = color;
    auto& applicator = *GetComponent<IHealthCellObjectComponent>()->Data().Applicator;
    // The applicator got its colour at construction and must be told of the new one. The signal
    // comes last, so listeners find both places up to date.
    dynamic_cast<SingleColorWithIdDamageApplicator&>(applicator).UpdateColor(color);
    ColorChange.Raise();
}

std::vector<std::shared_ptr<ICellObjectActions>> ColorBarCellObjectFeature::GetEditorActions(Game&) const {
    using Tool = SharedColorTool<IColorBarCellObject, GoalKeepingTool<OnOffCellObjectFeatureControl>>;
    const SourcedGoal goal{ColorBarCellObjectData::Name, GoalFor<ColorBigBoxTargetCellObjectData>()};
    std::vector<std::shared_ptr<ICellObjectActions>> tools;
    for (const Color color : SharedColors)
        tools.push_back(std::make_shared<Tool>(
            color, goal, EntityType(), std::make_shared<ColorBarCellObjectData>(color),
            color.IsColorless() ? "Бесцветный бар" : "Цветной бар: " + std::string(GetEditorColorName(color))));
    return tools;
}

void ColorBarCellObjectFeature::CheckGameState(const Game& game, ProblemList& reporter) const {
    CellObjectFeature::CheckGameState(game, reporter);
    CheckSharedColor<IColorBarCellObject>(game.Board(), "ColorBigBox", reporter);
}

} // namespace Puzzle::Match3
