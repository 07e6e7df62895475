/*
 * Draws the elements that create pieces or send them across the board, together with the flying
 * candy. The cannon, the shop and the spawner listen to signals of their rules objects, look up
 * the view of a new piece and start its entrance; a piece without a view is skipped. The cannon
 * holds back changes of its charge while it shoots, using `isShooting` and `hasNewCharge`. The
 * candy computes its place along its path in each update, and the spawner redraws itself after
 * signals, spawns and changes of mode.
 */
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
#include "match3/view/pieces/Collecting.h"
#include "match3/view/pieces/ObjectIconFactory.h"

#include <algorithm>
#include <string>

namespace Puzzle::Match3 {

using Base::Vector3;

// --- cannon

void CannonChipsView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, muzzle, shot, shotVfxDelayMs, spawnDelayMs);
}

const ICannonChipsCellObject& CannonChipsView::Cannon() const {
    return static_cast<const ICannonChipsCellObject&>(Observer());
}

int CannonChipsView::Health() const {
    const int grade = Cannon().Grade();
    // Translates the grade into the health by which the base class chooses the look. Grade 0 gives
    // 1, so an uncharged cannon does not look dead; grade 2 gives 3, and a closed cannon gives 5.
    return grade == ICannonChipsCellObject::Closed ? 5 : grade + 1;
}

// Mirrors the muzzle together with the body: (0.4, 0.3) becomes (-0.4, 0.3) for a cannon that
// points left. OnInit() must have set flipX before.
Vector3 CannonChipsView::Muzzle() const { return {Body().flipX ? -muzzle.x : muzzle.x, muzzle.y, 0}; }

void CannonChipsView::OnInit() {
    StateBasedCellObjectView::OnInit();
    Body().flipX = Has(Cannon().Direction(), Direction::Left);
    isShooting = hasNewCharge = false;
    events += Cannon().GradeUpdated.Subscribe([this] {
        // Set even if the charge is shown at once, since ShowCharge() clears it. During a shot it
        // stays set until the "has shot" action finds it.
        hasNewCharge = true;
        if (!isShooting) ShowCharge();
    });
    events += Cannon().SpawnSequenceStarted.Subscribe([this] { Shoot(); });
    events += Cannon().SpawnSequenceEnded.Subscribe([this] {
        if (Cannon().Grade() < 1 || Cannon().ReadyToSpawnCount() < 1) return; // nothing left to shoot
        hasNewCharge = true;
        if (!isShooting) ShowCharge();
    });
    events += Cannon().Spawn.Subscribe([this](const ICellObject& chip, DeltaTime flight) {
        auto* view = Game().Board().FindView<CellObjectView>(&chip);
        if (!view) return;
        // The wait is taken out of the flight, so the chip still arrives on time. With a delay of
        // 200 ms and a flight of 500 ms it flies for 300 ms; with a flight of 100 ms it waits 100
        // ms and has no time left to fly.
        const DeltaTime delay = std::min(DeltaTime(spawnDelayMs), flight);
        // Hides the chip during the wait, so that it first appears when it leaves the muzzle.
        view->Object().SetActive(false);
        // The position of the chip's cell keeps the action names of several chips apart.
        ActionScheduler.AddAction("chip" + chip.Owner()->Position().ToString(), delay,
                                  [this, chipView = Engine::Ref<CellObjectView>(view), time = flight - delay] {
                                      // The chip's view may be gone by the end of the wait, and
                                      // the reference is then empty.
                                      if (!chipView) return;
                                      chipView->Object().SetActive(true);
                                      chipView->FlyIn(CellViewPosition() + Muzzle(), Defaults().cannonFlight, time);
                                  });
    });
}

void CannonChipsView::Shoot() {
    // Keeps ShowCharge() and taps from interrupting the shot until "has shot" runs.
    isShooting = true;
    Play({"shoot", 0, true});
    ActionScheduler.AddAction("shot", DeltaTime(shotVfxDelayMs), [this] {
        PlayOwn("Shoot");
        PlayBeside(shot, CellViewPosition() + Muzzle());
    });
    ActionScheduler.AddAction("has shot", Art().Length("shoot"), [this] {
        isShooting = false;
        // Shows a charge that arrived during the shot. Several changes need only one call, because
        // the current grade is read there.
        if (hasNewCharge) ShowCharge();
    });
}

void CannonChipsView::ShowCharge() {
    hasNewCharge = false;
    const bool isClosed = Cannon().Grade() == ICannonChipsCellObject::Closed;
    if (isClosed) SkipAnimations(); // interrupts other animations
    // Follows the skipping of animations and precedes the jump, so that a cannon that closes
    // already jumps with its closed look.
    UpdateLook();
    PlayChargeSound();
    if (!isClosed) return;
    Sorter.SetTapAnimationOn(); // in front of the neighbours
    Play({"jump", 0, true});
}

void CannonChipsView::PlayChargeSound() const {
    const int grade = Cannon().Grade();
    PlayOwn(grade == ICannonChipsCellObject::Closed ? "Close" : "Charge " + std::to_string(grade));
}

void CannonChipsView::Tap() {
    if (isShooting) return;
    StateBasedCellObjectView::Tap();
    PlayChargeSound();
}

// --- candy machine

int CandyMachineView::Health() const {
    const auto& machine = static_cast<const ICandyMachineCellObject&>(Observer());
    // A living machine reports at least 1. If DamageToDie and DamageCount are both 3, the
    // difference is 0, but the view must not look dead before the rules say so.
    return machine.IsDead() ? 0 : std::max(ICandyMachineCellObject::DamageToDie - machine.DamageCount(), 1);
}

MeshAnimation CandyMachineView::DamageAnimation() const {
    return Observer().IsDead() ? breaks : StateBasedCellObjectView::DamageAnimation();
}

void CandyMachineView::OnInit() {
    StateBasedCellObjectView::OnInit();
    // ShowHit() needs a Damage, but these signals are handled without one, so both use the same
    // fixed value. The death is shown as a hit too, and DamageAnimation() then chooses `breaks`.
    const auto show = [this] { ShowHit(Damage(0, DamageType::Custom, 1)); };
    events += static_cast<const ICandyMachineCellObject&>(Observer()).Damaged.Subscribe(show);
    events += Observer().Died.Subscribe([this, show] {
        show();
        PlayEndSound();
    });
}

void CandyInstanceView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, body, candy, flightShadow, sprites, sizeLifetime, speedLifetime, angleLifetime);
}

void CandyInstanceView::OnInit() {
    CellObjectView::OnInit();
    flown = DeltaTime::Zero;
    const auto& flight = static_cast<const ICandyInstanceCellObject&>(Observer());
    // If there is no sprite for the target colour, the candy keeps the one it has.
    if (const auto* candySprite = FindOfColor(sprites, flight.TargetColor())) candy->sprite = *candySprite;
    Sorter.SetActiveOn();
    PlayOwn("Appear");
}

void CandyInstanceView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    const auto& flight = static_cast<const ICandyInstanceCellObject&>(Observer());
    // Stops at the flight time, so that the progress never passes 1 if the view lives longer than
    // the flight.
    flown = std::min(flown + dTime, flight.FlightTime());
    // The lower limit of 0.001 s prevents a division by zero. After 0.2 s of a 0.8 s flight the
    // progress is 0.25, which the speed curve turns into the covered share of the path. That share
    // is clamped because a curve can leave the range from 0 to 1.
    const float progress = flown.FloatSeconds() / std::max(flight.FlightTime().FloatSeconds(), 0.001f),
                pathProgress = std::clamp(speedLifetime.At(progress), 0.0f, 1.0f);
    // Compares the end of the path with the candy's own cell, to choose the direction in which it
    // turns.
    const bool isToTheLeft = ToVector(flight.Path().GetPos(1)).x < static_cast<float>(CellPosition().X);
    // The points of this path are positions on the board, so no cell position is added.
    Object().SetLocalPosition(Vector3(ToVector(flight.Path().GetPos(Fixed(pathProgress)))));
    Object().SetLocalScale(Vector3::One * (sizeLifetime.At(progress) * Context().CellObjectScale));
    // The tilt fades out along the path. With an angle of 90 and a quarter of the path covered it
    // is 67.5, or -67.5 for a target on the left, and it is 0 on arrival.
    body->SetLocalEuler({0, 0, angleLifetime * (1 - pathProgress) * (isToTheLeft ? -1.0f : 1.0f)});
    flightShadow.Move(flown, flight.FlightTime());
}

// --- shop

void ChineseShopView::OnInit() {
    StateBasedCellObjectView::OnInit();
    ToGoal().Flight().DisableMoveToCollectLayer();
    events += static_cast<const IChineseShopCellObject&>(Observer())
                  .Spawn.Subscribe([this](const ICellObject& object, int index) {
                      auto* view = Game().Board().FindView<CellObjectView>(&object);
                      // The check for doors also protects the remainder below from a division by
                      // zero.
                      if (!view || doors.empty()) return;
                      // Goes round the doors if there are more objects than doors: with 3 doors,
                      // index 4 uses door 1.
                      const auto& door = doors[static_cast<std::size_t>(index) % doors.size()];
                      // The door's world position is converted to the space of this object's
                      // parent, in which the flight starts.
                      view->FlyIn(Object().Parent()->WorldToLocal(door->Position()), Defaults().shopFlight,
                                  IChineseShopCellObject::FlightTime);
                  });
}

// --- spawners

void SpawnerView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, content, emission, likelyObjects, offsetPosition, birthModeIndicator, presetId);
}

Base::Vector2 SpawnerView::ViewPosition() const { return {content->Position().x, content->Position().y}; }

void SpawnerView::OnInit() {
    CellObjectView::OnInit();
    const auto& spawner = static_cast<const SpawnerCellObject&>(Observer());
    const Direction direction = spawner.Direction();
    // Moves the content back from the cell, against the direction in which the spawner points.
    content->SetLocalPosition(ToVector(Reverse(direction)) * offsetPosition);
    const Vector3 rotation(0, 0, TurnOf(direction));
    content->SetLocalEuler(rotation);
    // Turns the label back by the same angle, so that it stays upright in the rotated content. The
    // icons below get the same treatment.
    presetId->Object().SetLocalEuler(-rotation);
    for (const auto& group : likelyObjects)
        for (auto* renderer : group->GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too))
            renderer->Object().SetLocalEuler(-rotation);
    events += spawner.ConfigurationChanged.Subscribe([this] { Show(); });
    events += spawner.ObjectSpawned.Subscribe([this](const ICellObject& object) { OnObjectSpawned(object); });
    Show();
}

SpawnerMode SpawnerView::Mode() const { return static_cast<const SpawnerCellObjectData&>(Observer().GetData()).Mode; }

/// Checks the mode in each step, because no signal is raised when it changes.
void SpawnerView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    if (Mode() != shownMode) Show();
}

void SpawnerView::Show() {
    const auto& spawner = static_cast<const SpawnerCellObject&>(Observer());
    const auto& data = static_cast<const SpawnerCellObjectData&>(spawner.GetData());
    shownMode = data.Mode;
    const bool isGenerator = shownMode != SpawnerMode::PointOfBirth, isEditor = Context().IsEditor();
    // A generator that is invisible in the game is still shown in the editor. A point of birth
    // never shows its content, only an indicator in the editor.
    const bool isShown = isGenerator && (data.Visible || isEditor);
    content->SetActive(isShown);
    birthModeIndicator->SetActive(isEditor && !isGenerator);
    presetId->Object().SetActive(isEditor && isGenerator && !data.PresetId.empty());
    if (isEditor)
        presetId->SetText(std::to_string(
            Game().Observer().Board().GetComponent<IGlobalEmitConfigureBoardComponent>()->GetEmitPresetIndex(
                data.PresetId)));
    auto* icons = Context().GetCustomObject<IObjectIconFactory>();
    if (!isShown || !icons) return;
    const auto objects = spawner.LikelyObjects();
    for (std::size_t count = 1; count <= likelyObjects.size(); ++count) {
        Engine::SceneObject& group = *likelyObjects[count - 1];
        // The group at index n - 1 is meant for n objects. With 2 likely objects only
        // likelyObjects[1] is active; with none, or with more objects than there are groups, no
        // group is.
        group.SetActive(count == objects.size());
        if (count != objects.size()) continue;
        const auto renderers = group.GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too);
        // Limited by the number of renderers, in case a group has fewer of them than objects.
        for (std::size_t i = 0; i < std::min(count, renderers.size()); ++i)
            ShowIcon(*renderers[i], icons->ConstructIcon(*objects[i]));
    }
}

void SpawnerView::OnObjectSpawned(const ICellObject& object) {
    if (auto* view = Game().Board().FindView<CellObjectView>(&object)) view->Spawn();
    // At a point of birth the piece still plays its entrance, but the spawner adds no sound or
    // effect.
    if (Mode() == SpawnerMode::PointOfBirth) return;
    PlayOwn("Activate");
    PlayAt(emission, content->Position());
    // Reads the likely objects again after the spawn, so that the icons match the spawner's
    // current state.
    if (content->IsActive()) Show();
}

} // namespace Puzzle::Match3
