/*
 * Draws lightning between two objects and keeps track of the pieces held by it.
 * LightningRays::Hold() makes a piece tremble, then creates a line and connects its LineBuilder,
 * which rebuilds the corners from the current positions in each LateUpdate(). Releasing and
 * removing are separate steps: LetGo() ends the trembling but keeps the list, and Clear() releases
 * what is listed and also destroys the lines.
 */
#include "match3/view/bonuses/LightningRays.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Line.h"
#include "engine/scene/PartOf.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/pieces/ChipView.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector3;

void LineBuilder::Describe(Base::Fields& f) {
    FIELDS(f, core, glow, head, colors, uncolored, offsetTowardsTarget, growSeconds, interval, offset,
           offsetOverLifeTime, noiseScale, noiseOffset, colorOverLength, colorOverLifeTime, colorOverTime,
           colorOverLifeTimeScale, colorOverTimeScale, widthOverTime);
}

// LateUpdate() multiplies these widths with a curve and writes the result back to the lines.
// Without the saved values, the factors would pile up from frame to frame.
void LineBuilder::Created() {
    coreWidth = core->widthScale;
    glowWidth = glow->widthScale;
}

void LineBuilder::Connect(Engine::SceneObject& newFrom, Engine::SceneObject& newTo, Color color) {
    from = &newFrom;
    to = &newTo;
    time = 0;
    const Base::Color* tone = FindOfColor(colors, color);
    glowColor = tone ? *tone : uncolored;
}

// The tip needs `growSeconds` for any distance. With 5 between the objects and an offset of 1, the
// length is 4; after 0.075 of 0.12 s, 2.5 of it is drawn, and an interval of 1 puts corners at 0,
// 1, 2 and 2.5. If an end is empty, both lines lose their points.
void LineBuilder::LateUpdate() {
    std::vector<Vector3>& points = core->points;
    points.clear();
    if (head) head->SetActive(from && to);
    if (from && to) {
        time += Engine::App().clock.Delta();
        const Vector3 delta = to->Position() - from->Position(), direction = delta.Normalized(),
                      normal(direction.y, -direction.x);
        const float gap = std::min(offsetTowardsTarget, delta.Length());
        const Vector3 start = from->Position() + direction * gap;
        const float length = delta.Length() - gap, velocity = length / growSeconds;
        const float drawnLength = std::min(time * velocity, length);
        const auto noise = [](Vector3 position, float scale, float shift) {
            return Base::Noise(position.x * scale + shift, position.y * scale + shift) * 2 - 1;
        };
        // An interval of zero would keep the loop below from ending.
        const float spacing = std::max(interval, 0.01f);
        std::vector<float> distances{0};
        points.push_back(start);
        for (int i = 1; static_cast<float>(i) * spacing < drawnLength; ++i) {
            const float distance = static_cast<float>(i) * spacing;
            // The age of a corner is the time since the tip passed it. The first and the last
            // point get no shift, so the line meets its ends exactly.
            const float strength = offsetOverLifeTime.At(time - distance / velocity);
            Vector3 point = start + direction * distance;
            point = point + direction * (strength * offset.x * noise(point, noiseScale.x, noiseOffset.x));
            points.push_back(point + normal * (strength * offset.y * noise(point, noiseScale.y, noiseOffset.y)));
            distances.push_back(distance);
        }
        points.push_back(start + direction * drawnLength);
        distances.push_back(drawnLength);
        if (head) {
            head->SetPosition(points.back());
            head->SetEuler({0, 0, AngleOf(Base::Vector2(direction.x, direction.y))});
        }
        PaintGlow(distances, length, velocity);
        core->widthScale = coreWidth * widthOverTime.At(time);
        glow->widthScale = glowWidth * widthOverTime.At(time);
    }
    glow->points = points;
}

/// Sets the colours of the glow. A gradient has fewer keys than a long line has corners, so only some corners get one,
/// always including both ends.
void LineBuilder::PaintGlow(const std::vector<float>& distances, float length, float velocity) const {
    const float drawnLength = distances.back();
    // Also covers objects so close that no length is left, where the divisions below would be by
    // zero.
    if (drawnLength <= 0) return;
    const std::size_t count = std::min(distances.size(), Base::Gradient::MaxKeys);
    const std::size_t step = distances.size() / count;
    const Base::Color currentColor = glowColor * colorOverTime.At(time / colorOverTimeScale);
    std::vector<Base::Gradient::ColorKey> tones;
    std::vector<Base::Gradient::AlphaKey> alphas;
    for (std::size_t i = 0; i < count; ++i) {
        // With 20 corners and 8 keys, the step is 2: the keys take corners 0, 2 and so on up to
        // 12, and the last one jumps to the tip.
        const float distance = i + 1 < count ? distances[i * step] : drawnLength;
        const float age = time - distance / velocity;
        const Base::Color tone =
            currentColor * colorOverLength.At(distance / length) * colorOverLifeTime.At(age / colorOverLifeTimeScale);
        // Keys are placed by their share of the drawn part, while `colorOverLength` is read by the
        // share of the full length. A growing line thus shows only the beginning of that gradient.
        tones.push_back({tone, distance / drawnLength});
        alphas.push_back({tone.a, distance / drawnLength});
    }
    glow->colors = Base::Gradient(std::move(tones), std::move(alphas));
}

bool LightningRays::Hold(CellObjectView& holder, Engine::SceneObject& from,
                         const Engine::Ref<Engine::SceneObject>& line, const ICellObject& piece, DeltaTime delay,
                         bool isFusionBonus) {
    auto* view = holder.Game().Board().FindView<CellObjectView>(&piece);
    auto* held = dynamic_cast<IColorLightingSupportedObject*>(view);
    if (!held) {
        Engine::Log::Error("Provided cell object should implement IColorLightingSupportedObject");
        return false;
    }
    // Comes before the effect, so that a refused piece gets neither a ray nor an entry.
    if (!held->LightningVibrateStart(delay, isFusionBonus)) return false;
    Engine::SceneObject* ray = holder.PlayVFX(line, holder.Object().Parent(), false);
    if (ray) Engine::PartOf<LineBuilder>(*ray).Connect(from, view->Object(), held->Color());
    // The entry is needed even if no effect was created, because the piece trembles and has to be
    // released later.
    rays.push_back({piece.Id(), Engine::Ref<CellObjectView>(view), Engine::Ref<Engine::SceneObject>(ray)});
    return true;
}

// Only the target changes; the line keeps its colour and doesn't grow again. The entry keeps the
// id of the replaced piece, so LetGo() finds it by that piece, not by its successor.
void LightningRays::Exchange(const ICellObject& piece, Engine::SceneObject& successor) {
    const auto ray = std::ranges::find(rays, piece.Id(), &Ray::Target);
    if (ray == rays.end()) return;
    if (ray->Line) Engine::PartOf<LineBuilder>(*ray->Line).SetTarget(successor);
    if (ray->View) dynamic_cast<IColorLightingSupportedObject&>(*ray->View).LightningVibrateReplace();
}

void LightningRays::Free(const Ray& ray) {
    if (ray.View) dynamic_cast<IColorLightingSupportedObject&>(*ray.View).LightningVibrateEnd();
}

// The entries stay, so a later Clear() calls LightningVibrateEnd() again on views that still
// exist.
void LightningRays::LetGo() {
    for (std::size_t i = 0; i < rays.size(); ++i) Free(rays[i]);
}

void LightningRays::LetGo(const ICellObject& piece) {
    const auto ray = std::ranges::find(rays, piece.Id(), &Ray::Target);
    if (ray != rays.end()) Free(*ray);
}

void LightningRays::Clear() {
    LetGo();
    // The list is emptied before the first line is destroyed.
    for (const Ray& ray : std::exchange(rays, {}))
        if (ray.Line) DestroyWithPool(*ray.Line);
}

} // namespace Puzzle::Match3
