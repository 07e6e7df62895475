#include "minigames/pottery/PaintLayer.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/drawing/Texture.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Color;
using Base::Vector2;

namespace {

/// Lays a colour, which is multiplied by its alpha, over a pixel.
void Blend(std::uint8_t* pixel, Color over) {
    const float rest = 1 - over.a;
    const float channels[] = {over.r, over.g, over.b, over.a};
    for (int i = 0; i < 4; ++i)
        pixel[i] = static_cast<std::uint8_t>(std::min(channels[i] * 255 + float(pixel[i]) * rest + 0.5f, 255.0f));
}

int Wrap(int x, int width) { return (x % width + width) % width; }

} // namespace

PaintLayer::PaintLayer(int width, int height) : picture(std::make_shared<Engine::Texture>(width, height)) {
    picture->repeats = true;
    Keep();
}

PaintLayer::Rows PaintLayer::RowsOf(float fromV, float toV) const {
    const auto row = [&](float v) { return Base::Round(Base::Clamp01(v) * float(picture->height)); };
    return {row(fromV), std::max(row(toV) - row(fromV), 0)};
}

void PaintLayer::DrawStroke(Vector2 from, Vector2 to, Vector2 halfSize, Color color, float run) {
    if (halfSize.x <= 0 || halfSize.y <= 0) return;
    isUsed = true;
    // The short way around.
    if (to.x - from.x > 0.5f) to.x -= 1;
    if (to.x - from.x < -0.5f) to.x += 1;
    const float width = float(picture->width), height = float(picture->height);
    const int left = Base::Truncate(std::floor((std::min(from.x, to.x) - halfSize.x) * width));
    const int right = Base::Truncate(std::ceil((std::max(from.x, to.x) + halfSize.x) * width));
    const Rows rows = RowsOf(std::min(from.y, to.y) - halfSize.y, std::max(from.y, to.y) + halfSize.y);
    if (rows.count == 0) return;

    // In brush sizes the brush is a circle.
    const auto inBrushes = [&](Vector2 p) { return Vector2(p.x / halfSize.x, p.y / halfSize.y); };
    const Vector2 start = inBrushes(from), way = inBrushes(to) - start;
    const float length = Base::Dot(way, way);
    const Vector2 ahead = length > 0 ? way / std::sqrt(length) : Vector2(1, 0);
    const float soft = 1.6f / (halfSize.y * height); // a pixel and a half
    auto* pixels = picture->ChangeRows(rows.first, rows.count).data();
    for (int y = 0; y < rows.count; ++y) {
        for (int x = left; x <= right; ++x) {
            const Vector2 point = inBrushes({(float(x) + 0.5f) / width, (float(y + rows.first) + 0.5f) / height});
            const Vector2 own = point - start;
            const float along = length > 0 ? Base::Clamp01(Base::Dot(own, way) / length) : 0;
            const float distance = (own - way * along).Length();
            if (distance >= 1) continue;
            const float side = ahead.x * own.y - ahead.y * own.x;
            const float bristle = Base::Noise(side * 5 + 20, (run + Base::Dot(own, ahead)) * 0.35f + 3);
            const float cover = Base::Clamp01((1 - distance) / soft) * color.a;
            const float shade = (0.9f + 0.2f * bristle) * cover;
            Blend(pixels + (std::size_t(y) * std::size_t(picture->width) + std::size_t(Wrap(x, picture->width))) * 4,
                  {std::min(color.r * shade, cover), std::min(color.g * shade, cover), std::min(color.b * shade, cover),
                   cover});
        }
    }
}

void PaintLayer::DrawBand(float fromV, float toV, const Pattern& pattern) {
    const Rows rows = RowsOf(fromV, toV);
    if (rows.count == 0) return;
    isUsed = true;
    auto* pixels = picture->ChangeRows(rows.first, rows.count).data();
    const Engine::Texture* texture = pattern.texture;
    const auto sample = [&](float u, float v) {
        if (!texture) return Color::White;
        const float x = (u - std::floor(u)) * float(texture->width) - 0.5f, y = v * float(texture->height) - 0.5f;
        const int x0 = Base::Truncate(std::floor(x)), y0 = Base::Truncate(std::floor(y));
        Color sum = Color::Clear;
        for (int i = 0; i < 4; ++i) {
            const int dx = i & 1, dy = i >> 1;
            const float share = (dx ? x - float(x0) : 1 - x + float(x0)) * (dy ? y - float(y0) : 1 - y + float(y0));
            const auto row = std::size_t(std::clamp(y0 + dy, 0, texture->height - 1));
            const auto* p =
                &texture
                     ->Pixels()[(row * std::size_t(texture->width) + std::size_t(Wrap(x0 + dx, texture->width))) * 4];
            sum = sum + Color{float(p[0]), float(p[1]), float(p[2]), float(p[3])} * (share / 255);
        }
        return sum;
    };
    const auto column = [&](float u) { return Base::Truncate(Base::Clamp01(u) * float(picture->width)); };
    const Color tint = pattern.color * pattern.color.a;
    for (int y = 0; y < rows.count; ++y) {
        const float v = pattern.bottom + pattern.height * (float(y) + 0.5f) / float(rows.count);
        for (int x = column(pattern.start); x < column(pattern.end); ++x) {
            const Color color =
                sample((float(x) + 0.5f) / float(picture->width) * float(pattern.repeats) + pattern.shift, v);
            if (color.a <= 0) continue;
            Blend(pixels + (std::size_t(y) * std::size_t(picture->width) + std::size_t(x)) * 4,
                  {color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * pattern.color.a});
        }
    }
}

void PaintLayer::Highlight(float fromV, float toV) { DrawBand(fromV, toV, {.color = {1, 1, 0.85f, 0.4f}}); }

float PaintLayer::Coverage(float fromV, float toV) const {
    const Rows rows = RowsOf(fromV, toV);
    const std::size_t first = std::size_t(rows.first) * std::size_t(picture->width);
    const std::size_t count = std::size_t(rows.count) * std::size_t(picture->width);
    std::size_t painted = 0;
    for (std::size_t i = first; i < first + count; ++i) painted += picture->Pixels()[i * 4 + 3] > 127;
    return count ? float(painted) / float(count) : 0;
}

void PaintLayer::Keep() { kept = picture->Pixels(); }

void PaintLayer::Restore(float fromV, float toV) {
    const Rows rows = RowsOf(fromV, toV);
    if (rows.count == 0) return;
    const auto start = std::size_t(rows.first) * std::size_t(picture->width) * 4;
    std::ranges::copy_n(kept.begin() + std::ptrdiff_t(start), std::ptrdiff_t(rows.count) * picture->width * 4,
                        picture->ChangeRows(rows.first, rows.count).begin());
}

} // namespace QuonMinigames::Potter
