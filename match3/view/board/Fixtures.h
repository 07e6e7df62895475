#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/board/BorderObject.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

/// What stands between two cells: a wall. It has a picture for each way, lit from the same side.
class BorderObjectView final : public ViewOf<IBorderObject> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    struct Skin {
        std::shared_ptr<Engine::Sprite> sprite, shadow;
        float shadowRotate = 0; // degrees

        void Describe(Base::Fields& f);
    };

    Engine::Ref<Engine::SpriteRenderer> picture, shadow;
    Skin horizontal, vertical;
};

} // namespace Puzzle::Match3
