#pragma once

#include "engine/ui/Canvas.h"
#include "match3/view/pieces/ZSorter.h"

namespace Puzzle::Match3 {

/// Takes a window out of the order of the tree, into that of the windows.
class UIWindowSorter final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Canvas, Engine::HitTester>;
    /// Also of those that are raised, or fly to a goal.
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
