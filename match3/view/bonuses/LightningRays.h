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

/// Draws a jagged lightning from one object to another. It follows both objects, and glows in the colour of the piece
/// that it strikes.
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

    // --- fields of the template
    Engine::Ref<Engine::Line> core, glow;
    Engine::Ref<Engine::SceneObject> head; // at the tip of the line; may be empty
    std::vector<Base::Color> colors;       // of the glow, by the colour of the piece
    Base::Color uncolored;                 // glow for other pieces
    float offsetTowardsTarget = 0;         // from the first object to the start of the line
    float growSeconds = 0.12f;             // until the line reaches its target
    float interval = 1;                    // distance between its corners
    Base::Vector2 offset{0, 1};            // maximum shift of the corners, along and across the line
    Base::Curve offsetOverLifeTime = Base::Curve::Constant(0); // multiplies `offset`, by the age of a corner in seconds
    /// Scale and offset of the noise that shifts the corners: x for the shift along the line, y for that across it.
    Base::Vector2 noiseScale{1, 1}, noiseOffset{1, 1};
    /// Colours that are multiplied with the glow: by the distance from the start, by the age of a corner, and by the
    /// time since the start.
    Base::Gradient colorOverLength, colorOverLifeTime, colorOverTime;
    float colorOverLifeTimeScale = 1, colorOverTimeScale = 1; // seconds that colorOverLifeTime and colorOverTime cover
    Base::Curve widthOverTime = Base::Curve::Constant(1);     // width of `core` and `glow`, over seconds

    Engine::Ref<Engine::SceneObject> from, to;
    Base::Color glowColor;
    float coreWidth = 1, glowWidth = 1; // widths in the template
    float time = 0;
};

/// Rays with which a piece such as a colour lightning holds other pieces, which tremble meanwhile.
class LightningRays {
public:
    /// Holds a piece with a ray that starts at `from`. `line` is an effect with a LineBuilder. The piece trembles and
    /// glows after `delay`. `isFusionBonus`: the piece will turn into a special one, and glows only if its template
    /// says so. Returns false if the piece can't be held or is held already.
    bool Hold(CellObjectView& holder, Engine::SceneObject& from, const Engine::Ref<Engine::SceneObject>& line,
              const ICellObject& piece, DeltaTime delay = {}, bool isFusionBonus = false);

    /// Called when another piece has replaced a held one. The ray then leads to the new piece.
    void Exchange(const ICellObject& piece, Engine::SceneObject& successor);
    /// Release all pieces, or one of them. The rays stay visible until Clear().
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
