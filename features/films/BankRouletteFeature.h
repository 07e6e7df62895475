#pragma once

#include "app/time/Pace.h"
#include "features/GameFeature.h"
#include "features/common/EventButton.h"
#include "ui/shop/BankWindowController.h"

namespace Dodi {

class RouletteFeatureConfig final : public RemoteConfigForControllerWithInstance<RouletteFeatureConfig> {
public:
    EventButtonConfig Button;
    void Describe(Base::Fields& f) override {
        ControllerConfig::Describe(f);
        Button.Describe(f);
    }
};

/// Shows a button on the home screen while the player can watch a video ad for a spin of the roulette in the shop. The
/// button opens the roulette.
class BankRouletteFeatureController final : public GameFeature<RouletteFeatureConfig>, public IUpdatable {
public:
    BankRouletteFeatureController(MainManager& game, const RouletteFeatureConfig& config)
        : GameFeature("BankRouletteFeatureController", game, config) {}

    /// Shows the button, or hides it while there is no video ad for a spin.
    void OnRefreshMetaScreenContainers();
    void Update() override {
        if (updates.TakeTurn(game.now())) OnRefreshMetaScreenContainers();
    }

protected:
    void End() override { button.Close(); }

private:
    EventButton button{game, config, config.Button, [this] { game.bank.ShowRouletteInTab(); }};
    Pace updates{1};
};

} // namespace Dodi
