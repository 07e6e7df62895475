/*
 * Lets a dying firework send projectiles to cells picked by the targets manager. A projectile is
 * attached to its target cell at once and does not travel over the board: its curved path gives
 * the flight time, after which it strikes. The order is reserve, attach, launch, leave, strike,
 * and the strike gives the reservation back. A separate board component lists the cells of the
 * fireworks, which the choice of targets takes into account.
 */
#include "match3/rules/pieces/Firework.h"

#include "base/Cast.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/GameCache.h"
#include "match3/rules/elements/HealthData.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/objectives/TargetsManager.h"

namespace Puzzle::Match3 {

FireworkPath FireworkPath::GetPath(FixedVector2 from, FixedVector2 to, const FireworkPathSettings& settings) {
    constexpr int Samples = 50;
    // Mirrors the curve, so that targets to the left and to the right get the same shape.
    const Fixed side = to.X > from.X ? 1 : to.X < from.X ? -1 : 0;
    // A target in the same column has no side, so the start leans a little to the left instead.
    // StartVectorDy must not be zero: a value of 4 gives a lean of -0.25.
    const Fixed lean = side == 0 ? Fixed(-1) / settings.StartVectorDy.Value() : Fixed(0);
    const FixedVector2 top = from + FixedVector2(lean, 1) * Fixed(settings.StartVectorK.Value(), 100);
    const FixedVector2 toTarget = to - top, forward = toTarget.Normalized();
    const FixedVector2 sideways = FixedVector2(-forward.Y, forward.X).Normalized() * (side == 0 ? 1 : side);
    const Fixed shortfall = settings.MaxKDistance.Value() - toTarget.Length();
    // Near targets get a wider curve: the two middle points move apart along the line of flight.
    // With MaxKDistance 5, KDistance 0.5 and a distance of 3, the widening is 2 * 0.5 = 1. From a
    // distance of 5 on it is 0.
    const Fixed widening = shortfall > 0 ? shortfall * settings.KDistance.Value() : 0;
    const FixedVector2 bend = sideways * settings.KNormal.Value() + forward * settings.KDirection.Value();

    std::vector<FixedVector2> points{from, top, top + bend - forward * widening, to + bend + forward * widening, to};
    auto sampled = std::make_shared<LerpPath>(Bezier2Path(points), Samples);
    const Fixed boostStart =
        sampled->FindRefractionPoint(settings.BoostPointAngle.Value(), settings.BoostPointMaxDistance.Value());
    return {std::make_shared<BoostPath>(sampled, boostStart, settings.BoostFactor.Value()), boostStart,
            std::move(points)};
}

// --- rockets

IFireworkProjectileCellObject::IFireworkProjectileCellObject(const Origin& origin,
                                                             const FireworkProjectileCellObjectFeature& feature)
    : SpecialPiece(origin, -1), feature(feature) {}

void IFireworkProjectileCellObject::Launch(const IFireworkCellObject& firework) {
    source = &firework;
    // Copied now, because the projectile leaves only after a delay and the firework may have lost
    // its cell by then.
    sourcePosition = firework.Owner()->Position();
    HoldBoard();
    After(feature.SpawnTime.Value() + DeltaTime::FromSeconds(Data().SpawnDelay.ToFloat()), "Leave",
          [this] { Leave(); });
}

void IFireworkProjectileCellObject::Leave() {
    // The owner is already the target cell, so this is the whole flight: from (2, 2) to (5, 6) it
    // is (3, 4). The path therefore starts at zero and is relative to the firework.
    const CellOffset offset = Owner()->Position() - sourcePosition;
    path = FireworkPath::GetPath({}, {offset.X, offset.Y}, *feature.PathSettings).Path;
    // A path of length 6 at speed 12 takes half a second. Speed must not be zero. Path and
    // duration are set before OnAction, so its subscribers can read them.
    duration = DeltaTime::FromSeconds((path->GetLength() / Data().Speed).ToFloat());
    OnAction.Raise();
    After(duration, "Strike", [this] { Strike(); });
}

void IFireworkProjectileCellObject::Strike() {
    Hit(Owner(), Damage(game, DamageType::Explosion, Data().Damage, game.Make<DefaultCustomData>(this)));
    // Pairs with ReserveCell in the firework's OnDie, and comes after the hit so that the cell
    // stays reserved for the whole flight.
    game.Board().GetComponent<ITargetsManagerBoardComponent>()->ReleaseCell(Owner()->Position());
    ReleaseBoard(); // only effects follow
    OnDeath.Raise();
    After(feature.DeathTime.Value(), "Release", [this] { Release(); });
}

// --- the firework

void FireworkCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() >= 1) return;
    std::shared_ptr<ColorCellObjectComponentData> color; // old versions stored values that are now constants
    std::shared_ptr<HealthCellObjectComponentData> health;
    std::shared_ptr<ShakableCellObjectComponentData> shakable;
    s.AddAny(color, health, shakable);
}

IFireworkCellObject::IFireworkCellObject(const Origin& origin, const FireworkCellObjectFeature& feature)
    : SpecialPiece(origin), feature(feature) {
    Add<IMassCellObjectComponent>();
    Add<IMoveCellObjectComponent>();
    Add<IHealthCellObjectComponent>(2, DefaultDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IShakableCellObjectComponent>();
    AddSeekerTargetByHealth();
}

void IFireworkCellObject::OnDie() {
    Owner()->LockByDelay(feature.DeathDuration.Value());
    auto& targets = *game.Board().GetComponent<ITargetsManagerBoardComponent>();
    // Taken once before the loop, so the projectiles of one firework are all aimed with the same
    // list.
    const auto fireworkPositions =
        game.Board().GetComponent<IFireworkCollectorBoardComponent>()->GetFireworksPositions();
    for (auto& data : feature.Projectiles) {
        const CellPosition target = targets.GetTarget(fireworkPositions, true);
        // Reserved before the next projectile asks for its target.
        targets.ReserveCell(target);
        // The cast throws if an entry of Projectiles builds some other kind of object.
        auto& rocket = dynamic_cast<IFireworkProjectileCellObject&>(*game.Factory().Build(*data));
        // Must come before the launch, since the projectile finds its target through its owner
        // cell.
        game.Board().GetCell(target)->Attach(rocket);
        rocket.Launch(*this);
    }
    // Left until last, because Launch reads the cell of this firework.
    IElement::OnDie();
}

std::vector<std::shared_ptr<ICellObjectActions>> FireworkCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<OnOffCellObjectFeatureControl>(EntityType(), std::make_shared<FireworkCellObjectData>(),
                                                            "Фейерверк")};
}

void IFireworkCollectorBoardComponent::OnInit() {
    BoardComponent::OnInit();
    fireworks = &game.Board().GetComponent<IGameCacheBoardComponent>()->ConstructActiveCellObjectCache(
        [](const ICellObject& object) { return Base::As<const IFireworkCellObject>(&object) != nullptr; });
}

std::vector<CellPosition> IFireworkCollectorBoardComponent::GetFireworksPositions() const {
    std::vector<CellPosition> positions;
    // Fireworks without a cell are skipped, so the list can be shorter than the cache, or empty.
    for (const ICellObject* firework : fireworks->Objects())
        if (firework->Owner()) positions.push_back(firework->Owner()->Position());
    return positions;
}

} // namespace Puzzle::Match3
