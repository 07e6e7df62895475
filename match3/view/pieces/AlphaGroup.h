#pragma once

#include "engine/drawing/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/pieces/PieceColors.h"

namespace Puzzle::Match3 {

/// Opacity of an object with all its children, such as a part of a piece. Clips can animate the value.
class AlphaGroup final : public Engine::Component {
public:
    float alpha = 1;
    /// Raised when `alpha` has changed. PieceColors of the piece subscribes to it and applies the value.
    mutable Base::Signal<> Changed;

    void Describe(Base::Fields& f) override { FIELDS(f, alpha); }

protected:
    void Started() override {
        if (!Changed.HasHandlers()) colors.Begin(Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too));
    }
    void LateUpdate() override {
        if (std::exchange(shownAlpha, alpha) != alpha) Changed.Raise();
    }

private:
    PieceColors colors; // applies the value if no piece subscribes
    float shownAlpha = 1;
};

} // namespace Puzzle::Match3
