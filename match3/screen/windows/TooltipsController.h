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
};

} // namespace Puzzle::Match3
