#pragma once

#include "engine/drawing/Texture.h"
#include "engine/scene/Component.h"

namespace Engine {

class Material;

/// Changes what the camera on its object has drawn, before the player sees it. Several effects are applied in the order
/// of the components. Canvases that are drawn over everything are not changed.
class ImageEffect : public Component {
public:
    /// Place to draw to: a part of a texture or, if that is null, of the screen, in pixels.
    struct Surface {
        const Texture* texture;
        Base::Rect part;

        Surface(const Texture* texture, const Base::Rect& part) : texture(texture), part(part) {}
        Surface(const Texture& target) : Surface(&target, {0, 0, float(target.width), float(target.height)}) {}
    };

    /// False while the effect would change nothing. It costs no time then.
    virtual bool IsNeeded() const { return true; }
    /// Draws the changed picture. `source` is a copy of what the destination shows at first.
    virtual void Process(const std::shared_ptr<Texture>& source, const Surface& destination) = 0;

    /// Draws a texture over a whole surface, and replaces what was there. GraphicsDevice::Borrow() lends textures for
    /// intermediate results.
    static void Blit(const Texture& source, const Surface& destination, const Material& material);
    /// Returns the picture blurred. Each further step doubles the radius. The shader of the material must be "Bloom".
    static std::shared_ptr<Texture> Blurred(std::shared_ptr<Texture> picture, int steps, Material& material);
};

} // namespace Engine
