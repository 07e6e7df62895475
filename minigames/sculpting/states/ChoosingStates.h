#pragma once

#include "minigames/framework/ChoosingState.h"
#include "minigames/sculpting/MinigameController.h"

namespace QuonMinigames::DigIt {

using DigItChoosingState = StateOf<MinigameController, ChoosingState>;

/// Where the polishing is passed over, the cross goes with the sculpting.
inline bool KeepsCross(const MinigameEnvironment& environment) {
    return !environment.isPolishingGameplayStateSkippable || environment.isSculptingGameplayStateSkippable;
}

/// A choice of what the figure is made of. Who is taught is shown the way on in the first one only.
class DigItMaterialState : public DigItChoosingState {
protected:
    bool ShowsWayOn() const override { return DigItChoosingState::ShowsWayOn() && !Controller().wasSelectedMaterial; }
    void OnClose() override;
};

/// The player chooses the stone. One leaves in a whirl, and the next one comes.
class MaterialChoosingGameplayState final : public DigItMaterialState {
protected:
    void OnEntered() override;
    int Chosen() const override { return Controller().Choices.Material; }
    bool MayGoOn() const override { return !ShowsWayOn(); } // who is taught learns that there is a choice
    float TakeAway(int next) override;
    float Bring(int next) override;
};

/// The player paints the figure. The new paint runs down over the old one, also while that is still on its way.
class PaintingGameplayState final : public DigItMaterialState {
protected:
    void OnEntered() override;
    int Chosen() const override { return Controller().Choices.Paint; }
    float Bring(int next) override;
    bool MayClose() const override { return KeepsCross(Controller().Environment()); }
    bool MayOverlap() const override { return true; }
};

/// The player dresses the figure up.
class DecorChoosingGameplayState final : public DigItChoosingState {
protected:
    void OnEntered() override;
    int Chosen() const override { return Controller().Choices.Decor; }
    bool ShowsWayOn() const override { return false; }
    /// Where the paints are passed over, the cross goes with the polishing.
    bool MayClose() const override {
        const MinigameEnvironment& environment = Controller().Environment();
        return KeepsCross(environment) && !environment.IsPaintGameplayStateSkippable();
    }
    float TakeAway(int next) override;
    float Bring(int next) override;

private:
    const DecorAsset& AssetOf(int index) const {
        return Controller().Environment().decorationAssets.at(std::size_t(index));
    }
};

/// The finished figure stays as the player has left it; only the clip moves it.
class FinalizationGameplayState final : public StateOf<MinigameController, FinalState> {
protected:
    void OnEntered() override;
    void OnClose() override;
    bool GoesBackInTheDark() const override { return true; }
};

} // namespace QuonMinigames::DigIt
