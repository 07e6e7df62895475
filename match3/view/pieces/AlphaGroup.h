#pragma once

#include "engine/drawing/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/pieces/PieceColors.h"

namespace Puzzle::Match3 {

/// Lets a part of a piece fade, or of anything else that stands in the world. A clip may move the value.
class AlphaGroup final : public Engine::Component {
public:
    float alpha = 1;
    /// For the colours of the piece, which the value is a part of.
    mutable Base::Signal<> Changed;

    void Describe(Base::Fields& f) override { FIELDS(f, alpha); }

protected:
    void Started() override {
        if (!Changed.HasHandlers()) own.Begin(Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too));
    }
    void LateUpdate() override {
        if (std::exchange(shown, alpha) != alpha) Changed.Raise();
    }

private:
    PieceColors own; // of what belongs to no piece
    float shown = 1;
};

} // namespace Puzzle::Match3
