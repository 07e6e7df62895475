#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "minigames/pottery/PaintLayer.h"

namespace QuonMinigames::Potter {

/// How a surface looks.
struct PotSurface {
    Base::Color color{0.72f, 0.45f, 0.33f, 1};
    /// A pattern that can be laid side by side, and how often it goes around and up; none: plain.
    std::shared_ptr<Engine::Sprite> pattern;
    Base::Vector2 patternRepeats{2, 1};
    /// 0 is dull, 1 like glass.
    float glossiness = 0.1f;
    /// How much can be seen through it.
    float transparency = 0;
    /// What its colour is multiplied by where nobody has worked on it yet: the bark of wood.
    Base::Color roughColor;
    /// How much is to be seen of the fingers that have shaped it.
    float rings = 0.5f;
    void Describe(Base::Fields& f) {
        FIELDS(f, color, pattern, patternRepeats, glossiness, transparency, roughColor, rings);
    }
};

/// What a pot is covered with: wet clay, fired clay, a glaze.
struct FinalPotMaterialAsset : PotSurface {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// Where the painting begins, by the height of the pot: the lowest pot has the highest one, so that nothing on it
    /// looks squeezed.
    std::vector<float> uvs;
    /// Of handles on it, and in the pictures for the rooms; none: as the glaze.
    std::optional<PotSurface> handleMaterial, renderMaterial;
    /// How it comes down over the last one, from 0 to 1 by seconds; none: as all do. And its edge on the way: the
    /// lighter, the further it has come. The last one can go ahead of it, in the same way.
    Base::Curve showCurve, hideCurve;
    std::shared_ptr<Engine::Sprite> fastSwitchingMask;

    PotSurface HandleSurface() const {
        return handleMaterial ? *handleMaterial : PotSurface{.color = color, .glossiness = 0.8f};
    }
    float CalculateMinUV(float potHeight, float minHeight, float maxHeight) const;
    void Describe(Base::Fields& f);
};

/// What a pattern does to the piece beside its colour. "Shine": red is how glossy it is, green how much of a metal.
/// "_BumpMap": the lighter, the higher it stands out; a medium grey is flat.
struct AdditionalTexture {
    std::string textureName;
    std::shared_ptr<Engine::Sprite> texture;
    /// Draws that picture; none: it is taken as it is.
    std::shared_ptr<Engine::Material> customBlitMaterial;
    void Describe(Base::Fields& f);
};

/// Something to paint with.
struct DrawingPatternAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Base::Color color;
    std::vector<AdditionalTexture> additionalTextures;

    void Describe(Base::Fields& f) { FIELDS(f, id, icon, color, additionalTextures); }

protected:
    PaintLook LookOf(const std::shared_ptr<Engine::Sprite>& texture, const std::shared_ptr<Engine::Sprite>& mask) const;
};

/// A brush with its paint.
struct PotterBrushAsset : DrawingPatternAsset {
    /// The stroke, and how it frays out: on the left its middle, on the right its end.
    std::shared_ptr<Engine::Sprite> mainTexture, opacityMask;
    /// Of the stroke, on the pot; and the length of both its ends together.
    float height = 0.08f, width = 0.08f;
    /// Of the brush itself, which stays off the rim and the foot; 0: like the stroke.
    float brushPhysicalHeight = 0;
    /// So far off the surface it touches that.
    float brushTouchPosition = 0;

    PaintLook Look() const { return LookOf(mainTexture, opacityMask); }
    void Describe(Base::Fields& f);
};

/// Paint for a whole band around the pot.
struct PotterColouringAsset : DrawingPatternAsset {
    std::shared_ptr<Engine::Sprite> mainTexture;
    int repeats = 1;

    PaintLook Look() const { return LookOf(mainTexture, nullptr); }
    void Describe(Base::Fields& f);
};

/// A picture that is repeated around the pot.
struct PotterStencilAsset : DrawingPatternAsset {
    enum class RepeatTypes : std::uint8_t { Fixed, AvgRadius };
    friend ENUM_NAMES(RepeatTypes, Fixed, AvgRadius);

    std::shared_ptr<Engine::Sprite> stencil, mask;
    RepeatTypes repeatType = RepeatTypes::Fixed;
    /// How often it goes around, or for which radius it stands once.
    int roundRepeats = 8;
    float repeatRadius = 0.05f;
    /// How many bands it covers.
    int segmentsHeight = 1;
    /// In the uppermost band it goes on over the rim.
    bool drawOnTop = false;
    /// Shifts the picture in its bands, and shows more of it, in shares of its height.
    float bottomOffset = 0, heightAdditive = 0;

    PaintLook Look() const { return LookOf(stencil, mask); }
    int RepeatsAt(float averageRadius) const;
    void Describe(Base::Fields& f);
};

} // namespace QuonMinigames::Potter
