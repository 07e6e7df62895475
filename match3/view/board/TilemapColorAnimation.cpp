/*
 * Animates the `_Color` value of some renderers by one curve for each channel. The constructor
 * notes the colour of each renderer, Execute() computes every step from that colour, and
 * OnCancel() sets a final one. The values are written to the renderer's own set, not to the shared
 * material.
 */
#include "match3/view/board/TilemapColorAnimation.h"

#include "base/Fields.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"

namespace Puzzle::Match3 {

namespace {

constexpr Engine::ShaderName ColorName = "_Color";

} // namespace

float ColorChannel::At(float progress, float initial) const {
    if (!curve) return initial;
    // A curve value of 0.5 with an initial 0.8 gives 0.4 if `multiply` is set, else 0.5.
    return curve.At(progress) * (multiply ? initial : 1);
}

void ColorChannel::Describe(Base::Fields& f) { FIELDS(f, curve, multiply); }

Base::Color ColorAnimationSettings::At(float progress, Base::Color initial) const {
    return {r.At(progress, initial.r), g.At(progress, initial.g), b.At(progress, initial.b), a.At(progress, initial.a)};
}

void ColorAnimationSettings::Describe(Base::Fields& f) { FIELDS(f, duration, r, g, b, a); }

Base::Color ColorOf(Engine::Renderer& renderer) {
    // Own values come before the material, so an animation created while another runs starts from
    // the colour reached so far.
    if (const auto* value = renderer.OwnValues().Find(ColorName))
        return {value->number.x, value->number.y, value->number.z, value->number.w};
    const auto material = renderer.SharedMaterial();
    return material && material->Find(ColorName) ? material->Color(ColorName) : Base::Color::White;
}

TilemapRendererColorAnimation::TilemapRendererColorAnimation(const ColorAnimationSettings& settings,
                                                             const std::vector<Engine::Renderer*>& newRenderers,
                                                             std::optional<Base::Color> defaultColor)
    : settings(settings), defaultColor(defaultColor) {
    // The pointers are used at once and must not be null here; later, empty references are
    // skipped.
    for (Engine::Renderer* renderer : newRenderers) renderers.push_back({renderer, ColorOf(*renderer)});
}

void TilemapRendererColorAnimation::Execute(Time time) {
    // `duration` is in milliseconds: 500 of 2000 gives 0.25. The result isn't limited to 1 here.
    const float progress = static_cast<float>(time.Milliseconds) / static_cast<float>(settings.duration);
    for (const Colored& entry : renderers)
        if (entry.renderer) entry.renderer->OwnValues().SetColor(ColorName, settings.At(progress, entry.initial));
}

void TilemapRendererColorAnimation::OnCancel() {
    // Without a default colour, each renderer gets back its own initial one.
    for (const Colored& entry : renderers)
        if (entry.renderer) entry.renderer->OwnValues().SetColor(ColorName, defaultColor.value_or(entry.initial));
}

} // namespace Puzzle::Match3
