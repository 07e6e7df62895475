#include "meta/screens/MetaScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/text/Languages.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

using enum MetaScreenState;

void MetaScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("lives", lives)("livesTime", livesTime)("coins", coins)("gems", gems)("levelText", levelText);
    f("tasksCount", tasksCount)("levelButton", levelButton)("tasksButton", tasksButton)("newButton", newButton);
    f("tasksBadge", tasksBadge)("comingSoon", comingSoon)("counters", counters);
}

void MetaScreen::OnInitialize() {
    const auto once = [this](const Base::Signal<>& pressed) {
        return [this, &pressed] {
            if (Ui().TryToLockChannel()) pressed.Raise();
        };
    };
    clicks += levelButton->Clicked.Subscribe(once(OnLevelPressed));
    clicks += tasksButton->Clicked.Subscribe(once(OnTasksPressed));
    clicks += newButton->Clicked.Subscribe(once(OnNewPressed));
    SetState(state);
}

void MetaScreen::SetState(MetaScreenState newState) {
    state = newState;
    const bool isBusy = state == Finalization || state == Minigame;
    counters->SetActive(!isBusy);
    levelButton->Object().SetActive(!isBusy);
    tasksButton->Object().SetActive(state == InProgress || state == Robbery);
    newButton->Object().SetActive(state == Complete);
    comingSoon->SetActive(state == CompleteComingSoon);
}

void MetaScreen::SetLevelData(int level) {
    levelText->SetText(Base::Format(Engine::App().languages.GetLocalizedText("Level"), level));
}

void MetaScreen::SetTasksData(int readyCount) {
    tasksBadge->SetActive(readyCount > 0);
    tasksCount->SetText(std::to_string(readyCount));
}

void MetaScreen::SetLivesData(int amount, const std::string& description) {
    lives->SetText(std::to_string(amount));
    livesTime->SetText(description);
}

void MetaScreen::SetCoinsData(int amount) { coins->SetText(std::to_string(amount)); }
void MetaScreen::SetGemsData(int amount) { gems->SetText(std::to_string(amount)); }

} // namespace Dodi
