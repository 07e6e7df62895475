#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"
#include "match3/screen/touch/SwipeDetector.h"
#include "match3/view/input/UserInputBroker.h"

namespace Engine {
class Camera;
}
namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

/// Input component of the board: turns pointer events and keys into taps, swipes and drags, and offers them to the
/// handlers in `Broker`. It also covers the surroundings of the board, where swipes may begin.
class GameplaySessionUserInput final : public Engine::Component,
                                       public Engine::PointerDownHandler,
                                       public Engine::ClickHandler,
                                       public Engine::DragHandler {
public:
    UserInputBroker Broker;

    /// Starts taking input for a board. The object's own space must be that of the cells: one unit per cell.
    void Init(const Engine::Camera& newCamera, const Board& newBoard);
    /// Drops the board and all handlers. Call it before the board is destroyed: a finger may still be down.
    void Release();

    /// Returns the button of the event, followed by everything that is held.
    static HeldKeys KeysOf(const Engine::PointerEvent& event);

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnClick(Engine::PointerEvent& event) override;
    /// A finger that slips less than any swipe still taps.
    bool IsDrag(const Engine::PointerEvent& event) const override;
    void OnBeginDrag(Engine::PointerEvent&) override { inDrag = true; }
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent&) override { inDrag = false; }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    /// Returns a point in cells; (0, 0) is the lower left corner of the first cell.
    Base::Vector2 PointAt(Base::Vector2 screenPoint) const;
    /// Returns CellPosition::Invalid outside the board.
    CellPosition CellAt(Base::Vector2 screenPoint) const;
    // --- set by designers
    float touchCatcherOffset = 20; // cells that it covers around the board, both sides together
    float longTapThreshold = 1;    // seconds
    std::vector<SwipeDetector> detectors{SwipeDetector()};

    const Engine::Camera* camera = nullptr;
    const Board* board = nullptr;
    bool inDrag = false;             // true until the drag has become a swipe
    std::int64_t swipedInFrame = -1; // number of the frame with the last swipe
};

} // namespace Puzzle::Match3
