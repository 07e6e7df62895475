#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "minigames/pottery/PaintLayer.h"

namespace QuonMinigames::Potter {

/// Look of a surface.
struct PotSurface {
    Base::Color color{0.72f, 0.45f, 0.33f, 1};
    /// Texture, and how often it is repeated around the piece and upwards; none = plain.
    std::shared_ptr<Engine::Sprite> pattern;
    Base::Vector2 patternRepeats{2, 1};
    /// 0 is dull, 1 like glass.
    float glossiness = 0.1f;
    /// 0 is opaque, 1 is clear.
    float transparency = 0;
    /// Multiplies the colour where the surface is still rough, as for the bark of wood.
    Base::Color roughColor;
    /// Strength of the grooves that fingers have left; 0 = none.
    float rings = 0.5f;
    void Describe(Base::Fields& f) {
        FIELDS(f, color, pattern, patternRepeats, glossiness, transparency, roughColor, rings);
    }
};

/// Material of a piece, such as wet clay, fired clay or a glaze.
struct FinalPotMaterialAsset : PotSurface {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    /// Possible texture coordinates v for the foot of the piece. The lowest piece gets the largest one, so that its
    /// paint isn't compressed.
    std::vector<float> uvs;
    /// Surfaces of handles, and of the piece in pictures for the rooms; none = like this material.
    std::optional<PotSurface> handleMaterial, renderMaterial;
    /// How the material runs down over the old one: progress over seconds; none = default. The old one disappears with
    /// `hideCurve`; none = `showCurve`. `fastSwitchingMask` shapes the running edge: light parts are ahead.
    Base::Curve showCurve, hideCurve;
    std::shared_ptr<Engine::Sprite> fastSwitchingMask;

    PotSurface HandleSurface() const {
        return handleMaterial ? *handleMaterial : PotSurface{.color = color, .glossiness = 0.8f};
    }
    float CalculateMinUV(float potHeight, float minHeight, float maxHeight) const;
    void Describe(Base::Fields& f);
};

/// Texture for another property of a paint than its colour. "_MetallicGlossMap": red = glossiness, green = metal.
/// "_BumpMap": relief; medium grey is flat, lighter parts stand out.
struct AdditionalTexture {
    std::string textureName;
    std::shared_ptr<Engine::Sprite> texture;
    /// Material that draws the texture into another one before use; none = the texture is used unchanged.
    std::shared_ptr<Engine::Material> customBlitMaterial;
    void Describe(Base::Fields& f);
};

/// Base of all paints.
struct DrawingPatternAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Base::Color color;
    std::vector<AdditionalTexture> additionalTextures;

    void Describe(Base::Fields& f) { FIELDS(f, id, icon, color, additionalTextures); }

protected:
    PaintLook LookOf(const std::shared_ptr<Engine::Sprite>& texture, const std::shared_ptr<Engine::Sprite>& mask) const;
};

/// Brush with its paint.
struct PotterBrushAsset : DrawingPatternAsset {
    /// Texture of the stroke, and mask for its ends: the left edge of the mask joins the stroke, the right one is the
    /// tip.
    std::shared_ptr<Engine::Sprite> mainTexture, opacityMask;
    /// Height of the stroke on the piece, and length of both its ends together.
    float height = 0.08f, width = 0.08f;
    /// Height of the brush itself, which stays between foot and rim; 0 = `height`.
    float brushPhysicalHeight = 0;
    /// Distance from the surface at which the brush already touches the piece.
    float brushTouchPosition = 0;

    PaintLook Look() const { return LookOf(mainTexture, opacityMask); }
    void Describe(Base::Fields& f);
};

/// Paint for a whole band around the piece.
struct PotterColouringAsset : DrawingPatternAsset {
    std::shared_ptr<Engine::Sprite> mainTexture;
    int repeats = 1;

    PaintLook Look() const { return LookOf(mainTexture, nullptr); }
    void Describe(Base::Fields& f);
};

/// Picture that is repeated around the piece.
struct PotterStencilAsset : DrawingPatternAsset {
    enum class RepeatTypes : std::uint8_t { Fixed, AvgRadius };
    friend ENUM_NAMES(RepeatTypes, Fixed, AvgRadius);

    std::shared_ptr<Engine::Sprite> stencil, mask;
    RepeatTypes repeatType = RepeatTypes::Fixed;
    /// Fixed: number of pictures around the piece. AvgRadius: one picture per `repeatRadius` of the piece's average
    /// radius.
    int roundRepeats = 8;
    float repeatRadius = 0.05f;
    /// Number of bands that the picture covers.
    int segmentsHeight = 1;
    /// True: in the topmost band the picture continues over the rim.
    bool drawOnTop = false;
    /// Each band shows its own part of the picture. These values move that part upwards, and make it higher, in
    /// fractions of the picture's height.
    float bottomOffset = 0, heightAdditive = 0;

    PaintLook Look() const { return LookOf(stencil, mask); }
    int RepeatsAt(float averageRadius) const;
    void Describe(Base::Fields& f);
};

} // namespace QuonMinigames::Potter
