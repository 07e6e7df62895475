/*
 * Turns the state of the pointer into taps, swipes and drags, one frame at a time. Update follows
 * a touch from press to release and keeps the present drag in public fields, while taps and swipes
 * are raised by FinishGesture on release. Named locks in one map suspend all this, and the
 * strongest of them decides whether the blocker is active. InputLock ties one such lock to a
 * scope.
 */
#include "ui/frames/InputManager.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

using Engine::App;

namespace {

// Lengths as fractions of the screen, times in seconds.
constexpr float SwipeLength = 0.09f, DragLength = 0.02f, TapTime = 0.23f;

const char* NameOf(InputManager::LockLevel level) {
    return level == InputManager::LockLevel::LockAllInput ? "LockAllInput" : "LockSwipes";
}

/// Logs all locks, for developers who look for one that was not removed.
void PrintLockers(const std::map<std::string, InputManager::LockLevel>& lockers) {
    if (!CustomDebug::Enable()) return;
    std::string list = "[LockInput] Current Input Lockers:";
    for (auto& [id, level] : lockers) list += Base::Format("\n{0} - {1}", id, NameOf(level));
    CustomDebug::Log(list);
}

/// Screens are high: only a clear move to the side is horizontal.
bool IsHorizontal(Base::Vector2 offset) { return std::abs(offset.x / 3) > std::abs(offset.y); }

} // namespace

InputManager::InputManager(Engine::SceneObject& blocker) : blocker(blocker) { blocker.SetActive(false); }

void InputManager::Lock(const std::string& lockerId, LockLevel lockLevel) {
    const auto [locker, isNew] = lockers.emplace(lockerId, lockLevel);
    if (!isNew)
        CustomDebug::LogWarningFormat("[LockInput] Repeating for lock reason {0} {1} -> {2}", lockerId,
                                      NameOf(locker->second), NameOf(lockLevel));
    // A repeated name can only raise the level: LockAllInput followed by LockSwipes stays
    // LockAllInput. This relies on the order of the enum. However often a name was locked, one
    // RemoveLocker ends it.
    locker->second = std::max(locker->second, lockLevel);
    blocker.SetActive(IsLockAllInput());
    PrintLockers(lockers);
}

void InputManager::RemoveLocker(const std::string& lockerId) {
    if (lockers.erase(lockerId) == 0) return;
    blocker.SetActive(IsLockAllInput());
    PrintLockers(lockers);
}

bool InputManager::IsLockAllInput() const {
    return std::ranges::any_of(lockers, [](auto& locker) { return locker.second == LockLevel::LockAllInput; });
}

Base::Vector2 InputManager::OffsetToPointer(Base::Vector2 from) const {
    const Base::Vector2 offset = App().input.PointerPosition() - from, screenSize = App().screen.Size();
    // Each axis has its own scale: on a screen of 1000 x 2000, a move of (90, 90) gives (0.09,
    // 0.045).
    return {offset.x / screenSize.x, offset.y / screenSize.y};
}

void InputManager::ResetGesture() {
    DragType = Dodi::DragType::None;
    DragVector = {};
    hasTapStarted = false;
}

void InputManager::Update() {
    const Engine::Input& input = App().input;
    if (input.WentDown(Engine::Key::Escape)) {
        if (IsLockSwipes()) {
            ResetGesture();
            return OnSkipTap.Raise();
        }
        OnBackButtonPressed.Raise();
    }
    // Asked again, because a handler of the back button may just have locked the input.
    if (IsLockSwipes()) {
        ResetGesture();
        if (input.WentDown()) OnSkipTap.Raise();
        return;
    }
    const bool hasBegun = input.WentDown();
    if (hasBegun) {
        ResetGesture();
        hasTapStarted = true;
        tapTimer = 0;
        startPoint = lastPoint = input.PressPosition();
    }
    if (hasTapStarted && input.IsHeld()) {
        if (!hasBegun) tapTimer += App().clock.Delta();
        // Checked from the first frame on: if it is slow, the finger has already moved since the touch.
        const Base::Vector2 offset = OffsetToPointer(startPoint);
        if (DragType == Dodi::DragType::None && offset.Length() > DragLength)
            DragType = IsHorizontal(offset) ? Dodi::DragType::Horizontal : Dodi::DragType::Vertical;
        // Zero until a direction is fixed, then only the move since the last frame.
        DragVector = DragType == Dodi::DragType::None ? Base::Vector2() : OffsetToPointer(lastPoint);
        if (DragType != Dodi::DragType::None) SwipeType = Dodi::SwipeType::None;
        lastPoint = input.PointerPosition();
    } else if (hasTapStarted && input.WentUp()) {
        FinishGesture();
    } else {
        // A finger that was already down when the last lock went also ends up here: it counts only
        // from its next press.
        ResetGesture();
    }
}

void InputManager::FinishGesture() {
    const Base::Vector2 offset = OffsetToPointer(startPoint);
    const bool isDrag = DragType != Dodi::DragType::None;
    // Handlers of the signals below must find the gesture ended. The reset leaves tapTimer alone,
    // which is still read here.
    ResetGesture();
    if (tapTimer >= TapTime) return;
    if (offset.Length() <= SwipeLength) {
        // A quick drag of 0.05 is too short for a swipe, but it is no tap either.
        if (isDrag) return;
        SwipeType = Dodi::SwipeType::None;
        return OnTap.Raise();
    }
    const bool isHorizontal = IsHorizontal(offset);
    const float length = isHorizontal ? offset.x : offset.y;
    // The length of the whole offset is not enough: (0.08, 0.06) has length 0.1, but counts as
    // vertical with just 0.06.
    if (std::abs(length) <= SwipeLength) return;
    using enum Dodi::SwipeType;
    SwipeType = isHorizontal ? (length > 0 ? Right : Left) : (length > 0 ? Up : Down);
    OnSwipe.Raise(SwipeType);
}

InputLock::InputLock(const UiManager& ui, std::string lockerId, InputManager::LockLevel level)
    : ui(&ui), lockerId(std::move(lockerId)) {
    // The parameter of the same name has been moved from, so this must be the field.
    ui.UiInput->Lock(this->lockerId, level);
}

InputLock::~InputLock() {
    if (ui) ui->UiInput->RemoveLocker(lockerId);
}

} // namespace Dodi
