#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Slider.h"
#include "tests/OwnFolder.h"
#include "tests/engine/UiFixture.h"

using namespace Engine;
using Base::Vector2;

namespace {

/// Screen without a template.
struct ShopScreen : Component {
    Ref<Button> buy, close;
    Ref<Slider> amount;
    Ref<ScrollView> offers;
    Ref<Image> icon;
    int closed = 0;

    void Close() { ++closed; }
    // These names link the fields to the content: the template's child "close" fills the reference
    // of that name, and its button calls the action "Close".
    void Describe(Base::Fields& f) override {
        f("buy", buy)("close", close)("amount", amount)("offers", offers)("icon", icon);
        f.Action<&ShopScreen::Close>("Close", this);
    }
};

} // namespace

TEST_F(UiTest, StandInCanBeSeenAndPressed) {
    app.content.components.Add<ShopScreen>();
    app.content.standIns.Add<ShopScreen>("Frames/Shop");
    canvas.SetReferenceSize({1125, 2436}, 1);
    auto& shop = *Copy(*app.content.Load<SceneObject>("Frames/Shop"), &root).Get<ShopScreen>();
    int bought = 0;
    shop.buy->Clicked.Subscribe([&] { ++bought; }).Release();
    Click(*shop.buy);
    EXPECT_EQ(bought, 1);
    // The casts give the list a single element type, which can't be deduced from four different
    // pointer types.
    for (const Component* part : {static_cast<Component*>(shop.close.Get()), static_cast<Component*>(shop.amount.Get()),
                                  static_cast<Component*>(shop.offers.Get()), static_cast<Component*>(shop.icon.Get())})
        EXPECT_TRUE(part->Object().Rectangle()->IsAt(PointOf(*part))) << part->Object().Name();
    // No other part may cover the middle of the icon.
    EXPECT_EQ(events.HitAt(PointOf(*shop.icon)).object, &shop.icon->Object());
}

TEST(UiContent, TemplatePlacesItsPartsAndSetsReferences) {
    const std::string folder = OwnFolder("ui-content");
    Files::Write(folder + "/templates/Frames/Shop.json", R"({
        "ShopScreen": {},
        "RectTransform": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]},
        "children": {
            "close": {
                "RectTransform": {"anchorMin": [1, 1], "anchorMax": [1, 1], "position": [-50, -50], "size": [80, 60]},
                "Image": {"kind": "Sliced", "color": "#ff8000"},
                "Button": {"actions": [{"object": "/", "action": "Close"}]}
            }
        }
    })");
    {
        // The inner block destroys the application before the folder, which also holds its data,
        // is deleted.
        Application app{{.contentFolder = folder, .dataFolder = folder + "/data"}};
        app.content.components.Add<ShopScreen>();
        Canvas& canvas = AddCanvas("canvas", nullptr, {1000, 2000});
        auto& shop = *Copy(*app.content.Load<SceneObject>("Frames/Shop"), &canvas.Object()).Get<ShopScreen>();
        EXPECT_EQ(shop.Object().Rectangle()->Size(), canvas.Object().Rectangle()->Size());
        const RectTransform& close = *shop.close->Object().Rectangle();
        EXPECT_EQ(close.Size(), Vector2(80, 60));
        // The button is anchored to the upper right corner, and local positions count from the
        // middle of the canvas. For a size of 1000 x 2000 units this gives {450, 950}.
        EXPECT_EQ(close.Object().LocalPosition().XY(), canvas.Object().Rectangle()->Size() / 2 - Vector2(50, 50));
        shop.close->Press();
        EXPECT_EQ(shop.closed, 1);
    }
    Files::Delete(folder);
}
