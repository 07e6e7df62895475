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

/// Reaches out over the cells of an element that draws back with each hit. It follows smoothly.
class ShrinkingLineView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void LastHitShown() override;

private:
    const IShrinkingLine& Line() const;
    void ShowLength();
    void ShowCover();
    bool IsAtEdge() const;

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body;          // to the right; it is turned the way that the element goes
    Engine::Ref<Engine::SpriteRenderer> bar, shade; // stretched over all cells; its shadow may be empty
    Engine::Ref<Engine::SceneObject> end;           // rides on the far end
    std::vector<LineOrnament> ornaments;
    Engine::Ref<Engine::SceneObject> ending;    // an effect, when nothing is left of it
    Engine::Ref<Engine::ParticleEffect> sparks; // while it draws back
    Engine::Ref<Engine::SceneObject> settled;   // an effect, where its end comes to rest
    float cellsPerSecond = 4;

    float length = 0; // in cells, without that of the element itself
};

} // namespace Puzzle::Match3
