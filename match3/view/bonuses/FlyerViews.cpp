#include "match3/view/bonuses/FlyerViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/generators/Fireball.h"
#include "match3/rules/mechanisms/BirdArtifact.h"
#include "match3/rules/pieces/Firework.h"
#include "match3/rules/pieces/SeekerInstance.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/board/BoardEffectViews.h"

namespace Puzzle::Match3 {

using Base::Vector3;

void FlyerView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("body", body)("hit", hit)("staysMs", staysMs)("turns", turns);
    f("staysUpright", staysUpright)("speed", speed);
}

void FlyerView::OnInit() {
    CellObjectView::OnInit();
    flight.Stop();
    hasStruck = false;
    body->SetActive(false);
    Sorter.SetActiveOn2(5);
    if (const auto* rocket = dynamic_cast<const IFireworkProjectileCellObject*>(&Observer())) {
        events += rocket->OnAction.Subscribe([this, rocket] {
            Fly(rocket->Path(), Game().Board().CellPositionToViewPosition(rocket->SourcePosition()),
                rocket->Duration());
        });
        events += rocket->OnDeath.Subscribe([this] { Strike(Observer().Owner()); });
    } else if (const auto* seeker = dynamic_cast<const IColorlessSeekerInstanceCellObject*>(&Observer())) {
        Fly(seeker->Path(), {}, seeker->FlightTime());
    } else if (const auto* bird = dynamic_cast<const IBirdArtifactProjectileCellObject*>(&Observer())) {
        Fly(bird->Path(), CellViewPosition(), bird->FlightTime());
        events += bird->Died.Subscribe([this, bird] { Strike(bird->Target()); });
    }
}

void FlyerView::Fly(std::shared_ptr<const IPath> path, Vector3 newOrigin, DeltaTime duration) {
    flight.Start(std::move(path), duration);
    origin = newOrigin;
    body->SetActive(true);
    PlayOwn("Activate");
}

void FlyerView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    if (!flight.IsOn() || hasStruck) return;
    flight.Advance(dTime);
    Object().SetLocalPosition(origin + Vector3(flight.Place(speed)));
    const Base::Vector2 way = flight.Way(speed);
    const bool isMirrored = staysUpright && way.x < 0;
    if (turns) body->SetLocalEuler({0, 0, AngleOf(way) - (isMirrored ? 180 : 0)});
    body->SetLocalScale({isMirrored ? -1.0f : 1.0f, 1, 1});
}

void FlyerView::Strike(const Cell* target) {
    if (std::exchange(hasStruck, true)) return;
    body->SetActive(false);
    if (auto* glow = Game().Board().GetBoardComponent<GlowCellView>(); glow && target)
        glow->GlowCell(target->Position());
    if (Engine::SceneObject* effect = PlayVFX(hit, Object().Parent()))
        effect->SetLocalPosition(Object().LocalPosition());
    PlayOwn("Destroy");
    ActionScheduler.AddAction("gone", DeltaTime(staysMs), [this] { Game().Board().Destroy(Observer()); });
}

bool FlyerView::SmartDestroy() {
    if (hasStruck && ActionScheduler.HasActions()) return false;
    Destroy();
    return true;
}

void FlyerView::OnBeforeDestroy() {
    events.Clear();
    flight.Stop();
    CellObjectView::OnBeforeDestroy();
}

// --- fireballs

void FireballView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("body", body)("bounce", bounce)("strike", strike)("delayAfterDieMs", delayAfterDieMs);
}

void FireballView::OnInit() {
    CellObjectView::OnInit();
    isGone = false;
    body->SetActive(true);
    const auto& fireball = static_cast<const IColorlessFireballCellObject&>(Observer());
    events += fireball.Collision.Subscribe([this](FireballCollisionType type) {
        Engine::SceneObject* effect =
            PlayVFX(type == FireballCollisionType::LockBank ? bounce : strike, Object().Parent());
        if (effect) effect->SetLocalPosition(Object().LocalPosition());
        PlayOwn(Base::NameOf(type));
    });
    events += fireball.Died.Subscribe([this] {
        body->SetActive(false);
        ActionScheduler.AddAction("delay_die", DeltaTime(delayAfterDieMs), [this] {
            isGone = true;
            Game().Board().Destroy(Observer());
        });
    });
    Sorter.SetActiveOn();
    PlayOwn("Appear");
}

bool FireballView::SmartDestroy() {
    if (!isGone && ActionScheduler.HasActions()) return false;
    Destroy();
    return true;
}

void FireballView::OnBeforeDestroy() {
    events.Clear();
    CellObjectView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
