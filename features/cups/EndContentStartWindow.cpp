#include "features/cups/EndContentStartWindow.h"

#include "engine/motion/Moves.h"
#include "engine/ui/Button.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

void EndContentStartWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("playButton", playButton);
    f("leftWing", leftWing)("rightWing", rightWing)("content", content);
}

void EndContentStartWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        if (!std::exchange(isOpening, true)) StartRoutine(Open());
    });
}

std::function<void()> EndContentStartWindow::OnCloseRequestedByBackButton() {
    return [this] {
        if (!isOpening) Ui().HideActiveFrame(*this);
    };
}

void EndContentStartWindow::OnShow() {
    isOpening = false;
    content->SetLocalScale(Vector3::One);
    for (auto& wing : {leftWing, rightWing}) wing->SetLocalScale(Vector3::One);
}

/// The wings turn on their outer edges.
Engine::Routine EndContentStartWindow::Open() {
    constexpr float seconds = 1.2f;
    PlayPressed.Raise();
    co_await Engine::ScaleTo(*content, Vector3::Zero, 0.3f).SetEase(Ease::InBack);
    Ui().SoundManager().Play("EndContent_Enter");
    Engine::ScaleTo(*leftWing, {0.04f, 1.3f, 1}, seconds).SetEase(Ease::InQuad).TieTo(Object());
    co_await Engine::ScaleTo(*rightWing, {0.04f, 1.3f, 1}, seconds).SetEase(Ease::InQuad).TieTo(Object());
    Ui().HideActiveFrame(*this);
    GateOpened.Raise();
}

} // namespace Dodi
