#pragma once

#include "engine/scene/Component.h"
#include "match3/view/pieces/PieceColors.h"

namespace Puzzle::Match3 {

/// Lets a part of a piece fade. A clip may move the value.
class AlphaGroup final : public Engine::Component {
public:
    float alpha = 1;

    void Describe(Base::Fields& f) override { FIELDS(f, alpha); }

protected:
    void Started() override { colors.Begin(Object().GetAllBelow<Engine::Renderer>(Engine::Inactive::Too)); }
    void LateUpdate() override {
        if (std::exchange(shown, alpha) != alpha) colors.SetAlpha(alpha);
    }

private:
    PieceColors colors;
    float shown = 1;
};

} // namespace Puzzle::Match3
