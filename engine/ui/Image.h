#pragma once

#include "base/EnumNames.h"
#include "engine/ui/Graphic.h"

namespace Engine {

class SceneObject;
class Sprite;

/// Begins to read the pictures of all images below an object or a template from their files, so that it can be shown
/// without a delay.
void ReadPicturesAhead(const SceneObject& object);

/// Edge from which a partly shown image is filled.
enum class FillFrom : std::uint8_t { Left, Right, Bottom, Top };
ENUM_NAMES(FillFrom, Left, Right, Bottom, Top);

/// Shows a sprite, or a plain rectangle if it has none.
class Image : public Graphic {
public:
    enum class Kind : std::uint8_t {
        Simple,
        Sliced, // the border keeps its size, the middle is stretched
        Filled, // only a part is shown, along an axis
        Round,  // only a part is shown, like a sector of a clock face
    };
    friend ENUM_NAMES(Kind, Simple, Sliced, Filled, Round);

    const std::shared_ptr<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(std::shared_ptr<Sprite> value);
    /// Sets a sprite that is shown instead of GetSprite(), unless null. Used by the Control that shows its state by
    /// this image.
    void SetStateSprite(std::shared_ptr<Sprite> value);

    Kind GetKind() const { return kind; }
    void SetKind(Kind value);

    /// Part of a Filled or Round image that is shown, from 0 to 1.
    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float value);
    void SetFill(Kind filledOrRound, FillFrom from, bool clockwise = true);

    /// Whether the sprite keeps its proportions inside the rectangle.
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

/// Shows a texture, or a part of it.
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
    Base::Rect area{0, 0, 1, 1}; // shown part of the texture; {0, 0, 1, 1} is all of it
};

} // namespace Engine
