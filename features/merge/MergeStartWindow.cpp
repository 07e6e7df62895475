#include "features/merge/MergeStartWindow.h"

#include "base/Text.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

void MergeStartWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("acceptButton", acceptButton)("eventNameText", eventNameText)("eventDescriptionText", eventDescriptionText);
    f("playButtonText", playButtonText)("timer", timer);
}

void MergeStartWindow::OnInitialize() {
    connections += acceptButton->Clicked.Subscribe([this] { Answer(true); });
}

void MergeStartWindow::Answer(bool isAccepted) {
    const auto owed = std::exchange(answer, nullptr);
    if (!owed) return; // the second of two quick touches
    Ui().HideActiveFrame(*this);
    owed(isAccepted);
}

void MergeStartWindow::Open(UiManager& ui, Content content) {
    ui.Windows->Show("MergeStartWindow", [content = std::move(content)](BaseFrame* frame) {
        auto* window = dynamic_cast<MergeStartWindow*>(frame);
        if (!window) return content.answer(false);
        const bool isLocked = !content.timeLeft;
        window->eventNameText->SetText(Engine::Translate(content.eventName));
        window->eventDescriptionText->SetText(
            isLocked ? Base::Format(Engine::Translate("eventsannouncer.info"), content.level)
                     : Engine::Translate("merge.start.text"));
        window->playButtonText->SetText(Engine::Translate(isLocked ? "general.continue" : "pvp.play"));
        window->timer->Object().SetActive(!isLocked);
        if (!isLocked) window->timer->Show(content.timeLeft);
        window->answer = content.answer;
    });
}

void MergeButtonTutorial::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("tips", tips);
}

void MergeButtonTutorial::Show(const Engine::SceneObject& button) {
    tips->Show(
        {.text = "merge.widget.tutorial", .spots = {SpotOf(button)}, .look = {.Hand = TutorialHandAnimationType::Tap}});
}

} // namespace Dodi
