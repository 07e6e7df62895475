#pragma once

#include "engine/drawing/Texture.h"

#include <memory>

namespace Engine {

/// Copies a part of a picture to a sheet, scaled to the height of `target`.
void PutPart(const Texture& picture, Base::Rect part, Texture& sheet, Base::Rect target);

/// Puts small copies of pictures on one sheet, so that developers can see how something moves. The fewer pictures, the
/// larger they are.
class PictureStrip {
public:
    explicit PictureStrip(int count) : count(count) {}
    void Add(const Texture& picture);
    /// Null before the first Add().
    const Texture* Sheet() const { return sheet.get(); }

private:
    int count, added = 0;
    std::unique_ptr<Texture> sheet;
};

} // namespace Engine
