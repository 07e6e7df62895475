#pragma once

#include "match3/view/pieces/CellObjectView.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// One end of a pair of portals, on the side of its cell where pieces go in or come out. Both have one colour.
class PortalView final : public CellObjectView {
public:
    void Tap() override { PlayOwn("Tap"); }

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- what the designer sets
    Engine::Ref<Engine::SpriteRenderer> ring;
    std::shared_ptr<Engine::Sprite> entrance, exit;
    Engine::Ref<Engine::SceneObject> passed; // effect for each piece

    Base::Connections events;
};

} // namespace Puzzle::Match3
