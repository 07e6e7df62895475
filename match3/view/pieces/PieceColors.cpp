#include "match3/view/pieces/PieceColors.h"

#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

/// A name may be several words: "Leaf Petal" is coloured with all leaves, and with all petals.
bool HasTag(std::string_view name, std::string_view tag) {
    constexpr std::string_view Between = ",. ";
    for (std::size_t start = 0; start <= name.size();) {
        const std::size_t end = std::min(name.find_first_of(Between, start), name.size());
        if (name.substr(start, end - start) == tag) return true;
        start = end + 1;
    }
    return false;
}

} // namespace

void PieceColors::Begin(const std::vector<Engine::Renderer*>& renderers) {
    parts.clear();
    rest.clear();
    for (auto* renderer : renderers)
        if (auto* sprite = dynamic_cast<Engine::SpriteRenderer*>(renderer))
            parts.push_back({sprite, sprite->color});
        else
            rest.emplace_back(renderer);
}

void PieceColors::AddAnimation(std::string_view name, std::shared_ptr<const ColorAnimation> animation) {
    std::erase_if(playing, [&](const Playing& each) { return each.name == name; });
    playing.push_back({std::string(name), std::move(animation), Time()});
}

void PieceColors::CancelAnimation(std::string_view name) {
    if (std::erase_if(playing, [&](const Playing& each) { return each.name == name; })) Show();
}

void PieceColors::CancelAllAnimations() {
    playing.clear();
    SetAlpha(1);
}

void PieceColors::SetAlpha(float newAlpha) {
    if (std::exchange(alpha, newAlpha) != newAlpha) FadeRest();
    Show();
}

void PieceColors::FadeRest() const {
    for (const auto& renderer : rest) {
        if (!renderer) continue;
        if (dynamic_cast<Engine::Canvas*>(renderer.Get()))
            renderer->Object().GetOrAdd<Engine::CanvasGroup>().SetAlpha(alpha);
        else
            renderer->OwnValues().SetColor("_Color", Base::Color::White.WithAlpha(alpha));
    }
}

void PieceColors::Update(DeltaTime dTime) {
    if (playing.empty()) return;
    for (Playing& each : playing) each.time = each.time + dTime;
    std::erase_if(playing,
                  [](const Playing& each) { return each.time.Milliseconds >= each.animation->settings.duration; });
    Show();
}

void PieceColors::Show() {
    for (const Part& part : parts) {
        if (!part.sprite) continue;
        Base::Color color = part.origin;
        for (const auto& [name, animation, time] : playing)
            if (animation->part.empty() || HasTag(part.sprite->Object().Name(), animation->part))
                color = animation->settings.At(
                    static_cast<float>(time.Milliseconds) / static_cast<float>(animation->settings.duration), color);
        color.a *= alpha;
        part.sprite->color = color;
    }
}

} // namespace Puzzle::Match3
