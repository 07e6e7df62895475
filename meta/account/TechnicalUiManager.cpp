#include "meta/account/TechnicalUiManager.h"

#include "app/configs/GameConfigs.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "online/configs/RemoteFeaturesContainer.h"
#include "ui/frames/InputManager.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Appearing.h"

namespace Dodi {

using Engine::App;

namespace {

constexpr int TopOrder = 13'000; // above the covers between the states of the game

enum class Does : std::uint8_t { OnlyClose, OpenStore, Quit };

/// Texts are "technical.<window>" and "technical.<window>.text"; a button without a term is not there.
struct Row {
    const char *yes, *no;
    bool hasClose = false, locksInput = true;
    Does does = Does::OnlyClose;
    const char* look = "meta/TechnicalWindow";
};

const Row& RowOf(TechnicalWindow window) {
    constexpr auto onlyClose = Does::OnlyClose;
    static const Row rows[] = {
        {"technical.update", nullptr, false, true, Does::OpenStore},
        {"technical.update", "technical.later", false, false, Does::OpenStore},
        {"technical.restart", nullptr, false, true, Does::Quit},
        {nullptr, nullptr},
        {"technical.yes", "technical.no", true},
        {"technical.yes", "technical.no", true},
        {"technical.retry", nullptr, true},
        {"message.continue", nullptr, false, false},
        {"technical.restart", nullptr, false, false, Does::Quit},
        {"message.continue", nullptr, true},
        {"message.continue", nullptr, true},
        {"technical.delete", nullptr, true, true, onlyClose, "meta/DeletingWindow"},
        {"technical.yes", "technical.no", true, true, onlyClose, "meta/DeletingQuestion"},
        {"technical.update", "technical.later", false, false, Does::OpenStore},
    };
    return rows[static_cast<int>(window)];
}

std::string LockerOf(TechnicalWindow window) { return "TechnicalUiManager" + std::string(Base::NameOf(window)); }

void SetButton(Engine::Button& button, Engine::Text& text, const char* term) {
    button.Object().SetActive(term != nullptr);
    if (term) text.SetText(Engine::Translate(term));
}

} // namespace

void TechnicalWindowView::Describe(Base::Fields& f) {
    FIELDS(f, titleText, messageText, yesText, noText, yesButton, noButton, closeButton, panel, animationSpeed);
}

void TechnicalWindowView::PlayAppear() const {
    FrameAnimationTweener::PlayAppearAnimation(*this, panel.Get(), animationSpeed).SetUnscaled();
}

TechnicalUiManager::~TechnicalUiManager() {
    if (canvas) canvas->Object().Destroy();
}

TechnicalWindowView* TechnicalUiManager::Find(TechnicalWindow window) const {
    const auto found = windows.find(window);
    return found == windows.end() ? nullptr : found->second.Get();
}

void TechnicalUiManager::Open(TechnicalWindow window, std::function<void()> onYes) {
    if (Find(window)) return;
    const auto original = App().content.Load<TechnicalWindowView>(RowOf(window).look);
    if (!original) return;
    if (!canvas) {
        canvas = &Engine::AddCanvas("TechnicalUi");
        canvas->SetOrder(TopOrder);
    }
    UiManager::FitToScreen(*canvas);
    canvas->Object().SetActive(true);
    auto& view = Engine::Copy(*original, &canvas->Object());
    windows[window] = &view;

    const Row& row = RowOf(window);
    const std::string term = "technical." + std::string(Base::NameOf(window));
    view.titleText->SetText(Engine::Translate(term));
    view.messageText->SetText(Engine::Translate(term + ".text"));
    SetButton(*view.yesButton, *view.yesText, row.yes);
    SetButton(*view.noButton, *view.noText, row.no);
    view.closeButton->Object().SetActive(row.hasClose);
    if (row.locksInput) input.Lock(LockerOf(window), InputManager::LockLevel::LockAllInput);

    const auto answer = [this, window, onYes = std::move(onYes)] {
        const auto call = onYes; // the window takes this one along
        Close(window);
        if (call) call();
    };
    // Whoever may go on without the update has said so by the other button. Of success there is only one opinion.
    const bool isNoYes = window == TechnicalWindow::SoftUpdate;
    const bool isCloseYes = window == TechnicalWindow::FbAuthSuccess || window == TechnicalWindow::FbLogoutSuccess;
    // What follows from the player's own wish does not startle him.
    if (row.yes && !isCloseYes && window != TechnicalWindow::AuthFailed) view.PlayAppear();
    const auto close = [this, window] { Close(window); };
    std::function<void()> yes = answer;
    if (row.does == Does::OpenStore)
        yes = [] {
            if (const auto* links = ApplicationStoreLinksConfig::Instance())
                App().device.OpenAddress(links->GetStoreLink());
        };
    if (row.does == Does::Quit) yes = [] { App().Quit(); };
    view.clicks += view.yesButton->Clicked.Subscribe(yes);
    view.clicks += view.noButton->Clicked.Subscribe(isNoYes ? std::function<void()>(answer) : close);
    view.clicks += view.closeButton->Clicked.Subscribe(isCloseYes ? std::function<void()>(answer) : close);
}

void TechnicalUiManager::Close(TechnicalWindow window) {
    const auto found = windows.find(window);
    if (found == windows.end()) return;
    if (found->second) {
        found->second->Object().SetActive(false); // the next one may darken this very frame
        found->second->Object().Destroy();
    }
    windows.erase(found);
    input.RemoveLocker(LockerOf(window));
    if (canvas && windows.empty()) canvas->Object().SetActive(false);
}

} // namespace Dodi
