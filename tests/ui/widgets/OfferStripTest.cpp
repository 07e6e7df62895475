/*
 * Runs a strip of offer pages on a simulated screen and checks which page stands in the middle as
 * time passes. Pages come from a callback that fills them, and the steps share one strip and one
 * running clock. Each expectation therefore depends on the waits before it, and a changed wait
 * shifts the later results.
 */
#include "widgets/OfferStrip.h"

#include "engine/drawing/Sprite.h"
#include "engine/ui/Build.h"
#include "tests/ui/UiOnScreen.h"

#include <algorithm>

namespace Dodi {
namespace {

using Offers = UiOnScreen;

TEST_F(Offers, PagesAdvanceByThemselvesAndCanBeSwiped) {
    auto& root = ui.Windows->Root().AddChild("Offers");
    root.Add<Engine::RectTransform>().SetSize({1050, 460});
    auto& strip = root.Add<OfferStrip>();
    std::vector<Engine::SceneObject*> pages;
    const auto add = [&](const char* picture, int place) {
        strip.AddPage(
            [&](Engine::SceneObject& page) {
                if (!*picture) return; // a page without an offer must be left out
                // Recorded after the early return, so `pages` holds the filled pages in the order
                // of adding, whatever their place.
                pages.push_back(&page);
                Engine::AddChild<Engine::Image>(page, picture, {300, 300})
                    .SetSprite(app.content.Load<Engine::Sprite>(picture));
            },
            place);
    };
    // Returns the index of the page in the middle of the screen, or -1.
    const auto shownPage = [&] {
        // A page counts as shown if its centre is less than 1 unit from the middle, so the result
        // is -1 while pages slide.
        const auto page = std::ranges::find_if(
            pages, [&](auto* page) { return std::abs(ui.Object().WorldToLocal(page->Position()).x) < 1; });
        return page == pages.end() ? -1 : static_cast<int>(page - pages.begin());
    };
    add("ui/Coin", 1);
    add("ui/Star", 1);
    add("", 1);
    ASSERT_EQ(pages.size(), 2u);
    Look("Offers1", 4.9);
    EXPECT_EQ(shownPage(), 0);
    // 4.9 + 0.4 = 5.3 seconds, just after the change that is due at 5 seconds.
    Wait(0.4);
    EXPECT_EQ(shownPage(), -1) << "the pages must be moving";
    Look("Offers2", 0.5);
    EXPECT_EQ(shownPage(), 1);
    Wait(5);
    EXPECT_EQ(shownPage(), 0);
    const Base::Vector2 middle = app.screen.Size() / 2;
    app.input.BeginTouch(1, middle);
    Wait(5);
    app.input.EndTouch(1, middle);
    // 4.5 seconds after the release is still within the 5 seconds of rest.
    Wait(4.5);
    EXPECT_EQ(shownPage(), 0) << "the pages must rest while the player touches them, and 5 seconds longer";
    app.Resumed.Raise();
    Wait(1);
    EXPECT_EQ(shownPage(), 1) << "the next page must come when the player returns to the game";
    Wait(4.3);
    EXPECT_EQ(shownPage(), -1) << "the pages must be moving";
    app.input.BeginTouch(1, middle);
    Wait(0.5);
    EXPECT_EQ(shownPage(), -1) << "the finger must stop the pages";
    app.input.EndTouch(1, middle);
    Wait(1);
    EXPECT_NE(shownPage(), -1) << "no offer must stay cut off after a tap";

    add("ui/Heart", 0);
    Wait(0.1);
    EXPECT_EQ(shownPage(), 2) << "the page with the lowest place must come first";
    auto& scroll = *root.Get<Engine::ScrollView>();
    scroll.SetVelocity({-3000, 0});
    Wait(2);
    EXPECT_EQ(shownPage(), -1) << "a fast throw must not stop at a page";
    // The order by place is Heart, Coin, Star. Position 0.5 is thus Coin, and the page after it is
    // Star, index 1 in `pages`.
    scroll.SetPosition(Engine::Axis::Horizontal, 0.48f);
    scroll.SetVelocity({-300, 0});
    Wait(2);
    EXPECT_NEAR(scroll.Position(Engine::Axis::Horizontal), 0.5f, 0.01f)
        << "a slow throw must stop at the page in the middle";
    Wait(2);
    EXPECT_EQ(shownPage(), 1) << "pages must change in the order in which they were added";
    strip.Clear();
    EXPECT_EQ(root.GetAllBelow<Engine::Image>().size(), 0u);
}

} // namespace
} // namespace Dodi
