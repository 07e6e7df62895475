#pragma once

#include "minigames/pottery/states/BlankChangingGameplayState.h"

namespace QuonMinigames::Potter {

/// Step in which a gob of glass gets hot and round in the furnace, for as long as the finger is down.
class GlassHeatingGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

private:
    /// Starts or stops the vibration and the sound of the heating.
    void SetHeatingFeedback(bool value);

    std::vector<float> coldRadiuses, hotRadiuses;
    std::optional<Furnace> furnace;
    float heatedFor = 0, pressBonus = 0; // seconds; bonus for a finger that stays down
    bool isHeating = false, wasSkipped = false, isHot = false, hasFeedback = false;
    Modules::Sound::SoundHandle sound;
};

/// Step in which the player shapes hot glass with a flame, which narrows it down to the wanted shape at most. In the
/// end the glass cools down.
class GlassBlowingGameplayState final : public BlankChangingGameplayState {
protected:
    /// Glass is smooth from the beginning.
    Target TargetFor(Contour blank) override { return {std::move(blank.radiuses), blank.height, 0}; }
    void PrepareBlank() override;
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;
    void OnShaping(const MainPanelEvent& event) override;
    void EndShaping() override;
    void OnDone() override;
    void DelayedStateChange(float time) override;

private:
    void Melt(float seconds);

    std::optional<Base::Vector2> flame; // finger on the screen; none = no flame
    float heat = 1;
    bool isCooling = false;
    Modules::Sound::SoundHandle sound;
};

} // namespace QuonMinigames::Potter
