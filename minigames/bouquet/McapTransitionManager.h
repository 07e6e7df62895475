#pragma once

#include "engine/motion/Tween.h"
#include "minigames/bouquet/BouquetAsset.h"

namespace QuonMinigames::Florist {

/// What clips of the finale do to flowers: they open, and gleam. For that all shaders read "_McapTransition", which is
/// 0 while a bouquet is made.
class McapTransitionManager final : public Engine::Component {
public:
    /// By which it comes and goes, over seconds.
    void Init(const Base::Curve& curve);
    void StartChangingMcap() { ChangeTo(1); }
    void StartRevertChangingMcap() { ChangeTo(0); }
    void PlayWowEffect() { bouquet->PlayFinalizationAnimation(); }

    void Describe(Base::Fields& f) override {
        FIELDS(f, bouquet);
        f.Action<&McapTransitionManager::PlayWowEffect>("PlayWowEffect", this);
        f.Action<&McapTransitionManager::StartChangingMcap>("StartChangingMcap", this);
        f.Action<&McapTransitionManager::StartRevertChangingMcap>("StartRevertChangingMcap", this);
    }

protected:
    void Destroyed() override { Show(0); }

private:
    void ChangeTo(float wanted);
    void Show(float value);

    Engine::Ref<BouquetAsset> bouquet;
    Base::Curve mcapTransitionCurve;
    float mcapTransition = 0;
    Engine::Tween change;
};

} // namespace QuonMinigames::Florist
