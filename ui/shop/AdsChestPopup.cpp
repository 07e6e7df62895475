#include "ui/shop/AdsChestPopup.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "match3/screen/goals/GoalsPanelControl.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Engine::Ease;

static float ShareOf(int count, int full) {
    return full > 0 ? std::min(static_cast<float>(count) / static_cast<float>(full), 1.0f) : 1;
}

// --- AdsChestView

void AdsChestView::Describe(Base::Fields& f) {
    FIELDS(f, bar, counter, chest, fill, claimButton, infoButton, progressBarParticles, appearParticles);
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

/// A bar that is almost empty would only show its ends.
void AdsChestView::SetProgress(float share) {
    constexpr float Threshold = 0.03f;
    bar->SetValue(share);
    fill->SetActive(share > Threshold);
}

Engine::Tween AdsChestView::SetData(int before, int now, int full) {
    if (before >= full) before = now; // the player has seen it become full
    SetState(before, full);
    SetProgress(ShareOf(before, full));
    Engine::Sequence filling = Engine::NewSequence();
    if (before != now) {
        filling.Append([this] { PlayEffect(progressBarParticles, bar->Object()); });
        filling.Append(Engine::Animate(
                           *this, [](AdsChestView& view) { return view.bar->Value(); }, &AdsChestView::SetProgress,
                           ShareOf(now, full), 0.5f)
                           .SetEase(Ease::InSine));
    }
    filling.Append([this, before, now, full] {
        SetState(now, full);
        if (now < full || before == now) return;
        PlayEffect(appearParticles, *chest);
        Engine::Pulse(*chest);
        Engine::App().haptics.Play(Engine::Haptic::Medium);
    });
    filling.AppendPause(0.6f);
    return filling.TieTo(Object());
}

// --- AdsChestPopup

void AdsChestPopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, adsChestView, height, heightInLevels, bounce, step);
}

void AdsChestPopup::ShowAdsChest(int before, int now, int full) {
    auto& view = adsChestView->Object();
    sliding.Kill();
    const float way = (Object().Rectangle()->Width() + view.Rectangle()->Width()) / 2; // starts outside the screen
    const bool hasGoalsBelow = Engine::App().scenes.Find<Puzzle::Match3::IGoalsPanel>();
    view.Rectangle()->SetAnchoredPosition({way, hasGoalsBelow ? heightInLevels : height});
    sliding = Engine::NewSequence();
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, -bounce, step).SetEase(Ease::InSine));
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, 0, step).SetEase(Ease::OutCirc));
    sliding.Append(adsChestView->SetData(before, now, full));
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, -bounce, step).SetEase(Ease::OutCirc));
    sliding.Append(Engine::MoveLocalAxisTo(view, 0, way, step).SetEase(Ease::InSine));
    sliding.TieTo(view).OnComplete([this] { Ui().HideActiveFrame(*this); });
}

// --- AdsChestInfoWindow

void AdsChestInfoWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, bar, counter, acceptButton);
}

void AdsChestInfoWindow::OnInitialize() { clicks += acceptButton->Clicked.Subscribe(OnCloseRequestedByBackButton()); }

void AdsChestInfoWindow::SetProgress(int now, int full) {
    counter->SetText(Base::Format("{0}/{1}", std::min(now, full), full));
    bar->SetValue(ShareOf(now, full));
}

} // namespace Dodi
