#pragma once

#include "minigames/sculpting/MinigameController.h"

namespace QuonMinigames::DigIt {

using DigItChoosingState = StateOf<MinigameController, ChoosingState>;

/// The player chooses the stone. One leaves in a whirl, and the next one comes.
class MaterialChoosingGameplayState final : public DigItChoosingState {
protected:
    void OnEntered() override;
    int Chosen() const override { return Controller().Choices.Material; }
    float TakeAway(int next) override;
    float Bring(int next) override;
};

/// The player paints the figure. The new paint runs down over the old one.
class PaintingGameplayState final : public DigItChoosingState {
protected:
    void OnEntered() override;
    int Chosen() const override { return Controller().Choices.Paint; }
    float Bring(int next) override;

private:
    void Paint(const SculptureMaterialAsset& paint) const;
};

/// The player dresses the figure up.
class DecorChoosingGameplayState final : public DigItChoosingState {
protected:
    void OnEntered() override;
    int Chosen() const override { return Controller().Choices.Decor; }
    float TakeAway(int next) override;
    float Bring(int next) override;

private:
    const DecorAsset& AssetOf(int index) const {
        return Controller().Environment().decorationAssets.at(std::size_t(index));
    }
};

/// The finished figure turns its best side to the player; then only the clip moves it.
class FinalizationGameplayState final : public StateOf<MinigameController, FinalState> {
protected:
    void OnEntered() override;
};

} // namespace QuonMinigames::DigIt
