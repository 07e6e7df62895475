#pragma once

#include "match3/view/pieces/CellObjectView.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// View of the entrance or the exit of a portal, on the side of its cell where pieces pass.
class PortalView final : public CellObjectView {
public:
    void Tap() override { PlayOwn("Tap"); }
    /// Position of the ring in the world.
    Base::Vector2 ViewPosition() const;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- fields of the template
    Engine::Ref<Engine::SpriteRenderer> ring, front; // pieces pass between them
    Engine::Ref<Engine::SpriteRenderer> shade;       // shadow of the ring, always below it
    std::shared_ptr<Engine::Sprite> entrance, exit, entranceFront, exitFront;
    Engine::Ref<Engine::SceneObject> entered, left;          // effects of each passing piece
    Engine::Ref<Engine::SceneObject> entranceIdle, exitIdle; // effects that play all the time
};

} // namespace Puzzle::Match3
