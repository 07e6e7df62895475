/*
 * Assembles the coloured pieces of the board and controls when the cell of a destroyed chip opens
 * again. Construct() reduces the stored record to its colour, the chip's constructor attaches the
 * components through SetUp(), and OnInit() then links the seeker target to the health component
 * added there. When a match kills the chip, Die() can also put a gravity lock on the cell, shared
 * with the collect component of the board.
 */
#include "match3/rules/board/Chip.h"

#include "match3/rules/composition/EditorColorName.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/matching/MatchDamage.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/objectives/Collect.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

ColoredPieceParts::ColoredPieceParts(Color color)
    : ColorComponent(std::make_shared<ColorCellObjectComponentData>(color)),
      Health(std::make_shared<HealthCellObjectComponentData>(
          1, DefaultDamageApplicator(DamageType::Explosion | DamageType::Match, {.StopFragileDamage = false}))),
      Shakable(std::make_shared<ShakableCellObjectComponentData>()) {}

bool operator==(const ColoredPieceParts& a, const ColoredPieceParts& b) {
    // Records are compared by content, so two pieces with separate but equal records are equal.
    // Two null records also count as equal.
    const auto areEqual = [](const auto& x, const auto& y) { return x ? x->Equals(y.get()) : !y; };
    return areEqual(a.ColorComponent, b.ColorComponent) && areEqual(a.Health, b.Health) &&
           areEqual(a.Shakable, b.Shakable);
}

void IColoredPiece::SetUp(ColoredPieceParts parts, const ValueRef<DeltaTime>& deathDuration) {
    // One missing record resets all three: a piece stored with colour and health but no shakable
    // record keeps only its colour and gets default health.
    if (!parts.ColorComponent || !parts.Health || !parts.Shakable) // the stored record was incomplete
        parts = ColoredPieceParts(parts.ColorComponent ? parts.ColorComponent->Color : Match3::Color());
    // Color() and ColorComponent() dereference this pointer unchecked, so a derived class must
    // call SetUp() before anything asks for the colour.
    colorComponent = Add<IColorCellObjectComponent>(parts.ColorComponent);
    Add<IMassCellObjectComponent>();
    Add<IMoveCellObjectComponent>();
    Add<IHealthCellObjectComponent>(parts.Health);
    Add<IFusionCellObjectComponent>();
    Add<IShakableCellObjectComponent>(parts.Shakable);
    CloseCellsAfterDeath(deathDuration);
}

IChipCellObject* ChipCellObjectFeature::Construct(const Origin& origin) const {
    // Of the chip's record in the level, only the colour is used; health and the rest get their defaults.
    const auto& stored = static_cast<const ChipCellObjectData&>(*origin.Data);
    const Color color = stored.ColorComponent ? stored.ColorComponent->Color : Color();
    return CellObjectFeature::Construct({*this, std::make_shared<ChipCellObjectData>(color), origin.Game, origin.Id});
}

std::vector<std::shared_ptr<ICellObjectActions>> ChipCellObjectFeature::GetEditorActions(Game& game) const {
    std::vector<std::shared_ptr<ICellObjectActions>> tools;
    const auto add = [&](Color color, std::string hint) {
        tools.push_back(std::make_shared<OnOffCellObjectFeatureControl>(
            EntityType(), std::make_shared<ChipCellObjectData>(color), std::move(hint)));
    };
    // The colourless tool comes first, then one for each allowed colour: four allowed colours give
    // five tools.
    add(Color(), "Бесцветная фишка");
    for (const Color color : AllowedColors(game)) add(color, "Фишка " + std::string(GetEditorColorName(color)));
    return tools;
}

IChipCellObject::IChipCellObject(const Origin& origin, const ChipCellObjectFeature& feature) : EntityOf(origin) {
    SetUp(Data(), feature.DeathDuration);
    Add<IVantorreTicketCellObjectComponent>();
    Add<IRichSeekerTargetCellObjectComponent>();
}

void IChipCellObject::OnInit() {
    EntityOf::OnInit();
    GetComponent<IRichSeekerTargetCellObjectComponent>()->Validator =
        RichSeekerLayerValidator::ForHealth(*GetComponent<IHealthCellObjectComponent>());
}

void IChipCellObject::Die() {
    const auto& hit = GetComponent<IHealthCellObjectComponent>()->LastDamage();
    // Runs before the base class handles the death, and IsDead() keeps a repeated call from
    // registering a second lock. Missing custom data fails the cast, so such a hit does not count
    // as a match.
    if (!IsDead() && hit && dynamic_cast<const MatchDamageCustomData*>(hit->CustomData)) HoldCellUntilCollected();
    EntityOf::Die();
}

void IChipCellObject::HoldCellUntilCollected() {
    auto* collect = game.Board().GetComponent<ICollectBoardComponent>();
    // Without this component there is nobody to hand the lock to, so the cell must not be locked.
    if (!collect) return;
    const auto lock = std::make_shared<ReleasableLock>();
    if (auto* flow = Owner() ? Owner()->GetComponent<IGravityFlowCellComponent>() : nullptr) flow->Lock(lock);
    collect->RegisterCollectLock(ShareData(), lock);
}

} // namespace Puzzle::Match3
