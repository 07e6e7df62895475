/*
 * Loads a panel with a UISafeArea from a template, then changes the size and the safe area of a
 * simulated screen and reads the anchors after a frame. Anchors are fractions of the screen, so a
 * safe area in pixels is divided by the screen size.
 */
#include "spare/widgets/UISafeArea.h"

#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "spare/RegisterSpare.h"
#include "tests/TestApplication.h"

namespace Minigames {
namespace {

using Base::Vector2;

TEST(UISafeArea, IgnoresTurnsThatItsPanelDoesNotSupport) {
    TestApplication app;
    Dodi::RegisterSpare(app.content);
    Engine::Files::Write(app.settings.contentFolder + "/templates/Panel.json",
                         R"({"UISafeArea": {"ConformX": false}})");
    app.screen.SetSize({2160, 1080});
    UISafeArea& area = Engine::Copy(*app.content.Load<UISafeArea>("Panel"));
    const auto& place = *area.Object().Rectangle();
    const Vector2 designed = place.AnchorMin();
    app.RunFrame(0.1);
    EXPECT_EQ(place.AnchorMin(), designed) << "the whole screen is free, so the anchors do not change";
    app.screen.SetSafeArea({80, 0, 2000, 1080});
    app.RunFrame(0.1);
    EXPECT_EQ(place.AnchorMin(), designed) << "a changed area counts only after a turn of the device";

    app.screen.SetSize({1080, 2160});
    app.screen.SetSafeArea({0, 80, 1080, 2000});
    app.RunFrame(0.1);
    EXPECT_EQ(place.AnchorMin(), designed) << "the panel is not made for this orientation";
    // The turn is still pending: a newly allowed orientation is enough for the next frame to apply
    // the area.
    area.availableOrientations.push_back(Engine::Orientation::Portrait);
    app.RunFrame(0.1);
    EXPECT_NEAR(place.AnchorMin().y, 80 / 2160.0f, 0.0001f);
    EXPECT_NEAR(place.AnchorMax().y, 2080 / 2160.0f, 0.0001f);
    EXPECT_EQ(place.AnchorMax().x, 1);
    // The free part now reaches from 160 to 160 + 2000 = 2160, the upper edge, so the anchor
    // becomes 1.
    app.screen.SetSafeArea({0, 160, 1080, 2000});
    app.RunFrame(0.1);
    EXPECT_EQ(place.AnchorMax().y, 1) << "the device was turned by 180 degrees";
}

} // namespace
} // namespace Minigames
