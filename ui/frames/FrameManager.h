#pragma once

#include "ui/frames/FrameLayer.h"

#include <deque>

namespace Dodi {

/// Whose turn it is when a frame is asked for: it takes the place of what is shown, it covers that for a while, or it
/// waits, as the first or as the last.
enum class ShowingQueueType { ReplaceServed, OutOfQueue, FirstInQueue, EndOfQueue };

/// A layer that shows one frame at a time. The others wait.
class FrameManager final : public FrameLayer {
public:
    using FrameLayer::FrameLayer;

    Base::Signal<const std::string&> OnFrameShowed, OnFrameHided;

    /// Answers when the frame is there, to fill it; again each time when it comes back from under another one. Null
    /// when there is no such frame. `onClosed` is told once when it will not come back: closed, replaced, never there.
    void Show(const std::string& frameType, ShowingQueueType queueType, FrameCallback onShown = {},
              std::function<void()> onClosed = {});
    void Show(const std::string& frameType, FrameCallback onShown = {}) {
        Show(frameType, ShowingQueueType::ReplaceServed, std::move(onShown));
    }
    /// For frames of this class: null, too, when it is another one.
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
    /// Puts the frame away and shows the next one. `None`: in the way that belongs to the frame.
    void Hide(DisableTypes way = DisableTypes::None);
    /// It is shown, or will be: for the first time, or back from under another one.
    bool IsInQueue(std::string_view frameType) const;
    /// Nothing is shown, and nothing is on its way.
    bool IsIdle() const { return queue.empty() && !Served(); }
    /// Nobody waits any more for what is shown. While nothing is, what comes next still comes.
    void ClearQueue();
    /// What is shown goes, and all that waits or is on its way.
    void HideAll();

private:
    struct Request {
        std::string name;
        ShowingQueueType type;
        FrameCallback onShown;
        std::function<void()> onClosed;
        int number;
        bool wasShown = false;
    };
    /// They leave the queue. The answer tells those who wait for it.
    template <class Which>
    std::function<void()> Dismiss(Which which);
    void DismissOthers();
    void Serve();
    void Arrived(int number, BaseFrame* frame);
    void PutServedAway(DisableTypes way);

    std::deque<Request> queue; // the first one is shown, or on its way
    int servedNumber = 0, lastNumber = 0;
};

} // namespace Dodi
