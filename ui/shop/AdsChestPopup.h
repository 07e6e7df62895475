#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

/// Shows how the chest fills with each ad. Full, it can be opened.
class AdsChestPopup final : public BaseFrame {
public:
    Base::Signal<> OnClaimPressed;

    void ShowAdsChest(int before, int now, int full);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::Text> counter;
    Engine::Ref<Engine::Button> claimButton, closeButton;
    Base::Connections clicks;
};

} // namespace Dodi
