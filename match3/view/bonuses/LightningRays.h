#pragma once

#include "base/Math.h"
#include "engine/scene/Component.h"
#include "match3/rules/elements/Color.h"
#include "puzzle/game/Entity.h"

#include <vector>

namespace Engine {
class Line;
}

namespace Puzzle {
class ICellObject;
}

namespace Puzzle::Match3 {

class CellObjectView;

/// A jagged line that flickers between two things, and follows both. It glows in the colour of what it strikes.
class LightningLine final : public Engine::Component {
public:
    void Connect(Engine::SceneObject& newFrom, Engine::SceneObject& newTo, Color color);
    void SetTarget(Engine::SceneObject& newTo) { to = &newTo; }

    void Describe(Base::Fields& f) override;

protected:
    void LateUpdate() override;

private:
    // --- what the designer sets
    Engine::Ref<Engine::Line> core, glow;
    std::vector<Base::Color> colors;  // of the glow, by that of the piece
    Base::Color uncolored;            // its glow for all others
    float growSeconds = 0.12f;        // until it has struck
    float step = 0.45f, bend = 0.16f; // how far apart its corners are, and how far out
    float shapesPerSecond = 16;

    Engine::Ref<Engine::SceneObject> from, to;
    float time = 0, seed = 0;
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
