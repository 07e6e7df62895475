#include "minigames/repair/Skin.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace Minigames::Screws {

void Skin::Dent(const Engine::SceneObject& point, bool isLast) {
    isFinal = isLast;
    if (atRest.empty()) atRest = Object().Get<Engine::MeshRenderer>()->mesh->Corners();
    spot = Object().WorldToLocal(point.Position());
    way = Object().WorldToLocalDirection(point.LocalToWorldDirection(-Base::Vector3::Up));
    time = 0;
}

void Skin::Update() {
    if (time < 0) return;
    time += Engine::App().clock.Delta();
    const float reach = isFinal ? finalRange : range;
    const float strength = (isFinal ? finalDepth : depth) * curve.At(time / seconds);
    auto& corners = Object().Get<Engine::MeshRenderer>()->mesh->ChangeCorners();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const float near = Base::Clamp01(1 - (atRest[i].position - spot).Length() / reach);
        corners[i].position = atRest[i].position + way * (strength * Base::SmoothStep(near));
    }
    if (time >= seconds) time = -1;
}

} // namespace Minigames::Screws
