#include "match3/view/board/TilemapColorAnimation.h"

#include "base/Fields.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"

namespace Puzzle::Match3 {

namespace {

constexpr Engine::ShaderName ColorName = "_Color";

} // namespace

float ColorChannel::At(float share, float initial) const {
    if (!curve) return initial;
    return curve.At(share) * (multiply ? initial : 1);
}

void ColorChannel::Describe(Base::Fields& f) { FIELDS(f, curve, multiply); }

Base::Color ColorAnimationSettings::At(float share, Base::Color initial) const {
    return {r.At(share, initial.r), g.At(share, initial.g), b.At(share, initial.b), a.At(share, initial.a)};
}

void ColorAnimationSettings::Describe(Base::Fields& f) { FIELDS(f, duration, r, g, b, a); }

Base::Color ColorOf(Engine::Renderer& renderer) {
    if (const auto* own = renderer.OwnValues().Find(ColorName))
        return {own->number.x, own->number.y, own->number.z, own->number.w};
    const auto material = renderer.SharedMaterial();
    return material && material->Find(ColorName) ? material->Color(ColorName) : Base::Color::White;
}

TilemapRendererColorAnimation::TilemapRendererColorAnimation(const ColorAnimationSettings& settings,
                                                             const std::vector<Engine::Renderer*>& all,
                                                             std::optional<Base::Color> defaultColor)
    : settings(settings), defaultColor(defaultColor) {
    for (Engine::Renderer* renderer : all) renderers.push_back({renderer, ColorOf(*renderer)});
}

void TilemapRendererColorAnimation::Execute(Time time) {
    const float share = static_cast<float>(time.Milliseconds) / static_cast<float>(settings.duration);
    for (const Colored& each : renderers)
        if (each.renderer) each.renderer->OwnValues().SetColor(ColorName, settings.At(share, each.initial));
}

void TilemapRendererColorAnimation::OnCancel() {
    for (const Colored& each : renderers)
        if (each.renderer) each.renderer->OwnValues().SetColor(ColorName, defaultColor.value_or(each.initial));
}

} // namespace Puzzle::Match3
