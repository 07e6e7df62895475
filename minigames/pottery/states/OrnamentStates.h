#pragma once

#include "minigames/pottery/states/SegmentStates.h"

namespace QuonMinigames::Potter {

/// Rings of small things around the piece, or single ones on it. One follows the finger up and down from band to band,
/// on the side that is seen, and stays where that is lifted.
class PropsDecorationGameplayState final : public SegmentState {
protected:
    void Offer(ButtonGroup& group) const override { group.SetContent(Environment().Ornaments.Props); }
    int WantedSegments() const override { return Environment().RingSegments(); }
    void OnSegment(int band) override;
    void OnRelease(int band) override;
    bool IsHeldBeside() const override { return true; }
    void Begin() override {}
    int BandAt(float share) const override;
    int FirstChoice() const override { return None; }
    void UpdateSelf() override;

private:
    /// The side of the piece that is seen now: it turns on below what the finger holds.
    float FrontAngle() const;
    const PropsDecorationAsset& Asset() const { return Environment().Ornaments.Props[std::size_t(Chosen())]; }

    Engine::Ref<Engine::SceneObject> preview;
    PropsInfo place; // where that was made for
};

/// Handles. One follows the finger over the piece, on that side of it, while it goes on turning, and is red where it
/// cannot be.
class HandleDecorationState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

private:
    void MoveFinger(Base::Vector2 point);
    void Follow();
    void WarnOfMissingModel() const;
    void Attach();

    int chosen = 0;
    std::optional<HandleInfo> place; // of the one that follows
    std::optional<Base::Vector2> finger; // where it was on the piece last
    bool isTouched = false, isRotated = false;
    Engine::Ref<Engine::SceneObject> preview;
};

/// The piece becomes a lamp.
class DecorationGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;

private:
    /// One that the player chooses comes before his eyes, a preset one is there.
    void InitPlafond(int index);
    bool MountPlafond(int index);
};

} // namespace QuonMinigames::Potter
