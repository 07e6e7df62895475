#pragma once

#include "engine/ui/Canvas.h"

namespace Dodi {

/// Sets the order of a canvas relative to that of the outermost canvas, for templates that are used on different
/// screens.
class SortingOrderer final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, targetCanvas, rootCanvasOffset); }

protected:
    void Created() override {
        Engine::Canvas& canvas = targetCanvas ? *targetCanvas : Object().GetOrAdd<Engine::Canvas>();
        canvas.SetOwnOrder(canvas.Outermost().Order() + rootCanvasOffset);
    }

private:
    Engine::Ref<Engine::Canvas> targetCanvas; // null = the canvas of the same object
    int rootCanvasOffset = 0;
};

} // namespace Dodi
