#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace QuonMinigames::Florist {

/// Lets flowers gleam: all shaders read "_McapTransition", which is 0 while a bouquet is made. Clips bring the gleam.
class McapTransitionManager final : public Engine::Component {
public:
    /// By which it comes and goes, over seconds.
    void Init(const Base::Curve& curve);
    void StartChangingMcap() { ChangeTo(1); }
    void StartRevertChangingMcap() { ChangeTo(0); }

    void Describe(Base::Fields& f) override {
        f.Action<&McapTransitionManager::StartChangingMcap>("StartChangingMcap", this);
        f.Action<&McapTransitionManager::StartRevertChangingMcap>("StartRevertChangingMcap", this);
    }

protected:
    void Destroyed() override { Show(0); }

private:
    void ChangeTo(float wanted);
    void Show(float value);

    Base::Curve mcapTransitionCurve;
    float mcapTransition = 0;
    Engine::Tween change;
};

} // namespace QuonMinigames::Florist
