#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "engine/ui/Canvas.h"

namespace QuonMinigames {

/// Lets a craft fit wide screens too: its panel is no larger there than on a phone and leaves the table free, and the
/// picture behind everything grows until it reaches both sides. What lies at the edges of the panel keeps clear of
/// notches and system bars.
class ScreenFit final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, panel, back, ConformX, ConformY); }

protected:
    void Created() override;
    void Update() override;

private:
    void KeepClear();

    Engine::Ref<Engine::Canvas> panel; // there may be none
    /// As high as a phone's screen; there may be none.
    Engine::Ref<Engine::SpriteRenderer> back;
    bool ConformX = true, ConformY = true; // else its parts stay at those edges
    Base::Vector3 backScale;
    // The screen for which all this was done.
    Base::Vector2 fitted;
    Base::Rect clearArea;
    Base::Vector2 fromLow, fromHigh; // so far its parts are from the lower left and the upper right
};

} // namespace QuonMinigames
