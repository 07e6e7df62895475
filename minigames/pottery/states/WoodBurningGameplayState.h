#pragma once

#include "minigames/pottery/states/BrushesGameplayState.h"

namespace QuonMinigames::Potter {

/// Step in which the player burns marks into wood with a hot iron, until enough of it is marked. In the end the marks
/// darken.
class WoodBurningGameplayState final : public BrushesGameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    const std::vector<PotterBrushAsset>& Brushes() const override { return burner; }
    HandTool& Tool() const override { return *TheWorkshop().iron; }
    /// The iron stays on its side of the piece, and follows the finger only up and down.
    std::optional<Pot::Spot> SpotAt(Base::Vector2 point) const override;
    Range RangeFrom(float /*height*/) const override { return {0, ThePot().Shape().Height()}; }
    bool DrawsLines() const override { return false; }
    bool Accumulates() const override { return true; }
    bool ShowsWheel() const override { return true; }
    const PaintLook* StartOfStroke() const override { return start ? &*start : nullptr; }
    const PaintLook* EndOfStroke() const override { return end ? &*end : nullptr; }
    void Finish() override;
    bool CanDraw() const override { return !timeSinceFinish; }
    /// A stroke begins wherever the finger touches the screen. The player can also hold the iron itself.
    bool TryTakeTool(Base::Vector2 point) override;

private:
    std::vector<PotterBrushAsset> burner;
    std::optional<PaintLook> start, end;
    float sinceCheck = 0;
    std::optional<float> timeSinceFinish; // seconds since Finish(); none = not finished
};

} // namespace QuonMinigames::Potter
