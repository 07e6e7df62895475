#include "ui/shop/AdsChestPopup.h"

#include "base/Text.h"
#include "engine/motion/Moves.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

using Engine::Ease;

static float ShareOf(int count, int full) {
    return full > 0 ? std::min(static_cast<float>(count) / static_cast<float>(full), 1.0f) : 1;
}

// --- AdsChestView

void AdsChestView::Describe(Base::Fields& f) {
    f("bar", bar)("counter", counter)("chest", chest)("claimButton", claimButton)("infoButton", infoButton);
}

void AdsChestView::Created() {
    connections += claimButton->Clicked.Subscribe([this] { OnClaimPressed.Raise(); });
    connections += infoButton->Clicked.Subscribe([this] { OnInfoPressed.Raise(); });
}

void AdsChestView::SetState(int now, int full) const {
    const bool isFull = now >= full;
    counter->SetText(Base::Format("{0}/{1}", std::min(now, full), full));
    bar->Object().SetActive(!isFull);
    infoButton->Object().SetActive(!isFull);
    claimButton->Object().SetActive(isFull);
}

Engine::Tween AdsChestView::SetData(int before, int now, int full) {
    SetState(before, full);
    bar->SetValue(ShareOf(before, full));
    Engine::Sequence filling = Engine::NewSequence();
    filling.Append(Engine::Animate(*bar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue, ShareOf(now, full),
                                   before == now ? 0 : 0.5f)
                       .SetEase(Ease::InSine));
    filling.Append([this, now, full] {
        SetState(now, full);
        if (now >= full) Engine::Pulse(*chest);
    });
    filling.AppendPause(0.6f);
    return filling.TieTo(Object());
}

// --- AdsChestPopup

void AdsChestPopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("adsChestView", adsChestView)("way", way);
}

void AdsChestPopup::ShowAdsChest(int before, int now, int full) {
    constexpr float Bounce = 40, Step = 0.21f;
    auto& view = adsChestView->Object();
    sliding.Kill();
    view.SetLocalPosition({way, view.LocalPosition().y, 0});
    sliding = Engine::NewSequence();
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, -Bounce, Step).SetEase(Ease::InSine));
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, 0, Step).SetEase(Ease::OutCirc));
    sliding.TieTo(view).OnComplete([=, this] {
        adsChestView->SetData(before, now, full).OnComplete([=, this] {
            if (now < full) SlideAway();
        });
    });
}

void AdsChestPopup::SlideAway() {
    sliding = Engine::NewSequence();
    sliding.Append(Engine::MoveLocalAxisTo(adsChestView->Object(), 0, way, 0.4f).SetEase(Ease::InBack));
    sliding.TieTo(Object()).OnComplete([this] { Ui().HideActiveFrame(*this); });
}

// --- AdsChestInfoWindow

void AdsChestInfoWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("bar", bar)("counter", counter)("acceptButton", acceptButton);
}

void AdsChestInfoWindow::OnInitialize() { clicks += acceptButton->Clicked.Subscribe(OnCloseRequestedByBackButton()); }

void AdsChestInfoWindow::SetProgress(int now, int full) {
    counter->SetText(Base::Format("{0}/{1}", std::min(now, full), full));
    bar->SetValue(ShareOf(now, full));
}

} // namespace Dodi
