/*
 * Draws one texture over a part of another or of the screen, as a single white rectangle in a view
 * of size 1 by 1. Blurred() chains such draws through borrowed textures, each reading the result
 * of the one before. It switches the caller's material between two variants, and leaves both off.
 */
#include "engine/drawing/ImageEffect.h"

#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Shape.h"

#include <algorithm>

namespace Engine {

void ImageEffect::Blit(const Texture& source, const Surface& destination, const Material& material) {
    constexpr Base::Rect unitRect{0, 0, 1, 1};
    View view = View::Overlay({1, 1});
    view.pixels = destination.part;
    Painter painter(view);
    Shape& shape = painter.NewShape();
    shape.AddRect(unitRect, unitRect, Base::Color::White);
    ShaderValues values;
    values.SetInt("_BlendDst", 0); // replaces what is behind
    painter.Draw(shape.vertices, shape.triangles, &source, material, &values);
    const Drawing& drawing = App().drawing;
    drawing.Device()->Draw(painter, destination.texture, Clear::Nothing, {}, drawing.forAllShaders);
}

std::shared_ptr<Texture> ImageEffect::Blurred(std::shared_ptr<Texture> picture, int steps, Material& material) {
    const int width = picture->width, height = picture->height;
    // The limit of 1 keeps a narrow picture from reaching size 0.
    const auto draw = [&](int halvings, ShaderName keyword) {
        auto target = App().drawing.Device()->Borrow(std::max(width >> halvings, 1), std::max(height >> halvings, 1));
        material.SetKeyword(keyword, true);
        Blit(*picture, *target, material);
        material.SetKeyword(keyword, false);
        picture = std::move(target);
    };
    // Halves the picture several times, and doubles it again: that blurs widely with few pixels.
    for (int i = 1; i <= steps; ++i) draw(i, "_BLUR_DOWN");
    // Two steps on 100 by 60 pixels go down to 50 by 30 and 25 by 15, then up to 50 by 30 and 100
    // by 60. With 0 steps the picture is returned as it came.
    for (int i = steps; i-- > 0;) draw(i, "_BLUR_UP");
    return picture;
}

} // namespace Engine
