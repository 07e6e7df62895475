#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class MoneyBoxConfig;
class PaddingProgressBar;

/// How much is in the piggy bank, and what it costs to break it.
class MoneyBoxMainWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnBuyPressed, OnInfoPressed;

    /// The last coins flow in before the player's eyes. A locked one says from which level on it will be there.
    void Show(const MoneyBoxConfig& config, int coins, int newCoins, const std::string& price, bool isLocked);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Button> playButton, buyButton, buyButtonDisabled, infoButton;
    Engine::Ref<Engine::Text> infoText, currentText, mediumText, maxText, priceText;
    Engine::Ref<Engine::SceneObject> piggy, mediumCheck, maxCheck;
    Engine::Ref<PaddingProgressBar> bar;
    std::string hint;
    Base::Connections clicks;
};

} // namespace Dodi
