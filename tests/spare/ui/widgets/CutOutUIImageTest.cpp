/*
 * Draws veils as children of a masked hole and reads pixels back to see where they appear. A veil
 * must be missing inside the hole and visible outside it, the reverse of ordinary masked content.
 */
#include "spare/ui/widgets/CutOutUIImage.h"

#include "engine/ui/Build.h"
#include "engine/ui/CanvasGroup.h"
#include "tests/ui/UiOnScreen.h"

using namespace Dodi;
using Base::Color;

TEST_F(UiOnScreen, CutOutImageIsTransparentInItsHole) {
    auto& hole = Engine::AddChild<Engine::Image>(ui.Windows->Root(), "Hole", {300, 300}).Object();
    hole.Add<Engine::Mask>().showsGraphic = false;
    const auto add = [&](Base::Vector2 place, Base::Vector2 size, Color color) {
        auto& image = Engine::AddChild<CutOutUIImage>(hole, "Veil", size);
        image.Rectangle().SetAnchoredPosition(place);
        image.SetColor(color);
    };
    add({}, {600, 600}, {1, 0, 0, 1});
    add({0, 500}, {100, 100}, {0, 0, 1, 1}); // far from the hole
    Wait();
    const auto picture = window.Device().Read();
    const auto colorAt = [&](float x, float y) { // units from the middle
        // Scales from layout units to pixels, with the picture taken as 1125 units wide.
        const float unit = float(picture->width) / 1125;
        return picture->Pixel(picture->width / 2 + int(x * unit), picture->height / 2 + int(y * unit));
    };
    EXPECT_NE(colorAt(0, 0), Color(1, 0, 0, 1));
    // The hole ends 150 units from the middle and the veil at 300, so 225 lies in the visible rim.
    EXPECT_EQ(colorAt(0, 225), Color(1, 0, 0, 1));
    EXPECT_EQ(colorAt(-225, 0), Color(1, 0, 0, 1));
    EXPECT_EQ(colorAt(0, 500), Color(0, 0, 1, 1));
}
