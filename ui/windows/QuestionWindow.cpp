#include "ui/windows/QuestionWindow.h"

#include "engine/ui/Button.h"

#include <utility>

namespace Dodi {

void QuestionWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, acceptButton);
}

std::function<void()> QuestionWindow::OnCloseRequestedByBackButton() {
    return [this] {
        if (!closeButton || closeButton->Object().IsActive()) Finish(false);
    };
}

void QuestionWindow::OnInitialize() {
    connections += acceptButton->Clicked.Subscribe([this] {
        if (CanAccept()) Finish(true);
    });
}

void QuestionWindow::Finish(bool value) {
    if (!isAccepted) return; // the second of two quick touches
    *std::exchange(isAccepted, nullptr) = value;
    Ui().HideActiveFrame(*this);
}

} // namespace Dodi
