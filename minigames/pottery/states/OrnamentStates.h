#pragma once

#include "minigames/pottery/states/SegmentStates.h"

namespace QuonMinigames::Potter {

/// Step in which the player adds rings of small ornaments, or single ones. An ornament follows the finger from band to
/// band on the front of the piece, and stays where the finger is lifted.
class PropsDecorationGameplayState final : public SegmentState {
protected:
    void Offer(ButtonGroup& group) const override;
    int WantedSegments() const override { return Environment().RingSegments(); }
    void OnSegment(int band) override;
    void OnRelease(int band) override;
    bool DragsOrnament() const override { return true; }
    void PreparePaint() override {} // ornaments need no layer of paint
    int BandAt(float heightFraction) const override;
    int FirstChoice() const override { return None; }
    void UpdateSelf() override;

private:
    /// Returns the angle for an ornament on the front of the piece. Changes while the piece turns.
    float FrontAngle() const;
    const PropsDecorationAsset& Asset() const { return Environment().Ornaments.Props[std::size_t(Chosen())]; }

    Engine::Ref<Engine::SceneObject> preview;
    PropsInfo previewPlacement;
};

/// Step in which the player adds handles. A handle follows the finger on its side of the piece, while the piece goes on
/// turning, and is red where it can't be attached.
class HandleDecorationState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

private:
    void MoveFinger(Base::Vector2 point);
    void UpdatePreview();
    void WarnOfMissingModel() const;
    void Attach();

    int chosen = 0;
    std::optional<HandleInfo> previewPlacement; // none = the handle can't be attached there
    std::optional<Base::Vector2> finger;        // last point on the piece
    bool isTouched = false, isTurningWheel = false;
    Engine::Ref<Engine::SceneObject> preview;
};

/// Step in which the player chooses a lampshade or a lid.
class DecorationGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;

private:
    /// Adds the player's choice, with animation and sound. MountPlafond() does so without them, as for a preset one,
    /// and returns whether anything has changed.
    void InitPlafond(int index);
    bool MountPlafond(int index);
};

} // namespace QuonMinigames::Potter
