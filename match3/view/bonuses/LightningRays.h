#pragma once

#include "engine/scene/Component.h"
#include "puzzle/game/Entity.h"

#include <vector>

namespace Puzzle {
class ICellObject;
}

namespace Puzzle::Match3 {

class CellObjectView;

/// Stretches its object from one thing to another, and follows both.
class LightningLine final : public Engine::Component {
public:
    void Connect(Engine::SceneObject& newFrom, Engine::SceneObject& newTo);
    void SetTarget(Engine::SceneObject& newTo) { to = &newTo; }

    void Describe(Base::Fields& f) override { f("growSeconds", growSeconds)("width", width); }

protected:
    void LateUpdate() override;

private:
    float growSeconds = 0.12f, width = 0.35f;
    Engine::Ref<Engine::SceneObject> from, to;
    float time = 0;
};

/// The rays by which one piece holds others, which tremble meanwhile.
class LightningRays {
public:
    /// The line is an effect with a `LightningLine`. False if the piece is not to be seen.
    bool Hold(CellObjectView& holder, Engine::SceneObject& from, const Engine::Ref<Engine::SceneObject>& line,
              const ICellObject& piece);

    /// Another piece has taken its place.
    void Exchange(const ICellObject& piece, Engine::SceneObject& successor);
    void LetGo();

private:
    struct Ray {
        ObjectId Target;
        Engine::Ref<CellObjectView> View;
        Engine::Ref<Engine::SceneObject> Line;
    };
    std::vector<Ray> rays;
};

} // namespace Puzzle::Match3
