#pragma once

#include "engine/drawing/Texture.h"

#include <memory>

namespace Engine {

/// A part of a picture, shrunk to the height of its place on a sheet.
void PutPart(const Texture& picture, Base::Rect part, Texture& sheet, Base::Rect place);

/// Small copies of pictures on one sheet, for whoever wants to see how something moves. The fewer there are, the larger
/// they get.
class PictureStrip {
public:
    explicit PictureStrip(int count) : count(count) {}
    void Add(const Texture& picture);
    /// Null before the first one.
    const Texture* Sheet() const { return sheet.get(); }

private:
    int count, added = 0;
    std::unique_ptr<Texture> sheet;
};

} // namespace Engine
