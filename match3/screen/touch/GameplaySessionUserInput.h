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

/// Turns what pointers and keys do over the board into gestures, and offers those to whoever has registered. It covers
/// the board and its surroundings, where swipes may begin as well.
class GameplaySessionUserInput final : public Engine::Component,
                                       public Engine::PointerDownHandler,
                                       public Engine::ClickHandler,
                                       public Engine::DragHandler {
public:
    UserInputBroker Broker;

    /// It must stand below the object of the board's cells.
    void Init(const Engine::Camera& newCamera, const Board& newBoard);
    /// The board goes; a finger may still lie on it.
    void Release();

    /// The button, and all that is held.
    static HeldKeys KeysOf(const Engine::PointerEvent& event);

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnClick(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent&) override { inDrag = true; }
    void OnDrag(Engine::PointerEvent& event) override;
    void OnEndDrag(Engine::PointerEvent&) override { inDrag = false; }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    /// In cells, from the lower left corner of the first one.
    Base::Vector2 PointAt(Base::Vector2 screenPoint) const;
    /// `Invalid` beside the board.
    CellPosition CellAt(Base::Vector2 screenPoint) const;
    // --- what the designer sets
    float touchCatcherOffset = 20; // cells around the board, both sides together
    float longTapThreshold = 1;    // seconds
    std::vector<SwipeDetector> detectors{SwipeDetector()};

    const Engine::Camera* camera = nullptr;
    const Board* board = nullptr;
    bool inDrag = false; // until it has become a swipe
};

} // namespace Puzzle::Match3
