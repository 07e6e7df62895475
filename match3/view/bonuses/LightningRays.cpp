#include "match3/view/bonuses/LightningRays.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Line.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

void LightningLine::Describe(Base::Fields& f) {
    f("core", core)("glow", glow)("colors", colors)("uncolored", uncolored)("growSeconds", growSeconds);
    f("step", step)("bend", bend)("shapesPerSecond", shapesPerSecond);
}

void LightningLine::Connect(Engine::SceneObject& newFrom, Engine::SceneObject& newTo, Color color) {
    from = &newFrom;
    to = &newTo;
    time = 0;
    seed = Engine::App().random.Real(0, 1000);
    const auto index = static_cast<std::size_t>(color.IsColorless() ? -1 : color.ColorId());
    const Base::Color shine = index < colors.size() ? colors[index] : uncolored;
    glow->colors = Base::Gradient({{shine}}, {{shine.a}});
}

void LightningLine::LateUpdate() {
    core->points.clear();
    if (from && to) {
        time += Engine::App().clock.Delta();
        const Base::Vector3 start = from->Position();
        const Base::Vector3 way = (to->Position() - start) * std::min(time / growSeconds, 1.0f);
        const Base::Vector3 across = Base::Vector3(-way.y, way.x).Normalized();
        const int count = std::max(static_cast<int>(way.Length() / step), 1);
        const float shape = seed + std::floor(time * shapesPerSecond) * 7.3f;
        for (int i = 0; i <= count; ++i) {
            const bool isEnd = i == 0 || i == count;
            const float out = isEnd ? 0 : (Base::Noise(static_cast<float>(i) * 1.7f, shape) - 0.5f) * 2 * bend;
            core->points.push_back(start + way * (static_cast<float>(i) / static_cast<float>(count)) + across * out);
        }
    }
    glow->points = core->points;
}

bool LightningRays::Hold(CellObjectView& holder, Engine::SceneObject& from,
                         const Engine::Ref<Engine::SceneObject>& line, const ICellObject& piece) {
    auto* held = dynamic_cast<CellObjectView*>(holder.Game().Board().FindCellObject(piece));
    if (!held) return false;
    held->SetTrembling(true);
    Engine::SceneObject* ray = holder.PlayVFX(line, holder.Object().Parent(), false);
    const auto* color = piece.GetComponent<IColorCellObjectComponent>();
    if (ray) ray->Get<LightningLine>()->Connect(from, held->Object(), color ? color->Color() : Color());
    rays.push_back({piece.Id(), Engine::Ref<CellObjectView>(held), Engine::Ref<Engine::SceneObject>(ray)});
    return true;
}

void LightningRays::Exchange(const ICellObject& piece, Engine::SceneObject& successor) {
    const auto ray = std::ranges::find(rays, piece.Id(), &Ray::Target);
    if (ray != rays.end() && ray->Line) ray->Line->Get<LightningLine>()->SetTarget(successor);
}

void LightningRays::LetGo() {
    for (const Ray& ray : rays) {
        if (ray.View) ray.View->SetTrembling(false);
        if (ray.Line) DestroyWithPool(*ray.Line);
    }
    rays.clear();
}

} // namespace Puzzle::Match3
