#include "ui/frames/FrameManager.h"

#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

namespace {
constexpr const char* Locker = "BaseFrameManager";
constexpr const char* QueueTypes[] = {"ReplaceServed", "OutOfQueue", "FirstInQueue", "EndOfQueue"};
} // namespace

template <class Which>
std::function<void()> FrameManager::Dismiss(Which which) {
    std::vector<std::function<void()>> closed;
    for (Request& request : queue)
        if (which(request) && request.onClosed) closed.push_back(std::move(request.onClosed));
    std::erase_if(queue, which);
    return [closed = std::move(closed)] {
        for (auto& tell : closed) tell();
    };
}

void FrameManager::Show(const std::string& frameType, ShowingQueueType queueType, FrameCallback onShown,
                        std::function<void()> onClosed) {
    if (served && served->Type() == frameType) {
        for (Request& request : queue) {
            if (request.number != servedNumber) continue;
            if (onShown) request.onShown = onShown;
            if (onClosed)
                request.onClosed = [before = std::move(request.onClosed), onClosed = std::move(onClosed)] {
                    if (before) before();
                    onClosed();
                };
            break;
        }
        if (onShown) onShown(served.Get());
        return;
    }
    // A frame that is still being loaded is replaced before the player has seen it.
    FrameCallback overtaken;
    std::function<void()> overtakenClosed;
    if (queueType == ShowingQueueType::ReplaceServed && !queue.empty() &&
        queue.front().type == ShowingQueueType::ReplaceServed && !(served && queue.front().number == servedNumber)) {
        overtaken = std::move(queue.front().onShown);
        const int number = queue.front().number;
        overtakenClosed = Dismiss([number](const Request& request) { return request.number == number; });
    }
    Request request{frameType, queueType, std::move(onShown), std::move(onClosed), ++lastNumber};
    const bool isFree = queue.empty();
    switch (queueType) {
    case ShowingQueueType::EndOfQueue: queue.push_back(std::move(request)); break;
    case ShowingQueueType::FirstInQueue: queue.insert(queue.begin() + (isFree ? 0 : 1), std::move(request)); break;
    default: queue.push_front(std::move(request)); break;
    }
    const bool isNow = isFree || queue.front().number == lastNumber;
    CustomDebug::LogFormat("<color=#00FF00>#SCREENS# SHOWING WINDOW - {0} - {1}, isNeedShowImmediately - {2}</color>",
                           frameType, QueueTypes[static_cast<int>(queueType)], isNow ? "True" : "False");
    if (isNow) Serve();
    if (overtaken) overtaken(nullptr);
    if (overtakenClosed) overtakenClosed();
}

/// Locks the input until the frame is there.
void FrameManager::Serve() {
    ui.UiInput->Lock(Locker, InputManager::LockLevel::LockAllInput);
    Prewarm(std::string(queue.front().name),
            [this, number = queue.front().number](BaseFrame* frame) { Arrived(number, frame); });
}

void FrameManager::Arrived(int number, BaseFrame* frame) {
    if (queue.empty() || queue.front().number != number) return; // another frame is to be shown first
    if (served && servedNumber == number) return;                // it was requested twice
    ui.UiInput->RemoveLocker(Locker);
    const FrameCallback onShown = queue.front().onShown;
    std::function<void()> tellClosed;
    if (!frame) {
        tellClosed = Dismiss([number](const Request& request) { return request.number == number; });
        const bool isNextShown = served && !queue.empty() && queue.front().number == servedNumber;
        if (!queue.empty() && !isNextShown) Serve();
    } else {
        if (served) {
            if (queue.front().type != ShowingQueueType::OutOfQueue)
                tellClosed = Dismiss([this](const Request& request) { return request.number == servedNumber; });
            PutServedAway(DisableTypes::None);
            if (queue.empty() || queue.front().number != number) { // a callback has shown something else
                if (tellClosed) tellClosed();
                return;
            }
        }
        served = frame;
        servedNumber = number;
        const bool isBack = std::exchange(queue.front().wasShown, true);
        SetShown(*frame, true, DisableTypes::None, isBack ? Entrance::Back : Entrance::New);
        CustomDebug::Log("<color=#00FF00>#SCREENS# SHOWING WINDOW END - " + frame->Object().Name() + "</color>");
    }
    if (onShown) onShown(frame);
    if (tellClosed) tellClosed();
    if (frame) OnFrameShowed.Raise(frame->Type());
}

void FrameManager::PutServedAway(DisableTypes way) {
    BaseFrame& frame = *served;
    const std::string name = frame.Type();
    if (way == DisableTypes::None) way = ui.Config->GetFrameData(name).disableType;
    served = nullptr;
    const char* const what = way == DisableTypes::Canvas    ? "<color=#FFFF00>#SCREENS# DISABLING CANVAS - "
                             : way == DisableTypes::Destroy ? "<color=#FF0000>#SCREENS# DESTROYING WINDOW - "
                                                            : "<color=#FFFF00>#SCREENS# DEACTIVATING WINDOW - ";
    CustomDebug::Log(what + frame.Object().Name() + " || " + name + "</color>");
    if (way == DisableTypes::Destroy)
        Unload(name);
    else
        SetShown(frame, false, way);
    OnFrameHided.Raise(name);
}

void FrameManager::Hide(DisableTypes way) {
    if (!served) return;
    const auto tellClosed = Dismiss([this](const Request& request) { return request.number == servedNumber; });
    PutServedAway(way); // a callback may show the next one
    if (!served && !queue.empty()) Serve();
    tellClosed();
}

bool FrameManager::IsInQueue(std::string_view frameType) const {
    return std::ranges::find(queue, frameType, &Request::name) != queue.end();
}

void FrameManager::ClearQueue() {
    if (served) DismissOthers();
}

void FrameManager::HideAll() {
    DismissOthers();
    Hide();
}

void FrameManager::DismissOthers() {
    const auto tellClosed =
        Dismiss([this](const Request& request) { return !served || request.number != servedNumber; });
    ui.UiInput->RemoveLocker(Locker);
    tellClosed();
}

} // namespace Dodi
