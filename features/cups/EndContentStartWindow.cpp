#include "features/cups/EndContentStartWindow.h"

#include "engine/motion/Moves.h"
#include "engine/ui/Button.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

void EndContentStartWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playButton, gate, leftWing, rightWing, content, pig, glow, animationTime, delayToScale,
           glowStartTimeEffect, gateScale, gateEndScale, pigScale, zoomTime, endTime, contentTime, contentFall,
           homeScale, homeTime);
}

void EndContentStartWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        if (isOpening || !Ui().TryToLockChannel()) return;
        PlayPressed.Raise([this] {
            if (!std::exchange(isOpening, true)) StartRoutine(Open());
        });
    });
}

void EndContentStartWindow::OnShow() {
    isOpening = false;
    content->SetLocalPosition({});
    for (auto& part : {gate, leftWing, rightWing}) part->SetLocalScale(Vector3::One);
    pig->SetLocalScale(Vector3::One * pigScale);
    glow->SetActive(false);
    ForHome([this](auto& screen) { screen.SetLocalScale(Vector3::One * homeScale); });
}

/// He comes closer to everything, and finds it where it always is.
void EndContentStartWindow::OnHide() {
    ForHome([this](auto& screen) {
        Engine::ScaleTo(screen, Vector3::One, homeTime)
            .SetEase(Ease::OutQuad)
            .TieTo(screen, Engine::WhenGone::CompleteWhenNotLive);
    });
}

void EndContentStartWindow::ForHome(const std::function<void(Engine::SceneObject&)>& change) const {
    for (const char* name : {"MetaScreen", "MetaHudScreen"})
        if (const BaseFrame* frame = Ui().GetFrame(name)) change(frame->Object());
}

/// The wings turn on their outer edges. Between them the golden pig shines, and he goes up to it.
Engine::Routine EndContentStartWindow::Open() {
    Engine::MoveLocalBy(*content, {0, contentFall, 0}, contentTime).SetEase(Ease::InBack).TieTo(Object());
    Engine::ScaleTo(*leftWing, {0.04f, 1.3f, 1}, animationTime).SetEase(Ease::InQuad).TieTo(Object());
    Engine::ScaleTo(*rightWing, {0.04f, 1.3f, 1}, animationTime).SetEase(Ease::InQuad).TieTo(Object());
    co_await Engine::Seconds(animationTime * glowStartTimeEffect);
    glow->SetActive(true);
    Engine::PopIn(*glow).TieTo(*glow);
    co_await Engine::Seconds(delayToScale);
    PlaySound("EndContent_Enter");
    Engine::ScaleTo(*pig, Vector3::One, zoomTime).SetEase(Ease::InQuart).TieTo(Object());
    co_await Engine::ScaleTo(*gate, Vector3::One * gateScale, zoomTime).SetEase(Ease::InQuart).TieTo(Object());
    co_await Engine::ScaleTo(*gate, Vector3::One * gateEndScale, endTime).SetEase(Ease::Linear).TieTo(Object());
    Ui().HideActiveFrame(*this);
    GateOpened.Raise();
}

} // namespace Dodi
