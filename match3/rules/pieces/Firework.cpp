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
    const Fixed side = to.X > from.X ? 1 : to.X < from.X ? -1 : 0;
    const Fixed lean = side == 0 ? Fixed(-1) / settings.StartVectorDy.Value() : Fixed(0);
    const FixedVector2 up = from + FixedVector2(lean, 1) * Fixed(settings.StartVectorK.Value(), 100);
    const FixedVector2 way = to - up, ahead = way.Normalized();
    const FixedVector2 beside = FixedVector2(-ahead.Y, ahead.X).Normalized() * (side == 0 ? 1 : side);
    const Fixed missing = settings.MaxKDistance.Value() - way.Length();
    const Fixed apart = missing > 0 ? missing * settings.KDistance.Value() : 0;
    const FixedVector2 bow = beside * settings.KNormal.Value() + ahead * settings.KDirection.Value();

    std::vector<FixedVector2> points{from, up, up + bow - ahead * apart, to + bow + ahead * apart, to};
    auto sampled = std::make_shared<LerpPath>(Bezier2Path(points), Samples);
    const Fixed straight =
        sampled->FindRefractionPoint(settings.BoostPointAngle.Value(), settings.BoostPointMaxDistance.Value());
    return {std::make_shared<BoostPath>(sampled, straight, settings.BoostFactor.Value()), straight, std::move(points)};
}

// --- rockets

IFireworkProjectileCellObject::IFireworkProjectileCellObject(const Origin& origin,
                                                             const FireworkProjectileCellObjectFeature& feature)
    : SpecialPiece(origin, -1), feature(feature) {}

void IFireworkProjectileCellObject::Launch(const IFireworkCellObject& from) {
    source = &from;
    sourcePosition = from.Owner()->Position();
    HoldBoard();
    After(feature.SpawnTime.Value() + DeltaTime::FromSeconds(Data().SpawnDelay.ToFloat()), "Leave",
          [this] { Leave(); });
}

void IFireworkProjectileCellObject::Leave() {
    const CellOffset way = Owner()->Position() - sourcePosition;
    path = FireworkPath::GetPath({}, {way.X, way.Y}, *feature.PathSettings).Path;
    duration = DeltaTime::FromSeconds((path->GetLength() / Data().Speed).ToFloat());
    OnAction.Raise();
    After(duration, "Strike", [this] { Strike(); });
}

void IFireworkProjectileCellObject::Strike() {
    Hit(Owner(), Damage(game, DamageType::Explosion, Data().Damage, game.Make<DefaultCustomData>(this)));
    game.Board().GetComponent<ITargetsManagerBoardComponent>()->ReleaseCell(Owner()->Position());
    LetBoardRest(); // only effects follow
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
    const auto others = game.Board().GetComponent<IFireworkCollectorBoardComponent>()->GetFireworksPositions();
    for (auto& data : feature.Projectiles) {
        const CellPosition target = targets.GetTarget(others, true);
        targets.ReserveCell(target);
        auto& rocket = dynamic_cast<IFireworkProjectileCellObject&>(*game.Factory().Build(*data));
        game.Board().GetCell(target)->Attach(rocket);
        rocket.Launch(*this);
    }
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
    for (const ICellObject* firework : fireworks->Objects())
        if (firework->Owner()) positions.push_back(firework->Owner()->Position());
    return positions;
}

} // namespace Puzzle::Match3
