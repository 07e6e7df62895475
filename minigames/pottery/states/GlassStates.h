#pragma once

#include "minigames/pottery/states/BlankChangingGameplayState.h"

namespace QuonMinigames::Potter {

/// A gob of glass turns in the furnace. It gets hot and round for as long as the finger is down.
class GlassHeatingGameplayState final : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

private:
    /// And be heard.
    void LetHeatingBeFelt(bool value);

    std::vector<float> coldRadiuses, hotRadiuses;
    std::optional<Furnace> furnace;
    float heated = 0, pressed = 0; // seconds, and what the patient finger adds
    bool isHeating = false, wasSkipped = false, isHot = false, isFelt = false;
    Modules::Sound::SoundHandle sound;
};

/// A flame goes along the hot glass and draws it in, as far as it is held to it and never further than wanted. The
/// finished piece cools down.
class GlassBlowingGameplayState final : public BlankChangingGameplayState {
protected:
    /// Smooth, as glass is.
    Target Fresh(Contour blank) override { return {std::move(blank.radiuses), blank.height, 0}; }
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

    std::optional<Base::Vector2> flame; // where the finger is
    float heat = 1;
    bool isCooling = false;
    Modules::Sound::SoundHandle sound;
};

} // namespace QuonMinigames::Potter
