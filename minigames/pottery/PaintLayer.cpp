#include "minigames/pottery/PaintLayer.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/drawing/Texture.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Color;
using Base::Vector2;
using Engine::Texture;

namespace {

int Wrap(int x, int width) { return (x % width + width) % width; }

/// Draws a colour with premultiplied alpha over a pixel.
void Blend(std::uint8_t* pixel, Color over) {
    const float rest = 1 - over.a;
    const float channels[] = {over.r, over.g, over.b, over.a};
    for (int i = 0; i < 4; ++i)
        pixel[i] = static_cast<std::uint8_t>(std::min(channels[i] * 255 + float(pixel[i]) * rest + 0.5f, 255.0f));
}

/// Reads a texture with bilinear filtering; it repeats to the left and right. Colours have premultiplied alpha. Null is
/// white.
Color Sample(const Texture* texture, float u, float v) {
    if (!texture) return Color::White;
    const float x = (u - std::floor(u)) * float(texture->width) - 0.5f, y = v * float(texture->height) - 0.5f;
    const int x0 = Base::Truncate(std::floor(x)), y0 = Base::Truncate(std::floor(y));
    Color sum = Color::Clear;
    for (int i = 0; i < 4; ++i) {
        const int dx = i & 1, dy = i >> 1;
        const float share = (dx ? x - float(x0) : 1 - x + float(x0)) * (dy ? y - float(y0) : 1 - y + float(y0));
        const auto row = std::size_t(std::clamp(y0 + dy, 0, texture->height - 1));
        const auto column = std::size_t(Wrap(x0 + dx, texture->width));
        const auto* p = &texture->Pixels()[(row * std::size_t(texture->width) + column) * 4];
        sum = sum + Color{float(p[0]), float(p[1]), float(p[2]), float(p[3])} * (share / 255);
    }
    return sum;
}

/// Value of `shine` for a dull surface without relief.
constexpr Color Flat{0, 0, 0.5f, 1};

} // namespace

PaintLayer::PaintLayer(int width, int height) : pictures{std::make_shared<Texture>(width, height), nullptr} {
    pictures.paint->repeats = true;
    Keep();
}

PaintLayer::Rows PaintLayer::RowsOf(float fromV, float toV) const {
    const auto row = [&](float v) { return Base::Round(Base::Clamp01(v) * float(pictures.paint->height)); };
    return {row(fromV), std::max(row(toV) - row(fromV), 0)};
}

PaintLayer::Pixels PaintLayer::Change(const Rows& rows, const PaintLook& look) {
    isUsed = true;
    if (look.shine && !pictures.shine) {
        pictures.shine = std::make_shared<Texture>(pictures.paint->width, pictures.paint->height);
        pictures.shine->repeats = true;
        keptShine = pictures.shine->Pixels();
    }
    return {pictures.paint->ChangeRows(rows.first, rows.count).data(),
            pictures.shine ? pictures.shine->ChangeRows(rows.first, rows.count).data() : nullptr};
}

void PaintLayer::BeginStroke() { covered.assign(pictures.paint->Pixels().size() / 4, 0); }

float PaintLayer::Missing(std::size_t pixel, float cover) {
    if (covered.empty()) return cover;
    const float before = float(covered[pixel]) / 255;
    if (cover <= before || before >= 1) return 0;
    covered[pixel] = static_cast<std::uint8_t>(std::min(std::ceil(cover * 255), 255.0f));
    return (cover - before) / (1 - before);
}

void PaintLayer::DrawStroke(Vector2 from, Vector2 to, const Brush& brush, float run) {
    const Vector2 halfSize = brush.halfSize;
    if (halfSize.x <= 0 || halfSize.y <= 0) return;
    // Takes the shorter way around the piece.
    if (to.x - from.x > 0.5f) to.x -= 1;
    if (to.x - from.x < -0.5f) to.x += 1;
    const int across = pictures.paint->width;
    const float width = float(across), height = float(pictures.paint->height);
    const float reach = std::max(brush.cap, 1.0f);
    const int left = Base::Truncate(std::floor((std::min(from.x, to.x) - halfSize.x * reach) * width));
    const int right = Base::Truncate(std::ceil((std::max(from.x, to.x) + halfSize.x * reach) * width));
    const Rows rows = RowsOf(std::min(from.y, to.y) - halfSize.y * reach, std::max(from.y, to.y) + halfSize.y * reach);
    if (rows.count == 0) return;

    // In units of `halfSize`, the brush is a circle.
    const auto inBrushes = [&](Vector2 p) { return Vector2(p.x / halfSize.x, p.y / halfSize.y); };
    const Vector2 start = inBrushes(from), way = inBrushes(to) - start;
    const float length = way.Length();
    const Vector2 ahead = length > 0 ? way / length : Vector2(1, 0);
    const float soft = 1.6f / (halfSize.y * height); // about one and a half pixels
    const PaintLook& look = brush.look;
    const Pixels pixels = Change(rows, look);
    for (int y = 0; y < rows.count; ++y) {
        for (int x = left; x <= right; ++x) {
            const Vector2 own = inBrushes({(float(x) + 0.5f) / width, (float(y + rows.first) + 0.5f) / height}) - start;
            const float along = Base::Dot(own, ahead), side = ahead.x * own.y - ahead.y * own.x;
            const float beyond = std::max({-along, along - length, 0.0f});
            float cover = look.color.a;
            if (look.mask) {
                if (std::abs(side) >= 1 || beyond >= brush.cap) continue;
                // Keeps away from the edges of the mask, because Sample() would repeat it there.
                cover *= Sample(look.mask.get(), std::clamp(beyond / brush.cap, 0.02f, 0.98f), (side + 1) / 2).a;
            } else {
                const float distance = std::sqrt(beyond * beyond + side * side);
                if (distance >= 1) continue;
                cover *= Base::Clamp01((1 - distance) / soft);
            }
            const auto pixel = std::size_t(y + rows.first) * std::size_t(across) + std::size_t(Wrap(x, across));
            cover = cover > 0 ? Missing(pixel, cover) : 0;
            if (cover <= 0) continue;
            const float u = (run + along) / 2, v = (side + 1) / 2;
            const float bristle = Base::Noise(side * 5 + 20, (run + along) * 0.35f + 3);
            const float shade = (0.9f + 0.2f * bristle) * cover;
            const Color paint = Sample(look.texture.get(), u, v);
            const auto at = (std::size_t(y) * std::size_t(across) + std::size_t(Wrap(x, across))) * 4;
            const float there = cover * paint.a;
            Blend(pixels.paint + at,
                  {std::min(paint.r * look.color.r * shade, there), std::min(paint.g * look.color.g * shade, there),
                   std::min(paint.b * look.color.b * shade, there), there});
            if (!pixels.shine) continue;
            const Color shine = look.shine ? Sample(look.shine.get(), u, v) : Flat;
            Blend(pixels.shine + at, {shine.r * there, shine.g * there, shine.b * there, there});
        }
    }
}

void PaintLayer::DrawBand(float fromV, float toV, const Pattern& pattern) {
    const Rows rows = RowsOf(fromV, toV);
    if (rows.count == 0) return;
    const PaintLook& look = pattern.look;
    const Pixels pixels = Change(rows, look);
    const int across = pictures.paint->width;
    const auto column = [&](float u) { return Base::Truncate(Base::Clamp01(u) * float(across)); };
    for (int y = 0; y < rows.count; ++y) {
        const float v = pattern.bottom + pattern.height * (float(y) + 0.5f) / float(rows.count);
        for (int x = column(pattern.start); x < column(pattern.end); ++x) {
            const float u = (float(x) + 0.5f) / float(across) * float(pattern.repeats) + pattern.shift;
            const Color paint = Sample(look.texture.get(), u, v);
            const float share = look.color.a * Sample(look.mask.get(), u, v).a, there = paint.a * share;
            if (there <= 0) continue;
            const auto at = (std::size_t(y) * std::size_t(across) + std::size_t(x)) * 4;
            Blend(pixels.paint + at, {paint.r * look.color.r * share, paint.g * look.color.g * share,
                                      paint.b * look.color.b * share, there});
            if (!pixels.shine) continue;
            const Color shine = look.shine ? Sample(look.shine.get(), u, v) : Flat;
            Blend(pixels.shine + at, {shine.r * there, shine.g * there, shine.b * there, there});
        }
    }
}

void PaintLayer::Highlight(float fromV, float toV, Color color) { DrawBand(fromV, toV, {.look = {.color = color}}); }

float PaintLayer::Coverage(float fromV, float toV) const {
    const Texture& paint = *pictures.paint;
    const Rows rows = RowsOf(fromV, toV);
    const std::size_t first = std::size_t(rows.first) * std::size_t(paint.width);
    const std::size_t count = std::size_t(rows.count) * std::size_t(paint.width);
    std::size_t painted = 0;
    for (std::size_t i = first; i < first + count; ++i) painted += paint.Pixels()[i * 4 + 3] > 127;
    return count ? float(painted) / float(count) : 0;
}

void PaintLayer::Keep() {
    kept = pictures.paint->Pixels();
    if (pictures.shine) keptShine = pictures.shine->Pixels();
}

void PaintLayer::Restore(float fromV, float toV) {
    const Rows rows = RowsOf(fromV, toV);
    if (rows.count == 0) return;
    const auto bring = [&rows](Texture& picture, const std::vector<std::uint8_t>& from) {
        if (from.empty()) return;
        const auto start = std::ptrdiff_t(rows.first) * picture.width * 4;
        std::ranges::copy_n(from.begin() + start, std::ptrdiff_t(rows.count) * picture.width * 4,
                            picture.ChangeRows(rows.first, rows.count).begin());
    };
    bring(*pictures.paint, kept);
    if (pictures.shine) bring(*pictures.shine, keptShine);
}

} // namespace QuonMinigames::Potter
