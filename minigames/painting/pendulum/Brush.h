#pragma once

#include "base/Gradient.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "minigames/painting/Canvas.h"

#include <map>

namespace QuonMinigames::Pendulum {

using PaintingMinigames::Canvas;

/// Colours that replace red, green and blue in the pictures of a brush, over the time of painting.
struct ChannelColors {
    Base::Gradient r, g, b;
    void Describe(Base::Fields& f) { FIELDS(f, r, g, b); }
};

/// Paint that flows out of a bucket: a line (Solid), or drops (Blots).
struct Brush {
    /// Shadow of a falling drop where it will land. Its look changes with the height of the drop, from just above the
    /// ground (`bottom`) up to `topY` (`top`). Scales are relative to the drop.
    struct BlotShadow {
        float bottomAlpha = 1, bottomScale = 1, topY = 1, topAlpha = 1, topScale = 1;
        float deltaPositionScale = 1; // factor for the drop's position
        Base::Vector3 positionOffset, offsetByY;
        std::shared_ptr<Engine::Sprite> picture; // null = soft and round
        void Describe(Base::Fields& f) {
            FIELDS(f, bottomAlpha, bottomScale, topY, topAlpha, topScale, deltaPositionScale, positionOffset, offsetByY,
                   picture);
        }
    };
    enum class TypeOfBrush : std::uint8_t { Solid, Blots };
    friend ENUM_NAMES(TypeOfBrush, Solid, Blots);

    TypeOfBrush brushType = TypeOfBrush::Solid;
    /// A picture that is repeated along the line, or different drops side by side. `blotBorders` are the columns where
    /// one drop ends and the next one begins.
    std::shared_ptr<Engine::Sprite> colorTexture;
    std::vector<float> blotBorders;
    /// Picture along the falling paint, and the fraction of it from one particle to the next. Null = `colorTexture`.
    std::shared_ptr<Engine::Sprite> flowTexture;
    float flowTextureLengthScale = 0.1f;
    /// Material of the falling paint; null = that of wet paint.
    std::shared_ptr<Engine::Material> flowMaterial;
    /// Number of corners around the falling stream, and along it.
    struct FlowMeshProvider {
        int circlePoints = 16, verticalSegmentsCount = 16;
        void Describe(Base::Fields& f) {
            f("circlePoints", circlePoints, {.atLeast = 3})("verticalSegmentsCount", verticalSegmentsCount,
                                                            {.atLeast = 2});
        }
    };
    FlowMeshProvider flowMeshProvider;
    ChannelColors colors;
    float gradientTime = 20; // seconds from one end of the gradients to the other
    /// Half the width of the painted line, and the thickness of the falling paint, in units.
    float paintingLineWidth = 0.25f, paintingFlowSize = 0.1f;
    /// Shader that draws lines and drops. `content/shaders/Paint.glsl` explains its inputs.
    std::string drawingTextureShader = "Paint";
    /// Exponent for the opacity; above 1, soft edges get fainter.
    float alphaFunction = 1;
    /// How much the paint takes up of wet paint below it.
    float mixing = 0.3f;
    /// How much of the picture lies between two particles on the canvas. With a `stretchingCoeff` of 1 it is always the
    /// same, with 0 it grows with their distance.
    float textureLengthScale = 0.1f, stretchingCoeff = 1;
    /// Probability of a drop in each step.
    float blotsFrequency = 0.1f;
    /// Templates for falling drops, one of which is picked for each (empty = round drops), and for the effect where a
    /// drop lands.
    std::vector<std::string> particleTemplates;
    std::string dropVfxTemplate = "minigames/painting/Spatter";
    BlotShadow blotShadow;

    void Describe(Base::Fields& f);
};

/// Draws on canvases as a Brush says.
class DrawingBrush {
public:
    /// `tail` is the shape of a line's ends; null = round.
    DrawingBrush(const Brush& brush, const std::shared_ptr<Engine::Sprite>& tail);

    const Brush& Settings() const { return brush; }
    Base::Color ColorAt(float emissionTime) const { return brush.colors.r.At(emissionTime / brush.gradientTime); }
    /// Sets picture and colours of the paint that is falling now.
    void ShowFlow(Engine::Material& target, float emissionTime) const;
    /// Returns how far the picture goes on between two points.
    float DeltaUVx(Base::Vector3 a, Base::Vector3 b) const;
    /// Part of the picture that shows one kind of drop, from 0 to 1.
    struct Part {
        float uvFrom, uvTo;
    };
    Part GetUVs(int blotIndex) const;

    /// End of a piece of a line, in the world.
    struct End {
        Base::Vector3 point, binormal;
        float u = 0;
        /// Position in the picture of the line's ends. If it is the same at both ends of a piece, that picture is not
        /// used.
        float mask = 0.5f;
        float width = 1; // fraction of the full width, if there is no such picture
    };
    void DrawSolid(Canvas& canvas, const End& from, const End& to, float emissionTime);
    void DrawBlot(Canvas& canvas, Base::Vector3 point, Base::Vector3 direction, float emissionTime, int blotIndex);

private:
    void SetColors(Engine::Material& target, float emissionTime) const;

    const Brush& brush;
    Engine::Material material;
    std::shared_ptr<Engine::Texture> streamTexture, tailTexture;
    Base::Vector2 textureSize;
};

/// Paint of a ball that the player throws: a large blot, and many small ones around it.
struct BlotBrush {
    enum class BlotSize : std::uint8_t { Small, Medium, Big };
    friend ENUM_NAMES(BlotSize, Small, Medium, Big);
    struct Blot {
        std::shared_ptr<Engine::Sprite> BlotTexture;
        float SizeMultiplier = 1;
        void Describe(Base::Fields& f) { FIELDS(f, BlotTexture, SizeMultiplier); }
    };

    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Blot centerBlot;
    std::vector<Blot> orbitBlots;
    /// Number of frames in which the small blots appear. For each frame, the curves give their distance from the
    /// middle, their number and their size, by the fraction of frames so far.
    int frames = 6;
    Base::Curve radiusByFrameCurve, blotsByFrameCurve, sizeBlotsMultiplierByFrameCurve;
    ChannelColors colors;
    Base::Color blotBallColor;
    /// Template of the ball, which gets the colour above.
    std::string ball = "minigames/painting/Ball";
    /// Effect of a bursting ball: its template, its size and its colour (empty = that of the ball).
    std::string splashFXTemplate = "minigames/painting/Splash";
    Base::Vector3 splashFXSize = Base::Vector3::One;
    std::optional<Base::Color> particlesColor;
    /// Material for the blots; null = the shader "Paint".
    std::shared_ptr<Engine::Material> drawingMaterial;
    /// See the same fields of Brush.
    float alphaFunction = 1, mixing = 0.2f;
    /// Limits for a random change of brightness at each throw.
    float colorShiftMin = -0.05f, colorShiftMax = 0.1f;
    BlotSize size = BlotSize::Medium; // only selects the sound of the bursting ball

    void Describe(Base::Fields& f);
};

/// Cache for the textures of blots.
class BlotTextures {
public:
    const std::shared_ptr<Engine::Texture>& For(const std::shared_ptr<Engine::Sprite>& sprite);

private:
    std::map<const Engine::Sprite*, std::shared_ptr<Engine::Texture>> textures;
};

/// Draws the blots of a ball that has just burst, frame by frame.
class Splash {
public:
    Splash(const BlotBrush& brush, std::vector<Canvas*> canvases, Base::Vector3 centerPoint);

    /// Draws the blots of the next frame. Returns false if this was the last one.
    bool Draw(Base::Random& random, BlotTextures& blotTextures);

private:
    void Draw(const BlotBrush::Blot& blot, Base::Vector3 point, float size, float turns, BlotTextures& blotTextures);

    const BlotBrush& brush;
    const std::vector<Canvas*> canvases;
    const Base::Vector3 centerPoint;
    Engine::Material material;
    int frame = -1;
};

} // namespace QuonMinigames::Pendulum
