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
    return skin && !skin->empty() ? *skin : StateBasedCellObjectView::Grades();
}

// --- ColoredElementView

void ColoredElementView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, emblem, next, emblems, colorless, dots, twirl, changeColorMs, destroyed);
}

void ColoredElementView::Lights::Show(std::size_t color, float share) const {
    const Base::Color tone = color < tones.size() ? tones[color] : Base::Color::White;
    effect->colorFrom = effect->colorTo = Base::Mix(from, tone, share);
}

std::size_t ColoredElementView::Index() const {
    const Color color = static_cast<const IColoredCellObject&>(Observer()).Color();
    return color.IsColorless() ? emblems.size() : static_cast<std::size_t>(color.ColorId());
}

std::shared_ptr<Engine::Sprite> ColoredElementView::Look() const {
    return Index() < emblems.size() ? emblems[Index()] : colorless;
}

void ColoredElementView::OnInit() {
    StateBasedCellObjectView::OnInit();
    emblem->sprite = Look();
    next->Object().SetActive(false);
    for (const Lights* lights : {&dots, &twirl}) lights->Show(Index(), 1);
    changing = DeltaTime(changeColorMs);
    events += static_cast<const IColoredCellObject&>(Observer()).ColorChange.Subscribe([this] { Change(); });
}

void ColoredElementView::Change() {
    next->sprite = Look();
    next->Object().SetActive(true);
    for (Lights* lights : {&dots, &twirl}) lights->from = lights->effect->colorFrom;
    changing = DeltaTime::Zero;
    Play({"change", 0, true});
    if (!Context().IsEditor() && !IsHiddenObject(&Observer())) PlayOwn("Change");
}

/// Spreads the new colour over the old one.
void ColoredElementView::OnUpdate(DeltaTime dTime) {
    StateBasedCellObjectView::OnUpdate(dTime);
    const DeltaTime whole(std::max(changeColorMs, 1));
    if (changing >= whole) return;
    changing = std::min(changing + dTime, whole);
    const float share = changing.FloatSeconds() / whole.FloatSeconds();
    for (const Lights* lights : {&dots, &twirl}) lights->Show(Index(), share);
    next->color.a = share;
    next->Object().SetLocalScale(Base::Vector3::One * (0.4f + 0.6f * share));
    if (changing < whole) return;
    emblem->sprite = next->sprite;
    next->Object().SetActive(false);
}

/// Plays the effect and the sound at once, even during another animation.
void ColoredElementView::OnDamaged(const Damage& damage) {
    if (Index() < destroyed.size()) PlayBeside(destroyed[Index()]);
    PlayEndSound();
    StateBasedCellObjectView::OnDamaged(damage);
}

} // namespace Puzzle::Match3
