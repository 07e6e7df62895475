#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// The player paints on the piece with a brush.
class BrushesGameplayState : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;
    void RevertProgress() override { ThePiece().TakePaintOff(Kind()); }

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

    virtual const std::vector<PotterBrushAsset>& Brushes() const { return Environment().Brushes->BrushAssets; }
    /// What is seen at the finger.
    virtual HandTool& Tool() const { return *TheWorkshop().brush; }
    /// Where the tool goes when the finger is there: beside the piece it stays at its edge. None: it is above or below.
    virtual std::optional<Pot::Spot> SpotAt(Base::Vector2 point) const;
    /// How low and how high a stroke may go that begins at this height.
    struct Range {
        float from, to;
    };
    virtual Range RangeFrom(float height) const;
    /// From point to point; else it only leaves marks where it is.
    virtual bool DrawsLines() const { return true; }
    /// The player is content, or has done enough.
    virtual void Finish();
    virtual bool CanDraw() const { return true; }
    /// A finger comes down. Whether a stroke begins: a brush has to be set down on the piece.
    virtual bool TakeTool(Base::Vector2 point);
    /// What a stroke begins and ends with; none: the same as in between.
    virtual const PaintLook* StartOfStroke() const { return nullptr; }
    virtual const PaintLook* EndOfStroke() const { return nullptr; }
    bool IsDrawing() const { return isDrawing; }
    void EndStroke();

private:
    void SelectBrush(int index);
    void BeginStroke(Base::Vector2 point);
    /// For a finger above or below the piece: where it is as high as the brush may go.
    Base::Vector2 NearestTo(Base::Vector2 point) const;
    void ShowTool();
    /// Draws from where the brush was to where it is.
    void Draw(const PaintLook& paint);

    const PotterBrushAsset* brush = nullptr;
    PaintLook look; // of its strokes
    Modules::Sound::SoundHandle sound;
    bool isDrawing = false;
    Base::Vector2 finger;
    Pot::Spot spot{}, lastSpot{};
    Range range{};
    float run = 0, drawingTime = 0;
};

} // namespace QuonMinigames::Potter
