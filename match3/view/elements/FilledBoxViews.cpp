/*
 * Draws boxes that lose a cover and then their pieces as their health falls, and a bar of glasses
 * whose drinks change colour. Applied damage reaches RemoveLostPieces(), which takes out the
 * visible pieces whose index is not below the new health. A piece with an animation or a delay
 * stays in `leaving` until it vanishes. The view leaves once the last hit has been shown and
 * `leaving` is empty, whichever happens later. The bar fades the new drink in over the old one in
 * OnUpdate().
 */
#include "match3/view/elements/FilledBoxViews.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/PartOf.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/ColorBar.h"
#include "match3/view/binding/ViewContext.h"

#include <algorithm>

namespace Puzzle::Match3 {

void FilledBoxView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, cover, content, pieceFx, coverStaysForHit, pieceDelayMs);
}

const IFilledBox& FilledBoxView::Box() const { return static_cast<const IFilledBox&>(Observer()); }

void FilledBoxView::OnInit() {
    StateBasedCellObjectView::OnInit();
    if (cover) cover->SetActive(true);
    leaving.clear();
    for (std::size_t i = 0; i < content.size(); ++i) {
        // Slots beyond the yield stay hidden: with 5 slots and a yield of 3, pieces 0 to 2 are
        // shown.
        content[i]->SetActive(static_cast<int>(i) < Box().GoalYield());
        if (auto* piece = content[i]->GetBelow<IMeshAnimator>(Engine::Inactive::Too)) piece->CleanState();
    }
    const auto* health = Observer().GetComponent<IHealthCellObjectComponent>();
    events += health->DamageApplied.Subscribe([this](const auto& hit, auto&) { RemoveLostPieces(hit.Health()); });
}

int FilledBoxView::GradeNumber(int ofHealth) const {
    if (ofHealth < 1) return 1;
    // Health above the yield means that the cover is still on. With a yield of 3, health 4 gives
    // grade 3, and health 3 to 1 gives grade 2.
    return ofHealth > Box().GoalYield() ? 3 : 2;
}

/// Ends a hit that is still being shown, so that a box loses its cover only once.
void FilledBoxView::OnDamaged(const Damage& damage) {
    if (IsShowingHit()) {
        SkipHit();
        RemoveCover();
    }
    StateBasedCellObjectView::OnDamaged(damage);
}

void FilledBoxView::RemoveCover() {
    if (cover) cover->SetActive(false);
}

void FilledBoxView::DamageApplyFinished() { RemoveCover(); }

void FilledBoxView::RemoveLostPieces(int health) {
    if (!coverStaysForHit) RemoveCover();
    // With 3 pieces, a drop to health 2 takes out index 2, while health 3 or more takes out none.
    // Negative health counts as 0 and empties the box. Pieces in `leaving` are still active, so
    // they are skipped to avoid taking them out twice.
    for (auto i = static_cast<std::size_t>(std::max(health, 0)); i < content.size(); ++i)
        if (content[i]->IsActive() && std::ranges::find(leaving, i) == leaving.end()) TakeOut(i);
}

void FilledBoxView::TakeOut(std::size_t index) {
    DeltaTime delay(pieceDelayMs);
    if (auto* piece = content[index]->GetBelow<IMeshAnimator>()) {
        piece->LaunchAnimation(AnimationMode::SetTrack, {"damage", 0, true});
        // The piece vanishes after its whole animation plus the configured delay.
        delay += piece->Length("damage");
    }
    const auto vanish = [this, index] {
        PlayPieceEffect(index);
        content[index]->SetActive(false);
    };
    // Without any delay the piece disappears during the hit and never enters `leaving`.
    if (delay == DeltaTime::Zero) return vanish();
    leaving.push_back(index);
    ActionScheduler.AddAction("piece" + std::to_string(index), delay, [this, index, vanish] {
        vanish();
        std::erase(leaving, index);
        // Leaves from here only if the last hit has been shown already. Otherwise LastHitShown()
        // finds `leaving` empty and does it.
        if (leaving.empty() && Health() < 1 && IsAtRest()) Leave();
    });
}

void FilledBoxView::LastHitShown() {
    PlayEndSound();
    if (leaving.empty()) Leave();
}

void FilledBoxView::PlayPieceEffect(std::size_t index) { PlayAtPiece(pieceFx, index); }

void FilledBoxView::PlayAtPiece(const Engine::Ref<Engine::SceneObject>& effect, std::size_t index) {
    PlayAt(effect, content[index]->Position());
}

Base::Vector3 FilledBoxView::NextPieceOffset() const {
    const Engine::SceneObject* piece = LastPiece();
    return piece ? piece->Position() - Object().Position() : Base::Vector3();
}

std::shared_ptr<Engine::Sprite> FilledBoxView::NextPieceSprite() const {
    const auto* renderer = LastPiece() ? LastPiece()->GetBelow<Engine::SpriteRenderer>() : nullptr;
    return renderer ? renderer->sprite : nullptr;
}

/// Returns the piece that the next hit removes.
const Engine::SceneObject* FilledBoxView::LastPiece() const {
    const int index = Box().Health() - 1;
    const int count = static_cast<int>(content.size());
    // With 3 pieces, health 2 selects index 1. A closed box with health 4 is clamped to index 2,
    // and an empty one to index 0. Without pieces the result is null.
    return count > 0 ? content[static_cast<std::size_t>(std::clamp(index, 0, count - 1))].Get() : nullptr;
}

void ColorBarView::Describe(Base::Fields& f) {
    FilledBoxView::Describe(f);
    FIELDS(f, glasses, splashes, extras, delayToShiftColorMs, changeColor);
}

void ColorBarView::OnInit() {
    FilledBoxView::OnInit();
    ShowColor(ColorIndex());
    events += static_cast<const IColorBarCellObject&>(Observer()).ColorChange.Subscribe([this] {
        // In the editor the new colour appears at once, without delay or fade.
        if (Context().IsEditor()) return ShowColor(ColorIndex());
        ActionScheduler.AddAction("color", DeltaTime(delayToShiftColorMs), [this] { ShiftColor(); });
    });
}

std::size_t ColorBarView::ColorIndex() const {
    const Color color = static_cast<const IColorBarCellObject&>(Observer()).Color();
    return static_cast<std::size_t>(color.IsColorless() ? Color::Count : color.ColorId());
}

// Puts a drink on the direct children of a glass, which serve as the layer of the incoming colour.
// The sprite of the glass itself is not touched.
static void ShowNext(const Engine::SceneObject& glass, const std::shared_ptr<Engine::Sprite>& drink, float alpha) {
    for (const auto& next : glass.Children())
        if (auto* renderer = next->Get<Engine::SpriteRenderer>()) {
            renderer->sprite = drink;
            renderer->color.a = alpha;
        }
}

/// Starts to fade the new colour in over the old one. Glasses that break meanwhile splash in the old colour.
void ColorBarView::ShiftColor() {
    if (Health() < 1 || ColorIndex() >= glasses.size()) return; // broken during the delay
    if (isShifting) ShowColor(nextColor);                       // a second change before the first one ended
    // The colour is read after the delay, not when the signal came, so the bar shows the latest
    // one.
    nextColor = ColorIndex();
    isShifting = true;
    shiftTime = DeltaTime::Zero;
    Play(changeColor);
    PlayOwn("Change");
}

void ColorBarView::OnUpdate(DeltaTime dTime) {
    FilledBoxView::OnUpdate(dTime);
    if (!isShifting) return;
    shiftTime += dTime;
    // The share of the change that has passed is also the opacity of the new drink: 0.3 s of a 0.6
    // s animation gives 0.5.
    const float progress = shiftTime.FloatSeconds() / Art().DurationOf(changeColor).FloatSeconds();
    if (progress >= 1) return ShowColor(nextColor);
    for (const auto& glass : Content()) ShowNext(*glass, glasses[nextColor], progress);
}

void ColorBarView::OnDamaged(const Damage& damage) {
    FilledBoxView::OnDamaged(damage);
    if (Health() < 1) PlayEndSound(); // at the start of the last animation
}

void ColorBarView::PlayPieceEffect(std::size_t index) {
    FilledBoxView::PlayPieceEffect(index);
    if (shownColor < splashes.size()) PlayAtPiece(splashes[shownColor], index);
    if (index < extras.size()) PlayAtPiece(extras[index], index);
}

void ColorBarView::ShowColor(std::size_t color) {
    isShifting = false;
    // An index without a sprite leaves the previous colour in place.
    if (color < glasses.size()) shownColor = color;
    for (const auto& glass : Content()) {
        if (shownColor < glasses.size()) Engine::PartOf<Engine::SpriteRenderer>(*glass).sprite = glasses[shownColor];
        // The glass itself has the colour now, so the layer over it is emptied.
        ShowNext(*glass, nullptr, 0);
    }
}

} // namespace Puzzle::Match3
