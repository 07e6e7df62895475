#pragma once

#include "minigames/pottery/states/BlankChangingGameplayState.h"

namespace QuonMinigames::Potter {

/// Step in which the player shapes wood on the lathe with a chisel, which cuts down to the wanted shape at most. Fresh
/// wood gives shavings, wood that was cut before gives dust.
class TurningGameplayState final : public BlankChangingGameplayState {
protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    void OnShaping(const MainPanelEvent& event) override;
    void EndShaping() override;
    Target TargetFor(Contour blank) override;
    bool GrowsAtFirst() const override { return true; }
    void OnDone() override;
    void GoToNextState() override;

private:
    void MoveChisel();
    /// Cuts with the tip of the chisel at this height. `tipRadius` is its distance from the axis.
    void Cut(float height, float tipRadius, float seconds);
    /// Removes ridges that are left between two cuts.
    void RemoveSpikes(const std::vector<float>& wanted, float seconds);
    /// Starts or stops the effects of cutting. `effect` is the one for the wood that flies; null = the last one
    /// continues.
    void SetCutting(bool value, Engine::ParticleEffect* effect = nullptr);
    /// Returns the smallest radius that the wood may get, for each row.
    std::vector<float> MinRadiuses() const;

    std::optional<Base::Vector2> finger;
    /// Radii of the blank, which tell where the wood is still fresh.
    std::vector<float> blankRadiuses;
    Modules::Sound::SoundHandle sound;
    Engine::Ref<Engine::ParticleEffect> cuttingEffect;
};

/// Moves the turned piece from the lathe to the wheel. Ends by itself.
class MovingBlankGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent&) override {}

protected:
    void OnEntered() override { Panel().ApplyPreset(MainPanel::Preset::HideAll); }
    void OnWorking() override;
    void OnClose() override { TheWorkshop().chisel->Hide(); }
};

} // namespace QuonMinigames::Potter
