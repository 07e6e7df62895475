#include "match3/view/bonuses/LightningRays.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

void LightningLine::Connect(Engine::SceneObject& newFrom, Engine::SceneObject& newTo) {
    from = &newFrom;
    to = &newTo;
    time = 0;
}

void LightningLine::LateUpdate() {
    if (!from || !to) return Object().SetLocalScale({});
    time += Engine::App().clock.Delta();
    const Base::Vector3 start = Object().Parent()->WorldToLocal(from->Position());
    const Base::Vector3 way = Object().Parent()->WorldToLocal(to->Position()) - start;
    Object().SetLocalPosition(start);
    Object().SetLocalEuler({0, 0, std::atan2(way.y, way.x) * Base::RadiansToDegrees});
    const float flicker = 0.85f + 0.15f * std::sin(time * 60);
    Object().SetLocalScale({std::hypot(way.x, way.y) * std::min(time / growSeconds, 1.0f), width * flicker, 1});
}

bool LightningRays::Hold(CellObjectView& holder, Engine::SceneObject& from,
                         const Engine::Ref<Engine::SceneObject>& line, const ICellObject& piece) {
    auto* held = dynamic_cast<CellObjectView*>(holder.Game().Board().FindCellObject(piece));
    if (!held) return false;
    held->SetTrembling(true);
    Engine::SceneObject* ray = holder.PlayVFX(line, holder.Object().Parent(), false);
    if (ray) ray->Get<LightningLine>()->Connect(from, held->Object());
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
