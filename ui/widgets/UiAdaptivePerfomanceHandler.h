#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Dodi {

/// Hides decorations on devices with little memory (see IsHighQualityDevice).
class UiAdaptivePerfomanceHandler final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, items, refreshTime); }

protected:
    void Update() override;

private:
    std::vector<Engine::Ref<Engine::SceneObject>> items;
    float refreshTime = 1; // seconds
    bool currentQualityIsHigh = true;
    double nextRefresh = 0;
};

} // namespace Dodi
