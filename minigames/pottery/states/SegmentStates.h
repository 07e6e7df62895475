#pragma once

#include "base/Numbers.h"
#include "minigames/pottery/MinigameController.h"

#include <algorithm>

namespace QuonMinigames::Potter {

/// The player paints whole bands around the piece. Beside it, a drag turns the wheel.
class SegmentState : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;
    void RevertProgress() override { ThePiece().TakePaintOff(Kind()); }

protected:
    static constexpr int None = -1;

    void OnEntered() override;
    void OnClose() override;

    /// What there is to choose from, and how many bands a pot of the usual height has.
    virtual void Offer(ButtonGroup& group) const = 0;
    virtual int WantedSegments() const = 0;
    /// The finger is on another band; None: on no band any more.
    virtual void OnSegment(int band) = 0;
    /// It does something there with each move, and not only on the next band.
    virtual bool HeedsEachMove() const { return false; }
    /// It has left the piece, and may come back.
    virtual void OnBeside() {}
    /// It has left this band, for good.
    virtual void OnRelease(int band) = 0;
    /// A finger may also come to the piece from beside it, and whoever lifts it there has changed his mind; otherwise
    /// the last band counts.
    virtual bool IsHeldBeside() const { return false; }
    virtual void Begin() { ThePiece().BeginPainting(Kind()); }
    /// At this share of the height.
    virtual int BandAt(float share) const { return std::clamp(Base::Truncate(share * float(count)), 0, count - 1); }
    /// What a touch does before the player has chosen anything; None: nothing.
    virtual int FirstChoice() const { return 0; }

    int Chosen() const { return chosen; }
    int Count() const { return count; }
    struct Band {
        float from, to; // in the picture of the paint
    };
    /// All of them together reach up to there.
    Band BandOf(int index, float top) const;
    /// Where the outer wall ends in that picture, or the bands on it that go on over the rim.
    float TopOf(bool isOverRim) const;

private:
    void Touch(Base::Vector2 point);
    bool IsOnPiece(Base::Vector2 point) const;
    /// It came down beside the piece: it reaches that, or turns it.
    void Approach(Base::Vector2 point);

    int chosen = 0, count = 1, last = None;
    bool isTouched = false;
    std::optional<float> beside; // where it came down, to the right
};

/// A band gets the paint that was chosen. Whoever holds it for a while and then goes on paints all bands on the way.
class ColouringGameplayState final : public SegmentState {
public:
    void RevertProgress() override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void Offer(ButtonGroup& group) const override { group.SetContent(Environment().Colouring->ColouringAssets); }
    int WantedSegments() const override;
    void OnSegment(int band) override;
    bool HeedsEachMove() const override { return paintsAll; }
    void OnBeside() override { OperateSelection(false, false); }
    void OnRelease(int band) override;

private:
    void Draw(int band, bool isSelected);
    void Commit(int band);
    /// The finger paints all that it passes; or it may yet, when it stays a while.
    void OperateSelection(bool isSelected, bool isTrySelect);

    std::vector<int> colours; // of each band; None: as it was
    int selected = None;
    float held = 0;
    bool isTrying = false, paintsAll = false;
};

/// Pictures that are repeated around the piece, over one band or more. A new one comes around from behind.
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
    /// A row of a stencil in one band.
    struct Layer {
        int stencil, row, repeats;
        float shift;
        float shown = 0; // of the way around
    };
    struct Segment {
        float shift = 0;                // of the pictures that begin here
        std::vector<Layer> layers = {}; // the last one lies on top
        bool isSelected = false, isChanged = false;
    };
    const PotterStencilAsset& Asset(int index) const {
        return Environment().Stencils->StencilAssets[std::size_t(index)];
    }
    float ShiftOf(int band) const;
    float AverageRadius(int band, int bands) const;
    void SetSelection(int first, int bands);
    /// All that is on its way goes on by this share of it.
    void BringAround(float step);
    /// The uppermost one may go on over the rim.
    Band BandOf(int band, bool isOverRim) const;
    void Draw(int band);

    std::vector<Segment> segments;
    std::vector<PaintLook> looks; // of the stencils
};

} // namespace QuonMinigames::Potter
