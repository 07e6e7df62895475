#include "match3/view/elements/GeneratorViews.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/generators/CannonChips.h"
#include "match3/rules/generators/ChineseShop.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/rules/spawning/Spawner.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/IconFactory.h"
#include "match3/view/binding/ViewContext.h"

#include <algorithm>
#include <string>

namespace Puzzle::Match3 {

using Base::Vector3;

namespace {

CellObjectView* FindView(const GameViewBinding& game, const ICellObject& object) {
    return dynamic_cast<CellObjectView*>(game.Board().FindCellObject(object));
}

} // namespace

// The cannon

void CannonChipsView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, muzzle, shot);
}

int CannonChipsView::Health() const {
    const int grade = static_cast<const ICannonChipsCellObject&>(Observer()).Grade();
    return grade == ICannonChipsCellObject::Closed ? 5 : grade + 1;
}

Vector3 CannonChipsView::Muzzle() const { return {Picture().flipX ? -muzzle.x : muzzle.x, muzzle.y, 0}; }

void CannonChipsView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const auto& cannon = static_cast<const ICannonChipsCellObject&>(Observer());
    Picture().flipX = Has(cannon.Direction(), Direction::Left);
    events += cannon.GradeUpdated.Subscribe([this, &cannon] {
        CatchUp();
        PlayOwn(cannon.Grade() == ICannonChipsCellObject::Closed ? "Close"
                                                                 : "Charge " + std::to_string(cannon.Grade()));
    });
    events += cannon.Shoot.Subscribe([this] {
        Play({"shoot", 0, true});
        PlayOwn("Shoot");
        PlayBeside(shot, CellViewPosition() + Muzzle());
    });
    events += cannon.Spawn.Subscribe([this](const ICellObject& chip, DeltaTime flight) {
        if (auto* view = FindView(Game(), chip))
            view->FlyIn(CellViewPosition() + Muzzle(), Defaults().cannonFlight, flight);
    });
}

// The candy machine

int CandyMachineView::Health() const {
    const auto& machine = static_cast<const ICandyMachineCellObject&>(Observer());
    return machine.IsDead() ? 0 : std::max(ICandyMachineCellObject::DamageToDie - machine.DamageCount(), 1);
}

void CandyMachineView::OnInit() {
    StateBasedCellObjectView::OnInit();
    events += Observer().Died.Subscribe([this] {
        if (LastDamage()) ShowHit(Damage(*LastDamage()));
    });
}

void CandyInstanceView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, body, candy);
    f("flightShadow", shadow);
    FIELDS(f, sprites, sizeLifetime, speedLifetime, angleLifetime, shadowTimeMs, shadowHeight, shadowScale,
           shadowAlpha);
}

void CandyInstanceView::OnInit() {
    CellObjectView::OnInit();
    flown = DeltaTime::Zero;
    const auto& flight = static_cast<const ICandyInstanceCellObject&>(Observer());
    const auto color = static_cast<std::size_t>(flight.TargetColor().ColorId());
    if (color < sprites.size()) candy->sprite = sprites[color];
    Sorter.SetActiveOn2(0);
    PlayOwn("Appear");
}

void CandyInstanceView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    const auto& flight = static_cast<const ICandyInstanceCellObject&>(Observer());
    flown = std::min(flown + dTime, flight.FlightTime());
    const auto now = static_cast<float>(flown.Milliseconds()),
               whole = static_cast<float>(flight.FlightTime().Milliseconds());
    const float share = now / whole, way = std::clamp(speedLifetime.At(share), 0.0f, 1.0f);
    const Base::Vector2 from = ToVector(flight.Path().GetPos(0)), to = ToVector(flight.Path().GetPos(1));
    Object().SetLocalPosition(Vector3(ToVector(flight.Path().GetPos(Fixed(way)))));
    Object().SetLocalScale(Vector3::One * (sizeLifetime.At(share) * Context().CellObjectScale));
    body->SetLocalEuler({0, 0, angleLifetime * (1 - way) * (to.x < from.x ? -1.0f : 1.0f)});

    const float height = std::clamp(std::min(now, whole - now) / std::min(shadowTimeMs, whole / 2), 0.0f, 1.0f);
    shadow->Object().SetLocalPosition({0, -height * shadowHeight, 0});
    shadow->Object().SetLocalScale(Vector3::One * (1 + height * (shadowScale - 1)));
    shadow->color.a = shadowAlpha * (1 - 0.6f * height);
}

// The shop

void ChineseShopView::OnInit() {
    StateBasedCellObjectView::OnInit();
    events += static_cast<const IChineseShopCellObject&>(Observer())
                  .Spawn.Subscribe([this](const ICellObject& object, int index) {
                      const Vector3 doors[] = {{0.5f, 0.5f}, {0.1f, 0.7f}, {0.9f, 0.7f}};
                      if (auto* view = FindView(Game(), object))
                          view->FlyIn(CellViewPosition() + doors[index % 3], Defaults().shopFlight,
                                      IChineseShopCellObject::FlightTime);
                  });
}

// Spawners

void SpawnerView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, content, emission, likelyObjects, offsetPosition, birthModeIndicator, presetId);
}

Base::Vector2 SpawnerView::ViewPosition() const { return {content->Position().x, content->Position().y}; }

void SpawnerView::OnInit() {
    CellObjectView::OnInit();
    const auto& spawner = static_cast<const SpawnerCellObject&>(Observer());
    const Direction direction = spawner.Direction();
    content->SetLocalPosition(ToVector(direction) * -offsetPosition);
    content->SetLocalEuler({0, 0, AngleOf(direction) + 90}); // it is drawn for what falls
    events += spawner.ConfigurationChanged.Subscribe([this] { Show(); });
    events += spawner.ObjectSpawned.Subscribe([this](const ICellObject& object) { OnObjectSpawned(object); });
    Show();
}

void SpawnerView::Show() {
    const auto& spawner = static_cast<const SpawnerCellObject&>(Observer());
    const auto& data = static_cast<const SpawnerCellObjectData&>(spawner.GetData());
    const bool isGenerator = data.Mode != SpawnerMode::PointOfBirth, isEditor = Context().IsEditor();
    const bool isShown = isGenerator && (data.Visible || isEditor);
    content->SetActive(isShown);
    birthModeIndicator->SetActive(isEditor && !isGenerator);
    presetId->Object().SetActive(isEditor && !data.PresetId.empty());
    if (isEditor)
        presetId->SetText(std::to_string(
            Game().Observer().Board().GetComponent<IGlobalEmitConfigureBoardComponent>()->GetEmitPresetIndex(
                data.PresetId)));
    auto* icons = Context().GetCustomObject<IObjectIconFactory>();
    if (!isShown || !icons) return;
    const auto objects = spawner.LikelyObjects();
    for (std::size_t count = 1; count <= likelyObjects.size(); ++count) {
        Engine::SceneObject& group = *likelyObjects[count - 1];
        group.SetActive(count == objects.size());
        if (count != objects.size()) continue;
        const auto pictures = group.GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too);
        for (std::size_t i = 0; i < std::min(count, pictures.size()); ++i)
            pictures[i]->sprite = icons->ConstructIcon(*objects[i]);
    }
}

void SpawnerView::OnObjectSpawned(const ICellObject& object) {
    if (auto* view = FindView(Game(), object)) view->Spawn();
    const auto& data = static_cast<const SpawnerCellObjectData&>(Observer().GetData());
    if (data.Mode == SpawnerMode::PointOfBirth) return;
    PlayOwn("Activate");
    if (Engine::SceneObject* effect = PlayVFX(emission, Object().Parent())) effect->SetPosition(content->Position());
    if (content->IsActive()) Show();
}

} // namespace Puzzle::Match3
