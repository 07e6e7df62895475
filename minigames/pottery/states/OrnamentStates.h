#pragma once

#include "minigames/pottery/states/SegmentStates.h"

namespace QuonMinigames::Potter {

/// Rings of small things around the piece. One follows the finger from band to band and stays where that is lifted.
class PropsDecorationGameplayState final : public SegmentState {
protected:
    void Offer(ButtonGroup& group) const override { group.SetContent(Environment().Ornaments.Props); }
    int WantedSegments() const override { return Environment().PropsSegmentCount; }
    void OnSegment(int band) override;
    void OnRelease(int band) override;
    bool IsGivenUpBeside() const override { return true; }
    bool Begin() override { return Controller().HasWork(Type()); }
    int FirstChoice() const override { return None; }
    void Undo() override;
    void UpdateSelf() override;

private:
    PropsInfo PlaceIn(int band) const;
    const PropsDecorationAsset& Asset() const { return Environment().Ornaments.Props[std::size_t(Chosen())]; }

    Engine::Ref<Engine::SceneObject> preview;
    float turnedBefore = 0; // the piece, when the preview came
};

/// Handles. One follows the finger on that side of the piece, red where it cannot be.
class HandleDecorationState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void OnClose() override;

private:
    void Follow(Base::Vector2 point);
    void Attach();

    int chosen = 0;
    std::optional<HandleInfo> place; // of the one that follows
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
    /// One that the player chooses comes before his eyes, a preset one is there. None: it was there before.
    void InitPlafond(int index);
    const PotterLampAsset* MountPlafond(int index);
};

} // namespace QuonMinigames::Potter
