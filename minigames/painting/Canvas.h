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

/// A flat box that can be painted on: a canvas, the paper below it, or a stencil. It lies in its own x and z; its
/// picture begins at the highest of both.
class Canvas final : public Engine::Component, public IDrawableSurface {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Lies below the others: it ends nowhere, and is not a part of the work.
    bool isFloor = false;
    Base::Vector3 BoundsSize{30, 1, 40};
    Base::Vector2 textureDimensions{960, 1280};
    /// As wide and long as that, but round.
    bool isRound = false;
    /// Where a string is off the canvas, if that is another shape.
    std::vector<Base::Vector2> points;
    /// Of its cloth; none: only its threads.
    std::shared_ptr<Engine::Sprite> NormalMap;
    /// What is there before the first drop: a wash of colour, a glazed rim. None: bare cloth.
    std::shared_ptr<Engine::Sprite> ground;
    /// How the paint of a string lies on it and how it soaks in; none: in plain colours, and as in any cloth.
    std::shared_ptr<Engine::Material> drawingMaterial, spreadingMaterial;
    /// Of the points that are aimed at when the player leaves it to the game.
    int squareSideWidth = 7, squareSideHeight = 7;

    /// With new cloth, or with a painting that is finished.
    void Init(std::shared_ptr<Engine::Texture> existingImage = {});
    DrawableSurface& Surface() { return *surface; }
    std::shared_ptr<Engine::Texture> DrawedTexture() const override;
    void HideCanvas() override;
    void SetMaterial(const Engine::Material& material);
    /// Leans the light on its threads and its paint to a side.
    void SetNormalsOffset(Base::Vector3 offset);
    void SetOpacity(float opacity) { Body().OwnMaterial().SetFloat("_Opacity", opacity); }

    /// Whether a point of its own space is above it.
    bool Covers(Base::Vector3 localPoint) const;
    float UpperPlaneY() const { return BoundsSize.y / 2; }
    /// The point of the painting for a point in the canvas's own space.
    Base::Vector2 Downscale(Base::Vector3 localPoint) const;
    /// Where a ray in the world meets its upper side; beyond its edges only when that is wanted or it is a floor.
    std::optional<Base::Vector3> RaycastWorldRay(const Engine::Ray& ray, bool checkBounds) const;
    /// Where a stretch in the world goes through it from above.
    std::optional<Base::Vector3> IsAcrossedBy(Base::Vector3 lineFrom, Base::Vector3 lineTo) const;
    /// An even grid of points in the world, in any order.
    std::vector<Base::Vector3> GetPointsOnCanvas(Base::Random& random) const;

    /// Corners from start to end of a stroke on one side, then on the other, in the space of the painting. A stencil
    /// that lies on the canvas gets what it keeps off it.
    void Draw(const Engine::Vertex (&corners)[4], const Engine::Material& brush);
    void Clear();
    /// Lets its colours soak in from now on, by ten times as many units a second.
    void SetSpreadingSpeed(float speed);

    /// While it is on.
    bool Spreading = true;
    Engine::Ref<Canvas> Stencil;

    void Describe(Base::Fields& f) override;

protected:
    void LateUpdate() override;

private:
    Engine::MeshRenderer& Body() const { return *Object().Get<Engine::MeshRenderer>(); }

    std::optional<DrawableSurface> surface;
    std::optional<SpreadingBlots> soaking;
    std::shared_ptr<Engine::Texture> threads, wash; // cut out of their sprites
};

/// The painter's name, as a hand writes it: evenly, unless a clip moves the hand.
class AutographAnimation final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Line>;

    float Length = 1.6f; // seconds
    /// It moves the two shares below, and lets the blots come. Its length is that of the writing.
    std::shared_ptr<const Engine::Clip> clip;
    /// So much of the name is there, and of what lies below it.
    float textDrawingProgress = 0, backDrawingProgress = 0;
    float width = 0.26f; // of the pen
    /// Drops of that colour beside the name, with the last stroke.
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
    void Show();
    void Show(float progress);

    std::vector<Base::Vector2> points; // of the pen
    std::vector<Base::Vector3> line;
    /// Below the name lies the same once more, but wider, in a colour of its own: it is read on any painting.
    Engine::Ref<Engine::Line> back;
    bool isPlaying = false;
};

/// A frame for one canvas: a template of any form, around the middle of the canvas, or a moulding that fits it.
struct CanvasFrame {
    std::string frameTemplate;
    std::shared_ptr<Engine::Material> material;
    float width = 3, height = 2.4f;
    void Describe(Base::Fields& f) { FIELDS(f, frameTemplate, material, width, height); }
};

/// The look of the cloth while it is painted, when it is shown, and in the pictures for the rooms.
struct CanvasMaterialAsset {
    std::shared_ptr<Engine::Material> ingameCanvasMaterial, finalSceneCanvasMaterial, finalRenderingCanvasMaterial;
    void Describe(Base::Fields& f);
};

enum class CanvasSkipStartType : std::uint8_t { Start, Join };
ENUM_NAMES(CanvasSkipStartType, Start, Join);

/// When a canvas is filled after the player has skipped: at once, or when another one is done.
struct CanvasSkipSettings {
    Engine::Ref<Canvas> canvas;
    CanvasSkipStartType startType = CanvasSkipStartType::Start;
    float delay = 0;
    Engine::Ref<Canvas> joinCanvas;
    bool IsJoin() const { return startType == CanvasSkipStartType::Join; }
    void Describe(Base::Fields& f) { FIELDS(f, canvas, startType, delay, joinCanvas); }
};

/// What is painted: one canvas or several, with their frames, their shadow and the painter's name.
class CanvasAsset final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> shadow;
    std::vector<CanvasSkipSettings> skipSettings; // none: all at once
    /// What gets thicker with it, and what only moves up.
    std::vector<Engine::Ref<Engine::SceneObject>> widthScalingTransforms, widthScalingYTransforms;

    /// In the order of their objects.
    const std::vector<Engine::Ref<Canvas>>& Canvases();
    void ApplyCanvasBaseMaterial(const std::shared_ptr<Engine::Material>& material);
    /// Throws when there are not as many as canvases; none leaves them as they are.
    void SetCanvasFrame(const std::vector<CanvasFrame>& frames);
    void SwitchActivityCanvasFrame(bool isActive);
    /// Those of all but the canvases.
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
