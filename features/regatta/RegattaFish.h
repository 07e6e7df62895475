/*
 * Fades randomly chosen fish in and out while the component is enabled. Enabled hides them all and
 * starts a routine that passes chosen fish to Swim, skipping those still visible; Disabled stops
 * the routine.
 */
#pragma once

#include "engine/scene/Component.h"
#include "engine/time/Routine.h"

namespace Engine {
class Image;
}

namespace Dodi {

/// Decoration of the regatta's water: now and then shows some fish for a moment.
class RegattaFishAnimator final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override { StopRoutines(); }

private:
    Engine::Routine ShowFishRepeatedly();
    void Swim(Engine::Image& fish) const;

    std::vector<Engine::Ref<Engine::Image>> pisces;
    std::vector<std::string> skins{"features/regatta/Fish1", "features/regatta/Fish2", "features/regatta/Fish3",
                                   "features/regatta/Fish4"};
    // Least number of fish to pick in a round; the upper limit follows from the size of pisces.
    int minAmount = 1;
    float minGlobalDelay = 0.1f, maxGlobalDelay = 2, minStartDelay = 0.1f, maxStartDelay = 2; // seconds
    float minScale = 0.4f, maxScale = 0.7f, minZRotation = -30, maxZRotation = 30;
};

} // namespace Dodi
