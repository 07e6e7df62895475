#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "base/Fields.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/rendering/FinalRenderedResult.h"

#include <vector>

namespace QuonMinigames {

/// A variant of a finished thing. Of several, each picture shows one.
class FinalRenderedItem final : public Engine::Component {
public:
    /// Which of the prepared shadows is its own.
    int ShadowIndex = 0;
    void Describe(Base::Fields& f) override { f("shadowIndex", ShadowIndex); }
};

/// Something with a painting on it.
class IDrawableSurface {
public:
    virtual std::shared_ptr<Engine::Texture> DrawedTexture() const = 0;
    /// Leaves only the paint to be seen.
    virtual void HideCanvas() = 0;

protected:
    ~IDrawableSurface() = default;
};

/// Everything below it belongs to a group that may have other colours in the pictures.
class FinalRendererMaterialMarker final : public Engine::Component {
public:
    std::string target = "Common";
    void Describe(Base::Fields& f) override { FIELDS(f, target); }
};

/// In a layout for pictures: where the thing stands for one of them.
class FinalRenderedInstance final : public Engine::Component {};

/// In a layout: the camera that sees it there. The first one belongs to the first place.
class FinalCameraHelper final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Camera>;
};

/// Takes the pictures of a finished object that the game shows in its rooms.
class FinalRenderer {
public:
    /// In pixels, and so many times as large where that is wanted.
    Base::Vector2 resultImageSize{1024, 1024};
    int resultRenderScale = 1;
    /// The shadow is as large with 1, half as large with 2 and a quarter with 3, and its edge is made softer in 1, 2
    /// and 4 passes, each by so much more. With any other number there is none.
    int shadowSteps = 3;
    float blur = 0;
    float shadowStrength = 0.45f;
    /// Where the lamp is that throws it.
    Base::Vector3 shadowLight{-0.3f, 1, -0.22f};
    /// How far from the thing it begins to fade, and where there is nothing left of it.
    float shadowFadeNear = 0, shadowFadeFar = 20;
    /// Whether parts of the thing throw shadows on others, where the game shows shadows at all; and how far from the
    /// camera there are some, if not as far as elsewhere.
    bool selfShadow = false;
    float customShadowDistance = 0;
    /// Where the lamp is for the thing itself.
    Base::Vector3 light{-0.55f, 0.75f, -0.7f};
    /// From where it is seen, in degrees: from how far above, and from which side. A room gets the first ones.
    struct View {
        float pitch = 12, yaw = 0;
        void Describe(Base::Fields& f) { FIELDS(f, pitch, yaw); }
    };
    std::vector<View> views{{}};
    /// Hangs on a wall and throws its shadow there; otherwise it stands on something.
    bool onWall = false;
    /// Instead of both, a template with a place and a camera for each view, and with walls and a floor on which only
    /// the shadow is seen. The thing may face the camera as it did at first, else it stands as its place does.
    std::string layout;
    bool isRotationAppliable = false;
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
        Base::Color AlbedoColor = Base::Color::Black, EmissionColor = Base::Color::Black;
        void Describe(Base::Fields& f) { FIELDS(f, target, SetAlbedo, SetEmission, AlbedoColor, EmissionColor); }
    };
    std::vector<IndividualSettings> customIndividualRenderingMaterialSettings;

    /// Paintings may be taken in other ways: what a mask shows of them as they stand, with or without their canvas, or
    /// the painting alone through the mask. Both have no shadow, and keep their empty edges.
    enum class Kind : std::uint8_t { Whole, CutByMask, PaintingTexture };
    friend ENUM_NAMES(Kind, Whole, CutByMask, PaintingTexture);
    Kind kind = Kind::Whole;
    std::shared_ptr<Engine::Sprite> maskTexture;
    /// Of the craft: lays the mask, its "_MaskTex", over a picture. Empty: the mask takes away what it does not cover.
    std::string MaskShader;
    bool drawCanvas = true;
    /// In place of the shadows that are thrown, those that were prepared.
    std::vector<std::shared_ptr<Engine::Sprite>> shadowReplacements;

    void Describe(Base::Fields& f);
    /// Moves the object. For each view the variants of it; nothing at all where nothing can be drawn.
    std::vector<std::vector<FinalRenderedResult>> RenderResult(Engine::SceneObject& object) const;

private:
    /// What shadows fall on.
    using Walls = std::vector<Engine::MeshRenderer*>;

    void ApplyCustomColors(const Engine::SceneObject& object) const;
    Engine::Camera& AddCamera(const Engine::Mesh::Bounds& bounds, const View& view) const;
    /// One picture for each variant.
    std::vector<FinalRenderedResult> TakeVariants(Engine::SceneObject& object, Engine::Camera& camera,
                                                  const Walls& walls) const;
    std::vector<std::vector<FinalRenderedResult>> TakeInLayout(Engine::SceneObject& object,
                                                               const Engine::SceneObject& original) const;
    FinalRenderedResult Photograph(Engine::SceneObject& object, Engine::Camera& camera, const Walls& walls,
                                   int shadowIndex) const;
    std::shared_ptr<Engine::Texture> TakeShadow(const Engine::SceneObject& object, Engine::Camera& camera,
                                                const Walls& walls) const;
    std::shared_ptr<Engine::Texture> MakeNiceShadow(std::shared_ptr<Engine::Texture> shadow) const;
    FinalRenderedResult Masked(std::shared_ptr<Engine::Texture> picture) const;
};

} // namespace QuonMinigames
