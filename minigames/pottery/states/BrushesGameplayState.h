#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// The player paints on the piece with a brush.
class BrushesGameplayState final : public GameplayState {
public:
    StateType Type() const override { return StateType::Brushes; }
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

private:
    void SelectBrush(int index);
    void BeginStroke(Base::Vector2 point);
    void MoveTo(Base::Vector2 point);
    void EndStroke();
    /// Draws from where the brush was to where it is.
    void Draw();

    const PotterBrushAsset* brush = nullptr;
    Modules::Sound::SoundHandle sound;
    bool isDrawing = false;
    Pot::Spot spot{}, lastSpot{};
    float minY = 0, maxY = 0, run = 0, drawingTime = 0;
};

} // namespace QuonMinigames::Potter
