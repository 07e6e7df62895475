#include "engine/drawing/PictureStrip.h"

#include <algorithm>

namespace Engine {

void PutPart(const Texture& picture, Base::Rect part, Texture& sheet, Base::Rect place) {
    const float step = part.height / place.height;
    const int samples = std::max(static_cast<int>(step), 1);
    const auto at = [step](float from, int pixel, int sample) {
        return static_cast<int>(from + static_cast<float>(pixel) * step) + sample;
    };
    for (int y = 0; y < static_cast<int>(place.height); ++y)
        for (int x = 0; x < static_cast<int>(place.width); ++x) {
            Base::Color mean(0, 0, 0, 0);
            for (int i = 0; i < samples * samples; ++i)
                mean = mean + picture.Pixel(at(part.x, x, i % samples), at(part.y, y, i / samples));
            sheet.SetPixel(static_cast<int>(place.x) + x, static_cast<int>(place.y) + y,
                           mean * (1.0f / static_cast<float>(samples * samples)));
        }
}

void PictureStrip::Add(const Texture& picture) {
    constexpr int gap = 4, mostInRow = 8, sheetWidth = 2250;
    const int columns = std::min(count, mostInRow), rows = (count + columns - 1) / columns;
    const int shrink = std::max(1, picture.width * columns / sheetWidth);
    const int width = picture.width / shrink + gap, height = picture.height / shrink + gap;
    if (!sheet) sheet = std::make_unique<Texture>(width * columns, height * rows);
    if (added == count) return;
    const Base::Rect place{static_cast<float>(added % columns * width),
                           static_cast<float>((rows - 1 - added / columns) * height), static_cast<float>(width - gap),
                           static_cast<float>(height - gap)};
    const auto scale = static_cast<float>(shrink);
    PutPart(picture, {0, 0, place.width * scale, place.height * scale}, *sheet, place);
    ++added;
}

} // namespace Engine
