/*
 * Draws a line whose shown length runs after the health of its element, one cell for each point. A
 * hit only starts the splinters; OnUpdate() then shortens the line frame by frame until it matches
 * the health, stops the splinters, and either settles the line or ends the view at length 0. The
 * view picks one look by direction before anything else is set up, and that look places all parts
 * from the length alone.
 */
#include "match3/view/elements/ShrinkingLineView.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/ShrinkingLine.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

using Base::Vector3;

// --- ShrinkingLineLook

void ShrinkingLineLook::Describe(Base::Fields& f) {
    f("direction", Direction)("grades", Grades)("ending", Ending)("settled", Settled);
    FIELDS(f, bar, shade, end, ornaments, sparks);
}

Vector3 ShrinkingLineLook::ToLocalAxes(Vector3 direction) const {
    // Undoes the rotation first and then the mirroring; multiplying by a scale of 1 or -1 is the
    // same as dividing by it. With a rotation of 90 degrees, the world's right (1, 0) becomes (0,
    // -1) here.
    direction = Base::Quaternion::Euler({0, 0, -Object().LocalEuler().z}) * direction;
    return {direction.x * Object().LocalScale().x, direction.y * Object().LocalScale().y}; // the scale is 1 or -1
}

void ShrinkingLineLook::SetPosition(float length) {
    // The bar also covers the cell of the element, hence the extra 1. With length 3 it is 4 wide
    // and centred at 1.5, so it reaches from -0.5 to 3.5, and its near edge stays at -0.5 for any
    // length.
    bar->size = {1 + length, 1};
    bar->Object().SetLocalPosition({length / 2, 0, 0});
    if (shade) {
        shade->size = bar->size;
        shade->Object().SetLocalPosition(bar->Object().LocalPosition() + ToLocalAxes({0.03f, -0.08f}));
    }
    end->SetLocalPosition({length, 0, 0});
    for (const LineOrnament& ornament : ornaments) {
        // The ornament is cut at x = 0 by narrowing it and centring it on what is left. With
        // length 2, a distance of 1.5 and a width of 2, it would span -0.5 to 1.5; it becomes 1.5
        // wide with its middle at 0.75. Once nothing is left it is switched off.
        const float middle = length - ornament.behindEnd.x, half = ornament.size.x / 2;
        const float leftEdge = std::max(middle - half, 0.0f), visibleLength = std::max(middle + half - leftEdge, 0.0f);
        ornament.picture->SetEnabled(visibleLength > 0);
        ornament.picture->size = {visibleLength, ornament.size.y};
        ornament.picture->Object().SetLocalPosition({leftEdge + visibleLength / 2, ornament.behindEnd.y, 0});
    }
}

void ShrinkingLineLook::EmitSplinters(int side) {
    constexpr float Aside = 60; // degrees from straight up
    const Vector3 direction =
        ToLocalAxes(Base::Quaternion::Euler({0, 0, -Aside * static_cast<float>(side)}) * Vector3(0, 1));
    sparks->form = side ? Engine::ParticleEffect::Form::Cone : Engine::ParticleEffect::Form::Circle;
    // Straight up has the angle 90, so subtracting 90 leaves the emitter unturned for that
    // direction.
    sparks->Object().SetLocalEuler({0, 0, AngleOf(direction.XY()) - 90});
    sparks->Play();
}
void ShrinkingLineLook::StopSplinters(bool atOnce) {
    if (atOnce)
        sparks->StopAndClear();
    else
        sparks->Stop();
}

// --- ShrinkingLineView

void ShrinkingLineView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, directionalViews, healthDrainDuration, destroyDelayMs);
}

const IShrinkingLine& ShrinkingLineView::Line() const { return static_cast<const IShrinkingLine&>(Observer()); }

const std::vector<GradeData>& ShrinkingLineView::Grades() const {
    // Before ChooseLook() has run there is no look, and the grades of the view serve instead.
    return look && !look->Grades.empty() ? look->Grades : StateBasedCellObjectView::Grades();
}

void ShrinkingLineView::ChooseLook() {
    if (directionalViews.empty()) throw std::runtime_error(Observer().TypeId().Id + " has no directionalViews");
    // The first look is the fallback for a direction that has none of its own. All looks are
    // switched off here; ShowOrHide() later switches on the chosen one.
    look = directionalViews.front();
    for (auto& candidate : directionalViews) {
        if (candidate->Direction == Line().Direction()) look = candidate;
        candidate->Object().SetActive(false);
    }
}

void ShrinkingLineView::OnInit() {
    // Must precede the base class, whose OnInit() already shows a grade and so calls Grades(),
    // which depends on the look.
    ChooseLook();
    StateBasedCellObjectView::OnInit();
    events += Line().CoveredChanged.Subscribe([this] { ShowOrHide(); });
    // Starting at the full health keeps the line from draining at once. ShowOrHide() needs the
    // value, because it hides a line of length 0.
    length = static_cast<float>(Health());
    ShowOrHide();
    look->SetPosition(length);
    look->StopSplinters(true);
}

/// Reacts to taps during any animation.
void ShrinkingLineView::Tap() {
    // The state stays as it is, unlike in the base class, so neither a pause nor a running hit
    // blocks the tap.
    PlayOwn("Tap " + std::to_string(Health()));
    if (const MeshAnimation& tap = CurrentGrade().tap; !tap.clipName.empty()) Play(tap);
}

void ShrinkingLineView::OnDamaged(const Damage& damage) {
    StateBasedCellObjectView::OnDamaged(damage);
    look->EmitSplinters(Side());
}

void ShrinkingLineView::OnUpdate(DeltaTime dTime) {
    StateBasedCellObjectView::OnUpdate(dTime);
    const auto targetLength = static_cast<float>(Health());
    if (length <= targetLength) return;
    constexpr float DrawnBack = 1.28f; // cells in healthDrainDuration; also the maximum in one step
    // A frame of 16 ms with a duration of 320 gives 0.05, which is 0.064 cells, so a whole cell
    // takes 250 ms. The clamp keeps a long frame from removing more than 1.28 cells.
    const float fraction = dTime.FloatSeconds() * 1000 / healthDrainDuration;
    length = std::max(targetLength, length - std::clamp(fraction, 0.0f, 1.0f) * DrawnBack);
    look->SetPosition(length);
    // Only the frame that reaches the target gets past this line, since the next one returns
    // further up. The closing effects therefore play once for each drain, even if several hits
    // were joined in it.
    if (length > targetLength) return;
    look->StopSplinters(false);
    if (length <= 0) return End();
    PlayVFX(look->Settled, &look->FarEnd());
    // WindShake() does nothing unless the view is at rest, so running clips and queued hits are
    // finished first.
    SkipAnimations();
    WindShake();
}

void ShrinkingLineView::End() {
    const Engine::Ref<Engine::SceneObject> ending(PlayBeside(look->Ending));
    if (destroyDelayMs == 0) return Leave();
    // The sound belongs to the moment when the line vanishes. Leave() asks for it again after the
    // delay, but it is played only once. ShowOrHide() hides the line, as its length is now 0.
    PlayEndSound();
    ShowOrHide();
    ActionScheduler.AddAction("destroy", DeltaTime(destroyDelayMs), [this, ending] {
        if (ending) DestroyWithPool(*ending);
        Leave();
    });
}

/// Returns the side to which splinters fly; see ShrinkingLineLook::Play(). They fly inwards from the outer two columns
/// of the board.
int ShrinkingLineView::Side() const {
    constexpr int Columns = 2;
    // On a board 9 wide, columns 0 and 1 give 1, columns 7 and 8 give -1, and those between give
    // 0. On a board too narrow for both, the left side wins.
    const int toTheRight = Observer().Owner()->Owner().Width() - 1 - CellPosition().X;
    return CellPosition().X < Columns ? 1 : toTheRight < Columns ? -1 : 0;
}

void ShrinkingLineView::ShowOrHide() {
    const bool isShown = length > 0 && !Line().Covered();
    look->Object().SetActive(isShown);
    Body().SetEnabled(isShown);
}

} // namespace Puzzle::Match3
