#include "ui/shop/AdsChestPopup.h"

#include "base/Text.h"
#include "engine/motion/Tween.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

void AdsChestPopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("bar", bar)("counter", counter)("claimButton", claimButton)("closeButton", closeButton);
}

void AdsChestPopup::OnInitialize() {
    clicks += closeButton->Clicked.Subscribe(OnCloseRequestedByBackButton());
    clicks += claimButton->Clicked.Subscribe([this] {
        Ui().HideActiveFrame(*this);
        OnClaimPressed.Raise();
    });
}

void AdsChestPopup::ShowAdsChest(int before, int now, int full) {
    const auto share = [full](int count) { return static_cast<float>(count) / static_cast<float>(std::max(full, 1)); };
    counter->SetText(Base::Format("{0}/{1}", std::min(now, full), full));
    claimButton->Object().SetActive(now >= full);
    bar->SetValue(share(before));
    Engine::Animate(*bar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue, std::min(share(now), 1.0f), 0.6f)
        .SetDelay(0.4f);
    if (now < full) Engine::CallAfter(2.5f, *this, OnCloseRequestedByBackButton()); // nothing to do here yet
}

std::function<void()> AdsChestPopup::OnCloseRequestedByBackButton() {
    return [this] { Ui().HideActiveFrame(*this); };
}

} // namespace Dodi
