#pragma once

#include "engine/motion/Tween.h"
#include "minigames/bouquet/BouquetAsset.h"

namespace QuonMinigames::Florist {

/// Actions for the clips of the finale: flowers open, and gleam like silk ("Mcap"). The gleam is a value that all
/// shaders can read, "_McapTransition"; it is 0 during the other steps.
class McapTransitionManager final : public Engine::Component {
public:
    /// `curve`: progress over seconds with which the gleam appears and disappears.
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
    void ChangeTo(float target);
    void Show(float value);

    Engine::Ref<BouquetAsset> bouquet;
    Base::Curve mcapTransitionCurve;
    float mcapTransition = 0;
    Engine::Tween change;
};

} // namespace QuonMinigames::Florist
