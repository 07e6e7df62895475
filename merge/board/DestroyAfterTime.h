#pragma once

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace MergeGame {

/// Ends its object some seconds of game time after it was switched on, or only switches it off until the next time.
class DestroyAfterTime final : public Engine::Component {
public:
    bool disable = false;
    float waitTime = 0;

    void Describe(Base::Fields& f) override { FIELDS(f, disable, waitTime); }

protected:
    void Enabled() override { endTime = Engine::App().clock.Now() + waitTime; }
    void Update() override {
        if (Engine::App().clock.Now() < endTime) return;
        disable ? Object().SetActive(false) : Object().Destroy();
    }

private:
    double endTime = 0;
};

} // namespace MergeGame
