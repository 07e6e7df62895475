/*
 * Shrinks pictures by averaging blocks of pixels and lays them out in rows on one sheet, which the
 * first Add() creates.
 */
#include "engine/drawing/PictureStrip.h"

#include <algorithm>

namespace Engine {

void PutPart(const Texture& picture, Base::Rect part, Texture& sheet, Base::Rect target) {
    // Source pixels per target pixel, used for both directions. A step of 3 averages 3 x 3 pixels;
    // below 2, a single one is taken.
    const float step = part.height / target.height;
    const int samples = std::max(static_cast<int>(step), 1);
    const auto at = [step](float from, int pixel, int sample) {
        return static_cast<int>(from + static_cast<float>(pixel) * step) + sample;
    };
    for (int y = 0; y < static_cast<int>(target.height); ++y)
        for (int x = 0; x < static_cast<int>(target.width); ++x) {
            Base::Color mean(0, 0, 0, 0);
            for (int i = 0; i < samples * samples; ++i)
                mean = mean + picture.Pixel(at(part.x, x, i % samples), at(part.y, y, i / samples));
            sheet.SetPixel(static_cast<int>(target.x) + x, static_cast<int>(target.y) + y,
                           mean * (1.0f / static_cast<float>(samples * samples)));
        }
}

void PictureStrip::Add(const Texture& picture) {
    constexpr int gap = 4, maxPerRow = 8, sheetWidth = 2250;
    // A count of 10 gives 8 columns and (10 + 7) / 8 = 2 rows.
    const int columns = std::min(count, maxPerRow), rows = (count + columns - 1) / columns;
    // With 8 columns, a width of 1000 gives 8000 / 2250 = 3, so cells are 333 + 4 wide. All
    // pictures need the same size, as the sheet is measured by the first.
    const int shrink = std::max(1, picture.width * columns / sheetWidth);
    const int width = picture.width / shrink + gap, height = picture.height / shrink + gap;
    if (!sheet) sheet = std::make_unique<Texture>(width * columns, height * rows);
    if (added == count) return;
    const Base::Rect target{static_cast<float>(added % columns * width),
                            static_cast<float>((rows - 1 - added / columns) * height), static_cast<float>(width - gap),
                            static_cast<float>(height - gap)};
    const auto scale = static_cast<float>(shrink);
    PutPart(picture, {0, 0, target.width * scale, target.height * scale}, *sheet, target);
    ++added;
}

} // namespace Engine
