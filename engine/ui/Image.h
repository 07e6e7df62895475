#pragma once

#include "base/EnumNames.h"
#include "engine/ui/Graphic.h"

namespace Engine {

class Sprite;

/// Where a picture that is only partly shown begins.
enum class FillFrom : std::uint8_t { Left, Right, Bottom, Top };
ENUM_NAMES(FillFrom, Left, Right, Bottom, Top);

/// Shows a sprite; without one, a plain rectangle.
class Image : public Graphic {
public:
    enum class Kind : std::uint8_t {
        Simple,
        Sliced, // the border keeps its size, the middle is stretched
        Filled, // shown up to an amount, along an axis
        Round,  // shown up to an amount, like a clock
    };
    friend ENUM_NAMES(Kind, Simple, Sliced, Filled, Round);

    const std::shared_ptr<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(std::shared_ptr<Sprite> value);
    /// Stands in for the sprite, until it is set to none.
    void SetStateSprite(std::shared_ptr<Sprite> value);

    Kind GetKind() const { return kind; }
    void SetKind(Kind value);

    /// From 0 to 1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);
    void SetFill(Kind filledOrRound, FillFrom from, bool clockwise = true);

    /// Lets the picture keep its proportions inside the rectangle.
    void SetKeepsAspect(bool value);

    SizeWish Wish(Axis axis) const override;

    void Describe(Base::Fields& f) override;

protected:
    void Build(std::vector<Part>& parts) const override;

private:
    void BuildRound(Shape& shape, const Sprite* shown, Base::Rect rect) const;

    const Sprite* Shown() const { return stateSprite ? stateSprite.get() : sprite.get(); }

    std::shared_ptr<Sprite> sprite, stateSprite;
    Kind kind = Kind::Simple;
    FillFrom fillFrom = FillFrom::Left;
    bool clockwise = true, keepsAspect = false;
    float fillAmount = 1;
};

/// Shows a part of a texture.
class TextureImage final : public Graphic {
public:
    const std::shared_ptr<Texture>& GetTexture() const { return texture; }
    void SetTexture(std::shared_ptr<Texture> value);

    void Describe(Base::Fields& f) override;

protected:
    void Build(std::vector<Part>& parts) const override;
    void CopiedFrom(const Component& original) override;

private:
    std::shared_ptr<Texture> texture;
    Base::Rect area{0, 0, 1, 1}; // in shares of the texture; it may reach beyond
};

} // namespace Engine
