#include "ui/frames/FrameManager.h"

#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

namespace {
constexpr const char* Locker = "BaseFrameManager";
constexpr const char* QueueTypes[] = {"ReplaceServed", "OutOfQueue", "FirstInQueue", "EndOfQueue"};
} // namespace

void FrameManager::Show(const std::string& frameType, ShowingQueueType queueType, FrameCallback onShown) {
    if (served && served->Type() == frameType) {
        if (onShown) onShown(served.Get());
        return;
    }
    // One that is still on its way is replaced before anybody has seen it.
    FrameCallback overtaken;
    if (queueType == ShowingQueueType::ReplaceServed && !queue.empty() &&
        queue.front().type == ShowingQueueType::ReplaceServed && !(served && queue.front().number == servedNumber)) {
        overtaken = std::move(queue.front().onShown);
        queue.pop_front();
    }
    Request request{frameType, queueType, std::move(onShown), ++lastNumber};
    const bool isFree = queue.empty();
    switch (queueType) {
    case ShowingQueueType::EndOfQueue: queue.push_back(std::move(request)); break;
    case ShowingQueueType::FirstInQueue: queue.insert(queue.begin() + (isFree ? 0 : 1), std::move(request)); break;
    default: queue.push_front(std::move(request)); break;
    }
    const bool isNow = isFree || queue.front().number == lastNumber;
    CustomDebug::LogFormat("#SCREENS# SHOWING WINDOW - {0} - {1}, isNeedShowImmediately - {2}", frameType,
                           QueueTypes[static_cast<int>(queueType)], isNow ? "True" : "False");
    if (isNow) Serve();
    if (overtaken) overtaken(nullptr);
}

/// Nothing can be touched until the frame is there.
void FrameManager::Serve() {
    ui.UiInput->Lock(Locker, InputManager::LockLevel::LockAllInput);
    Prewarm(std::string(queue.front().name),
            [this, number = queue.front().number](BaseFrame* frame) { Arrived(number, frame); });
}

void FrameManager::Arrived(int number, BaseFrame* frame) {
    if (queue.empty() || queue.front().number != number) return; // somebody else has come first
    ui.UiInput->RemoveLocker(Locker);
    const FrameCallback onShown = queue.front().onShown;
    if (!frame) {
        queue.pop_front();
        const bool isNextShown = served && !queue.empty() && queue.front().number == servedNumber;
        if (!queue.empty() && !isNextShown) Serve();
    } else {
        if (served) {
            if (queue.front().type != ShowingQueueType::OutOfQueue)
                std::erase_if(queue, [this](const Request& request) { return request.number == servedNumber; });
            PutServedAway(DisableTypes::None);
        }
        served = frame;
        servedNumber = number;
        SetShown(*frame, true, DisableTypes::None);
        CustomDebug::Log("#SCREENS# SHOWING WINDOW END - " + frame->Type());
    }
    if (onShown) onShown(frame);
    if (frame) OnFrameShowed.Raise(frame->Type());
}

void FrameManager::PutServedAway(DisableTypes way) {
    BaseFrame& frame = *served;
    const std::string name = frame.Type();
    if (way == DisableTypes::None) way = ui.Config->GetFrameData(name).disableType;
    served = nullptr;
    CustomDebug::LogFormat("#SCREENS# {0} - {1}",
                           way == DisableTypes::Canvas    ? "DISABLING CANVAS"
                           : way == DisableTypes::Destroy ? "DESTROYING WINDOW"
                                                          : "DEACTIVATING WINDOW",
                           name);
    if (way == DisableTypes::Destroy)
        Unload(name);
    else
        SetShown(frame, false, way);
    OnFrameHided.Raise(name);
}

void FrameManager::Hide(DisableTypes way) {
    if (!served) return;
    const int number = servedNumber;
    PutServedAway(way);
    std::erase_if(queue, [number](const Request& request) { return request.number == number; });
    if (!served && !queue.empty()) Serve();
}

void FrameManager::ClearQueue() {
    std::erase_if(queue, [this](const Request& request) { return !served || request.number != servedNumber; });
    ui.UiInput->RemoveLocker(Locker);
}

} // namespace Dodi
