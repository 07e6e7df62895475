#pragma once

#include "base/Gradient.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "minigames/painting/Canvas.h"

#include <map>

namespace QuonMinigames::Pendulum {

using PaintingMinigames::Canvas;

/// The colours that take the place of red, green and blue in the pictures of a brush, over the time of painting.
struct ChannelColors {
    Base::Gradient r, g, b;
    void Describe(Base::Fields& f) { FIELDS(f, r, g, b); }
};

/// The paint that flows out of a bucket: a line, or one drop after the other.
struct Brush {
    /// What a drop throws where it will land: just above that, and from a height on. Sizes are those of the drop.
    struct BlotShadow {
        float bottomAlpha = 1, bottomScale = 1, topY = 1, topAlpha = 1, topScale = 1;
        float deltaPositionScale = 1; // of the drop's way
        Base::Vector3 positionOffset, offsetByY;
        std::shared_ptr<Engine::Sprite> picture; // none: soft and round
        void Describe(Base::Fields& f) {
            FIELDS(f, bottomAlpha, bottomScale, topY, topAlpha, topScale, deltaPositionScale, positionOffset, offsetByY,
                   picture);
        }
    };
    enum class TypeOfBrush : std::uint8_t { Solid, Blots };
    friend ENUM_NAMES(TypeOfBrush, Solid, Blots);

    TypeOfBrush brushType = TypeOfBrush::Solid;
    /// A picture that goes on along the line, or all kinds of drops beside each other, which end at these columns.
    std::shared_ptr<Engine::Sprite> colorTexture;
    std::vector<float> blotBorders;
    /// What runs along the paint that falls, and how much of it from one particle to the next; none: the same picture.
    std::shared_ptr<Engine::Sprite> flowTexture;
    float flowTextureLengthScale = 0.1f;
    /// How that shines; none: as wet paint.
    std::shared_ptr<Engine::Material> flowMaterial;
    /// How fine its tube is.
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
    /// Half the width of the line, and the thickness of what falls, in units.
    float paintingLineWidth = 0.25f, paintingFlowSize = 0.1f;
    /// Draws its lines with their ends, and its drops. `content/shaders/Paint.glsl` says what it is told.
    std::string drawingTextureShader = "Paint";
    float alphaFunction = 1;
    /// How much it takes up of what is wet below.
    float mixing = 0.3f;
    /// How much of its picture a particle takes: always the same, or by the distance.
    float textureLengthScale = 0.1f, stretchingCoeff = 1;
    /// The chance of a drop in each step.
    float blotsFrequency = 0.1f;
    /// What falls, one of these templates for each drop, and what is seen where it lands. None: round drops.
    std::vector<std::string> particleTemplates;
    std::string dropVfxTemplate = "minigames/painting/Spatter";
    BlotShadow blotShadow;

    void Describe(Base::Fields& f);
};

/// Draws with a brush.
class DrawingBrush {
public:
    /// The tail is how its lines end; none: round.
    DrawingBrush(const Brush& brush, const std::shared_ptr<Engine::Sprite>& tail);

    const Brush& Settings() const { return brush; }
    Base::Color ColorAt(float emissionTime) const { return brush.colors.r.At(emissionTime / brush.gradientTime); }
    /// As the paint is that falls now.
    void ShowFlow(Engine::Material& material, float emissionTime) const;
    /// How far the picture goes on between two points.
    float DeltaUVx(Base::Vector3 a, Base::Vector3 b) const;
    /// The part of the picture with this kind of drop.
    struct Part {
        float uvFrom, uvTo;
    };
    Part GetUVs(int blotIndex) const;

    /// An end of a piece of a line, in the world.
    struct End {
        Base::Vector3 point, binormal;
        float u = 0;
        /// Where it is in the picture of the ends. The same at both: no part of an end.
        float mask = 0.5f;
        float width = 1; // where there is no such picture
    };
    void DrawSolid(Canvas& canvas, const End& from, const End& to, float emissionTime);
    void DrawBlot(Canvas& canvas, Base::Vector3 point, Base::Vector3 direction, float emissionTime, int blotIndex);

private:
    void SetColors(Engine::Material& changed, float emissionTime) const;

    const Brush& brush;
    Engine::Material material;
    std::shared_ptr<Engine::Texture> flowPicture, ends;
    Base::Vector2 pictureSize;
};

/// The paint of a ball that is thrown: a large blot, and many around it.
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
    /// Over how many frames the blots around come; how far out they lie, how many there are and how large they are by
    /// the share of those.
    int frames = 6;
    Base::Curve radiusByFrameCurve, blotsByFrameCurve, sizeBlotsMultiplierByFrameCurve;
    ChannelColors colors;
    Base::Color blotBallColor;
    /// What is thrown: a body that takes the colour.
    std::string ball = "minigames/painting/Ball";
    /// What is seen when it bursts: a template, its size, and its colour; none: that of the ball.
    std::string splashFXTemplate = "minigames/painting/Splash";
    float splashFXSize = 1;
    std::optional<Base::Color> particlesColor;
    /// Draws its blots; none: as paint.
    std::shared_ptr<Engine::Material> drawingMaterial;
    float alphaFunction = 1, mixing = 0.2f;
    /// Each throw is a little darker or brighter than the one before.
    float colorShiftMin = -0.05f, colorShiftMax = 0.1f;
    BlotSize size = BlotSize::Medium;

    void Describe(Base::Fields& f);
};

/// The pictures of blots, cut out once.
class BlotPictures {
public:
    const std::shared_ptr<Engine::Texture>& Of(const std::shared_ptr<Engine::Sprite>& sprite);

private:
    std::map<const Engine::Sprite*, std::shared_ptr<Engine::Texture>> pictures;
};

/// A ball that has just burst.
class Splash {
public:
    Splash(const BlotBrush& brush, std::vector<Canvas*> canvases, Base::Vector3 centerPoint);

    /// The blots of one more frame. Answers whether there are more to come.
    bool Draw(Base::Random& random, BlotPictures& pictures);

private:
    void Draw(const BlotBrush::Blot& blot, Base::Vector3 point, float size, float turns, BlotPictures& pictures);

    const BlotBrush& brush;
    const std::vector<Canvas*> canvases;
    const Base::Vector3 centerPoint;
    Engine::Material material;
    int frame = -1;
};

} // namespace QuonMinigames::Pendulum
