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

/// Marks a variant of a finished object. If there are several, each picture shows one of them.
class FinalRenderedItem final : public Engine::Component {
public:
    /// Index of its shadow in FinalRenderer::shadowReplacements.
    int ShadowIndex = 0;
    void Describe(Base::Fields& f) override { f("shadowIndex", ShadowIndex); }
};

/// Interface of objects with a painting on them.
class IDrawableSurface {
public:
    virtual std::shared_ptr<Engine::Texture> DrawedTexture() const = 0;
    /// Hides everything but the paint.
    virtual void HideCanvas() = 0;

protected:
    ~IDrawableSurface() = default;
};

/// Names the group to which all parts below this object belong. FinalRenderer can give other colours to a group.
class FinalRendererMaterialMarker final : public Engine::Component {
public:
    std::string target = "Common";
    void Describe(Base::Fields& f) override { FIELDS(f, target); }
};

/// In a layout template of FinalRenderer: place of the object for one picture.
class FinalRenderedInstance final : public Engine::Component {};

/// In a layout template of FinalRenderer: camera for one picture. The first camera belongs to the first place.
class FinalCameraHelper final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Camera>;
};

/// Takes the pictures of a finished object that the rooms show.
class FinalRenderer {
public:
    /// Size of the pictures in pixels, and a factor for both sides.
    Base::Vector2 resultImageSize{1024, 1024};
    int resultRenderScale = 1;
    /// Size of the shadow's picture: 1 = as large as that of the object, 2 = half, 3 = a quarter. It is blurred in 1, 2
    /// or 4 passes, as strongly as `blur` says. With any other number there is no shadow.
    int shadowSteps = 3;
    float blur = 0;
    float shadowStrength = 0.45f;
    /// Direction to the lamp that throws the shadow.
    Base::Vector3 shadowLight{-0.3f, 1, -0.22f};
    /// Distances from the object at which the shadow begins to fade, and at which it ends.
    float shadowFadeNear = 0, shadowFadeFar = 20;
    /// Whether parts of the object throw shadows on others, if the game shows shadows at all; and how far from the
    /// camera they do so (0 = as in the game).
    bool selfShadow = false;
    float customShadowDistance = 0;
    /// Direction to the lamp that lights the object.
    Base::Vector3 light{-0.55f, 0.75f, -0.7f};
    /// Direction from which a picture is taken, in degrees: `pitch` from above, `yaw` around the object. Rooms show the
    /// pictures of the first view.
    struct View {
        float pitch = 12, yaw = 0;
        void Describe(Base::Fields& f) { FIELDS(f, pitch, yaw); }
    };
    std::vector<View> views{{}};
    /// Whether the object hangs on a wall, onto which its shadow falls. Otherwise it stands on the ground.
    bool onWall = false;
    /// Template that replaces `views` and `onWall`. It has a place and a camera for each picture, with walls and a
    /// floor of which only the shadow is seen. With `isRotationAppliable` the object faces the camera; otherwise it is
    /// turned like its place.
    std::string layout;
    bool isRotationAppliable = false;
    /// How often the outline is smoothed.
    int contourCorrection = 2;
    /// Changes the shades of each channel, from 0 to 1, so that the pictures match those of the rooms. Empty = no
    /// change.
    struct GammaCorrection {
        Base::Curve red, green, blue, CommonChannel; // CommonChannel is for all three, after the others
        void Describe(Base::Fields& f) { FIELDS(f, red, green, blue, CommonChannel); }
    };
    GammaCorrection gammaCorrectionSettings, shadowGammaCorrectionSettings;
    /// Other colours for a group of parts; see FinalRendererMaterialMarker. Parts without a marker are "Common".
    struct IndividualSettings {
        std::string target = "Common";
        bool SetAlbedo = false, SetEmission = false;
        Base::Color AlbedoColor = Base::Color::Black, EmissionColor = Base::Color::Black;
        void Describe(Base::Fields& f) { FIELDS(f, target, SetAlbedo, SetEmission, AlbedoColor, EmissionColor); }
    };
    std::vector<IndividualSettings> customIndividualRenderingMaterialSettings;

    /// Paintings can be taken in other ways. CutByMask: the object as it stands, cut out by `maskTexture`.
    /// PaintingTexture: the painting alone, cut out by the mask. Both have no shadow and keep their empty edges.
    enum class Kind : std::uint8_t { Whole, CutByMask, PaintingTexture };
    friend ENUM_NAMES(Kind, Whole, CutByMask, PaintingTexture);
    Kind kind = Kind::Whole;
    std::shared_ptr<Engine::Sprite> maskTexture;
    /// Shader of the craft that applies the mask, its "_MaskTex", to a picture. Empty = the picture becomes transparent
    /// where the mask is transparent.
    std::string MaskShader;
    bool drawCanvas = true; // false: only the paint is seen
    /// Prepared shadows, which replace those that the lamp throws.
    std::vector<std::shared_ptr<Engine::Sprite>> shadowReplacements;

    void Describe(Base::Fields& f);
    /// Takes the pictures: for each view a list of the object's variants. Moves the object. Returns nothing without a
    /// graphics device.
    std::vector<std::vector<FinalRenderedResult>> RenderResult(Engine::SceneObject& object) const;

private:
    /// Bodies on which only shadows are seen.
    using Walls = std::vector<Engine::MeshRenderer*>;

    void ApplyCustomColors(const Engine::SceneObject& object) const;
    Engine::Camera& AddCamera(const Engine::Mesh::Bounds& bounds, const View& view) const;
    /// Takes one picture for each FinalRenderedItem of the object, or a single one if there are none.
    std::vector<FinalRenderedResult> TakeVariants(Engine::SceneObject& object, Engine::Camera& camera,
                                                  const Walls& walls) const;
    std::vector<std::vector<FinalRenderedResult>> TakeInLayout(Engine::SceneObject& object,
                                                               const Engine::SceneObject& original) const;
    FinalRenderedResult Photograph(Engine::SceneObject& object, Engine::Camera& camera, const Walls& walls,
                                   int shadowIndex) const;
    std::shared_ptr<Engine::Texture> TakeShadow(const Engine::SceneObject& object, Engine::Camera& camera,
                                                const Walls& walls) const;
    std::shared_ptr<Engine::Texture> MakeNiceShadow(std::shared_ptr<Engine::Texture> shadow) const;
    FinalRenderedResult Masked(std::shared_ptr<Engine::Texture> texture) const;
};

} // namespace QuonMinigames
