#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// Step in which the player paints on the piece with a brush.
class BrushesGameplayState : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;
    void RevertProgress() override { ThePiece().RemovePaint(Kind()); }

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

    virtual const std::vector<PotterBrushAsset>& Brushes() const { return Environment().Brushes->BrushAssets; }
    /// Tool that follows the finger.
    virtual HandTool& Tool() const { return *TheWorkshop().brush; }
    /// Returns where the tool meets the piece for a finger at this point. For a finger beside the piece, that is its
    /// edge. None if the finger is above or below the piece.
    virtual std::optional<Pot::Spot> SpotAt(Base::Vector2 point) const;
    /// Lowest and highest point of a stroke that begins at this height.
    struct Range {
        float from, to;
    };
    virtual Range RangeFrom(float height) const;
    /// True: a stroke is a line. False: the tool only leaves marks where it is.
    virtual bool DrawsLines() const { return true; }
    /// True: the paint gets stronger the longer the tool stays in a place. False: a stroke covers each place once.
    virtual bool Accumulates() const { return false; }
    virtual bool ShowsWheel() const { return Environment().Brushes->ShowPotteryWheel; }
    /// Called when the player presses "apply", or has painted enough.
    virtual void Finish();
    virtual bool CanDraw() const { return true; }
    /// Called when a finger touches the screen. Returns whether a stroke begins; a brush has to start on the piece.
    virtual bool TryTakeTool(Base::Vector2 point);
    /// Look of the start and the end of a stroke; null = as in between.
    virtual const PaintLook* StartOfStroke() const { return nullptr; }
    virtual const PaintLook* EndOfStroke() const { return nullptr; }
    bool IsDrawing() const { return isDrawing; }
    void EndStroke();

private:
    void SelectBrush(int index);
    void BeginStroke(Base::Vector2 point);
    /// Moves a point of the screen up or down until it is within `range`.
    Base::Vector2 NearestTo(Base::Vector2 point) const;
    void MoveToolToSpot();
    /// Paints from `lastSpot` to `spot`.
    void Draw(const PaintLook& paint);

    const PotterBrushAsset* brush = nullptr;
    PaintLook look; // of the brush's strokes
    Modules::Sound::SoundHandle sound;
    bool isDrawing = false;
    Base::Vector2 finger;
    Pot::Spot spot{}, lastSpot{};
    Range range{};
    float strokeLength = 0, drawingTime = 0; // in halves of the brush's height; seconds of painting
};

} // namespace QuonMinigames::Potter
