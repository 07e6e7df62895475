#pragma once

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace MergeGame {

/// Destroys its object some seconds of game time after it was activated, or only deactivates it if `disable` is set.
class DestroyAfterTime final : public Engine::Component {
public:
    bool disable = false;
    float waitTime = 0;

    void Describe(Base::Fields& f) override { FIELDS(f, disable, waitTime); }

protected:
    void Enabled() override { endTime = Engine::App().clock.Now() + waitTime; }
    void Update() override {
        if (Engine::App().clock.Now() < endTime) return;
        if (disable)
            Object().SetActive(false);
        else
            Object().Destroy();
    }

private:
    double endTime = 0;
};

} // namespace MergeGame
