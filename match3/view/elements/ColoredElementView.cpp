/*
 * Gives boxes and balls the look of their colour. The box merely picks its list of grades by
 * colour, while the ball blends from one colour to the next. Change puts the new emblem over the
 * old one and resets changeTime; OnUpdate then advances the blend and at its end makes the new
 * emblem the lasting one.
 */
#include "match3/view/elements/ColoredElementView.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/elements/HideContent.h"
#include "match3/rules/pieces/Balls.h"
#include "match3/view/binding/ViewContext.h"

#include <algorithm>

namespace Puzzle::Match3 {

// --- ColorBoxView

const std::vector<GradeData>& ColorBoxView::Grades() const {
    const auto* skin = FindOfColor(skins, static_cast<const IColorBoxCellObject&>(Observer()).Color());
    // A colour with no skin, or with an empty one, falls back to the common grades.
    return skin && !skin->empty() ? *skin : StateBasedCellObjectView::Grades();
}

// --- ColoredElementView

void ColoredElementView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, emblem, next, emblems, colorless, dots, twirl, changeColorMs, destroyed);
}

void ColoredElementView::Lights::Show(std::size_t color, float progress) {
    const Base::Color tone = color < tones.size() ? tones[color] : Base::Color::White;
    effect->colorFrom = effect->colorTo = Base::Mix(oldTone, tone, progress);
    // The old tone changes at the end of a blend, so all steps before mix from the same start. A
    // new change in the middle of a blend starts from the last completed tone again.
    if (progress >= 1) oldTone = tone;
}

std::size_t ColoredElementView::ColorIndex() const {
    const Color color = static_cast<const IColoredCellObject&>(Observer()).Color();
    return color.IsColorless() ? emblems.size() : static_cast<std::size_t>(color.ColorId());
}

std::shared_ptr<Engine::Sprite> ColoredElementView::EmblemSprite() const {
    return ColorIndex() < emblems.size() ? emblems[ColorIndex()] : colorless;
}

void ColoredElementView::OnInit() {
    StateBasedCellObjectView::OnInit();
    emblem->sprite = EmblemSprite();
    next->Object().SetActive(false);
    // Progress 1 stores the first tone as the old one, from which the first change will start.
    for (Lights* lights : {&dots, &twirl}) lights->Show(ColorIndex(), 1);
    // A time equal to the duration means that no change is running.
    changeTime = DeltaTime(changeColorMs);
    events += static_cast<const IColoredCellObject&>(Observer()).ColorChange.Subscribe([this] { Change(); });
}

void ColoredElementView::Change() {
    next->sprite = EmblemSprite();
    next->Object().SetActive(true);
    changeTime = DeltaTime::Zero;
    Play({"change", 0, true});
    if (!Context().IsEditor() && !IsHiddenObject(&Observer())) PlayOwn("Change");
}

/// Spreads the new colour over the old one.
void ColoredElementView::OnUpdate(DeltaTime dTime) {
    StateBasedCellObjectView::OnUpdate(dTime);
    // At least 1 ms, because the progress is divided by it.
    const DeltaTime duration(std::max(changeColorMs, 1));
    if (changeTime >= duration) return;
    changeTime = std::min(changeTime + dTime, duration);
    const float progress = changeTime.FloatSeconds() / duration.FloatSeconds();
    for (Lights* lights : {&dots, &twirl}) lights->Show(ColorIndex(), progress);
    next->color.a = progress;
    // After 200 of 400 ms the progress is 0.5: the new emblem is half opaque and has a scale of
    // 0.7.
    next->Object().SetLocalScale(Base::Vector3::One * (0.4f + 0.6f * progress));
    if (changeTime < duration) return;
    emblem->sprite = next->sprite;
    next->Object().SetActive(false);
}

/// Plays the effect and the sound at once, even during another animation.
void ColoredElementView::OnDamaged(const Damage& damage) {
    if (ColorIndex() < destroyed.size()) PlayBeside(destroyed[ColorIndex()]);
    PlayEndSound();
    StateBasedCellObjectView::OnDamaged(damage);
}

} // namespace Puzzle::Match3
