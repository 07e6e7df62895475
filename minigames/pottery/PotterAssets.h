#pragma once

#include "base/EnumNames.h"
#include "engine/drawing/Sprite.h"

#include <vector>

namespace QuonMinigames::Potter {

/// What the surface of a pot is like: wet clay, fired clay, a glaze.
struct FinalPotMaterialAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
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
    /// Where the painting begins, by the height of the pot: the lowest pot has the highest one, so that nothing on it
    /// looks squeezed.
    std::vector<float> uvs;

    float CalculateMinUV(float potHeight, float minHeight, float maxHeight) const;
    void Describe(Base::Fields& f);
};

/// A brush with its paint.
struct PotterBrushAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    Base::Color color;
    /// Of the stroke, on the pot.
    float height = 0.08f;
    void Describe(Base::Fields& f) { f("id", id)("icon", icon)("color", color)("height", height); }
};

/// Paint for a whole band around the pot.
struct PotterColouringAsset {
    std::string id;
    std::shared_ptr<Engine::Sprite> icon;
    std::shared_ptr<Engine::Sprite> mainTexture;
    Base::Color color;
    int repeats = 1;
    void Describe(Base::Fields& f) {
        f("id", id)("icon", icon)("mainTexture", mainTexture)("color", color)("repeats", repeats);
    }
};

/// A picture that is repeated around the pot.
struct PotterStencilAsset {
    enum class RepeatTypes : std::uint8_t { Fixed, AvgRadius };
    friend ENUM_NAMES(RepeatTypes, Fixed, AvgRadius);

    std::string id;
    std::shared_ptr<Engine::Sprite> icon, stencil;
    Base::Color color;
    RepeatTypes repeatType = RepeatTypes::Fixed;
    /// How often it goes around, or for which radius it stands once.
    int roundRepeats = 8;
    float repeatRadius = 0.05f;
    /// How many bands it covers.
    int segmentsHeight = 1;

    int RepeatsAt(float averageRadius) const;
    void Describe(Base::Fields& f);
};

} // namespace QuonMinigames::Potter
