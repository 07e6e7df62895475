#pragma once

#include "base/Curve.h"
#include "base/Gradient.h"
#include "base/Math.h"
#include "engine/scene/Component.h"
#include "match3/rules/elements/Color.h"
#include "puzzle/game/Entity.h"
#include "puzzle/values/Time.h"

#include <vector>

namespace Engine {
class Line;
}

namespace Puzzle {
class ICellObject;
}

namespace Puzzle::Match3 {

class CellObjectView;

/// A jagged line that shoots from one thing to another, crackles between them and follows both. It glows in the colour
/// of what it strikes.
class LineBuilder final : public Engine::Component {
public:
    void Connect(Engine::SceneObject& newFrom, Engine::SceneObject& newTo, Color color);
    void SetTarget(Engine::SceneObject& newTo) { to = &newTo; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void LateUpdate() override;

private:
    void PaintGlow(const std::vector<float>& distances, float length, float velocity) const;

    // --- what the designer sets
    Engine::Ref<Engine::Line> core, glow;
    Engine::Ref<Engine::SceneObject> head;                     // rides in front; may be empty
    std::vector<Base::Color> colors;                           // of the glow, by that of the piece
    Base::Color uncolored;                                     // its glow for all others
    float growSeconds = 0.12f;                                 // until it has struck
    float interval = 1;                                        // between its corners
    Base::Vector2 offset{0, 1};                                // how far those stand out, along the line and across
    Base::Curve offsetOverLifeTime = Base::Curve::Constant(0); // how much of that, by a corner's age in seconds
    /// Of the two layers of noise that bend it, along and across: how fine they are, and by how much they are moved.
    Base::Vector2 noiseScale{1, 1}, noiseOffset{1, 1};
    /// What the glow is multiplied with: by the way to the target, by a corner's age, and by the time since it began.
    Base::Gradient colorOverLength, colorOverLifeTime, colorOverTime;
    float colorOverLifeTimeScale = 1, colorOverTimeScale = 1; // how many seconds these last
    Base::Curve widthOverTime = Base::Curve::Constant(1);     // of both, over the seconds

    Engine::Ref<Engine::SceneObject> from, to;
    Base::Color shine;
    float coreWidth = 1, glowWidth = 1; // as the designer has them
    float time = 0;
};

/// The rays by which one piece holds others, which tremble meanwhile.
class LightningRays {
public:
    /// The line is an effect with a `LineBuilder`. The piece trembles after the delay. False if nothing can hold it, or
    /// something does already.
    bool Hold(CellObjectView& holder, Engine::SceneObject& from, const Engine::Ref<Engine::SceneObject>& line,
              const ICellObject& piece, DeltaTime delay = {}, bool isFusionBonus = false);

    /// Another piece has taken its place.
    void Exchange(const ICellObject& piece, Engine::SceneObject& successor);
    /// The pieces are free again, or break. The lines stay.
    void LetGo();
    void LetGo(const ICellObject& piece);
    void Clear();

private:
    struct Ray {
        ObjectId Target;
        Engine::Ref<CellObjectView> View;
        Engine::Ref<Engine::SceneObject> Line;
    };
    static void Free(const Ray& ray);

    std::vector<Ray> rays;
};

} // namespace Puzzle::Match3
