#include "match3/view/elements/ShrinkingLineView.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/ShrinkingLine.h"
#include "match3/view/animation/Vectors.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Vector3;

void ShrinkingLineView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, body, bar, shade, end, ornaments, ending, sparks, settled, cellsPerSecond);
}

const IShrinkingLine& ShrinkingLineView::Line() const { return static_cast<const IShrinkingLine&>(Observer()); }

void ShrinkingLineView::OnInit() {
    StateBasedCellObjectView::OnInit();
    body->SetLocalEuler({0, 0, AngleOf(Line().Direction())});
    // They fly aside, but not off the board.
    const bool isOnLeft = CellPosition().X <= Observer().Owner()->Owner().Width() / 2;
    sparks->form = IsAtEdge() ? Engine::ParticleEffect::Form::Cone : Engine::ParticleEffect::Form::Circle;
    sparks->Object().SetEuler({0, 0, isOnLeft ? -60.0f : 60.0f});
    events += Line().CoveredChanged.Subscribe([this] { ShowCover(); });
    ShowCover();
    length = static_cast<float>(Health());
    ShowLength();
    sparks->StopAndClear();
}

void ShrinkingLineView::OnUpdate(DeltaTime dTime) {
    StateBasedCellObjectView::OnUpdate(dTime);
    const auto wanted = static_cast<float>(Health());
    if (length <= wanted) return;
    if (!sparks->IsPlaying()) sparks->Play();
    length = std::max(wanted, length - cellsPerSecond * dTime.FloatSeconds());
    ShowLength();
    if (length > wanted) return;
    sparks->Stop();
    if (length > 0) {
        PlayVFX(settled, end.Get());
        ComeToRest();
        return WindShake();
    }
    PlayBeside(ending);
    Leave();
}

/// It draws back to the end first.
void ShrinkingLineView::LastHitShown() {
    if (length <= 0) Leave();
}

/// In the two columns at either side.
bool ShrinkingLineView::IsAtEdge() const {
    constexpr int Columns = 2;
    const auto& bounds = Observer().Owner()->Owner().Bounds();
    return CellPosition().X < bounds.MinX + Columns || CellPosition().X > bounds.MaxX - Columns;
}

void ShrinkingLineView::ShowCover() {
    body->SetActive(!Line().Covered());
    Picture().SetEnabled(!Line().Covered());
}

void ShrinkingLineView::ShowLength() {
    bar->size = {1 + length, 1};
    bar->Object().SetLocalPosition({length / 2, 0, 0});
    if (shade) {
        shade->size = bar->size;
        const auto upright =
            Base::Quaternion::Euler({0, 0, -AngleOf(Line().Direction())}); // however the line is turned
        shade->Object().SetLocalPosition(bar->Object().LocalPosition() + upright * Vector3(0.03f, -0.08f));
    }
    end->SetLocalPosition({length, 0, 0});
    for (const LineOrnament& ornament : ornaments) {
        const float middle = length - ornament.behindEnd.x, half = ornament.size.x / 2;
        const float left = std::max(middle - half, 0.0f), shown = std::max(middle + half - left, 0.0f);
        ornament.picture->SetEnabled(shown > 0);
        ornament.picture->size = {shown, ornament.size.y};
        ornament.picture->Object().SetLocalPosition({left + shown / 2, ornament.behindEnd.y, 0});
    }
}

} // namespace Puzzle::Match3
