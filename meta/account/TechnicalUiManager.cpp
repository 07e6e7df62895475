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

#include <algorithm>

namespace Dodi {

using Engine::App;

namespace {

constexpr int TopOrder = 13'000; // above the covers between the states of the game

enum class Does : std::uint8_t { OnlyClose, OpenStore, Quit };

/// Differences between the windows. Their texts have the keys "technical.<window>" and "technical.<window>.text". A
/// button without a key is hidden.
struct Row {
    TechnicalWindow window;
    const char *yes = nullptr, *no = nullptr;
    Does does = Does::OnlyClose; // action of the large button
    bool hasClose = false, locksInput = true;
    bool isNoYes = false;    // the other button calls onYes, too
    bool isCloseYes = false; // the close button calls onYes, too
    bool leaps = true;       // the window appears with an animation
    const char* look = "meta/TechnicalWindow";
};

const Row& RowOf(TechnicalWindow window) {
    using enum TechnicalWindow;
    using enum Does;
    static const Row rows[] = {
        {.window = ForceUpdate, .yes = "technical.update", .does = OpenStore},
        {.window = SoftUpdate,
         .yes = "technical.update",
         .no = "technical.later",
         .does = OpenStore,
         .locksInput = false,
         .isNoYes = true},
        {.window = RebootRequest, .yes = "technical.restart", .does = Quit},
        {.window = Transaction, .leaps = false},
        {.window = Logout, .yes = "technical.yes", .no = "technical.no", .hasClose = true},
        {.window = FbLogout, .yes = "technical.yes", .no = "technical.no", .hasClose = true},
        {.window = AuthFailed, .yes = "technical.retry", .hasClose = true, .leaps = false},
        {.window = InternetNeeded, .yes = "message.continue", .locksInput = false},
        {.window = DiskFull, .yes = "technical.restart", .does = Quit, .locksInput = false},
        {.window = FbAuthSuccess, .yes = "message.continue", .hasClose = true, .isCloseYes = true, .leaps = false},
        {.window = FbLogoutSuccess, .yes = "message.continue", .hasClose = true, .isCloseYes = true, .leaps = false},
        {.window = DeleteAccountDescription,
         .yes = "technical.delete",
         .hasClose = true,
         .look = "meta/DeletingWindow"},
        {.window = DeleteAccountDialog,
         .yes = "technical.yes",
         .no = "technical.no",
         .hasClose = true,
         .look = "meta/DeletingQuestion"},
        {.window = LaterSave,
         .yes = "technical.update",
         .no = "technical.later",
         .does = OpenStore,
         .locksInput = false},
    };
    return *std::ranges::find(rows, window, &Row::window);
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
        const auto call = onYes; // closing the window destroys the original
        Close(window);
        if (call) call();
    };
    if (row.leaps) view.PlayAppear();
    const auto close = [this, window] { Close(window); };
    std::function<void()> yes = answer;
    if (row.does == Does::OpenStore)
        yes = [] {
            if (const auto* links = ApplicationStoreLinksConfig::Instance())
                App().device.OpenAddress(links->GetStoreLink());
        };
    if (row.does == Does::Quit) yes = [] { App().Quit(); };
    view.clicks += view.yesButton->Clicked.Subscribe(yes);
    view.clicks += view.noButton->Clicked.Subscribe(row.isNoYes ? std::function<void()>(answer) : close);
    view.clicks += view.closeButton->Clicked.Subscribe(row.isCloseYes ? std::function<void()>(answer) : close);
}

void TechnicalUiManager::Close(TechnicalWindow window) {
    const auto found = windows.find(window);
    if (found == windows.end()) return;
    if (found->second) {
        found->second->Object().SetActive(false); // at once, or its dimming would add to that of the next window
        found->second->Object().Destroy();
    }
    windows.erase(found);
    input.RemoveLocker(LockerOf(window));
    if (canvas && windows.empty()) canvas->Object().SetActive(false);
}

} // namespace Dodi
