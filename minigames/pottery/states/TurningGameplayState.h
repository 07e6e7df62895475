#pragma once

#include "minigames/pottery/states/BlankChangingGameplayState.h"

namespace QuonMinigames::Potter {

/// Wood lies on the lathe and spins fast; the player's chisel takes off what stands in its way, but never more than is
/// wanted. It throws shavings off fresh wood, and dust where it has been before.
class TurningGameplayState final : public BlankChangingGameplayState {
protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    void OnShaping(const MainPanelEvent& event) override;
    void EndShaping() override;
    Target Fresh(Contour blank) override;
    bool GrowsAtFirst() const override { return true; }
    void OnDone() override;
    void GoToNextState() override;

private:
    void LeadChisel();
    /// With an edge at this height and so far from the axis.
    void Cut(float height, float depth, float seconds);
    /// Takes off what stands up between two cuts.
    void RemoveSpikes(const std::vector<float>& wanted, float seconds);
    /// What it has just cut flies. A chisel that only rests on the wood goes on with that.
    void SetCutting(bool value, Engine::ParticleEffect* cut = nullptr);
    /// How thin the wood may get, row by row.
    std::vector<float> LeastRadiuses() const;

    std::optional<Base::Vector2> finger;
    std::vector<float> uncut;
    Modules::Sound::SoundHandle sound;
    Engine::Ref<Engine::ParticleEffect> flying;
};

/// The turned piece rises from the lathe and stands on the wheel.
class MovingBlankGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent&) override {}

protected:
    void OnEntered() override { Panel().ApplyPreset(MainPanel::Preset::HideAll); }
    void OnWorking() override;
    void OnClose() override { TheWorkshop().chisel->PutAway(); }
};

} // namespace QuonMinigames::Potter
