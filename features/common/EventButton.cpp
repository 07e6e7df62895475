#include "features/common/EventButton.h"

#include "base/Text.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/screens/MetaHudScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"

namespace Dodi {

EventButton::EventButton(MainManager& game, const ControllerConfig& feature, const EventButtonConfig& config,
                         std::function<void()> pressed)
    : UnlockTrigger(&feature.StartEventTriggerData), WidgetConfig(&config.MetaWidgetConfig), game(game),
      feature(feature), config(config), pressed(std::move(pressed)) {}

bool EventButton::Show(Look newLook, std::function<std::string()> newText, std::optional<int> newBadge) {
    look = newLook;
    text = std::move(newText);
    badge = newBadge;
    const bool isForced = look != Look::Locked && !CanUnlock(); // a developer has started the feature
    if (look == Look::Hidden) StopPointing();
    if (look == Look::Hidden || isForced) SetUnlockState(UnlockState::None);
    return Redraw();
}

/// The tooltip must have disappeared before the next window covers it.
void EventButton::Play(std::function<Engine::Routine()> show, Engine::Completion<> done) {
    const auto play = [this, show = std::move(show), done = std::move(done)]() -> Engine::Routine {
        co_await show();
        // If `show` has hidden the button, this routine is stopped already and would not return from another wait.
        const auto* tooltip = *this ? widget->Object().Get<MomentaryTooltip>() : nullptr;
        if (tooltip) co_await Engine::Until([tooltip] { return !tooltip->IsSeen(); });
        done();
    };
    playing.Start(widget.Get(), play);
}

bool EventButton::IsAboutToUnlock() const { return unlocking == UnlockState::Locked && CanUnlock() && widget; }

void EventButton::WaitLocked(Engine::Completion<> done) const {
    if (!IsAboutToUnlock()) return done();
    Engine::CallAfter(1, *widget, [done = std::move(done)] { done(); });
}

/// Show() may raise OnUnlockStateChanged, and a subscriber may call Show() again. The widget is therefore disposed
/// last.
void EventButton::Close() {
    Show(Look::Hidden);
    if (widget) widget->Dispose();
    widget = nullptr;
}

void EventButton::Point(Tip tip) {
    StopPointing();
    const auto* hud = game.ui.Screens->Find<MetaHudScreen>("MetaHudScreen");
    if (!*this || !hud) return;
    swipeLock.emplace(game.ui, "EventButton", InputManager::LockLevel::LockSwipes);
    pointing = &hud->Tutorial();
    tip.spots = SpotsOfEventButton(widget->Object());
    tip.look.Hand = TutorialHandAnimationType::Tap;
    pointing->Show(std::move(tip));
}

void EventButton::StopPointing() {
    swipeLock.reset();
    if (const auto tips = std::exchange(pointing, {})) tips->Hide();
}

EventButton::operator bool() const { return widget && widget->Object().IsActive(); }

void EventButton::SetUnlockState(UnlockState state) {
    if (std::exchange(unlocking, state) != state) OnUnlockStateChanged.Raise(state);
}

void EventButton::CreateWidget() {
    const MetaScreen* screen = HomeScreen(game);
    auto* container = screen ? screen->Object().Get<MetaEventWidgetContainer>() : nullptr;
    if (container)
        container->AddWidgetAsync<EventWidget>(*WidgetConfig, [this](auto* newWidget) { widget = newWidget; });
    if (widget)
        click = widget->Clicked.Subscribe([this](auto&) {
            if (!game.ui.IsShown()) return; // ignores touches while the UI fades
            StopPointing();
            pressed();
        });
}

/// Returns the text of the lock, or an empty one. Bars with a lock text of their own show the progress as soon as the
/// lock breaks.
std::string EventButton::LockText() const {
    if (unlocking == UnlockState::Unlocked)
        return widget->Bar().HasLockText() ? "" : Engine::Translate("eventsannouncer.unlock");
    if (!IsShownLocked()) return "";
    return Base::Format(Engine::Translate(lockedTerm), feature.StartEventTriggerData.Match3LevelIndex);
}

std::string EventButton::Text() const {
    if (const std::string lock = LockText(); !lock.empty()) {
        if (!widget->Bar().HasLockText()) return lock;
        widget->Bar().ShowLockText(lock);
    }
    return text ? text() : look == Look::Counting ? "" : Engine::Translate("common.completed");
}

/// Once announced, the button looks locked until the unlock animation begins.
bool EventButton::IsShownLocked() const {
    return unlocking == UnlockState::Locked || (look == Look::Locked && !IsUnlocking() && ShowsLockEarly);
}

bool EventButton::Redraw() {
    if (look != Look::Hidden && !widget) CreateWidget();
    if (!widget) return false;
    widget->WidgetContext.IsLocked = look == Look::Locked;
    widget->UpdateVisibleState(look != Look::Hidden && (look != Look::Locked || IsUnlocking() || ShowsLockEarly),
                               IsShownLocked() || IsRecentlyUnlocked);
    if (look == Look::Hidden) return false;
    widget->SetLocked(IsShownLocked());
    widget->SetBadge(IsUnlocking() ? 0 : badge.value_or(look == Look::Claim ? 1 : 0));
    widget->SetGlowing(!IsUnlocking() && look == Look::Claim);
    if (text || IsUnlocking() || look != Look::Counting) // else the text of the template stays
        widget->State().Show(lifetime.Guard([this] { return Text(); }));
    return true;
}

void EventButton::Announce() {
    if (IsUnlocking() || !IsCanBeLocked()) return;
    const bool wasVisible(*this);
    SetUnlockState(UnlockState::Locked);
    if (Redraw() && !wasVisible) Engine::PopIn(widget->Object());
}

bool EventButton::IsLevelReached() const {
    return game.progress.CurrentMatch3LevelIndex() >= feature.StartEventTriggerData.Match3LevelIndex;
}

void EventButton::Refresh() {
    if (unlocking != UnlockState::Locked || !CanUnlock()) return;
    SetUnlockState(UnlockState::None);
    Redraw();
}

/// Plays the animation and calls `done` when it has ended; then the feature can show its windows.
void EventButton::PlayUnlockAnimation(Engine::Completion<> done) {
    if (unlocking != UnlockState::Locked || !CanUnlock()) return done();
    SetUnlockState(UnlockState::Unlocked);
    const auto finishUnlocking = lifetime.Guard([this] { SetUnlockState(UnlockState::None); });
    if (!Redraw()) {
        finishUnlocking();
        return done();
    }
    Engine::Pulse(widget->Object());
    Engine::CallAfter(1, *widget, [finishUnlocking, done = std::move(done)] {
        finishUnlocking();
        done();
    });
}

} // namespace Dodi
