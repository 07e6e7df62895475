#pragma once

#include "ui/frames/FrameLayer.h"

#include <optional>

namespace Engine {
class Camera;
class ScrollView;
} // namespace Engine

namespace Dodi {

enum class SwipeType;

/// A row of screens that the player pages through. The camera of the world behind them moves along.
class TabManager final : public FrameLayer {
public:
    /// The scroll view has the root as its content.
    TabManager(UiManager& ui, Engine::ScrollView& strip);

    Base::Signal<int> OnChangedTab;

    /// To the right of the others.
    void AddTab(const std::string& frameType, FrameCallback onAdded = {});
    /// At once, or by moving there.
    void ShowTab(const std::string& frameType, bool isNeedForcedShow = false);
    void HideAllTabs();
    /// 0 is the left end, 1 the right one.
    float ScrollValue() const;
    void ResetCameraPosition();

    /// Each frame.
    void Update();

private:
    /// Each is as large as the screen.
    void FitPages();
    int IndexOf(std::string_view name) const;
    float PositionOf(int index) const;
    void MoveTo(float position);
    void Drag(float position);
    void Ease(float position);
    void MoveCamera(float position) const;
    void ShowNeighbours(float position) const;
    void OnSwipe(SwipeType swipe);

    Engine::ScrollView& strip;
    std::vector<std::string> order;
    Base::Vector2 pageSize;
    float target = 0;
    float swipesRest = -1; // seconds
    bool isForced = false, areHidden = false;
    std::optional<Base::Vector3> cameraOrigin;
    Base::Connection swipes;
};

} // namespace Dodi
