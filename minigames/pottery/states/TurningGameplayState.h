#pragma once

#include "minigames/pottery/states/BlankChangingGameplayState.h"

namespace QuonMinigames::Potter {

/// Wood lies on the lathe and spins fast; the player's chisel takes off what stands in its way, but never more than is
/// wanted.
class TurningGameplayState final : public BlankChangingGameplayState {
protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    void OnShaping(const MainPanelEvent& event) override;
    void EndShaping() override;

private:
    /// Answers whether there was something to take off.
    bool Cut(const Base::Vector3& edge, float seconds);
    /// Its edge is where the finger is, but not inside the wood.
    void ShowChisel(const Base::Vector3& finger);
    void SetCutting(bool value);

    std::optional<Base::Vector2> chisel; // where the finger is
    Modules::Sound::SoundHandle sound;
    bool isCutting = false;
};

/// The turned piece rises from the lathe and stands on the wheel.
class MovingBlankGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent&) override {}

protected:
    void OnEntered() override { Panel().ApplyPreset(MainPanel::Preset::HideAll); }
    void OnWorking() override;
};

} // namespace QuonMinigames::Potter
