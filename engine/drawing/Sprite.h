#pragma once

#include "engine/content/AssetField.h"

#include <memory>
#include <string>

namespace Engine {

class Texture;

/// A picture cut from a texture. It is shared by all that show it.
class Sprite {
public:
    Sprite() = default;
    /// The whole of a texture, with the pivot in the middle.
    explicit Sprite(std::shared_ptr<Texture> texture, float pixelsPerUnit = 100);

    /// How far the parts that are not stretched reach in from each edge, in pixels.
    struct Border {
        float left = 0, bottom = 0, right = 0, top = 0;
        friend bool operator==(const Border&, const Border&) = default;
    };

    std::string name;
    /// None: nothing is drawn.
    std::shared_ptr<Texture> texture;
    /// Where it stands in the texture, in pixels from the lower left corner.
    Base::Rect rectangle;
    /// The size of the picture in pixels, and where the rectangle stands in it: empty edges are not kept in atlases.
    Base::Vector2 pixelSize, trimmed;
    /// The point that stands on the object's position, as shares of the size.
    Base::Vector2 pivot{0.5f, 0.5f};
    Border border;
    float pixelsPerUnit = 100;

    /// In units of the world.
    Base::Vector2 Size() const { return pixelSize / pixelsPerUnit; }
    bool IsSliced() const { return border != Border(); }
    /// The point of the texture, in 0 to 1, for a point of the picture in pixels.
    Base::Vector2 TexturePoint(Base::Vector2 pixel) const;
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Sprite>> : Engine::AssetField<Engine::Sprite> {};
