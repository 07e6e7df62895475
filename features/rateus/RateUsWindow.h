#pragma once

#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

class MetaScreenTextControl;

/// Asks for a rating, and shows the reward for it. The back button does not close it.
class RateUsWindow final : public BaseFrame {
public:
    static constexpr const char *DescriptionWithRewardKey = "rateus.main.description_1",
                                *DescriptionKey = "rateus.main.description_2";

    std::function<void()> OnConfirmClick;

    void SetRewardState(bool hasReward) const;
    void SetCoinValue(int coinValue) const;
    void ShowNoInternetText() const;

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Button> rateButton;
    Engine::Ref<Engine::Text> description, coinValueText;
    Engine::Ref<Engine::SceneObject> badge;
    Engine::Ref<MetaScreenTextControl> noInternetTextControl;
};

} // namespace Dodi
