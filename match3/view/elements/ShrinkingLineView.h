#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Engine {
class ParticleEffect;
}

namespace Puzzle::Match3 {

class IShrinkingLine;

/// Decoration on a line. Moves with the far end of the line, and is cut off at the element.
struct LineOrnament {
    Engine::Ref<Engine::SpriteRenderer> picture;
    Base::Vector2 behindEnd; // in cells: distance from the end, and shift to the side
    Base::Vector2 size;

    void Describe(Base::Fields& f) { FIELDS(f, picture, behindEnd, size); }
};

/// Look of a ShrinkingLineView for one direction. All parts lie along the x axis of this object, which the template
/// rotates or mirrors, so that the light always comes from above.
class ShrinkingLineLook final : public Engine::Component {
public:
    Match3::Direction Direction = Match3::Direction::Right;
    std::vector<GradeData> Grades;                    // empty: those of the view
    Engine::Ref<Engine::SceneObject> Ending, Settled; // effects: when the line is gone; when it stops shrinking

    /// Sets the length of the line in cells, without the cell of the element itself.
    void SetPosition(float length);
    /// Lets splinters fly to the right (1), to the left (-1), or to all sides (0).
    void EmitSplinters(int side);
    void StopSplinters(bool atOnce);
    /// Object at the far end of the line.
    Engine::SceneObject& FarEnd() const { return *end; }

    void Describe(Base::Fields& f) override;

private:
    /// Converts a direction of the world to the rotated axes of this object.
    Base::Vector3 ToLocalAxes(Base::Vector3 direction) const;

    Engine::Ref<Engine::SpriteRenderer> bar, shade; // stretched over all cells; `shade` may be empty
    Engine::Ref<Engine::SceneObject> end;
    std::vector<LineOrnament> ornaments;
    Engine::Ref<Engine::ParticleEffect> sparks; // while the line shrinks
};

/// View of an element that covers a line of cells and becomes one cell shorter with each hit.
class ShrinkingLineView final : public StateBasedCellObjectView {
public:
    void Tap() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDamaged(const Damage& damage) override;
    /// Does nothing: the view ends when the line has shrunk completely.
    void LastHitShown() override {}
    const std::vector<GradeData>& Grades() const override;

private:
    const IShrinkingLine& Line() const;
    void ChooseLook();
    void ShowOrHide();
    void End();
    int Side() const;

    // --- fields of the template
    std::vector<Engine::Ref<ShrinkingLineLook>> directionalViews;
    float healthDrainDuration = 320; // milliseconds for about one cell
    int destroyDelayMs = 0;          // from the end of the line to the end of the view

    Engine::Ref<ShrinkingLineLook> look;
    float length = 0; // length that is shown
};

} // namespace Puzzle::Match3
