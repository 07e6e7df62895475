#pragma once

#include "engine/drawing/Texture.h"
#include "engine/scene/Component.h"

namespace Engine {

class Material;

/// Makes another picture of what the camera on its object has drawn, before anyone sees it. Several do so in the order
/// in which they stand there. What lies over all cameras stays as it is.
class ImageEffect : public Component {
public:
    /// Where a picture is drawn to: a part of a texture or, without one, of the screen, in pixels.
    struct Surface {
        const Texture* texture;
        Base::Rect part;

        Surface(const Texture* texture, const Base::Rect& part) : texture(texture), part(part) {}
        Surface(const Texture& whole) : Surface(&whole, {0, 0, float(whole.width), float(whole.height)}) {}
    };

    /// What would change nothing now costs nothing.
    virtual bool IsNeeded() const { return true; }
    /// The destination shows the source until something else is drawn there.
    virtual void Process(const std::shared_ptr<Texture>& source, const Surface& destination) = 0;

    /// Stretches a picture over a surface, in place of what was there. For pictures in between, the device lends
    /// targets.
    static void Blit(const Texture& source, const Surface& destination, const Material& material);
    /// The picture out of focus: each further step doubles how far. The material's shader is "Bloom".
    static std::shared_ptr<Texture> Blurred(std::shared_ptr<Texture> picture, int steps, Material& material);
};

} // namespace Engine
