#pragma once

#include "base/EnumNames.h"
#include "base/Random.h"
#include "engine/drawing/Line.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/View.h"
#include "engine/motion/Clip.h"
#include "engine/scene/SceneObject.h"
#include "minigames/framework/rendering/FinalRenderer.h"
#include "minigames/painting/SpreadingBlots.h"

#include <optional>

namespace QuonMinigames::PaintingMinigames {

/// Flat box that can be painted on: a canvas, the paper below it, or a stencil. It lies in its local x and z; its
/// texture begins at the corner where both are highest.
class Canvas final : public Engine::Component, public IDrawableSurface {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Lies below the other canvases. It has no edges, and is not a part of the work.
    bool isFloor = false;
    Base::Vector3 BoundsSize{30, 1, 40};
    Base::Vector2 textureDimensions{960, 1280};
    /// Whether the canvas is an ellipse of this size, not a rectangle.
    bool isRound = false;
    /// Outline of the area on which a string can lie; empty = the outline of the canvas.
    std::vector<Base::Vector2> points;
    /// Normal map of the cloth; null = only the threads that the material draws.
    std::shared_ptr<Engine::Sprite> NormalMap;
    /// Picture below the paint, such as a wash of colour or a glazed rim. Null = bare cloth.
    std::shared_ptr<Engine::Sprite> ground;
    /// Materials that draw the colour of a string, and let it soak in. Null = plain colours, and the usual shader.
    std::shared_ptr<Engine::Material> drawingMaterial, spreadingMaterial;
    /// Size of the grid from GetPointsOnCanvas().
    int squareSideWidth = 7, squareSideHeight = 7;

    /// Builds the canvas, without paint or with an existing painting.
    void Init(std::shared_ptr<Engine::Texture> existingImage = {});
    DrawableSurface& Surface() { return *surface; }
    std::shared_ptr<Engine::Texture> DrawedTexture() const override;
    void HideCanvas() override;
    void SetMaterial(const Engine::Material& material);
    /// Shifts the normals of threads and paint, so that the light seems to come from another side.
    void SetNormalsOffset(Base::Vector3 offset);
    void SetOpacity(float opacity) { Body().OwnMaterial().SetFloat("_Opacity", opacity); }

    /// Whether a point is above the canvas, not beside it. The point is in local space.
    bool Covers(Base::Vector3 localPoint) const;
    float UpperPlaneY() const { return BoundsSize.y / 2; }
    /// Returns the texture coordinates (0 to 1) for a point in local space.
    Base::Vector2 Downscale(Base::Vector3 localPoint) const;
    /// Returns where a ray meets the upper side. With `checkBounds`, it can't be beyond the edges, unless the canvas is
    /// a floor. Ray and result are in the world.
    std::optional<Base::Vector3> RaycastWorldRay(const Engine::Ray& ray, bool checkBounds) const;
    /// Returns where a line from above passes through the upper side. All points are in the world.
    std::optional<Base::Vector3> IsAcrossedBy(Base::Vector3 lineFrom, Base::Vector3 lineTo) const;
    /// Returns an even grid of points in the world, in random order. The game throws paint at them when the player
    /// skips this work.
    std::vector<Base::Vector3> GetPointsOnCanvas(Base::Random& random) const;

    /// Draws a piece of a stroke. Its corners are texture coordinates: start and end on one side, then on the other.
    /// The paint that a stencil keeps off the canvas is drawn on the stencil.
    void Draw(const Engine::Vertex (&corners)[4], const Engine::Material& brush);
    void Clear();
    /// Lets the colours soak in from now on. The speed is in tens of units per second.
    void SetSpreadingSpeed(float speed);

    /// False interrupts the soaking.
    bool Spreading = true;
    Engine::Ref<Canvas> Stencil; // lies on the canvas; can be null

    void Describe(Base::Fields& f) override;

protected:
    void LateUpdate() override;

private:
    Engine::MeshRenderer& Body() const { return *Object().Get<Engine::MeshRenderer>(); }

    std::optional<DrawableSurface> surface;
    std::optional<SpreadingBlots> soaking;
    std::shared_ptr<Engine::Texture> normalTexture, groundTexture; // from NormalMap and `ground`
};

/// Signature of the painter, with an animation that writes it.
class AutographAnimation final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Line>;

    float Length = 1.6f; // seconds
    /// Animates the two fractions below, and shows the blots. Its length replaces `Length`. Null = the pen moves
    /// evenly.
    std::shared_ptr<const Engine::Clip> clip;
    /// Visible part of the signature, and of the line behind it, from 0 to 1.
    float textDrawingProgress = 0, backDrawingProgress = 0;
    float width = 0.26f; // of the pen
    /// Drops beside the signature, which appear with its last stroke.
    std::vector<Engine::Ref<Engine::SpriteRenderer>> blots;

    void SetAutographColor(Base::Color textColor, Base::Color backColor);
    void Play();
    void PlayInstantly();
    void Rewind();

    void Describe(Base::Fields& f) override {
        f("length", Length);
        FIELDS(f, width);
        f("strokes", points);
        FIELDS(f, blots, clip, textDrawingProgress, backDrawingProgress);
    }

protected:
    void Created() override;
    void Update() override;

private:
    void ShowProgress(float progress);
    /// Draws the visible parts of both lines.
    void DrawLines();

    std::vector<Base::Vector2> points; // through which the pen goes
    std::vector<Base::Vector3> line;
    /// Wider line in another colour behind the signature, which can then be read on any painting.
    Engine::Ref<Engine::Line> back;
    bool isPlaying = false;
};

/// Frame of one canvas: a template, or else a moulding that fits the canvas.
struct CanvasFrame {
    std::string frameTemplate;
    std::shared_ptr<Engine::Material> material;
    float width = 3, height = 2.4f;
    void Describe(Base::Fields& f) { FIELDS(f, frameTemplate, material, width, height); }
};

/// Materials of the canvases while they are painted, in the finale, and in the pictures for the rooms.
struct CanvasMaterialAsset {
    std::shared_ptr<Engine::Material> ingameCanvasMaterial, finalSceneCanvasMaterial, finalRenderingCanvasMaterial;
    void Describe(Base::Fields& f);
};

enum class CanvasSkipStartType : std::uint8_t { Start, Join };
ENUM_NAMES(CanvasSkipStartType, Start, Join);

/// When the game paints a canvas after the player has skipped a step: `Start` = at once, `Join` = when `joinCanvas` is
/// finished. In both cases after a delay in seconds.
struct CanvasSkipSettings {
    Engine::Ref<Canvas> canvas;
    CanvasSkipStartType startType = CanvasSkipStartType::Start;
    float delay = 0;
    Engine::Ref<Canvas> joinCanvas;
    bool IsJoin() const { return startType == CanvasSkipStartType::Join; }
    void Describe(Base::Fields& f) { FIELDS(f, canvas, startType, delay, joinCanvas); }
};

/// Work of a painting craft: one or several canvases, with their frames, their shadow and the signature.
class CanvasAsset final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> shadow;
    std::vector<CanvasSkipSettings> skipSettings; // empty = all canvases at once
    /// Objects that get thicker with ApplyWidthScale(), and objects that only move up.
    std::vector<Engine::Ref<Engine::SceneObject>> widthScalingTransforms, widthScalingYTransforms;

    /// Returns all canvases, in the order of the template.
    const std::vector<Engine::Ref<Canvas>>& Canvases();
    void ApplyCanvasBaseMaterial(const std::shared_ptr<Engine::Material>& material);
    /// Replaces the frames. There must be one for each canvas, else it throws. An empty list changes nothing.
    void SetCanvasFrame(const std::vector<CanvasFrame>& frames);
    void SwitchActivityCanvasFrame(bool isActive);
    /// Turns the shadows of all bodies on or off, except those of the canvases.
    void TurnRealtimeShadows(bool turnOn);
    void ApplyWidthScale(float widthScaler);

    std::vector<AutographAnimation*> AutographAnimations() const;
    float MaxAutographAnimationLength() const;
    void SetAutographColor(Base::Color textColor, Base::Color backColor) const;
    void PlayAutographAnimation() const;
    void PlayAutographAnimationInstantly() const;
    void RemoveAutographAnimation() const;

    void Describe(Base::Fields& f) override {
        FIELDS(f, shadow, skipSettings, widthScalingTransforms, widthScalingYTransforms);
    }

private:
    std::vector<Engine::Ref<Canvas>> childrenCanvases;
    std::vector<Engine::Ref<Engine::SceneObject>> canvasFrames;
};

} // namespace QuonMinigames::PaintingMinigames
