#pragma once

#include "match3/view/pieces/CellObjectView.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// One end of a pair of portals, on the side of its cell where pieces go in or come out.
class PortalView final : public CellObjectView {
public:
    void Tap() override { PlayOwn("Tap"); }
    /// Where the ring stands, in the world.
    Base::Vector2 ViewPosition() const;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- what the designer sets
    Engine::Ref<Engine::SpriteRenderer> ring, front; // pieces go through between the two
    Engine::Ref<Engine::SpriteRenderer> shade;       // of the ring, below it whichever way that is turned
    std::shared_ptr<Engine::Sprite> entrance, exit, entranceFront, exitFront;
    Engine::Ref<Engine::SceneObject> entered, left;          // effects for each piece
    Engine::Ref<Engine::SceneObject> entranceIdle, exitIdle; // all the time
};

} // namespace Puzzle::Match3
