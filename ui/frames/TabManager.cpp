#include "ui/frames/TabManager.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Camera.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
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
constexpr float RestAfterDrag = 0.5f; // seconds in which a swipe does not count, as it was a part of the drag
constexpr float ScrollSpeed = 6.7f, Magnet = 90;
constexpr float WholePage = 0.999f; // a tab that is so far away can't be seen

} // namespace

TabManager::TabManager(UiManager& ui, Engine::ScrollView& strip)
    : FrameLayer(ui, strip.Content()->Object()), strip(strip) {
    swipes = ui.UiInput->OnSwipe.Subscribe([this](SwipeType swipe) { OnSwipe(swipe); });
}

int TabManager::IndexOf(std::string_view name) const {
    const auto tab = std::ranges::find(order, name);
    return tab == order.end() ? -1 : static_cast<int>(tab - order.begin());
}

float TabManager::PositionOf(int index) const {
    return order.size() < 2 ? 0 : static_cast<float>(index) / static_cast<float>(order.size() - 1);
}

void TabManager::AddTab(const std::string& frameType, FrameCallback onAdded) {
    if (frameType == HomeFrame && ui.GameplayCamera) cameraOrigin = ui.GameplayCamera->Object().Position();
    Prewarm(frameType, [this, frameType, onAdded = std::move(onAdded)](BaseFrame* frame) {
        if (frame && IndexOf(frameType) < 0) {
            order.push_back(frameType);
            pageSize = {};
            FitPages();
            for (const bool isShown : {true, false})
                SetShown(*frame, isShown, DisableTypes::Canvas, Entrance::Silent); // hidden until it is scrolled to
        }
        if (onAdded) onAdded(frame);
    });
}

void TabManager::FitPages() {
    const Base::Vector2 room = strip.Viewport().Size();
    if (std::exchange(pageSize, room) == room) return;
    isForced = true; // no scrolling: only the size has changed
    for (const std::string& name : order) {
        auto& page = Find(name)->Object().GetOrAdd<Engine::LayoutElement>();
        page.width.minimum = room.x;
        page.height.minimum = room.y;
        page.MarkForLayout();
    }
    Engine::Ui::LayOut(strip.Object());
}

float TabManager::ScrollValue() const { return strip.Position(Axis::Horizontal); }

void TabManager::MoveTo(float position) { strip.SetPosition(Axis::Horizontal, position); }

void TabManager::ShowTab(const std::string& frameType, bool isNeedForcedShow) {
    const int index = IndexOf(frameType);
    if (index < 0) return Engine::Log::Warning(Base::Format("'{0}' is not initialized as Tab", frameType));
    areHidden = false;
    isForced = isNeedForcedShow;
    target = PositionOf(index);
    served = Find(frameType);
    undrawn = nullptr;
    SetShown(*served, true, DisableTypes::Canvas);
    App().haptics.Play(Engine::Haptic::Selection);
    OnChangedTab.Raise(index);
    if (isForced) return Update();
    ui.SoundManager().Play("MetaTapSwitch");
    if (frameType == "BankScreen") ui.SoundManager().Play("StoreSelect");
}

void TabManager::HideAllTabs() {
    for (const std::string& name : order)
        if (BaseFrame* tab = Find(name)) SetShown(*tab, false, DisableTypes::Canvas);
    served = nullptr;
    areHidden = true;
    if (ui.GameplayCamera) ui.GameplayCamera->SetEnabled(true);
}

void TabManager::ResetCameraPosition() {
    if (!ui.GameplayCamera) return;
    Engine::SceneObject& camera = ui.GameplayCamera->Object();
    camera.SetPosition({0, 0, camera.Position().z});
    ui.GameplayCamera->SetEnabled(true);
    MoveTo(0.5f);
}

void TabManager::Update() {
    if (areHidden || order.empty()) return;
    FitPages();
    if (swipesRest >= 0) swipesRest -= App().clock.Delta();
    if (served && !ui.IsCovered() && ui.UiInput->DragType == DragType::Horizontal)
        Drag(ScrollValue());
    else
        Ease(ScrollValue());
    MoveCamera(ScrollValue());
    ShowNeighbours(ScrollValue());
}

void TabManager::Drag(float position) {
    const float way = ui.UiInput->DragVector.x / static_cast<float>(std::max<std::size_t>(order.size() - 1, 1));
    position = std::clamp(position - way, 0.0f, 1.0f);
    MoveTo(position);
    const int index = IndexOf(served->Type());
    const float toNext = PositionOf(1) / 2, distance = position - PositionOf(index);
    const int next = index + (distance > toNext) - (distance < -toNext);
    if (next == index || next < 0 || next >= static_cast<int>(order.size())) return;
    swipesRest = RestAfterDrag;
    ShowTab(std::string(order[static_cast<std::size_t>(next)]));
}

void TabManager::Ease(float position) {
    const float step = App().clock.Delta() * ScrollSpeed;
    position += (target - position) * std::min(step, 1.0f);
    const float rest = target - position;
    position = std::exchange(isForced, false) || std::abs(rest) <= step / Magnet
                   ? target
                   : position + std::copysign(step / Magnet, rest);
    MoveTo(position);
}

/// Moves the camera of the house along with the tab of the home screen.
void TabManager::MoveCamera(float position) const {
    const int home = IndexOf(HomeFrame);
    if (!cameraOrigin || home < 0 || !ui.GameplayCamera) return;
    Engine::SceneObject& camera = ui.GameplayCamera->Object();
    const float page = 2 * ui.GameplayCamera->orthographicSize * ui.GameplayCamera->Aspect();
    const float tabs = (PositionOf(home) - position) * static_cast<float>(order.size() - 1);
    camera.SetPosition(*cameraOrigin - camera.LocalToWorldDirection({1, 0, 0}) * (tabs * page));
    ui.GameplayCamera->SetEnabled(std::abs(tabs) < WholePage); // the other pages cover the world
}

/// Draws only the tabs that can be seen.
void TabManager::ShowNeighbours(float position) const {
    const float place = position * static_cast<float>(order.size() - 1);
    for (std::size_t i = 0; i < order.size(); ++i)
        if (BaseFrame* tab = Find(order[i]); tab && tab != undrawn.Get())
            SetShown(*tab, std::abs(place - static_cast<float>(i)) < WholePage, DisableTypes::Canvas, Entrance::Silent);
}

void TabManager::OnSwipe(SwipeType swipe) {
    if (ui.IsCovered() || !served) return;
    if (swipesRest >= 0) {
        swipesRest = 0;
        return;
    }
    const int next = IndexOf(served->Type()) + (swipe == SwipeType::Left) - (swipe == SwipeType::Right);
    const bool isThere = next >= 0 && next < static_cast<int>(order.size());
    if (isThere && order[static_cast<std::size_t>(next)] != served->Type())
        ShowTab(std::string(order[static_cast<std::size_t>(next)]));
}

} // namespace Dodi
