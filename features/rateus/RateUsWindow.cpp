/*
 * Connects the rating window's widgets to its owner. The owner fills the window through the
 * setters and receives the player's consent through OnConfirmClick, while the close button just
 * hides the frame.
 */
#include "features/rateus/RateUsWindow.h"

#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/MetaScreenTextControl.h"

namespace Dodi {

void RateUsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, rateButton, description, coinValueText, badge, noInternetTextControl);
}

void RateUsWindow::OnInitialize() {
    connections += rateButton->Clicked.Subscribe([this] {
        // Tested at the moment of the click, so the owner may set the callback after
        // initialization or leave it empty.
        if (OnConfirmClick) OnConfirmClick();
    });
    connections += closeButton->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
}

void RateUsWindow::SetRewardState(bool hasReward) const {
    badge->SetActive(hasReward);
    description->SetText(Engine::Translate(hasReward ? DescriptionWithRewardKey : DescriptionKey));
}

void RateUsWindow::SetCoinValue(int coinValue) const {
    coinValueText->SetText("x" + std::to_string(coinValue));
}

void RateUsWindow::ShowNoInternetText() const { noInternetTextControl->SetVisible(true); }

} // namespace Dodi
