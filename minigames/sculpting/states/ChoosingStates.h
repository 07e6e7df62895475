#pragma once

#include "minigames/framework/ChoosingState.h"
#include "minigames/sculpting/MinigameController.h"

namespace QuonMinigames::DigIt {

using DigItChoosingState = StateOf<MinigameController, ChoosingState>;

/// Returns whether the steps after the polishing have a close button. If the polishing is left out, the button
/// disappears after the sculpting.
inline bool HasCloseButton(const MinigameEnvironment& environment) {
    return !environment.isPolishingGameplayStateSkippable || environment.isSculptingGameplayStateSkippable;
}

/// Base of the choices of a stone and of a paint. The tutorial shows how to go on in the first of them only.
class DigItMaterialState : public DigItChoosingState {
protected:
    bool PulsatesApply() const override {
        return DigItChoosingState::PulsatesApply() && !Controller().wasSelectedMaterial;
    }
    void OnClose() override;
};

/// Step in which the player chooses the stone.
class MaterialChoosingGameplayState final : public DigItMaterialState {
protected:
    void OnEntered() override;
    int ChosenIndex() const override { return Controller().Choices.Material; }
    bool MayGoOn() const override { return !PulsatesApply(); } // in the tutorial the player has to choose first
    float AnimateOut(int next) override;
    float AnimateIn(int next) override;
};

/// Step in which the player paints the figure. New paint runs down over the old one, which may still be running.
class PaintingGameplayState final : public DigItMaterialState {
protected:
    void OnEntered() override;
    int ChosenIndex() const override { return Controller().Choices.Paint; }
    float AnimateIn(int next) override;
    bool MayClose() const override { return HasCloseButton(Controller().Environment()); }
    bool MayOverlap() const override { return true; }
};

/// Step in which the player chooses a decoration.
class DecorChoosingGameplayState final : public DigItChoosingState {
protected:
    void OnEntered() override;
    int ChosenIndex() const override { return Controller().Choices.Decor; }
    bool PulsatesApply() const override { return false; }
    /// If the painting is left out, the close button disappears after the polishing.
    bool MayClose() const override {
        const MinigameEnvironment& environment = Controller().Environment();
        return HasCloseButton(environment) && !environment.IsPaintGameplayStateSkippable();
    }
    float AnimateOut(int next) override;
    float AnimateIn(int next) override;

private:
    const DecorAsset& AssetOf(int index) const {
        return Controller().Environment().decorationAssets.at(std::size_t(index));
    }
};

/// Finale: shows the figure as the player has turned it. Only the clip moves it.
class FinalizationGameplayState final : public StateOf<MinigameController, FinalState> {
protected:
    void OnEntered() override;
    void OnClose() override;
    bool GoesBackUnderCover() const override { return true; }
};

} // namespace QuonMinigames::DigIt
