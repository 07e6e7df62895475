/*
 * Draws elements that cover several cells, count the pieces that land on them and then burst.
 * Landings, finished reveals and, once the element is dead, each update lead to CheckEnd(), which
 * calls End() once when nothing more is expected. End() plays the finale of the derived view and
 * schedules Burst(), which removes the field and either sends `won` to the goal or finishes after
 * a delay. The treasure map also pairs flights with changes of its goal, so that both agree on the
 * part to uncover.
 */
#include "match3/view/elements/FieldViews.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/PartOf.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/BasketballField.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/elements/PuzzlePieceView.h"
#include "match3/view/pieces/Collecting.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <string>
#include <utility>

namespace Puzzle::Match3 {

using Base::Vector3;
using Engine::SceneObject;

void FieldView::Describe(Base::Fields& f) {
    OrderView::Describe(f);
    FIELDS(f, surface, middle, cellBurst, won, goesAfterBurstMs, boardShake);
}

void FieldView::OnInit() {
    OrderView::OnInit();
    isEnding = false;
    size = static_cast<const IBasketballFieldCellObject&>(Observer()).Size();
    middle->SetActive(true); // hidden by Burst() in a previous level
    // The object sits on cell {0, 0}, and this moves `middle` to the centre of the field. For 4 x
    // 3 cells PositionOf({}) is (-1.5, -1), so `middle` goes to (1.5, 1).
    middle->SetLocalPosition(-PositionOf({}));
    won->SetActive(false);
    won->SetLocalPosition(-PositionOf({}));
    ToGoal().Flight().Gather(*won);
    surface->Object().SetLocalPosition(PositionOf({}));
    surface->UpdateConfiguration(size.X, size.Y);
    surface->ClearMap();
    surface->SetEditorMode(Context().IsEditor()); // designers must see the objects below
    for (int x = 0; x < size.X; ++x)
        for (int y = 0; y < size.Y; ++y) surface->OnTryChange({x, y}, true);
}

/// Also notices when a piece that has waited for its flight is gone without one.
void FieldView::OnUpdate(DeltaTime dTime) {
    OrderView::OnUpdate(dTime);
    if (Observer().IsDead()) CheckEnd();
}

Vector3 FieldView::PositionOf(CellOffset cell) const {
    // Stays in integers until the division by 2, which keeps half cells. A width of 4 gives -1.5,
    // -0.5, 0.5 and 1.5; a width of 3 gives -1, 0 and 1.
    return {static_cast<float>(2 * cell.X - size.X + 1) / 2, static_cast<float>(2 * cell.Y - size.Y + 1) / 2, 0};
}

void FieldView::OnLanded(SceneObject&) { CheckEnd(); }

/// The rules may have counted pieces without a view, which never land. So the view also ends if the element is dead and
/// no more pieces will fly here.
void FieldView::CheckEnd() {
    // With 0 remaining, the field ends as soon as nothing is left to show. With 2 remaining, it
    // ends only if the element is dead and ExpectsMore() is false.
    if (isEnding || HasMoreToShow() || (Remaining() > 0 && (!Observer().IsDead() || ExpectsMore()))) return;
    isEnding = true;
    // The counter may still be above 0 if the element died with pieces that never landed.
    ShowRemaining(0);
    End();
}

void FieldView::Burst() {
    middle->SetActive(false);
    for (int x = 0; x < size.X; ++x)
        for (int y = 0; y < size.Y; ++y)
            PlayBeside(cellBurst, CellViewPosition() + Vector3(static_cast<float>(x), static_cast<float>(y)));
    PlayOwn("Destroy");
    ShakeBoard(boardShake);
    // A field that no goal wants has no flight to end it, so a timer calls Finish().
    if (!ToGoal().IsWanted())
        return ActionScheduler.AddAction("leave", DeltaTime(goesAfterBurstMs), [this] { Finish(); });
    won->SetActive(true);
    ToGoal().Start();
}

bool FieldView::OutlivesObject() const { return Ordering().CurrentCount() < 1; }

// --- basketball

void BasketballFieldView::Describe(Base::Fields& f) {
    FieldView::Describe(f);
    FIELDS(f, flame, bigFlame, trimmings, explosion, countGoalsForBigFlame, explosionVfxDelayMs);
}

void BasketballFieldView::OnInit() {
    // Before OnInit(), because colour animations restore the colours that they find there.
    for (const auto& trimming : trimmings) trimming->color = Tone();
    FieldView::OnInit();
    flame->SetActive(false);
    bigFlame->SetActive(false);
}

void BasketballFieldView::OnLanded(SceneObject& target) {
    if (Remaining() > 0) Play({"catch", 0, true}); // otherwise the field ends, or is ending already
    flame->SetActive(true);
    bigFlame->SetActive(Remaining() <= countGoalsForBigFlame);
    // Comes last because it can call End() even with pieces remaining, and "catch" must not start
    // after "end".
    FieldView::OnLanded(target);
}

void BasketballFieldView::End() {
    Play({"end"});
    PlayOwn("Appear");
    ActionScheduler.AddAction("explosion", DeltaTime(explosionVfxDelayMs), [this] { Explode(); });
    // Both timers start now: the explosion falls within or after the animation depending on its
    // delay, while Burst() waits for the full length of "end".
    ActionScheduler.AddAction("end", Art().Length("end"), [this] { Burst(); });
}

void BasketballFieldView::Explode() {
    SceneObject* effect = PlayInMiddle(explosion);
    if (!effect) return;
    for (auto* part : effect->GetAllBelow<Engine::ParticleEffect>()) SetUntilPooled(*effect, part->colorFrom, Tone());
}

// --- treasure maps

void TreasureMapView::Describe(Base::Fields& f) {
    FieldView::Describe(f);
    FIELDS(f, puzzle, piece, cracks, completed, stars, revealDelayMs, rollUpDurationMs, shakeData);
}

void TreasureMapView::OnInit() {
    FieldView::OnInit();
    cracks->size = {static_cast<float>(Size().X) - 0.2f, static_cast<float>(Size().Y) - 0.2f};
    const auto pictures = Engine::App().content.Load<TreasureMapConfig>("match3/TreasureMapConfig");
    // Without a picture for this size, the parts keep the look of their template.
    const TreasureMapItemConfig* config = pictures ? pictures->GetConfig(Size().X, Size().Y) : nullptr;
    for (int x = 0; x < Size().X; ++x)
        for (int y = 0; y < Size().Y; ++y) {
            SceneObject& object = Context().ObjectPool().GetObject(*piece, *puzzle);
            object.SetLocalPosition(PositionOf({x, y}));
            if (config) Engine::PartOf<PuzzlePieceView>(object).SetupView(*config, Size(), {x, y});
            object.SetActive(false);
            // Parts are stored column by column, at index x * height + y. In a map 2 wide and 3
            // high, cell {1, 2} has index 5.
            pieces.push_back(&object);
        }
    hidden = pieces;
    flownTo.clear();
    counted.clear();
    revealing = 0;
    if (!Context().IsEditor()) // in the editor the designer changes the goal
        events += Ordering().GoalChanged.Subscribe([this] {
            // The goal has counted a piece. Its part is the oldest one chosen by a flight, or a
            // hidden one if no flight has asked yet.
            if (SceneObject* part = TakePromised(flownTo, counted)) Reveal(*part);
        });
}

void TreasureMapView::OnBeforeDestroy() {
    // The parts came from the object pool, so they are given back here and the pointers are
    // dropped.
    for (SceneObject* part : pieces) DestroyWithPool(*part);
    pieces.clear();
    FieldView::OnBeforeDestroy();
}

SceneObject* TreasureMapView::TakeHidden() {
    if (hidden.empty()) return nullptr;
    // Relies on an exclusive upper bound, because an index equal to the size would select end().
    const auto chosen = hidden.begin() + Engine::App().random.Integer(0, static_cast<int>(hidden.size()));
    SceneObject* part = *chosen;
    hidden.erase(chosen);
    return part;
}

/// Returns the first part in `from`. If that is empty, takes a hidden part, and adds it to `promised`.
SceneObject* TreasureMapView::TakePromised(Parts& from, Parts& promised) {
    // If a flight asks first, its part waits in `flownTo` until the goal counts it. If the goal
    // counts first, the part waits in `counted` until a flight asks. Either way one piece uses up
    // one hidden part. The result is null when `from` and `hidden` are both empty.
    SceneObject* part = from.empty() ? TakeHidden() : from.front();
    if (!from.empty())
        from.erase(from.begin());
    else if (part)
        promised.push_back(part);
    return part;
}

SceneObject* TreasureMapView::FindTargetTransform(const IEntityData&) {
    SceneObject* part = TakePromised(counted, flownTo);
    // If no part is left, the previous target is kept, because Landing() dereferences `next`.
    if (part) next = part;
    return part;
}

void TreasureMapView::Reveal(SceneObject& part) {
    // Holds back the end through HasMoreToShow() until the delayed action has shown the part.
    ++revealing;
    // The index gives each part its own action name, as several reveals can be waiting at once.
    const auto index = std::ranges::find(pieces, &part) - pieces.begin();
    ActionScheduler.AddAction("reveal" + std::to_string(index), DeltaTime(revealDelayMs), [this, &part] {
        part.SetActive(true);
        --revealing;
        CheckEnd();
    });
}

void TreasureMapView::Tap() {
    PlayOwn("Tap");
    ShakeInPlace(shakeData);
}

void TreasureMapView::End() {
    // Also shows parts that were never uncovered, in case the field ends with pieces missing.
    for (SceneObject* part : pieces) part->SetActive(true);
    PlayOwn("Appear");
    for (const auto& effect : {completed, stars}) {
        SceneObject* shown = PlayAt(effect, puzzle->Position());
        if (!shown || effect != stars) continue;
        constexpr float StarsFactor = 1.3f;
        for (auto* shower : shown->GetAllBelow<Engine::ParticleEffect>())
            SetUntilPooled(*shown, shower->extent,
                           {static_cast<float>(Size().X) * StarsFactor / 2, static_cast<float>(Size().Y) / 2});
    }
    Play({"rollUp"});
    ActionScheduler.AddAction("end", DeltaTime(rollUpDurationMs), [this] { Burst(); });
}

} // namespace Puzzle::Match3
