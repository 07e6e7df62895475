#pragma once

#include "minigames/pottery/states/BrushesGameplayState.h"

namespace QuonMinigames::Potter {

/// Hot iron draws on wood that turns below it, until enough of it is dark.
class WoodBurningGameplayState final : public BrushesGameplayState {
protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    const std::vector<PotterBrushAsset>& Brushes() const override { return burner; }
    float PaintingTime() const override { return 2; }
    const char* Sound() const override { return "minigames/Burn"; }
    HandTool& Tool() const override { return *Controller().iron; }

private:
    std::vector<PotterBrushAsset> burner;
    float sinceCheck = 0;
};

} // namespace QuonMinigames::Potter
