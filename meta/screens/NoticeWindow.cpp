#include "meta/screens/NoticeWindow.h"

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"

#include <utility>

namespace Dodi {

void NoticeWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("acceptButton", acceptButton)("description", description)("acceptText", acceptText);
    f("picture", picture, {.child = "Panel/Picture"})("rewardsRoot", rewardsRoot)("rewardSample", rewardSample);
}

void NoticeWindow::OnInitialize() {
    clicks += acceptButton->Clicked.Subscribe([this] { Answer(true); });
}

void NoticeWindow::Answer(bool isAccepted) {
    const auto owed = std::exchange(answer, nullptr);
    if (!owed) return; // the second of two quick touches
    Ui().HideActiveFrame(*this);
    owed(isAccepted);
}

void NoticeWindow::Open(UiManager& ui, const std::string& name, Notice notice) {
    ui.Windows->Show(name, [notice = std::move(notice)](BaseFrame* frame) {
        auto* window = dynamic_cast<NoticeWindow*>(frame);
        if (!window) return notice.answer(false);
        if (!notice.text.empty()) window->description->SetText(notice.text);
        if (!notice.button.empty()) window->acceptText->SetText(notice.button);
        if (notice.picture) window->picture->SetSprite(notice.picture);
        if (window->rewardsRoot) ShowRewards(*window->rewardsRoot, *window->rewardSample, notice.rewards);
        window->answer = notice.answer;
    });
}

} // namespace Dodi
