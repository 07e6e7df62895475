#pragma once

#include "engine/drawing/SpriteRenderer.h"
#include "engine/ui/Canvas.h"

namespace QuonMinigames {

/// Adapts a craft to the screen. On wide screens the panel is no larger than on a phone, and the background grows until
/// it reaches both sides. Parts at the edges of the panel keep clear of notches and system bars.
class ScreenFit final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, panel, back, ConformX, ConformY); }

protected:
    void Created() override;
    void Update() override;

private:
    void ApplySafeArea();

    Engine::Ref<Engine::Canvas> panel; // can be null
    /// Background, as high as a phone's screen. Can be null.
    Engine::Ref<Engine::SpriteRenderer> back;
    bool ConformX = true, ConformY = true; // false: parts stay at these edges
    Base::Vector3 backScale;
    // Screen for which the panel was adapted.
    Base::Vector2 fittedSize;
    Base::Rect fittedSafeArea;
    Base::Vector2 fromLow, fromHigh; // how far the parts were moved away from the edges
};

} // namespace QuonMinigames
