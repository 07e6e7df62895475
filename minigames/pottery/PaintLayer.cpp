/*
 * Rasterises strokes and bands into a paint texture, and into a second one for shine that is
 * created when a look first needs it. Drawing turns a range of heights into texture rows, opens
 * them for writing, samples the look at each pixel and blends it in with premultiplied alpha. The
 * pixels of a stroke also pass through a record of what it has covered, which BeginStroke()
 * resets. Whatever should survive Restore() must be stored with Keep() first.
 */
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

// The remainder of a negative number is negative in C++, hence the second step: for width 8, -1
// gives -1 + 8 = 7.
int Wrap(int x, int width) { return (x % width + width) % width; }

/// Draws a colour with premultiplied alpha over a pixel.
void Blend(std::uint8_t* pixel, Color over) {
    const float rest = 1 - over.a;
    const float channels[] = {over.r, over.g, over.b, over.a};
    // The colour already contains its alpha, so only the old pixel is scaled: alpha 0.5 over a
    // byte of 200 gives 127.5 + 100, stored as 228. The limit keeps the value within a byte.
    for (int i = 0; i < 4; ++i)
        pixel[i] = static_cast<std::uint8_t>(std::min(channels[i] * 255 + float(pixel[i]) * rest + 0.5f, 255.0f));
}

/// Reads a texture with bilinear filtering; it repeats to the left and right. Colours have premultiplied alpha. Null is
/// white.
Color Sample(const Texture* texture, float u, float v) {
    if (!texture) return Color::White;
    // Pixel centres lie at halves. With width 8, u = 0 gives x = -0.5, an equal mix of columns 7
    // and 0, so the seam is smooth. Rows are clamped instead.
    const float x = (u - std::floor(u)) * float(texture->width) - 0.5f, y = v * float(texture->height) - 0.5f;
    const int x0 = Base::Truncate(std::floor(x)), y0 = Base::Truncate(std::floor(y));
    Color sum = Color::Clear;
    for (int i = 0; i < 4; ++i) {
        const int dx = i & 1, dy = i >> 1;
        const float weight = (dx ? x - float(x0) : 1 - x + float(x0)) * (dy ? y - float(y0) : 1 - y + float(y0));
        const auto row = std::size_t(std::clamp(y0 + dy, 0, texture->height - 1));
        const auto column = std::size_t(Wrap(x0 + dx, texture->width));
        const auto* p = &texture->Pixels()[(row * std::size_t(texture->width) + column) * 4];
        sum = sum + Color{float(p[0]), float(p[1]), float(p[2]), float(p[3])} * (weight / 255);
    }
    return sum;
}

/// Draws the shine of a look over a pixel. Null is a dull surface without relief.
void BlendShine(std::uint8_t* pixel, const Texture* shine, float u, float v, float alpha) {
    constexpr Color flat{0, 0, 0.5f, 1};
    const Color value = shine ? Sample(shine, u, v) : flat;
    Blend(pixel, {value.r * alpha, value.g * alpha, value.b * alpha, alpha});
}

} // namespace

PaintLayer::PaintLayer(int width, int height) : textures{std::make_shared<Texture>(width, height), nullptr} {
    textures.paint->repeats = true;
    Keep();
}

// Both ends are rounded alike, so adjoining bands neither overlap nor leave a gap. At height 256,
// 0.25 to 0.5 gives 64 rows from row 64. A reversed range gives none.
PaintLayer::Rows PaintLayer::RowsOf(float fromV, float toV) const {
    const auto row = [&](float v) { return Base::Round(Base::Clamp01(v) * float(textures.paint->height)); };
    return {row(fromV), std::max(row(toV) - row(fromV), 0)};
}

PaintLayer::Pixels PaintLayer::ChangePixels(const Rows& rows, const PaintLook& look) {
    isUsed = true;
    if (look.shine && !textures.shine) {
        textures.shine = std::make_shared<Texture>(textures.paint->width, textures.paint->height);
        textures.shine->repeats = true;
        // Kept before anything is drawn on it, so that Restore() can also remove shine that was
        // added after the last Keep().
        keptShine = textures.shine->Pixels();
    }
    // The pointers start at the first of these rows, not at the top of the texture, so callers
    // index from there.
    return {textures.paint->ChangeRows(rows.first, rows.count).data(),
            textures.shine ? textures.shine->ChangeRows(rows.first, rows.count).data() : nullptr};
}

void PaintLayer::BeginStroke() { covered.assign(textures.paint->Pixels().size() / 4, 0); }

// Solves 1 - (1 - before) * (1 - result) = cover. If 0.5 is there and 0.75 is wanted, another
// layer of 0.5 is needed.
float PaintLayer::AddCover(std::size_t pixel, float cover) {
    if (covered.empty()) return cover;
    const float before = float(covered[pixel]) / 255;
    if (cover <= before || before >= 1) return 0;
    // Rounded up, so that the same cover on the next call adds nothing. Rounding down would leave
    // a remainder to be painted again and again.
    covered[pixel] = static_cast<std::uint8_t>(std::min(std::ceil(cover * 255), 255.0f));
    return (cover - before) / (1 - before);
}

void PaintLayer::DrawStroke(Vector2 from, Vector2 to, const Brush& brush, float strokeLength) {
    const Vector2 halfSize = brush.halfSize;
    if (halfSize.x <= 0 || halfSize.y <= 0) return;
    // Takes the shorter way around the piece.
    if (to.x - from.x > 0.5f) to.x -= 1;
    // From 0.9 to 0.1, the end becomes 1.1: the stroke crosses the seam over 0.2 instead of going
    // back 0.8. Columns may thus lie outside the texture until Wrap() is applied.
    if (to.x - from.x < -0.5f) to.x += 1;
    const int textureWidth = textures.paint->width;
    const float width = float(textureWidth), height = float(textures.paint->height);
    const float reach = std::max(brush.cap, 1.0f);
    const int left = Base::Truncate(std::floor((std::min(from.x, to.x) - halfSize.x * reach) * width));
    const int right = Base::Truncate(std::ceil((std::max(from.x, to.x) + halfSize.x * reach) * width));
    const Rows rows = RowsOf(std::min(from.y, to.y) - halfSize.y * reach, std::max(from.y, to.y) + halfSize.y * reach);
    if (rows.count == 0) return;

    // In units of `halfSize`, the brush is a circle.
    const auto inBrushes = [&](Vector2 p) { return Vector2(p.x / halfSize.x, p.y / halfSize.y); };
    const Vector2 start = inBrushes(from), delta = inBrushes(to) - start;
    const float length = delta.Length();
    // A stroke without length is a single dab; any direction will do, but dividing by zero would
    // not.
    const Vector2 direction = length > 0 ? delta / length : Vector2(1, 0);
    // Converted to brush units: a half size of 0.05 at height 256 is 12.8 pixels, which gives an
    // edge of 0.125.
    const float softEdge = 1.6f / (halfSize.y * height); // about one and a half pixels
    const PaintLook& look = brush.look;
    const Pixels pixels = ChangePixels(rows, look);
    for (int y = 0; y < rows.count; ++y) {
        for (int x = left; x <= right; ++x) {
            const Vector2 point =
                inBrushes({(float(x) + 0.5f) / width, (float(y + rows.first) + 0.5f) / height}) - start;
            const float along = Base::Dot(point, direction), side = direction.x * point.y - direction.y * point.x;
            // Distance past the nearer end, 0 between the ends. For length 3, along = 3.5 gives
            // 0.5 and along = -0.25 gives 0.25.
            const float beyond = std::max({-along, along - length, 0.0f});
            float cover = look.color.a;
            if (look.mask) {
                // This also skips every pixel if `cap` is 0, before the division by it.
                if (std::abs(side) >= 1 || beyond >= brush.cap) continue;
                // Keeps away from the edges of the mask, because Sample() would repeat it there.
                cover *= Sample(look.mask.get(), std::clamp(beyond / brush.cap, 0.02f, 0.98f), (side + 1) / 2).a;
            } else {
                const float distance = std::sqrt(beyond * beyond + side * side);
                if (distance >= 1) continue;
                cover *= Base::Clamp01((1 - distance) / softEdge);
            }
            // `covered` spans the whole texture, so this index includes the first row, unlike
            // `byteIndex` below.
            const auto pixel =
                std::size_t(y + rows.first) * std::size_t(textureWidth) + std::size_t(Wrap(x, textureWidth));
            cover = cover > 0 ? AddCover(pixel, cover) : 0;
            if (cover <= 0) continue;
            // One repeat is as long as the brush is wide. `strokeLength` applies to `from`, so it
            // must grow by the length of each segment for the texture to continue.
            const float u = (strokeLength + along) / 2, v = (side + 1) / 2;
            // The noise changes quickly across the stroke and slowly along it, which makes
            // streaks.
            const float bristle = Base::Noise(side * 5 + 20, (strokeLength + along) * 0.35f + 3);
            const float shade = (0.9f + 0.2f * bristle) * cover;
            const Color paint = Sample(look.texture.get(), u, v);
            const auto byteIndex =
                (std::size_t(y) * std::size_t(textureWidth) + std::size_t(Wrap(x, textureWidth))) * 4;
            const float alpha = cover * paint.a;
            // A bristle value above 0.5 brightens the paint beyond its cover; premultiplied colour
            // must not exceed alpha.
            Blend(pixels.paint + byteIndex,
                  {std::min(paint.r * look.color.r * shade, alpha), std::min(paint.g * look.color.g * shade, alpha),
                   std::min(paint.b * look.color.b * shade, alpha), alpha});
            // Also done for a look without shine, so that dull paint hides the shine beneath it.
            if (pixels.shine) BlendShine(pixels.shine + byteIndex, look.shine.get(), u, v, alpha);
        }
    }
}

void PaintLayer::DrawBand(float fromV, float toV, const Pattern& pattern) {
    const Rows rows = RowsOf(fromV, toV);
    if (rows.count == 0) return;
    const PaintLook& look = pattern.look;
    const Pixels pixels = ChangePixels(rows, look);
    const int textureWidth = textures.paint->width;
    const auto column = [&](float u) { return Base::Truncate(Base::Clamp01(u) * float(textureWidth)); };
    for (int y = 0; y < rows.count; ++y) {
        // Measured over the rounded rows, so the visible part of the texture always fills the band
        // exactly.
        const float v = pattern.bottom + pattern.height * (float(y) + 0.5f) / float(rows.count);
        for (int x = column(pattern.start); x < column(pattern.end); ++x) {
            // With a whole number of repeats, the pattern meets itself at the seam, whatever the
            // shift.
            const float u = (float(x) + 0.5f) / float(textureWidth) * float(pattern.repeats) + pattern.shift;
            const Color paint = Sample(look.texture.get(), u, v);
            const float cover = look.color.a * Sample(look.mask.get(), u, v).a, alpha = paint.a * cover;
            if (alpha <= 0) continue;
            const auto byteIndex = (std::size_t(y) * std::size_t(textureWidth) + std::size_t(x)) * 4;
            Blend(pixels.paint + byteIndex, {paint.r * look.color.r * cover, paint.g * look.color.g * cover,
                                             paint.b * look.color.b * cover, alpha});
            if (pixels.shine) BlendShine(pixels.shine + byteIndex, look.shine.get(), u, v, alpha);
        }
    }
}

// This changes the paint itself, so Restore() also takes away other paint in the band that wasn't
// kept.
void PaintLayer::Highlight(float fromV, float toV, Color color) { DrawBand(fromV, toV, {.look = {.color = color}}); }

float PaintLayer::Coverage(float fromV, float toV) const {
    const Texture& paint = *textures.paint;
    const Rows rows = RowsOf(fromV, toV);
    const std::size_t first = std::size_t(rows.first) * std::size_t(paint.width);
    const std::size_t count = std::size_t(rows.count) * std::size_t(paint.width);
    std::size_t painted = 0;
    // Counts pixels that are at least about half opaque: alpha 0.4 is stored as 102 and doesn't
    // count.
    for (std::size_t i = first; i < first + count; ++i) painted += paint.Pixels()[i * 4 + 3] > 127;
    return count ? float(painted) / float(count) : 0;
}

void PaintLayer::Keep() {
    kept = textures.paint->Pixels();
    if (textures.shine) keptShine = textures.shine->Pixels();
}

// The record of the current stroke stays, so places it has covered don't take its paint again
// until BeginStroke().
void PaintLayer::Restore(float fromV, float toV) {
    const Rows rows = RowsOf(fromV, toV);
    if (rows.count == 0) return;
    const auto copyRows = [&rows](Texture& texture, const std::vector<std::uint8_t>& from) {
        // Nothing is stored after Forget(); the texture then stays as it is.
        if (from.empty()) return;
        const auto start = std::ptrdiff_t(rows.first) * texture.width * 4;
        std::ranges::copy_n(from.begin() + start, std::ptrdiff_t(rows.count) * texture.width * 4,
                            texture.ChangeRows(rows.first, rows.count).begin());
    };
    copyRows(*textures.paint, kept);
    if (textures.shine) copyRows(*textures.shine, keptShine);
}

} // namespace QuonMinigames::Potter
