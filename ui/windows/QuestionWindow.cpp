#include "ui/windows/QuestionWindow.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"

#include <utility>

namespace Dodi {

void QuestionWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, acceptButton, ignoresBackButton, closesAfter);
}

std::function<void()> QuestionWindow::OnCloseRequestedByBackButton() {
    if (ignoresBackButton) return nullptr;
    return [this] { Refuse(); };
}

void QuestionWindow::Refuse() {
    const bool canRefuse = Engine::App().clock.UnscaledNow() >= askedTime + closesAfter;
    if (canRefuse && (!closeButton || closeButton->Object().IsActive())) Finish(false);
}

void QuestionWindow::OnInitialize() {
    connections += acceptButton->Clicked.Subscribe([this] {
        if (CanAccept()) Finish(true);
    });
    // By default, a close button does the same as the back button, which does nothing here.
    if (ignoresBackButton) connections += closeButton->Clicked.Subscribe([this] { Refuse(); });
    connections += OnHidden.Subscribe([this] { isAnswered = false; });
}

void QuestionWindow::ExpectAnswer(std::shared_ptr<bool> newIsAccepted) {
    isAccepted = std::move(newIsAccepted);
    isAnswered = false;
    askedTime = Engine::App().clock.UnscaledNow();
}

void QuestionWindow::Finish(bool value) {
    if (std::exchange(isAnswered, true)) return;                 // the second of two quick touches
    if (isAccepted) *std::exchange(isAccepted, nullptr) = value; // null if the window was not opened by Ask()
    Leave();
}

} // namespace Dodi
