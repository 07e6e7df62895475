#include "features/regatta/RegattaFish.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;

void RegattaFishAnimator::Describe(Base::Fields& f) {
    FIELDS(f, pisces, skins, minAmount, minGlobalDelay, maxGlobalDelay, minStartDelay, maxStartDelay, minScale,
           maxScale, minZRotation, maxZRotation);
}

void RegattaFishAnimator::Enabled() {
    for (auto& fish : pisces) fish->SetAlpha(0);
    StartRoutine(ShowFishRepeatedly());
}

/// Shows some of the fish, one after the other, waits, and begins again. A single fish is never shown.
Engine::Routine RegattaFishAnimator::ShowFishRepeatedly() {
    auto& random = App().random;
    while (pisces.size() > 1) {
        const int count = random.Integer(minAmount, std::max(static_cast<int>(pisces.size()), minAmount + 1));
        for (auto& fish : random.Pick(pisces, static_cast<std::size_t>(count))) {
            if (fish->Alpha() > 0) continue; // the fish is still visible
            Swim(*fish);
            co_await Engine::Seconds(random.Float(minStartDelay, maxStartDelay));
        }
        co_await Engine::Seconds(random.Float(minGlobalDelay, maxGlobalDelay));
    }
}

/// Shows a fish near the middle of the water for some seconds. It swims in the direction that it looks to.
void RegattaFishAnimator::Swim(Engine::Image& fish) const {
    auto& random = App().random;
    fish.SetSprite(App().content.Load<Engine::Sprite>(random.Pick(skins)));
    Engine::SceneObject& object = fish.Object();
    const float degrees = random.Float(minZRotation, maxZRotation), angle = degrees * 3.14159f / 180;
    const bool isFacingLeft = random.Integer(0, 2) == 0;
    const float scale = random.Float(minScale, maxScale);
    object.SetLocalScale({isFacingLeft ? -scale : scale, scale, 1});
    object.SetLocalEuler({0, 0, isFacingLeft ? -degrees : degrees});
    object.SetLocalPosition({random.Float(-380, 380), random.Float(-30, 30), 0});
    const Vector3 offset = Vector3(isFacingLeft ? -std::cos(angle) : std::cos(angle), std::sin(angle), 0) * 150;
    Engine::NewSequence()
        .Append(Engine::FadeTo(fish, 1, 0.3f))
        .Join(Engine::MoveLocalBy(object, offset, 2.2f).SetEase(Engine::Ease::InOutSine))
        .Append(Engine::FadeTo(fish, 0, 0.3f))
        .TieTo(object);
}

} // namespace Dodi
