#pragma once

#include "base/Curve.h"
#include "base/Fields.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/rendering/FinalRenderedResult.h"

#include <vector>

namespace QuonMinigames {

/// A variant of a finished thing. Of several, each picture shows one.
class FinalRenderedItem final : public Engine::Component {};

/// Everything below it belongs to a group that may have other colours in the pictures.
class FinalRendererMaterialMarker final : public Engine::Component {
public:
    std::string target = "Common";
    void Describe(Base::Fields& f) override { FIELDS(f, target); }
};

/// Takes the pictures of a finished object that the game shows in its rooms.
class FinalRenderer {
public:
    /// In pixels, and so many times as large where that is wanted.
    int resultImageSize = 1024, resultRenderScale = 1;
    /// The shadow is that many times smaller, and blurred over so many of its pixels.
    int shadowSteps = 4, blur = 5;
    float shadowStrength = 0.45f;
    /// Where on the floor it begins to fade, and where there is nothing left of it.
    float shadowFadeNear = 0, shadowFadeFar = 20;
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
        Base::Curve red, green, blue, CommonChannel; // the last one after the others, for all three
        void Describe(Base::Fields& f) { FIELDS(f, red, green, blue, CommonChannel); }
    };
    GammaCorrection gammaCorrectionSettings, shadowGammaCorrectionSettings;
    /// Other colours for a group of its parts; those that no marker names are "Common".
    struct IndividualSettings {
        std::string target = "Common";
        bool SetAlbedo = false, SetEmission = false;
        Base::Color AlbedoColor, EmissionColor = Base::Color::Clear;
        void Describe(Base::Fields& f) { FIELDS(f, target, SetAlbedo, SetEmission, AlbedoColor, EmissionColor); }
    };
    std::vector<IndividualSettings> customIndividualRenderingMaterialSettings;

    void Describe(Base::Fields& f);
    /// Moves the object. For each view the variants of it; nothing at all where nothing can be drawn.
    std::vector<std::vector<FinalRenderedResult>> RenderResult(Engine::SceneObject& object) const;

private:
    void ApplyCustomColors(const Engine::SceneObject& object) const;
    FinalRenderedResult Photograph(Engine::SceneObject& object, const View& view) const;
};

} // namespace QuonMinigames
