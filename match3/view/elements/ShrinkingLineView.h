#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Engine {
class ParticleEffect;
}

namespace Puzzle::Match3 {

class IShrinkingLine;

/// Something on a line that moves with its far end, and is cut off where it comes to the element.
struct LineOrnament {
    Engine::Ref<Engine::SpriteRenderer> picture;
    Base::Vector2 behindEnd; // in cells: how far, and to which side
    Base::Vector2 size;

    void Describe(Base::Fields& f) { FIELDS(f, picture, behindEnd, size); }
};

/// What reaches out into one direction. All of it lies along its own x axis, which its template turns or mirrors, so
/// that the light falls on each from above.
class ShrinkingLineLook final : public Engine::Component {
public:
    Match3::Direction Direction = Match3::Direction::Right;
    std::vector<GradeData> Grades;                    // none: those of the view
    Engine::Ref<Engine::SceneObject> Ending, Settled; // effects: when nothing is left of it, and where its end rests

    /// In cells, without that of the element itself.
    void SetPosition(float length);
    /// Splinters fly to the right (1), to the left (-1), or to all sides (0).
    void Play(int side);
    void Stop(bool atOnce);
    /// Rides on the far end.
    Engine::SceneObject& End() const { return *end; }

    void Describe(Base::Fields& f) override;

private:
    /// A way of the world, as the look's own axes have it.
    Base::Vector3 Upright(Base::Vector3 way) const;

    Engine::Ref<Engine::SpriteRenderer> bar, shade; // stretched over all cells; its shadow may be empty
    Engine::Ref<Engine::SceneObject> end;
    std::vector<LineOrnament> ornaments;
    Engine::Ref<Engine::ParticleEffect> sparks; // while it draws back
};

/// Reaches out over the cells of an element that draws back with each hit. It follows smoothly.
class ShrinkingLineView final : public StateBasedCellObjectView {
public:
    void Tap() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnDamaged(const Damage& damage) override;
    /// It draws back to the end first.
    void LastHitShown() override {}
    const std::vector<GradeData>& Grades() const override;

private:
    const IShrinkingLine& Line() const;
    void ChooseLook();
    void ShowOrHide();
    void End();
    int Side() const;

    // --- what the designer sets
    std::vector<Engine::Ref<ShrinkingLineLook>> directionalViews;
    float healthDrainDuration = 320; // milliseconds in which it draws back by a cell and a bit
    int destroyDelayMs = 0;          // from when nothing is seen of it any more until it counts as gone

    Engine::Ref<ShrinkingLineLook> look;
    float length = 0; // as it is shown
};

} // namespace Puzzle::Match3
