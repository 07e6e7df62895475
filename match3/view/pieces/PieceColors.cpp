#include "match3/view/pieces/PieceColors.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Puzzle::Match3 {

void PieceColors::Begin(const Engine::SceneObject& root) {
    parts.clear();
    for (auto* sprite : root.GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too))
        parts.push_back({sprite, sprite->color});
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
    alpha = newAlpha;
    Show();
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
            if (animation->part.empty() || animation->part == part.sprite->Object().Name())
                color = animation->settings.At(
                    static_cast<float>(time.Milliseconds) / static_cast<float>(animation->settings.duration), color);
        color.a *= alpha;
        part.sprite->color = color;
    }
}

} // namespace Puzzle::Match3
