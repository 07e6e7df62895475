#pragma once

#include "engine/ui/Canvas.h"
#include "match3/view/pieces/ZSorter.h"

namespace Puzzle::Match3 {

/// Gives a window its own drawing order, independent of its place in the hierarchy.
class UIWindowSorter final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::HitTester>;
    /// Order in front of all pieces, even those that are raised or fly to a goal.
    static constexpr int AboveAllPieces = ZLayer::Calc(0xFFF, 15);

    int Order() const { return Canvas().Order(); }
    void SetOrder(int value) {
        Canvas().SetLayer(Engine::SortingLayer::UI);
        Canvas().SetOwnOrder(value);
    }
    void DisableOverride() { Canvas().ResetOwnOrder(); }

private:
    Engine::Canvas& Canvas() const { return *Object().Get<Engine::Canvas>(); }
};

} // namespace Puzzle::Match3
