/*
 * Scrolls a row of tabs to the one that is served, or along with the finger. ShowTab only sets the
 * served tab and the target; Update then moves the list step by step, and after it the camera and
 * the set of drawn tabs, which both follow from the scroll position. That position runs from 0 to
 * 1 over the whole row, so one page is 1 / (tabs - 1). The input must be updated before the tabs,
 * because OnSwipe relies on what the last Update has stored.
 */
#include "ui/frames/TabManager.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "engine/window/Screen.h"
#include "ui/frames/UiManager.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Engine::App;
using Engine::Axis;

namespace {

constexpr const char* HomeFrame = "MetaScreen";
constexpr float IgnoreTimeAfterDrag = 0.5f; // seconds in which a swipe does not count, as it was a part of the drag
// Per second, the list scrolls by ScrollSpeed times the remaining distance. So that it arrives, it also scrolls by the
// constant ScrollSpeed / MagnetDamping of its whole length.
constexpr float ScrollSpeed = 6.7f, MagnetDamping = 90;
constexpr float WholePage = 0.999f; // a tab that is so far away can't be seen
constexpr float PressSlip = 0.05f;  // of the screen's width; a finger that slips less still presses its button

} // namespace

TabManager::TabManager(UiManager& ui, Engine::ScrollView& scrollView)
    : FrameLayer(ui, scrollView.Content()->Object()), scrollView(scrollView) {
    swipeConnection = ui.UiInput->OnSwipe.Subscribe([this](SwipeType swipe) { OnSwipe(swipe); });
}

int TabManager::IndexOf(std::string_view name) const {
    const auto tab = std::ranges::find(tabNames, name);
    return tab == tabNames.end() ? -1 : static_cast<int>(tab - tabNames.begin());
}

// Three tabs lie at 0, 0.5 and 1. A single tab lies at 0, which also avoids a division by zero.
// PositionOf(1) is thus the distance between neighbours.
float TabManager::PositionOf(int index) const {
    return tabNames.size() < 2 ? 0 : static_cast<float>(index) / static_cast<float>(tabNames.size() - 1);
}

void TabManager::AddTab(const std::string& frameType, FrameCallback onAdded) {
    if (frameType == HomeFrame && ui.GameplayCamera) cameraOrigin = ui.GameplayCamera->Object().Position();
    // A tab gets its place when its frame arrives, so the order of these callbacks decides, not
    // that of the calls. For a name that is already in the row nothing is added, but onAdded is
    // still called, as it is for a null frame.
    Prewarm(frameType, [this, frameType, onAdded = std::move(onAdded)](BaseFrame* frame) {
        if (frame && IndexOf(frameType) < 0) {
            tabNames.push_back(frameType);
            // Forgets the size, as FitPages would otherwise return early and leave the new page
            // without one.
            pageSize = {};
            FitPages();
            // Activates the object, but doesn't draw it until the player scrolls there.
            for (const bool isShown : {true, false}) SetShown(*frame, isShown, DisableTypes::Canvas, Entrance::Silent);
        }
        if (onAdded) onAdded(frame);
    });
}

void TabManager::FitPages() {
    const Base::Vector2 viewportSize = scrollView.Viewport().Size();
    if (std::exchange(pageSize, viewportSize) == viewportSize) return;
    isForced = true; // no scrolling: only the size has changed
    for (const std::string& name : tabNames) {
        auto& page = Find(name)->Object().GetOrAdd<Engine::LayoutElement>();
        page.width.minimum = viewportSize.x;
        page.height.minimum = viewportSize.y;
        page.MarkForLayout();
    }
    // Done at once, since the scrolling in the same update already needs the new sizes.
    Engine::Ui::LayOut(scrollView.Object());
}

float TabManager::ScrollValue() const { return scrollView.Position(Axis::Horizontal); }

void TabManager::MoveTo(float position) { scrollView.SetPosition(Axis::Horizontal, position); }

void TabManager::ShowTab(const std::string& frameType, bool isNeedForcedShow) {
    const int index = IndexOf(frameType);
    // An unknown name changes nothing: the served tab and the target stay.
    if (index < 0) return Engine::Log::Warning(Base::Format("'{0}' is not initialized as Tab", frameType));
    areHidden = false;
    isForced = isNeedForcedShow;
    target = PositionOf(index);
    served = Find(frameType);
    undrawn = nullptr;
    SetShown(*served, true, DisableTypes::Canvas);
    App().haptics.Play(Engine::Haptic::Selection);
    OnChangedTab.Raise(index);
    // Takes the step now instead of in the next frame, and goes without the sounds.
    if (isForced) return Update();
    ui.SoundManager().Play("MetaTapSwitch");
    if (frameType == "BankScreen") ui.SoundManager().Play("StoreSelect");
}

void TabManager::HideAllTabs() {
    for (const std::string& name : tabNames)
        if (BaseFrame* tab = Find(name)) SetShown(*tab, false, DisableTypes::Canvas);
    served = nullptr;
    // Update rests from here until the next ShowTab. MoveCamera may have switched the camera off
    // behind another page and won't run to switch it on again, so that is done here.
    areHidden = true;
    if (ui.GameplayCamera) ui.GameplayCamera->SetEnabled(true);
}

void TabManager::ResetCameraPosition() {
    if (!ui.GameplayCamera) return;
    Engine::SceneObject& camera = ui.GameplayCamera->Object();
    camera.SetPosition({0, 0, camera.Position().z});
    ui.GameplayCamera->SetEnabled(true);
    // The middle of the row. Unless the tabs are hidden, the next Update may move the list and the
    // camera again.
    MoveTo(0.5f);
}

void TabManager::ReadPicturesAhead() const {
    // The qualifier is needed: the bare name would mean this method.
    for (const std::string& name : tabNames) Engine::ReadPicturesAhead(Find(name)->Object());
}

void TabManager::Update() {
    // Stored before the early return, so it is right for the next swipe even while the tabs are
    // hidden.
    wasCovered = ui.IsCovered();
    if (areHidden || tabNames.empty()) return;
    FitPages();
    if (swipeIgnoreTime >= 0) swipeIgnoreTime -= App().clock.Delta();
    if (served && !wasCovered && ui.UiInput->DragType == DragType::Horizontal)
        Drag(ScrollValue());
    else
        ScrollToTarget(ScrollValue());
    MoveCamera(ScrollValue());
    ShowVisibleTabs(ScrollValue());
}

void TabManager::Drag(float position) {
    const float moved = std::abs(App().input.PointerPosition().x - App().input.PressPosition().x);
    auto* const touches = App().scenes.Find<Engine::EventDispatcher>();
    // The finger pulls the row now, so the button it went down on must not be pressed on release.
    if (touches && moved > PressSlip * App().screen.Size().x) touches->CancelPresses();
    // From a fraction of the screen to one of the row: with three tabs, 0.2 of the screen is 0.1
    // of the way. It is subtracted because a finger that moves right brings the left tab into
    // view.
    const float delta = ui.UiInput->DragVector.x / static_cast<float>(std::max<std::size_t>(tabNames.size() - 1, 1));
    position = std::clamp(position - delta, 0.0f, 1.0f);
    MoveTo(position);
    // Half a page: with three tabs, the next one is served once the position is more than 0.25
    // away. ShowTab then makes it the origin of the distance, so at 0.26 the middle tab is only
    // 0.24 away and doesn't switch back.
    const float switchDistance = PositionOf(1) / 2, distance = position - PositionOf(IndexOf(served->Type()));
    int step = 0;
    if (distance > switchDistance) step = 1;
    if (distance < -switchDistance) step = -1;
    const std::string next = Neighbour(step);
    if (next.empty()) return;
    // If the same quick move ends as a swipe, it would otherwise turn one more page.
    swipeIgnoreTime = IgnoreTimeAfterDrag;
    ShowTab(next);
}

void TabManager::ScrollToTarget(float position) {
    const float fraction = App().clock.Delta() * ScrollSpeed, constantStep = fraction / MagnetDamping;
    // Limited to 1, so that a slow frame can't overshoot. From 0 to a target of 0.5, a frame of
    // 0.1 seconds covers 0.67 of the way, to 0.335, and the constant step adds about 0.007.
    position += (target - position) * std::min(fraction, 1.0f);
    const float remaining = target - position;
    // Within one constant step it snaps, or it would jump to and fro around the target.
    if (isForced || std::abs(remaining) <= constantStep)
        position = target;
    else
        position += std::copysign(constantStep, remaining);
    isForced = false;
    MoveTo(position);
}

/// Moves the camera of the house along with the tab of the home screen.
void TabManager::MoveCamera(float position) const {
    const int homeIndex = IndexOf(HomeFrame);
    if (!cameraOrigin || homeIndex < 0 || !ui.GameplayCamera) return;
    Engine::SceneObject& camera = ui.GameplayCamera->Object();
    // The orthographic size is half the height of the view, so this is its width in the world.
    const float pageWidth = 2 * ui.GameplayCamera->orthographicSize * ui.GameplayCamera->Aspect();
    // In pages, negative to the right of home: with home in the middle of three tabs, position 1
    // gives -1, and the camera goes one page to the right of its origin.
    const float tabsFromHome = (PositionOf(homeIndex) - position) * static_cast<float>(tabNames.size() - 1);
    camera.SetPosition(*cameraOrigin - camera.LocalToWorldDirection({1, 0, 0}) * (tabsFromHome * pageWidth));
    ui.GameplayCamera->SetEnabled(std::abs(tabsFromHome) < WholePage); // the other pages cover the world
}

/// Draws only the tabs that can be seen, and the one that is on its way.
void TabManager::ShowVisibleTabs(float position) const {
    const float shownIndex = position * static_cast<float>(tabNames.size() - 1);
    for (std::size_t i = 0; i < tabNames.size(); ++i) {
        BaseFrame* tab = Find(tabNames[i]);
        if (!tab || tab == undrawn.Get()) continue;
        // Between two pages both are seen: at 1.4 these are tabs 1 and 2, while tab 0 is too far
        // away.
        const bool isSeen = std::abs(shownIndex - static_cast<float>(i)) < WholePage;
        SetShown(*tab, isSeen || tab == served.Get(), DisableTypes::Canvas, Entrance::Silent);
    }
}

void TabManager::OnSwipe(SwipeType swipe) {
    if (wasCovered || ui.IsCovered() || !served) return;
    if (swipeIgnoreTime >= 0) {
        // Only one swipe is swallowed: the next Update takes the rest below zero, so the following
        // one counts again.
        swipeIgnoreTime = 0;
        return;
    }
    // Swipes up and down leave this at 0, for which there is no neighbour.
    int step = 0;
    if (swipe == SwipeType::Left) step = 1; // the finger pulls the tab on the right into view
    if (swipe == SwipeType::Right) step = -1;
    const std::string next = Neighbour(step);
    if (!next.empty()) ShowTab(next);
}

std::string TabManager::Neighbour(int step) const {
    // There must be a served tab; both callers make sure of it.
    const int next = IndexOf(served->Type()) + step;
    const bool exists = step != 0 && next >= 0 && next < static_cast<int>(tabNames.size());
    return exists ? tabNames[static_cast<std::size_t>(next)] : "";
}

} // namespace Dodi
