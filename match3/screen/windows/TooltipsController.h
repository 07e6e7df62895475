#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Puzzle::Match3 {

class ITooltipWindowControl;

/// Closes all tooltips as soon as the player touches the screen or presses a key.
class TooltipsController final : public Engine::Component {
public:
    void RegisterTooltip(ITooltipWindowControl& tooltip);

protected:
    void Update() override;

private:
    std::vector<Engine::Ref<ITooltipWindowControl>> tooltips;
    double shownAt = 0; // time of the last one, by Clock::SteadyNow()
};

} // namespace Puzzle::Match3
