/*
 * Draws a striped cover and erases it along the path of a finger. OnBeginDrag sets the starting
 * point, OnDrag places stamps between two points, and Stamp clears pixels and marks cells, from
 * which the progress is counted. Restore has to run before the first drag, since it supplies the
 * texture that Stamp changes.
 */
#include "features/goldenticket/ScratchCardMask.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector2;

void ScratchCardMask::Describe(Base::Fields& f) {
    f("image", image)("revealedAt", revealedAt)("brushRadius", brushRadius)("duration", duration);
    f("color", color)("pattern", pattern);
}

/// Silver with stripes, and corners that are round.
void ScratchCardMask::Restore() {
    constexpr int corner = 26;
    const auto texture = std::make_shared<Engine::Texture>(Width, Height);
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x) {
            const int dx = std::max({corner - x, x - (Width - 1 - corner), 0});
            const int dy = std::max({corner - y, y - (Height - 1 - corner), 0});
            // dx and dy are 0 outside the corner zones. At (0, 128) they are 26 and 0, so the
            // pixel is painted; at (0, 0) both are 26, and 1352 > 676 leaves it out.
            if (dx * dx + dy * dy <= corner * corner) texture->SetPixel(x, y, (x + y) / 20 % 2 ? color : pattern);
        }
    image->SetTexture(texture);
    image->SetAlpha(1);
    std::ranges::fill(&cells[0][0], &cells[0][0] + Columns * Rows, false);
    // Must equal the number of set cells, so both are reset together.
    touchedCells = 0;
}

Vector2 ScratchCardMask::PointOf(const Engine::PointerEvent& event) const {
    const auto& rectangle = *Object().Get<Engine::RectTransform>();
    const auto local = rectangle.ScreenToLocal(event.position, event.pressHit.camera.Get());
    // Without a local point the finger counts as not moved.
    if (!local) return last;
    const Base::Rect own = rectangle.OwnRect();
    return {(local->x - own.x) / own.width, (local->y - own.y) / own.height};
}

void ScratchCardMask::OnBeginDrag(Engine::PointerEvent& event) { last = PointOf(event); }

void ScratchCardMask::OnDrag(Engine::PointerEvent& event) {
    if (IsRevealed()) return;
    const Vector2 point = PointOf(event), way = point - last;
    // The card is twice as wide as high, so x is doubled to measure in heights. A move of 0.25 to
    // the side gives 0.5 / 0.085, cut to 5 stamps.
    const int steps = std::clamp(static_cast<int>(std::hypot(way.x * 2, way.y) / (brushRadius / 2)), 1, 16);
    bool isNew = false;
    // |= calls Stamp at each step; a short-circuiting || would leave gaps after the first success.
    for (int i = 1; i <= steps; ++i) isNew |= Stamp(last + way * (static_cast<float>(i) / static_cast<float>(steps)));
    last = point;
    if (!isNew) return;
    // The check at the top returned for a revealed card, so this stroke crossed the limit and the
    // fade starts once.
    if (IsRevealed()) Engine::FadeTo(*image, 0, duration).TieTo(Object());
    RevealProgressChanged.Raise(RevealProgress(), IsRevealed());
}

/// Answers whether more is gone.
bool ScratchCardMask::Stamp(Vector2 point) {
    const float radius = brushRadius * Height;
    const Vector2 middle{point.x * Width, point.y * Height};
    const int fromY = std::max(static_cast<int>(middle.y - radius), 0);
    const int toY = std::min(static_cast<int>(middle.y + radius) + 1, Height);
    // The stamp lies wholly above or below the card.
    if (toY <= fromY) return false;
    Engine::Texture& texture = *image->GetTexture();
    const auto rows = texture.ChangeRows(fromY, toY - fromY);
    for (int y = fromY; y < toY; ++y) {
        // The first row can lie just outside the circle: with the middle at 128 and radius 43.52,
        // row 84 gives a negative difference, which max turns into 0 for the root.
        const float dy = static_cast<float>(y) - middle.y, half = std::sqrt(std::max(radius * radius - dy * dy, 0.0f));
        const int fromX = std::clamp(static_cast<int>(middle.x - half), 0, Width);
        const int toX = std::clamp(static_cast<int>(middle.x + half), fromX, Width);
        const auto row = rows.subspan(static_cast<std::size_t>(y - fromY) * Width * 4, Width * 4);
        std::ranges::fill(row.subspan(static_cast<std::size_t>(fromX) * 4, static_cast<std::size_t>(toX - fromX) * 4),
                          std::uint8_t(0));
    }
    const int before = touchedCells;
    for (int column = 0; column < Columns; ++column)
        for (int row = 0; row < Rows; ++row) {
            const Vector2 way{(static_cast<float>(column) + 0.5f) * Width / Columns - middle.x,
                              (static_cast<float>(row) + 0.5f) * Height / Rows - middle.y};
            // A cell counts when its centre is under the brush, and the exchange keeps it from
            // being counted twice.
            if (way.x * way.x + way.y * way.y <= radius * radius)
                touchedCells += !std::exchange(cells[column][row], true);
        }
    return touchedCells > before;
}

} // namespace Dodi
