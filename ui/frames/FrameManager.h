#pragma once

#include "ui/frames/FrameLayer.h"

#include <deque>

namespace Dodi {

/// When a requested frame is shown. ReplaceServed: now, in place of the present one. OutOfQueue: now, and the present
/// one returns afterwards. FirstInQueue, EndOfQueue: when the present one has closed, before or after the others that
/// wait.
enum class ShowingQueueType { ReplaceServed, OutOfQueue, FirstInQueue, EndOfQueue };

/// Layer that shows one frame at a time. Others wait in a queue.
class FrameManager final : public FrameLayer {
public:
    using FrameLayer::FrameLayer;

    Base::Signal<const std::string&> OnFrameShowed, OnFrameHided;

    /// Shows a frame. `onShown` is called to fill it, and again each time when it returns after another frame; with
    /// null if there is no such frame, or if it was replaced before it was loaded. `onClosed` is called once, when the
    /// frame won't return: it was closed or replaced, or doesn't exist.
    void Show(const std::string& frameType, ShowingQueueType queueType, FrameCallback onShown = {},
              std::function<void()> onClosed = {});
    void Show(const std::string& frameType, FrameCallback onShown = {}) {
        Show(frameType, ShowingQueueType::ReplaceServed, std::move(onShown));
    }
    /// Like Show(), for frames of this class. `onShown` also gets null if the frame has another class.
    template <class Frame>
    void Show(const std::string& frameType, ShowingQueueType queueType, std::function<void(Frame*)> onShown,
              std::function<void()> onClosed = {}) {
        const auto show = [onShown = std::move(onShown)](BaseFrame* frame) { onShown(dynamic_cast<Frame*>(frame)); };
        Show(frameType, queueType, show, std::move(onClosed));
    }
    template <class Frame>
    void Show(const std::string& frameType, std::function<void(Frame*)> onShown) {
        Show<Frame>(frameType, ShowingQueueType::ReplaceServed, std::move(onShown));
    }
    /// Hides the frame and shows the next one. `None`: as the UiConfig says for this frame.
    void Hide(DisableTypes disableType = DisableTypes::None);
    /// Returns true if the frame is shown, or will be, for the first time or again.
    bool IsInQueue(std::string_view frameType) const;
    /// Returns true if another frame will be shown after the present one.
    bool IsNextWaiting() const { return queue.size() > 1; }
    /// Returns true if no frame is shown or waiting.
    bool IsIdle() const { return queue.empty() && !Served(); }
    /// Removes all frames that wait, if one is shown. Otherwise does nothing, so that the next one still appears.
    void ClearQueue();
    /// Hides the shown frame, and removes all that wait.
    void HideAll();

private:
    struct Request {
        std::string name;
        ShowingQueueType type;
        FrameCallback onShown;
        std::function<void()> onClosed;
        int id;
        bool wasShown = false;
    };
    /// Removes requests from the queue. Returns a function that calls their `onClosed`.
    template <class Predicate>
    std::function<void()> Dismiss(Predicate predicate);
    void DismissOthers();
    void LoadFirst();
    /// Unlocks the input, unless another layer is still loading a frame.
    void Unlock();
    void OnFrameLoaded(int id, BaseFrame* frame);
    void HideServed(DisableTypes disableType);

    std::deque<Request> queue;    // the first one is shown, or being loaded
    int servedId = 0, lastId = 0; // requests: of the shown frame, and the newest one
};

} // namespace Dodi
