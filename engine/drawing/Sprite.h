#pragma once

#include "engine/content/AssetField.h"

#include <memory>
#include <string>

namespace Engine {

class Texture;

/// Picture cut from a texture. Everything that shows the picture shares one Sprite.
class Sprite {
public:
    Sprite() = default;
    /// Makes a sprite of a whole texture, with the pivot in the middle.
    explicit Sprite(std::shared_ptr<Texture> texture, float pixelsPerUnit = 100);

    /// Width in pixels of the edges that are not stretched.
    struct Border {
        float left = 0, bottom = 0, right = 0, top = 0;
        friend bool operator==(const Border&, const Border&) = default;
    };

    std::string name;
    /// Null: nothing is drawn.
    std::shared_ptr<Texture> texture;
    /// Place in the texture, in pixels from the lower left corner.
    Base::Rect rectangle;
    /// Size of the picture in pixels, and position of `rectangle` in it: atlases leave out empty edges.
    Base::Vector2 pixelSize, trimmed;
    /// Point of the picture, from 0 to 1, that is at the object's position.
    Base::Vector2 pivot{0.5f, 0.5f};
    Border border;
    float pixelsPerUnit = 100;

    /// Size in units of the world.
    Base::Vector2 Size() const { return pixelSize / pixelsPerUnit; }
    bool IsSliced() const { return border != Border(); }
    /// Converts a point of the picture, in pixels, to a point of the texture, from 0 to 1.
    Base::Vector2 TexturePoint(Base::Vector2 pixel) const;
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<Engine::Sprite>> : Engine::AssetField<Engine::Sprite> {};
