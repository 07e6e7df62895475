#include "engine/drawing/ImageEffect.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Shape.h"

namespace Engine {

void ImageEffect::Blit(const Texture& source, const Surface& destination, const Material& material) {
    constexpr Base::Rect whole{0, 0, 1, 1};
    View view = View::Overlay({1, 1});
    view.pixels = destination.part;
    Painter painter(view);
    Shape& shape = painter.NewShape();
    shape.AddRect(whole, whole, Base::Color::White);
    ShaderValues own;
    own.SetInt("_BlendDst", 0); // nothing shines through
    painter.Draw(shape.vertices, shape.triangles, &source, material, &own);
    const Drawing& drawing = App().drawing;
    drawing.Device()->Draw(painter, destination.texture, Clear::Nothing, {}, drawing.forAllShaders);
}

} // namespace Engine
