#include "engine/drawing/PictureStrip.h"

#include <algorithm>

namespace Engine {

static void Put(const Texture& picture, int shrink, Texture& sheet, int left, int bottom) {
    for (int y = 0; y < picture.height / shrink; ++y)
        for (int x = 0; x < picture.width / shrink; ++x) {
            Base::Color mean(0, 0, 0, 0);
            for (int i = 0; i < shrink * shrink; ++i)
                mean = mean + picture.Pixel(x * shrink + i % shrink, y * shrink + i / shrink);
            sheet.SetPixel(left + x, bottom + y, mean * (1.0f / static_cast<float>(shrink * shrink)));
        }
}

void PictureStrip::Add(const Texture& picture) {
    constexpr int gap = 4, mostInRow = 8, sheetWidth = 2250;
    const int columns = std::min(count, mostInRow), rows = (count + columns - 1) / columns;
    const int shrink = std::max(1, picture.width * columns / sheetWidth);
    const int width = picture.width / shrink + gap, height = picture.height / shrink + gap;
    if (!sheet) sheet = std::make_unique<Texture>(width * columns, height * rows);
    if (added == count) return;
    Put(picture, shrink, *sheet, added % columns * width, (rows - 1 - added / columns) * height);
    ++added;
}

} // namespace Engine
