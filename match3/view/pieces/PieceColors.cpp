/*
 * Computes the colour of each renderer of a piece from its original colour, the running animations
 * and the opacities, and writes it to the renderer. Begin() collects the renderers, AddAnimation()
 * only enters an animation in the list, and Update() advances the entries and drops those that are
 * over. ApplyColors() starts from the original colours each time, so nothing accumulates from
 * frame to frame. Changes of an AlphaGroup reach it through signals. Canvases are kept apart and
 * only receive the opacity set by SetAlpha().
 */
#include "match3/view/pieces/PieceColors.h"

#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "match3/view/pieces/AlphaGroup.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

/// Returns true if one of the words in `name` is `tag`. An object with the name "Leaf Petal" is animated with all
/// leaves, and with all petals.
bool HasTag(std::string_view name, std::string_view tag) {
    constexpr std::string_view Separators = ",. ";
    for (std::size_t start = 0; start <= name.size();) {
        // Without a further separator, find_first_of() returns npos, which is clamped to the end.
        // "Leaf Petal" gives the words from 0 to 4 and from 5 to 10; then `start` is 11 and the
        // loop ends.
        const std::size_t end = std::min(name.find_first_of(Separators, start), name.size());
        if (name.substr(start, end - start) == tag) return true;
        start = end + 1;
    }
    return false;
}

/// Adds an animation, or replaces the one with the same name. Doesn't change colours before the next update.
template <class Playing>
void Put(std::vector<Playing>& playing, Playing started) {
    // A replaced entry keeps its place in the list, which matters because ColorNow() applies the
    // entries in list order, each to the result of the one before.
    const auto found = std::ranges::find(playing, started.name, &Playing::name);
    if (found == playing.end())
        playing.push_back(std::move(started));
    else
        *found = std::move(started);
}

} // namespace

Time PieceColors::Playing::End() const {
    return Time::Zero + (shaderAnimation ? shaderAnimation->Duration() : DeltaTime(animation->settings.duration));
}

void PieceColors::Begin(const std::vector<Engine::Renderer*>& renderers) {
    parts.clear();
    texts.clear();
    groupEvents.Clear();
    hasMaterialColors = false;
    for (auto* renderer : renderers)
        if (auto* canvas = dynamic_cast<Engine::Canvas*>(renderer))
            texts.emplace_back(canvas);
        else if (auto* sprite = dynamic_cast<Engine::SpriteRenderer*>(renderer))
            parts.push_back({sprite, sprite, sprite->color, {}});
        else
            parts.push_back({renderer, nullptr, std::nullopt, {}, !dynamic_cast<Engine::ParticleEffect*>(renderer)});
    std::vector<const AlphaGroup*> groups;
    for (Part& part : parts) {
        part.group = part.renderer->Object().GetAbove<AlphaGroup>();
        // Parts can share a group. One subscription for each group is enough, since ApplyColors()
        // updates all parts.
        if (!part.group || std::ranges::find(groups, part.group.Get()) != groups.end()) continue;
        groups.push_back(part.group.Get());
        groupEvents += part.group->Changed.Subscribe([this] { ApplyColors(); });
    }
    if (!IsPlain()) ApplyColors();
}

void PieceColors::AddAnimation(std::string_view name, std::shared_ptr<const ColorAnimation> animation) {
    Put(playing, {std::string(name), std::move(animation), nullptr, Time()});
}

void PieceColors::AddAnimation(std::string_view name, std::shared_ptr<IShaderAnimation> animation) {
    Put(playing, {std::string(name), nullptr, std::move(animation), Time()});
}

void PieceColors::CancelAnimation(std::string_view name) {
    const auto found = std::ranges::find(playing, name, &Playing::name);
    if (found == playing.end()) return;
    if (found->shaderAnimation) found->shaderAnimation->OnCancel();
    playing.erase(found);
    ApplyColors();
}

void PieceColors::End() {
    // The list is emptied and the groups are dropped before SetAlpha(), so that IsPlain() is true
    // there and the original colours are written back.
    for (const Playing& entry : std::exchange(playing, {}))
        if (entry.shaderAnimation) entry.shaderAnimation->OnCancel();
    groupEvents.Clear();
    for (Part& part : parts) part.group = nullptr;
    SetAlpha(1);
}

void PieceColors::SetAlpha(float newAlpha) {
    // A CanvasGroup is added only when the opacity really changes, so texts that never fade get
    // none.
    if (std::exchange(alpha, newAlpha) != newAlpha)
        for (const auto& text : texts)
            if (text) text->Object().GetOrAdd<Engine::CanvasGroup>().SetAlpha(alpha);
    ApplyColors();
}

void PieceColors::Update(DeltaTime dTime) {
    if (playing.empty()) return;
    for (Playing& entry : playing) {
        // With a duration of 300 ms, 290 + 16 is clamped to 300, so a shader animation is executed
        // at its exact end before OnCancel().
        entry.time = std::min(entry.time + dTime, entry.End());
        if (entry.shaderAnimation) entry.shaderAnimation->Execute(entry.time);
    }
    std::erase_if(playing, [](const Playing& entry) {
        if (entry.time < entry.End()) return false;
        if (entry.shaderAnimation) entry.shaderAnimation->OnCancel();
        return true;
    });
    // Entries that are over are already gone here, so this update shows the colours without them.
    ApplyColors();
}

Base::Color PieceColors::ColorNow(const Part& part) const {
    Base::Color color = part.originalColor.value_or(Base::Color::White);
    for (const Playing& entry : playing)
        if (part.isColored && entry.animation &&
            (entry.animation->part.empty() || HasTag(part.renderer->Object().Name(), entry.animation->part)))
            color = entry.animation->settings.At(static_cast<float>(entry.time.Milliseconds) /
                                                     static_cast<float>(entry.animation->settings.duration),
                                                 color);
    // Opacities multiply: an original alpha of 0.8 with 0.5 for the piece and 0.5 for the group
    // gives 0.2.
    color.a *= part.group ? alpha * part.group->alpha : alpha;
    return color;
}

bool PieceColors::IsPlain() const {
    return playing.empty() && alpha == 1 &&
           std::ranges::none_of(parts, [](auto& part) { return part.group && part.group->alpha != 1; });
}

void PieceColors::ApplyColors() {
    // Renderers of one material can be drawn together only while they have no colour of their own.
    const bool isPlain = IsPlain();
    // True once more after the piece has become plain, to write the original colours back. After
    // that, plain pieces leave their materials alone.
    const bool setsMaterialColors = !isPlain || hasMaterialColors;
    hasMaterialColors = !isPlain;
    for (Part& part : parts) {
        // `sprite` is a raw pointer to the same object, so this check covers it too.
        if (!part.renderer) continue;
        if (part.sprite) {
            part.sprite->color = ColorNow(part);
        } else if (setsMaterialColors) {
            // Must be read before the first SetColor(), or an animated colour would be taken for
            // the original.
            if (!part.originalColor) part.originalColor = ColorOf(*part.renderer);
            part.renderer->OwnValues().SetColor("_Color", ColorNow(part));
        }
    }
}

} // namespace Puzzle::Match3
