#pragma once

#include "engine/ui/Canvas.h"

namespace Dodi {

/// For templates that lie so many places above the screen that they come into, whatever order that has.
class SortingOrderer final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, targetCanvas, rootCanvasOffset); }

protected:
    void Created() override {
        Engine::Canvas& canvas = targetCanvas ? *targetCanvas : Object().GetOrAdd<Engine::Canvas>();
        canvas.SetOwnOrder(canvas.Outermost().Order() + rootCanvasOffset);
    }

private:
    Engine::Ref<Engine::Canvas> targetCanvas; // else its own
    int rootCanvasOffset = 0;
};

} // namespace Dodi
