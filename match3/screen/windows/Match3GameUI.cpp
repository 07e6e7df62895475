/*
 * Opens and closes the windows and panels around a level. Construct() makes a window, files it in
 * `windows` under its name and gives it the look of the level's difficulty; Open() adds the setup,
 * the sound and the showing. Victory, the celebration and the offer of more moves go into
 * windowQueue as closures, and Update() runs at most one per call while no lock holds. Windows
 * that lead to one another, such as an offer, the bank and the way back, are linked by callbacks,
 * two of which are kept in showRestart and offerMoves.
 */
#include "match3/screen/windows/Match3GameUI.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/screen/goals/GoalsPanelControl.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "match3/screen/windows/TooltipsController.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/Match3Events.h"
#include "match3/session/TutorialCheats.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

static constexpr float TooltipDistance = 50; // from what the tooltip explains, in units of the canvas

Match3GameUI::Match3GameUI(const Board& board, GetController getController, IUIWindowFactory& windowFactory,
                           IObjectIconFactory& iconFactory, IBrixMetaGame& metaGame, TooltipsController& tooltips)
    : board(board), getController(std::move(getController)), windowFactory(windowFactory), iconFactory(iconFactory),
      metaGame(metaGame), tooltips(tooltips) {}

void Match3GameUI::Update() {
    if (!windowQueue.empty() && !IsLocked()) {
        // The entry leaves the queue before it runs. The one of ShowVictory() clears the queue,
        // which would otherwise destroy the closure in the middle of its call, and the one of
        // ShowComplete() takes whatever is still queued for a later window.
        const Callback open = std::move(windowQueue.front());
        windowQueue.pop_front();
        open();
    }
    // Comes after the queue, so a window opened just now already counts. The signal is raised on a
    // change, not on each call.
    const bool mustDampMusic = AreSettingsOpen() || IsAnyVisible(DampsMusic);
    if (mustDampMusic == isMusicDamped) return;
    isMusicDamped = mustDampMusic;
    MusicDamped.Raise(mustDampMusic);
}

// --- windows in general

template <class T>
T& Match3GameUI::Construct() {
    T* window = windowFactory.Construct<T>();
    if (!window) throw std::runtime_error("There is no window " + std::string(T::Name));
    // The key is a view of the name, so T::Name must outlive the map. From here on, Find() and the
    // closing methods reach this window under that name.
    windows[T::Name] = window;
    ApplyDifficulty(*window);
    return *window;
}

void Match3GameUI::ApplyDifficulty(const IUIWindowControl& window) const {
    if (window.Root()) DifficultySkin::Apply(*window.Root(), DifficultyOf(board), IsBankLevel(board));
}

template <class T, class... Args>
T& Match3GameUI::Open(Args&&... args) {
    T& window = Construct<T>();
    window.Setup(std::forward<Args>(args)...);
    ApplyDifficulty(window); // again, for items that Setup() has added
    if (Has(T::Name, PopsUp)) Dodi::PlaySound("UiPopup");
    window.Show();
    return window;
}

// False for null as well as for a window that exists in another state, so callers can pass the
// result of a lookup unchecked.
static bool IsShown(const IUIWindowControl* window) {
    return window && window->CurrentState() == UIWindowState::Visible;
}

template <class T>
bool Match3GameUI::IsVisible() const {
    return IsShown(Find<T>());
}

bool Match3GameUI::IsAnyVisible(WindowTraits trait) const {
    return std::ranges::any_of(
        windows, [trait](const auto& entry) { return Has(entry.first, trait) && IsShown(entry.second.Get()); });
}

template <class... Controls>
void Match3GameUI::Close() {
    // The cast gives the list one element type, which a braced list in a range-for needs. Find()
    // returns null for a window that was not constructed.
    for (IUIWindowControl* window : {static_cast<IUIWindowControl*>(Find<Controls>())...})
        if (window) window->Destroy();
}

// Entries stay in the map when their windows are destroyed. That keeps the loop valid, and it is
// why lookups have to test the reference and not just the key.
void Match3GameUI::CloseAll(WindowTraits trait) {
    for (auto& [name, window] : windows)
        if (window && Has(name, trait)) window->Destroy();
}

void Match3GameUI::DestroyBuyWindows() {
    windowQueue.clear();
    CloseAll(GivesWay);
}

void Match3GameUI::DestroyPanels() { CloseAll(GoesWithBoard); }

void Match3GameUI::Destroy() {
    // Both subscriptions go first. Otherwise the end of the preview would start play through
    // StartGamePlay(), and the end of the bank would bring panels back, while everything is being
    // torn down.
    previewState = {};
    bankState = {};
    windowQueue.clear();
    for (auto& [name, window] : windows)
        if (window) window->Destroy();
}

void Match3GameUI::AddWindowLock(std::shared_ptr<const ILock> queueLock) {
    if (!queueLock) throw std::invalid_argument("queueLock");
    windowLocks.AddLock(std::move(queueLock));
}

// --- start of a level

void Match3GameUI::ShowGoalsPreview(ViewContext& context, const ILevelObjectivesBoardComponent& objectives) {
    auto& preview = Construct<IGoalsPreviewWindowControl>();
    preview.Setup(context, iconFactory, objectives);
    // Play starts when the preview is destroyed, whatever has closed it. The subscription is made
    // before Show(), so no later change of state is missed.
    previewState = preview.ChangeState.Subscribe([this](UIWindowState state) {
        if (state == UIWindowState::Destroyed) StartGamePlay();
    });
    preview.Show();
}

void Match3GameUI::StartGamePlay() {
    // The tutorial stays on if TutorialCheats has IsEnabled set. Otherwise the command that
    // disables it must come before the one that starts play.
    if (!Engine::App().The<TutorialCheats>().IsEnabled)
        getController().Action(std::make_shared<DisableTutorialCommand>());
    getController().Action(std::make_shared<StartGameplayCommand>());
}

// --- settings

bool Match3GameUI::AreSettingsOpen() const {
    const auto* settings = Find<IVerticalSettingsWindowControl>();
    return settings && settings->IsOpened();
}

void Match3GameUI::CreateSettingsPanel(Callback onQuit) {
    // Tests for the entry, which outlives the window, so the panel is made once in the life of
    // this object.
    if (windows.contains(IVerticalSettingsWindowControl::Name)) return;
    // Builds the handler of one switch. The signal says whether the thing is on, the event whether
    // it is muted, hence the negation: switching music on raises MusicToggled with true and sends
    // MuteMusicEvent(false). The handler refers to the signal, which must therefore be a member
    // and not a local. The type_identity argument is there just to name the event type.
    const auto makeCallback = [this]<class Event>(Base::Signal<bool>& toggled, std::type_identity<Event>) {
        return [this, &toggled](bool isOn) {
            toggled.Raise(isOn);
            metaGame.Notify(Event(!isOn));
        };
    };
    Construct<IVerticalSettingsWindowControl>().Setup(
        !metaGame.IsSFXMuted(), !metaGame.IsMusicMuted(), metaGame.HasHapticSwitch(), metaGame.IsHapticEnable(),
        std::move(onQuit), makeCallback(MusicToggled, std::type_identity<MuteMusicEvent>()),
        makeCallback(SFXToggled, std::type_identity<MuteSFXEvent>()),
        makeCallback(HapticToggled, std::type_identity<MuteHapticEvent>()));
}

bool Match3GameUI::HandleBackButton() {
    IUIWindowControl* foremost = nullptr;
    // Below the order 0, so that a window with that order can still be chosen. Of visible windows
    // with the orders 3 and 7, the one with 7 gets the button; on a tie, the first by name.
    int order = -1;
    for (auto& [name, window] : windows)
        if (Has(name, AnswersBack) && IsShown(window.Get()) && UIWindowOrderCollection::GetOrder(name) > order) {
            foremost = window.Get();
            order = UIWindowOrderCollection::GetOrder(name);
        }
    // Called after the search, so that what the window opens or closes in response can't affect
    // the choice.
    if (foremost) foremost->HandleBackButton();
    return foremost != nullptr;
}

void Match3GameUI::ToggleSettingsPanel() {
    DestroyBuyWindows();
    auto* settings = Find<IVerticalSettingsWindowControl>();
    if (!settings) return;
    // Closing sends no command; the click below is reported for opening alone.
    if (settings->IsOpened()) return settings->Hide();
    settings->Show();
    getController().Action(std::make_shared<UIClickCommand>(std::string(IVerticalSettingsWindowControl::Name)));
}

// --- end of a level

/// Closes what the player may have opened while the last pieces fell. Called before a window at the end of the level
/// opens.
void Match3GameUI::CloseForLevelEnd() {
    Close<IQuitWindowControl, IBuyInGameBoosterWindowControl>();
    // Find() can't return null here, because AreSettingsOpen() has just found the panel. It is
    // hidden and not destroyed, unlike the windows above.
    if (AreSettingsOpen()) Find<IVerticalSettingsWindowControl>()->Hide();
}

/// `playNext` is not used: the window raises PlayNextLevel.
void Match3GameUI::ShowVictory(int rewardMoney, int rewardEnergy, Callback complete, Callback /*playNext*/) {
    // Captures copies, because the closure runs in a later Update(), when the parameters are gone.
    windowQueue.push_back([=, this] {
        DestroyBuyWindows();
        Close<IScreenWideButtonWindowControl>();
        CloseForLevelEnd();
        // Handed to the piggy bank window as its callback if there is a fill to show, so that the
        // reward follows it; without a fill it is called directly.
        const auto showReward = [=, this] {
            Open<IVictoryWindowControl>(rewardMoney, rewardEnergy, complete, [this] { PlayNextLevel.Raise(); });
        };
        if (const auto fill = metaGame.LastPiggyBankFill())
            Open<IPiggyBankWindowControl>(*fill, showReward);
        else
            showReward();
    });
}

void Match3GameUI::ShowComplete(Callback complete, Callback startReward,
                                std::function<void(int count, int total)> rewardProgressChanged) {
    windowQueue.push_back([=, this, levelType = TypeOf(board)] {
        if (!windowQueue.empty()) return; // the player has skipped the announcement, and the next window is waiting
        CloseForLevelEnd();
        // Not through Open(), since the level type has to be set between Setup() and Show().
        auto& window = Construct<ICompleteWindowControl>();
        window.Setup(complete, startReward, rewardProgressChanged);
        window.SetLevelType(levelType);
        window.Show();
        if (auto* goals = GetGoalsPanel()) // the reward is counted there
            goals->Root()->GetOrAdd<UIWindowSorter>().SetOrder(
                UIWindowOrderCollection::GetOrder(ICompleteWindowControl::Name) + 1);
    });
}

void Match3GameUI::ShowSkipButton(Callback skip) { Open<IScreenWideButtonWindowControl>(skip); }

// Opens at once and not through windowQueue, so window locks don't delay it.
void Match3GameUI::ShowLose(Callback close) {
    CloseForLevelEnd();
    Open<ILoseReshuffleWindowControl>(close);
}

void Match3GameUI::ShowOutOfMovesWindow(Objectives objectives, Callback close, Callback purchase) {
    // A replay gets no offer, and neither callback is called.
    if (getController().IsReplay()) return;
    windowQueue.push_back([=, this] {
        // Kept as a member so that ShowQuitWindow() can bring the offer back if the player decides
        // to stay.
        offerMoves = [=, this] {
            ShowOutOfMoves(objectives, close, purchase);
            OutOfMoveShowed.Raise();
        };
        CloseForLevelEnd();
        // exchange() returns the old value: the first call gets false and shows the banner, later
        // ones go straight to the offer.
        if (std::exchange(hasShownOutOfMovesBanner, true)) return offerMoves();
        // Doesn't use offerMoves, which would raise OutOfMoveShowed a second time for the same
        // offer.
        Open<IOutOfMovesBannerControl>([=, this] { ShowOutOfMoves(objectives, close, purchase); });
        OutOfMoveShowed.Raise(); // the banner is part of the offer
    });
}

void Match3GameUI::ShowOutOfMoves(Objectives objectives, Callback close, Callback purchase, bool isKnown) {
    const auto showBank = [=, this](int missing) {
        const auto goBack = [=, this] {
            // The offer counts as known after a visit to the bank, so the panel shows its moves at
            // once. For 8 moves it reads "+8" immediately, while a new offer starts with "+5" and
            // adds "+3" after a delay.
            ShowOutOfMoves(objectives, close, purchase, true);
            OutOfMoveShowed.Raise();
        };
        ShowBank(goBack, missing);
    };
    Open<IOutOfMovesWindowControl>(objectives, iconFactory, close, purchase, showBank, isKnown);
}

void Match3GameUI::ShowRestartPanel(Callback restart, Callback quit) {
    DestroyBuyWindows();
    ShowBoardHide();
    Close<IVerticalSettingsWindowControl>();
    // Kept so that the purchase of a start booster can return to this window. The objectives are
    // looked up at each opening, and the board must have that component, since the pointer is
    // dereferenced unchecked.
    showRestart = [=, this] {
        Open<IRestartLevelWindowControl>(*board.GetComponent<ILevelObjectivesBoardComponent>(), iconFactory, restart,
                                         quit, [this](StartBoosterType type) { ShowBuyStartBooster(type); });
    };
    showRestart();
}

void Match3GameUI::ShowQuitWindow(Objectives objectives, Callback quit, Callback play) {
    // If the player stays, the offer of more moves opens again.
    if (IsVisible<IOutOfMovesBannerControl>() || IsVisible<IOutOfMovesWindowControl>()) play = offerMoves;
    // Leaves windowQueue alone, unlike DestroyBuyWindows(): the player may still stay, and then
    // the queued windows are needed. The queue is cleared in `leave`.
    CloseAll(GivesWay);
    const auto leave = [this, quit = std::move(quit)] {
        windowQueue.clear(); // windows at the end of the level must not open any more
        quit();
    };
    // With endless lives and no losses, leaving costs nothing, so there is no question. Either a
    // limited life or a single loss is enough to open the window.
    if (metaGame.HasEndlessLives() && metaGame.GetLosses().empty()) return leave();
    Open<IQuitWindowControl>(objectives, iconFactory, leave, std::move(play));
}

void Match3GameUI::ShowQuitByEscape(Objectives objectives, Callback quit, Callback play) {
    if (IsWindowOpen() || IsVisible<IScreenWideButtonWindowControl>()) return;
    getController().Action(std::make_shared<UIClickCommand>(std::string(IQuitWindowControl::Name)));
    ShowQuitWindow(std::move(objectives), std::move(quit), std::move(play));
}

bool Match3GameUI::IsWindowOpen() const { return AreSettingsOpen() || IsAnyVisible(HidesGuide); }

void Match3GameUI::ShowBoardHide() {
    if (!Find<IBoardHideWindowControl>()) Construct<IBoardHideWindowControl>().Show();
}

void Match3GameUI::HideBoardHide() { Close<IBoardHideWindowControl>(); }

// --- boosters and money

void Match3GameUI::ShowBuyStartBooster(StartBoosterType type) {
    Close<IRestartLevelWindowControl>();
    Open<IBuyStartBoosterWindowControl>(type, showRestart, [=, this](int missing) {
        // Caps the shortfall at 0: with 200 coins missing the bank gets 0 and stays open after a
        // payment, while a negative value passes unchanged. ShowOutOfMoves() passes its value on
        // as it is.
        ShowBank([=, this] { ShowBuyStartBooster(type); }, std::min(missing, 0));
    });
}

void Match3GameUI::ShowBuyInGameBooster(InGameBoosterType type, std::function<void(InGameBoosterType)> purchased) {
    Open<IBuyInGameBoosterWindowControl>(type, purchased, nullptr, [=, this](int missing) {
        const auto goBack = [=, this] { // not if the level has ended meanwhile
            if (board.GetComponent<IGameStateBoardComponent>()->IsPlaying()) ShowBuyInGameBooster(type, purchased);
        };
        ShowBank(goBack, std::min(missing, 0));
    });
}

void Match3GameUI::ShowBank(Callback goBack, int missing) {
    auto* bank = Find<IBankWindowControl>();
    // A bank that still exists is set up again instead of being doubled.
    if (!bank) bank = &Construct<IBankWindowControl>();
    // Assigning replaces the subscription of an earlier call, so a bank that is used again doesn't
    // move the panels twice. Panels leave when the bank becomes visible and return when it is
    // destroyed; other states change nothing.
    bankState = bank->ChangeState.Subscribe([this](UIWindowState state) {
        for (auto& element : hideableElements) {
            // Destroyed panels stay in the list as empty references.
            if (!element) continue;
            if (state == UIWindowState::Visible) element->MoveOffScreen();
            if (state == UIWindowState::Destroyed) element->ReturnToScreen();
        }
    });
    bank->Setup(goBack, goBack, missing);
    bank->Show();
}

void Match3GameUI::ShowBoosterCaption(InGameBoosterType type, std::function<void(bool)> onAnswer) {
    Open<IBoosterCaptionControl>(type, std::move(onAnswer));
}

void Match3GameUI::HideBoosterCaption() { Close<IBoosterCaptionControl>(); }

Engine::SceneObject* Match3GameUI::UseBoosterButton() const {
    const auto* caption = Find<IBoosterCaptionControl>();
    return caption ? caption->UseButton() : nullptr;
}

void Match3GameUI::ShowBoosterHint(IInGameBoosterItemView& booster, const std::string& text) {
    auto& tooltip = Construct<ITooltipWindowControl>();
    tooltips.RegisterTooltip(tooltip);
    const Engine::SceneObject& root = booster.Root();
    const Engine::RectTransform& rectangle = *root.Rectangle();
    const Base::Vector3 screenPoint = MainCamera::Instance()->Camera().WorldToScreen(root.Position());
    // Pixels per unit of the canvas, because the screen point is in pixels but TooltipDistance is
    // in units. A screen 2000 pixels high and a container 1000 units high give 2, so the distance
    // of 50 units becomes 100 pixels.
    const float pixels = Engine::App().screen.Size().y / tooltip.GetContainer()->Height();
    const float height = rectangle.ExtraSize().y * rectangle.Pivot().y + TooltipDistance;
    tooltip.Setup({screenPoint.x, screenPoint.y + pixels * height}, text);
    tooltip.Show();
}

void Match3GameUI::ShowPvpEventWindow(Callback complete) { Open<IPvpEventControl>(std::move(complete)); }

void Match3GameUI::ShowStartBoosterPresent(StartBoosterType type, Callback close) {
    Open<IStartBoosterPresentWindowControl>(type, std::move(close));
}

void Match3GameUI::ShowInGameBoosterPresent(InGameBoosterType type, Callback close) {
    Open<IInGameBoosterPresentWindowControl>(type, std::move(close));
}

// --- panels

template <class T>
T* Match3GameUI::GetPanel(std::string_view name) {
    if (T* panel = Find<T>(name)) return panel;
    T* created = windowFactory.Construct<T>(name);
    if (!created) return nullptr;
    windows[name] = created;
    created->Show();
    AddHideableElement(*created);
    return created;
}

IGoalsPanel* Match3GameUI::GetGoalsPanel() {
    // The name depends on the level, so Find<IGoalsPanel>() with its default name would miss the
    // panel of a bank level.
    return GetPanel<IGoalsPanel>(IsBankLevel(board) ? IGoalsPanel::NameInBanks : IGoalsPanel::Name);
}

IBoostersPanelControl* Match3GameUI::GetBoostersPanel() { return GetPanel<IBoostersPanelControl>(); }

} // namespace Puzzle::Match3
