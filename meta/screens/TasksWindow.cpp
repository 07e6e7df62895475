#include "meta/screens/TasksWindow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "meta/quests/RoomQuests.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

using Engine::App;

// A task

void QuestTaskView::Describe(Base::Fields& f) {
    f("taskText", taskText)("buttonText", buttonText)("taskIcon", taskIcon)("buttonPriceIcon", buttonPriceIcon);
    f("button", button);
}

void QuestTaskView::Show(const Quest& quest, bool isPaid) {
    auto& languages = App().languages;
    const bool isFree = isPaid || quest.Price < 1;
    taskText->SetText(languages.GetLocalizedText(quest.data->TextId));
    buttonText->SetText(isFree ? languages.GetLocalizedText("taskswindow.doit") : std::to_string(quest.Price));
    buttonPriceIcon->SetActive(!isFree);
    click = button->Clicked.Subscribe([this] { PressButtonAction.Raise(); });
    icon = quest.data->IconRef;
    if (icon) iconLoad = icon.Load().WhenDone([this](auto sprite) { taskIcon->SetSprite(std::move(sprite)); });
}

// All of them

void TasksWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("title", title)("progressText", progressText)("progressFill", progressFill)("closeButton", closeButton);
    f("taskContainer", taskContainer)("questTaskSample", questTaskSample);
}

void TasksWindow::OnInitialize() {
    clicks += closeButton->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
}

void TasksWindow::Show(const std::string& roomTitle, int completedTasks, int tasksCount,
                       const std::vector<Row>& tasks) {
    title->SetText(roomTitle);
    progressText->SetText(Base::Format("{0}/{1}", completedTasks, tasksCount));
    progressFill->SetAnchors({0, 0}, {tasksCount ? float(completedTasks) / float(tasksCount) : 0, 1});
    rowClicks.Clear();
    for (auto& row : taskContainer->Children()) row->Destroy();
    for (auto [quest, isPaid] : tasks) {
        auto& row = Engine::Copy(*questTaskSample, taskContainer.Get());
        row.Show(*quest, isPaid);
        rowClicks += row.PressButtonAction.Subscribe([this, quest] {
            if (Ui().TryToLockChannel()) QuestButtonClicked.Raise(*quest);
        });
    }
}

std::function<void()> TasksWindow::OnCloseRequestedByBackButton() {
    return [this] { Ui().HideActiveFrame(*this); };
}

// Too few stars

void EarnStarsWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("playButton", playButton)("closeButton", closeButton);
}

void EarnStarsWindow::OnInitialize() {
    clicks += closeButton->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
    clicks += playButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel()) OnPlayPressed.Raise();
    });
}

std::function<void()> EarnStarsWindow::OnCloseRequestedByBackButton() {
    return [this] { Ui().HideActiveFrame(*this); };
}

} // namespace Dodi
