#pragma once

#include "base/Numbers.h"
#include "minigames/pottery/MinigameController.h"

#include <algorithm>

namespace QuonMinigames::Potter {

/// Base of the steps in which the player works on whole bands around the piece. A drag beside the piece turns it.
class SegmentState : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;
    void RevertProgress() override { ThePiece().RemovePaint(Kind()); }

protected:
    static constexpr int None = -1;

    void OnEntered() override;
    void OnClose() override;

    /// Offer() fills the row of buttons. WantedSegments() is the number of bands on a piece of `PotDefaultHeight`.
    virtual void Offer(ButtonGroup& group) const = 0;
    virtual int WantedSegments() const = 0;
    /// Called when the finger has reached another band; None = it is on no band any more.
    virtual void OnSegment(int band) = 0;
    /// True: OnSegment() is called for each movement of the finger, not only for another band.
    virtual bool NeedsEachMove() const { return false; }
    /// Called while the finger is beside the piece, from which it may return.
    virtual void OnBeside() {}
    /// Called when the finger is lifted. `band` is the last one that it has touched.
    virtual void OnRelease(int band) = 0;
    /// True: the player drags an ornament. The drag can begin beside the piece, and a finger that is lifted there
    /// changes nothing. False: a drag begins on the piece, and its last band counts wherever the finger is lifted.
    virtual bool DragsOrnament() const { return false; }
    virtual void PreparePaint() { ThePiece().BeginPainting(Kind()); }
    /// Returns the band at this fraction of the height.
    virtual int BandAt(float heightFraction) const {
        return std::clamp(Base::Truncate(heightFraction * float(count)), 0, count - 1);
    }
    /// Index of the button that is selected at first; None = touches do nothing until the player has chosen.
    virtual int FirstChoice() const { return 0; }

    int Chosen() const { return chosen; }
    int Count() const { return count; }
    struct TextureRange {
        float from, to; // texture coordinates v
    };
    /// Returns where a band lies in the paint. All bands together reach up to `top`.
    TextureRange TextureRangeOf(int index, float top) const;
    /// Returns the texture coordinate v at the top of the outer wall, or for paint that continues over the rim.
    float TopOf(bool isOverRim) const;

private:
    void Touch(Base::Vector2 point);
    bool IsOnPiece(Base::Vector2 point) const;
    /// Continues a drag that began beside the piece: the finger reaches the piece, or turns it.
    void ContinueDragBeside(Base::Vector2 point);

    int chosen = 0, count = 1, lastBand = None;
    bool isTouched = false;
    std::optional<float> dragStartX; // x on the screen where a drag beside the piece began
};

/// Step in which the player paints whole bands. A finger that was held on a band for a while paints all bands that it
/// passes.
class ColouringGameplayState final : public SegmentState {
public:
    void RevertProgress() override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void Offer(ButtonGroup& group) const override { group.SetContent(Environment().Colouring->ColouringAssets); }
    int WantedSegments() const override;
    void OnSegment(int band) override;
    bool NeedsEachMove() const override { return paintsAll; }
    void OnBeside() override { OperateSelection(false, false); }
    void OnRelease(int band) override;

private:
    void Draw(int band, bool isSelected);
    void Commit(int band);
    /// Sets `paintsAll` and `isTrying`, and restarts the time for which the finger is held.
    void OperateSelection(bool isSelected, bool isTrySelect);

    std::vector<int> colours; // for each band; None = not painted in this step
    int selected = None;
    float heldTime = 0;
    bool isTrying = false, paintsAll = false; // while isTrying, holding on sets paintsAll
};

/// Step in which the player prints pictures that are repeated around the piece, over one band or more. A new one
/// spreads around the piece.
class StencilsGameplayState final : public SegmentState {
public:
    void RevertProgress() override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    void Offer(ButtonGroup& group) const override { group.SetContent(Environment().Stencils->StencilAssets); }
    int WantedSegments() const override;
    void OnSegment(int band) override;
    void OnRelease(int band) override;

private:
    /// Part of a stencil that lies in one band. `row` counts the bands of the stencil from below.
    struct Layer {
        int stencil, row, repeats;
        float shift;
        float shown = 0; // fraction of the way around
    };
    struct Segment {
        float shift = 0;                // of pictures whose lowest row is here, in turns
        std::vector<Layer> layers = {}; // the last one is on top
        bool isSelected = false, isChanged = false;
    };
    const PotterStencilAsset& Asset(int index) const {
        return Environment().Stencils->StencilAssets[std::size_t(index)];
    }
    float ShiftOf(int band) const;
    float AverageRadius(int band, int bands) const;
    void SetSelection(int first, int bands);
    /// Lets all new pictures spread further, by this fraction of the way around.
    void SpreadPictures(float step);
    /// Returns where a band lies in the paint. `isOverRim`: the topmost one continues over the rim.
    TextureRange TextureRangeOf(int band, bool isOverRim) const;
    void Draw(int band);

    std::vector<Segment> segments;
    std::vector<PaintLook> looks; // by the index of the stencil
};

} // namespace QuonMinigames::Potter
