#include "widgets/OfferStrip.h"

#include "engine/drawing/Sprite.h"
#include "engine/ui/Build.h"
#include "tests/ui/UiOnScreen.h"

namespace Dodi {
namespace {

using Offers = UiOnScreen;

TEST_F(Offers, ComeByThereAndBackAndCanBeDrawn) {
    auto& root = ui.Windows->Root().AddChild("Offers");
    root.Add<Engine::RectTransform>().SetSize({1050, 460});
    auto& strip = root.Add<OfferStrip>();
    std::vector<Engine::SceneObject*> pages;
    for (const char* picture : {"ui/Coin", "ui/Star", ""})
        strip.AddPage([&](Engine::SceneObject& page) {
            if (!*picture) return; // nothing to offer
            pages.push_back(&page);
            Engine::AddChild<Engine::Image>(page, picture, {300, 300})
                .SetSprite(app.content.Load<Engine::Sprite>(picture));
        });
    ASSERT_EQ(pages.size(), 2u);
    const auto shown = [&] { return std::pair(pages[0]->IsActive(), pages[1]->IsActive()); };
    Look("Offers1", 1);
    EXPECT_EQ(shown(), std::pair(true, false));
    Look("Offers2", 5);
    EXPECT_EQ(shown(), std::pair(false, true));
    Wait(5);
    EXPECT_EQ(shown(), std::pair(true, false));

    Engine::PointerEvent drag{.way = {-0.4f * app.screen.Size().x, 0}};
    strip.OnBeginDrag(drag);
    strip.OnDrag(drag);
    strip.OnEndDrag(drag);
    Wait(1);
    EXPECT_EQ(shown(), std::pair(false, true)) << "he has drawn it";
    Wait(5);
    EXPECT_EQ(shown(), std::pair(true, false)) << "they go on";
    app.Resumed.Raise();
    Wait(1);
    EXPECT_EQ(shown(), std::pair(false, true)) << "whoever comes back sees something new at once";

    strip.Clear();
    pages.clear();
    for (const int place : {2, 0}) strip.AddPage([&](auto& page) { pages.push_back(&page.AddChild("Offer")); }, place);
    Wait(0.1);
    EXPECT_TRUE(pages[1]->IsLive()) << "the lowest place comes first";
    EXPECT_FALSE(pages[0]->IsLive());
}

} // namespace
} // namespace Dodi
