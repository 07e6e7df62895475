#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "minigames/framework/rendering/FinalRenderedResult.h"

#include <vector>

namespace Engine {
class SceneObject;
}

namespace QuonMinigames {

/// Takes the pictures of a finished object that the game shows in its rooms.
class FinalRenderer {
public:
    /// In pixels.
    int resultImageSize = 1024;
    /// The shadow is that many times smaller, and blurred over so many of its pixels.
    int shadowSteps = 4, blur = 5;
    float shadowStrength = 0.45f;
    /// From where it is seen, in degrees: from how far above, and from which side. A room gets the first ones.
    struct View {
        float pitch = 12, yaw = 0;
        void Describe(Base::Fields& f) { FIELDS(f, pitch, yaw); }
    };
    std::vector<View> views{{}};
    /// Hangs on a wall and throws its shadow there; otherwise it stands on something.
    bool onWall = false;
    /// How often the outline is smoothed.
    int contourCorrection = 2;
    /// What becomes of each shade, from 0 to 1, so that the pictures suit those of the rooms; none: it stays.
    struct GammaCorrection {
        Base::Curve red, green, blue, alpha;
        void Describe(Base::Fields& f) { FIELDS(f, red, green, blue, alpha); }
    };
    GammaCorrection gammaCorrectionSettings, shadowGammaCorrectionSettings;

    void Describe(Base::Fields& f);
    /// Moves the object. For each view the variants of it; nothing at all where nothing can be drawn.
    std::vector<std::vector<FinalRenderedResult>> RenderResult(Engine::SceneObject& object) const;

private:
    FinalRenderedResult Photograph(Engine::SceneObject& object, const View& view) const;
};

} // namespace QuonMinigames
