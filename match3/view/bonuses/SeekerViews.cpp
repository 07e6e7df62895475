#include "match3/view/bonuses/SeekerViews.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/Helicopter.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector3;

void SeekerView::OnInit() {
    BonusPieceView::OnInit();
    events +=
        static_cast<const IColorlessSeekerCellObject&>(Observer()).Damaged.Subscribe([this](Puzzle::CellPosition c) {
            if (auto* glow = Game().Board().GetBoardComponent<GlowCellView>()) glow->GlowCell(c);
        });
}

DeltaTime SeekerView::StaysAfterDeath() const {
    return static_cast<const IColorlessSeekerCellObject&>(Observer()).SpawnTime();
}

void HelicopterView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("body", body)("shadow", shadow)("bomb", bomb)("rocket", rocket)("hit", hit);
    f("leanDegrees", leanDegrees)("height", height)("size", size);
}

const IHelicopter& HelicopterView::Flight() const { return dynamic_cast<const IHelicopter&>(Observer()); }

void HelicopterView::OnInit() {
    CellObjectView::OnInit();
    const IHelicopter& flight = Flight();
    flown = DeltaTime::Zero;
    lean = 0;
    place = CellViewPosition();
    events += flight.UpdateTarget.Subscribe([this] { flown = DeltaTime::Zero; });
    events += flight.BeforeDamage.Subscribe([this] { Arrive(); });
    const auto* carried = dynamic_cast<const ColorlessSeekerCargoRocketCellObjectData*>(flight.Cargo().get());
    if (bomb) bomb->SetActive(flight.Cargo() && !carried);
    if (rocket) rocket->SetActive(carried);
    if (rocket && carried) rocket->SetLocalEuler({0, 0, carried->Line() == Direction::Vertical ? 90.0f : 0.0f});
    Sorter.SetActiveOn2(5);
    PlayOwn("Appear");
}

void HelicopterView::OnUpdate(DeltaTime dTime) {
    constexpr float Turning = 8, Rise = 0.35f; // seconds to climb, and to come down
    CellObjectView::OnUpdate(dTime);
    const IHelicopter& flight = Flight();
    float risen = 1;
    if (flight.Path() && flight.FlightTime() > DeltaTime::Zero) {
        flown += dTime;
        const float whole = flight.FlightTime().FloatSeconds(), now = std::min(flown.FloatSeconds(), whole);
        const Vector3 before = place;
        place = Vector3(ToVector(flight.Path()->GetPos(flight.Path()->GetLength() * Fixed(now / whole))));
        const float seconds = std::max(dTime.FloatSeconds(), 0.001f);
        const float wanted = std::clamp((before.x - place.x) / seconds * leanDegrees, -35.0f, 35.0f);
        lean += (wanted - lean) * std::min(1.0f, Turning * seconds);
        risen = std::clamp(std::min(now, whole - now) / Rise, 0.0f, 1.0f);
    }
    Object().SetLocalPosition(place);
    body->SetLocalPosition({0, height * risen, 0});
    body->SetLocalEuler({0, 0, lean});
    body->SetLocalScale(Vector3::One * (1 + (size - 1) * risen));
    if (shadow) shadow->SetLocalScale(Vector3::One * (1 - 0.3f * risen));
}

void HelicopterView::Arrive() {
    const Puzzle::CellPosition target = Flight().Target();
    if (auto* glow = Game().Board().GetBoardComponent<GlowCellView>()) glow->GlowCell(target);
    if (Flight().Cargo()) return; // that has an effect of its own
    if (Engine::SceneObject* effect = PlayVFX(hit, Object().Parent()))
        effect->SetLocalPosition(Vector3(ToVector(Flight().TargetCenter())));
    PlayOwn("Activate");
}

void HelicopterView::OnBeforeDestroy() {
    events.Clear();
    CellObjectView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
