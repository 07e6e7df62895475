#pragma once

#include "ui/frames/FrameLayer.h"

#include <optional>

namespace Engine {
class Camera;
class ScrollView;
} // namespace Engine

namespace Dodi {

enum class SwipeType;

/// Row of screens (tabs) that the player pages through. The camera of the world behind them moves along.
class TabManager final : public FrameLayer {
public:
    /// The content of `scrollView` is the parent of the tabs.
    TabManager(UiManager& ui, Engine::ScrollView& scrollView);

    Base::Signal<int> OnChangedTab;

    /// Adds a tab to the right of the others.
    void AddTab(const std::string& frameType, FrameCallback onAdded = {});
    /// Shows a tab: by scrolling there, or at once if `isNeedForcedShow`.
    void ShowTab(const std::string& frameType, bool isNeedForcedShow = false);
    void HideAllTabs();
    /// Returns 0 at the left end and 1 at the right one.
    float ScrollValue() const;
    void ResetCameraPosition();
    /// Begins to read the pictures of all tabs, so that they appear without a delay when the player scrolls there.
    void ReadPicturesAhead() const;

    /// Must be called each frame.
    void Update();

private:
    /// Makes each tab as large as the screen.
    void FitPages();
    int IndexOf(std::string_view name) const;
    float PositionOf(int index) const;
    void MoveTo(float position);
    void Drag(float position);
    void ScrollToTarget(float position);
    void MoveCamera(float position) const;
    void ShowVisibleTabs(float position) const;
    void OnSwipe(SwipeType swipe);
    /// Returns the name of the tab to the left (-1) or to the right (1) of the served one. Empty if there is none,
    /// and for 0.
    std::string Neighbour(int step) const;

    Engine::ScrollView& scrollView;
    std::vector<std::string> tabNames;
    Base::Vector2 pageSize;
    float target = 0;
    float swipeIgnoreTime = -1;               // seconds in which a swipe is ignored; negative = none
    bool isForced = false, areHidden = false; // isForced: the next update jumps to the target
    bool wasCovered = false;                  // in the last frame: a swipe that closes a window is not for the tabs
    std::optional<Base::Vector3> cameraOrigin;
    Base::Connection swipeConnection;
};

} // namespace Dodi
