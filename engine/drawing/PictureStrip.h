#pragma once

#include "engine/drawing/Texture.h"

#include <memory>

namespace Engine {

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
