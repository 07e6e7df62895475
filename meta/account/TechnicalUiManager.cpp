/*
 * Opens windows from templates on a canvas of its own, which is created for the first window,
 * hidden when the last one closes and then reused. A table holds what differs between the windows:
 * button texts, the action of the large button, input lock, animation and template. Open() copies
 * the template, fills it from the table and connects the buttons; Close() undoes this and releases
 * the lock. The map of open windows connects the two, and also prevents a window from being opened
 * twice.
 */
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
#include "sdk/device/TopScreen.h"
#include "ui/frames/InputManager.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Appearing.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

namespace {

constexpr int TopOrder = 13'000; // above the covers between the states of the game

enum class Action : std::uint8_t { OnlyClose, OpenStore, Quit };

/// Differences between the windows. Their texts have the keys "technical.<window>" and "technical.<window>.text". A
/// button without a key is hidden.
struct Row {
    // The defaults describe a window without buttons that locks the input, so a row lists just
    // what differs from that.
    TechnicalWindow window;
    const char *yes = nullptr, *no = nullptr;
    Action action = Action::OnlyClose; // action of the large button
    bool hasClose = false, locksInput = true;
    bool onYesAfterNo = false;    // the other button calls onYes, too
    bool onYesAfterClose = false; // the close button calls onYes, too
    bool isAnimated = true;       // the window appears with an animation
    const char* templateAddress = "meta/TechnicalWindow";
};

const Row& RowOf(TechnicalWindow window) {
    using enum TechnicalWindow;
    using enum Action;
    // Static, so that the returned reference stays valid after the call.
    static const Row rows[] = {
        {.window = ForceUpdate, .yes = "technical.update", .action = OpenStore},
        {.window = SoftUpdate,
         .yes = "technical.update",
         .no = "technical.later",
         .action = OpenStore,
         .locksInput = false,
         .onYesAfterNo = true},
        {.window = RebootRequest, .yes = "technical.restart", .action = Quit},
        {.window = Transaction, .isAnimated = false, .templateAddress = "meta/WaitingWindow"},
        {.window = Logout, .yes = "technical.yes", .no = "technical.no", .hasClose = true},
        {.window = FbLogout, .yes = "technical.yes", .no = "technical.no", .hasClose = true},
        {.window = AuthFailed, .yes = "technical.retry", .hasClose = true, .isAnimated = false},
        {.window = InternetNeeded, .yes = "message.continue", .locksInput = false},
        {.window = DiskFull, .yes = "technical.restart", .action = Quit, .locksInput = false},
        {.window = FbAuthSuccess,
         .yes = "message.continue",
         .hasClose = true,
         .onYesAfterClose = true,
         .isAnimated = false},
        {.window = FbLogoutSuccess,
         .yes = "message.continue",
         .hasClose = true,
         .onYesAfterClose = true,
         .isAnimated = false},
        {.window = DeleteAccountDescription,
         .yes = "technical.delete",
         .hasClose = true,
         .templateAddress = "meta/DeletingWindow"},
        {.window = DeleteAccountDialog,
         .yes = "technical.yes",
         .no = "technical.no",
         .hasClose = true,
         .templateAddress = "meta/DeletingQuestion"},
        {.window = LaterSave,
         .yes = "technical.update",
         .no = "technical.later",
         .action = OpenStore,
         .locksInput = false},
    };
    // The result is used without a check, so each value of TechnicalWindow needs a row above. A
    // new window without one would read past the end of the table.
    return *std::ranges::find(rows, window, &Row::window);
}

// Each window has a locker name of its own, such as "TechnicalUiManagerLogout". Closing one window
// therefore leaves the lock of another in place.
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
    // The windows lie below the canvas and go with it. Their buttons call this manager, so they
    // must not outlive it.
    if (canvas) canvas->Object().Destroy();
}

TechnicalWindowView* TechnicalUiManager::Find(TechnicalWindow window) const {
    const auto found = windows.find(window);
    return found == windows.end() ? nullptr : found->second.Get();
}

void TechnicalUiManager::Open(TechnicalWindow window, std::function<void()> onYes, const TechnicalTexts& texts) {
    if (Find(window)) return;
    const auto original = App().content.Load<TechnicalWindowView>(RowOf(window).templateAddress);
    // Nothing has been registered or locked yet, so a missing template leaves the game as it was.
    // `onYes` isn't called in that case.
    if (!original) return;
    if (!canvas) {
        canvas = &Engine::AddCanvas("TechnicalUi");
        canvas->SetOrder(TopOrder);
        // Subscribed once with the canvas, not per window; GoBack() finds out which window is
        // meant.
        canvas->Object().Add<Modules::General::TakesInput>().GoBack = [this] { GoBack(); };
    }
    UiManager::FitToScreen(*canvas);
    canvas->Object().SetActive(true);
    auto& view = Engine::Copy(*original, &canvas->Object());
    windows[window] = &view;

    const Row& row = RowOf(window);
    // For Logout, the title has the key "technical.Logout" and the message
    // "technical.Logout.text". Texts from the caller take precedence, each on its own.
    const std::string term = "technical." + std::string(Base::NameOf(window));
    view.titleText->SetText(texts.title.empty() ? Engine::Translate(term) : texts.title);
    view.messageText->SetText(texts.message.empty() ? Engine::Translate(term + ".text") : texts.message);
    SetButton(*view.yesButton, *view.yesText, row.yes);
    SetButton(*view.noButton, *view.noText, row.no);
    view.closeButton->Object().SetActive(row.hasClose);
    // The back key takes the mildest way out: close, else no, else yes if that merely closes the
    // window. ForceUpdate has just a button that opens the store, so its backButton stays null and
    // the key does nothing.
    if (row.hasClose)
        view.backButton = view.closeButton;
    else if (row.no)
        view.backButton = view.noButton;
    else if (row.yes && row.action == Action::OnlyClose)
        view.backButton = view.yesButton;
    if (row.locksInput) input.Lock(LockerOf(window), InputManager::LockLevel::LockAllInput);

    // Closes before calling, so that the callback can open the same window again; while it is
    // still in the map, Open() would return at once.
    const auto accept = [this, window, onYes = std::move(onYes)] {
        const auto callback = onYes; // closing the window destroys the original
        Close(window);
        if (callback) callback();
    };
    if (row.isAnimated) view.PlayAppear();
    const auto close = [this, window] { Close(window); };
    // OpenStore and Quit replace `accept`, so the large button then neither closes the window nor
    // calls `onYes`. SoftUpdate still reaches `onYes` through its other button, because of
    // onYesAfterNo.
    std::function<void()> onYesClicked = accept;
    if (row.action == Action::OpenStore)
        onYesClicked = [] {
            // Without a config of store links, the button does nothing.
            if (const auto* links = ApplicationStoreLinksConfig::Instance())
                App().device.OpenAddress(links->GetStoreLink());
        };
    if (row.action == Action::Quit) onYesClicked = [] { App().Quit(); };
    view.clicks += view.yesButton->Clicked.Subscribe(onYesClicked);
    // The two lambdas have different types; converting one to std::function gives the conditional
    // a common type.
    view.clicks += view.noButton->Clicked.Subscribe(row.onYesAfterNo ? std::function<void()>(accept) : close);
    view.clicks += view.closeButton->Clicked.Subscribe(row.onYesAfterClose ? std::function<void()>(accept) : close);
}

void TechnicalUiManager::Close(TechnicalWindow window) {
    const auto found = windows.find(window);
    if (found == windows.end()) return;
    // The view may be gone already. Its entry and its lock must be removed all the same, or the
    // input would stay blocked.
    if (found->second) {
        found->second->Object().SetActive(false); // at once, or its dimming would add to that of the next window
        found->second->Object().Destroy();
    }
    windows.erase(found);
    // Also called for windows that have set no lock, such as DiskFull.
    input.RemoveLocker(LockerOf(window));
    if (canvas && windows.empty()) canvas->Object().SetActive(false);
}

void TechnicalUiManager::GoBack() const {
    const auto views = canvas->Object().GetAllBelow<TechnicalWindowView>();
    // Just the last view on the canvas gets the key. If it has no backButton, nothing happens,
    // even if a window beneath it could be closed.
    if (!views.empty() && views.back()->backButton) views.back()->backButton->Press();
}

} // namespace Dodi
