/*
 * Decides which frame of the layer is shown, using a queue of requests with unique ids. Show()
 * places a request, LoadFirst() locks the input and loads the frame at the front, and
 * OnFrameLoaded() swaps it with the served one. Hide() removes the served request and moves on to
 * the next. Signals and callbacks may call back into the manager, so the code changes the queue
 * first, notifies afterwards, and compares ids again after steps that can run foreign code.
 */
#include "ui/frames/FrameManager.h"

#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

namespace {
constexpr const char* Locker = "BaseFrameManager";
constexpr const char* QueueTypes[] = {"ReplaceServed", "OutOfQueue", "FirstInQueue", "EndOfQueue"};
} // namespace

// The onClosed callbacks are moved out before the requests are erased, and the caller runs them
// when its own state is settled. The predicate is used twice for each request and must answer the
// same both times. It is not kept, so it may refer to servedId even if that changes later.
template <class Predicate>
std::function<void()> FrameManager::Dismiss(Predicate predicate) {
    std::vector<std::function<void()>> callbacks;
    for (Request& request : queue)
        if (predicate(request) && request.onClosed) callbacks.push_back(std::move(request.onClosed));
    std::erase_if(queue, predicate);
    return [callbacks = std::move(callbacks)] {
        for (auto& callback : callbacks) callback();
    };
}

void FrameManager::Show(const std::string& frameType, ShowingQueueType queueType, FrameCallback onShown,
                        std::function<void()> onClosed) {
    if (served && served->Type() == frameType) { // it stays, and gets the new callbacks
        for (Request& request : queue) {
            if (request.id != servedId) continue;
            if (onShown) request.onShown = onShown;
            // Both onClosed callbacks are kept, the older one running first, since each caller
            // expects to hear of the closing. onShown is simply replaced.
            if (onClosed)
                request.onClosed = [previous = std::move(request.onClosed), onClosed = std::move(onClosed)] {
                    if (previous) previous();
                    onClosed();
                };
            break;
        }
        if (onShown) onShown(served.Get());
        return;
    }
    // A frame that is still being loaded is replaced before the player has seen it.
    FrameCallback replacedOnShown;
    std::function<void()> notifyReplaced;
    // Applies only if the front request is itself a ReplaceServed and isn't the shown one, which
    // means that its frame is still loading.
    if (queueType == ShowingQueueType::ReplaceServed && !queue.empty() &&
        queue.front().type == ShowingQueueType::ReplaceServed && !(served && queue.front().id == servedId)) {
        replacedOnShown = std::move(queue.front().onShown);
        const int id = queue.front().id;
        notifyReplaced = Dismiss([id](const Request& request) { return request.id == id; });
    }
    Request request{frameType, queueType, std::move(onShown), std::move(onClosed), ++lastId};
    const bool isFree = queue.empty();
    // With A shown and B waiting, a new C gives A, C, B for FirstInQueue, A, B, C for EndOfQueue,
    // and C, A, B for the other two.
    switch (queueType) {
    case ShowingQueueType::EndOfQueue: queue.push_back(std::move(request)); break;
    case ShowingQueueType::FirstInQueue: queue.insert(queue.begin() + (isFree ? 0 : 1), std::move(request)); break;
    default: queue.push_front(std::move(request)); break;
    }
    // The newest request is at the front if the queue was empty or the type puts it there.
    // Otherwise it waits for Hide().
    const bool isShownNow = isFree || queue.front().id == lastId;
    CustomDebug::LogFormat("<color=#00FF00>#SCREENS# SHOWING WINDOW - {0} - {1}, isNeedShowImmediately - {2}</color>",
                           frameType, QueueTypes[static_cast<int>(queueType)], isShownNow ? "True" : "False");
    if (isShownNow) LoadFirst();
    if (replacedOnShown) replacedOnShown(nullptr);
    if (notifyReplaced) notifyReplaced();
}

/// Loads the first frame of the queue, and shows it. The input is locked until then.
void FrameManager::LoadFirst() {
    ui.LoadingLayers.insert(this);
    ui.UiInput->Lock(Locker, InputManager::LockLevel::LockAllInput);
    // The name is copied because the callback may run at once and remove the request that owns it.
    Prewarm(std::string(queue.front().name),
            [this, id = queue.front().id](BaseFrame* frame) { OnFrameLoaded(id, frame); });
}

void FrameManager::Unlock() {
    ui.LoadingLayers.erase(this);
    if (ui.LoadingLayers.empty()) ui.UiInput->RemoveLocker(Locker);
}

void FrameManager::OnFrameLoaded(int id, BaseFrame* frame) {
    // The late frame isn't lost: it stays hidden in the layer, ready for a later request. The
    // input remains locked if the new front is still loading.
    if (queue.empty() || queue.front().id != id) return; // another frame is to be shown first
    if (served && servedId == id) return;                // it was requested twice
    Unlock();
    // Copied, since the request may leave the queue before the call below.
    const FrameCallback onShown = queue.front().onShown;
    std::function<void()> notifyClosed;
    if (!frame) {
        notifyClosed = Dismiss([id](const Request& request) { return request.id == id; });
        // If B was requested OutOfQueue over A and doesn't exist, A is at the front again and
        // still visible, so nothing has to be loaded.
        const bool isNextShown = served && !queue.empty() && queue.front().id == servedId;
        if (!queue.empty() && !isNextShown) LoadFirst();
    } else {
        if (served) {
            // For OutOfQueue the request of the present frame stays behind the new one, and so the
            // frame returns later. In the other cases it is closed for good.
            if (queue.front().type != ShowingQueueType::OutOfQueue)
                notifyClosed = Dismiss([this](const Request& request) { return request.id == servedId; });
            HideServed(DisableTypes::None);
            if (queue.empty() || queue.front().id != id) { // a callback has shown something else
                if (notifyClosed) notifyClosed();
                return;
            }
        }
        served = frame;
        servedId = id;
        // The request remembers that it was shown, so a frame that returns after an OutOfQueue one
        // enters as Back.
        const bool isBack = std::exchange(queue.front().wasShown, true);
        SetShown(*frame, true, DisableTypes::None, isBack ? Entrance::Back : Entrance::New);
        CustomDebug::Log("<color=#00FF00>#SCREENS# SHOWING WINDOW END - " + frame->Object().Name() + "</color>");
    }
    if (onShown) onShown(frame);
    if (notifyClosed) notifyClosed();
    if (frame) OnFrameShowed.Raise(frame->Type());
}

void FrameManager::HideServed(DisableTypes disableType) {
    BaseFrame& frame = *served;
    // Copied because Unload() may destroy the frame, while the signal below still needs the name.
    const std::string name = frame.Type();
    if (disableType == DisableTypes::None) disableType = ui.Config->GetFrameData(name).disableType;
    // Cleared before anything is notified. Otherwise a callback that shows the same frame would
    // find it served, and Show() would leave it as it is.
    served = nullptr;
    const char* const message = disableType == DisableTypes::Canvas ? "<color=#FFFF00>#SCREENS# DISABLING CANVAS - "
                                : disableType == DisableTypes::Destroy
                                    ? "<color=#FF0000>#SCREENS# DESTROYING WINDOW - "
                                    : "<color=#FFFF00>#SCREENS# DEACTIVATING WINDOW - ";
    CustomDebug::Log(message + frame.Object().Name() + " || " + name + "</color>");
    if (disableType == DisableTypes::Destroy)
        Unload(name);
    else
        SetShown(frame, false, disableType);
    OnFrameHided.Raise(name);
}

void FrameManager::Hide(DisableTypes disableType) {
    if (!served) return;
    // The request goes first, so that the front of the queue is already the next frame when
    // callbacks run.
    const auto notifyClosed = Dismiss([this](const Request& request) { return request.id == servedId; });
    HideServed(disableType); // a callback may show the next one
    // If a callback has already started loading the front request, this adds a second callback for
    // it, which OnFrameLoaded() ignores by its id.
    if (!served && !queue.empty()) LoadFirst();
    notifyClosed();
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
    // With no frame shown, every request goes, including one that is being loaded. Its result then
    // finds no matching id, which is why the input is unlocked here.
    const auto notifyClosed = Dismiss([this](const Request& request) { return !served || request.id != servedId; });
    Unlock();
    notifyClosed();
}

} // namespace Dodi
