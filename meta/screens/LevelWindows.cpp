#include "meta/screens/LevelWindows.h"

#include "engine/app/Application.h"
#include "engine/text/Languages.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

// The next level

void LevelBriefingWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("bottomContent", bottomContent);
}

void LevelBriefingWindow::OnHide() {
    briefing.reset();
    for (auto& child : bottomContent->Children()) child->Destroy();
}

void LevelBriefingWindow::Show(const Puzzle::Match3::LevelPlayer& player, Puzzle::Match3::IBrixMetaGame& host) {
    briefing.emplace(player, host, Object());
    briefing->Show([this] { OnPlayPressed.Raise(); }, OnCloseRequestedByBackButton());
    bottomContent->SetAsLastSibling();
}

std::function<void()> LevelBriefingWindow::OnCloseRequestedByBackButton() {
    return [this] {
        Ui().HideActiveFrame(*this);
        OnClosePressed.Raise();
    };
}

// Lives

void LivesWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("refilledContainer", refilledContainer)("emptyContainer", emptyContainer)("infinityIcon", infinityIcon)("offers",
                                                                                                              offers);
    f("headerText", headerText)("livesAmount", livesAmount)("timerText", timerText)("priceText", priceText);
    f("closeButton", closeButton)("refillButton", refillButton)("playButton", playButton);
}

void LivesWindow::OnInitialize() {
    clicks += closeButton->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
    clicks += refillButton->Clicked.Subscribe([this] { OnRefillPressed.Raise(); });
    clicks += playButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel()) OnPlayPressed.Raise();
    });
}

void LivesWindow::SetWindowData(bool isRefilled, int price) {
    refilledContainer->SetActive(isRefilled);
    emptyContainer->SetActive(!isRefilled);
    headerText->SetText(
        Engine::App().languages.GetLocalizedText(isRefilled ? "liveswindow.title_l" : "liveswindow.title_ml"));
    priceText->SetText(std::to_string(price));
}

void LivesWindow::SetLivesData(int lives, bool isInfinity) {
    livesAmount->SetText(std::to_string(lives));
    livesAmount->Object().SetActive(!isInfinity);
    infinityIcon->SetActive(isInfinity);
}

void LivesWindow::SetTimer(const std::string& time) { timerText->SetText(time); }

std::function<void()> LivesWindow::OnCloseRequestedByBackButton() {
    return [this] { Ui().HideActiveFrame(*this); };
}

} // namespace Dodi
