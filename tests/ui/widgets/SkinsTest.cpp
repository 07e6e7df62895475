/*
 * Applies named skins to scene objects and checks what changes on their components. A skin is
 * looked up by name in the maps of `data`, and ApplyTo() reports whether anything was applied. The
 * tests fill `data` directly or from JSON, apply it to `element`, and read the components back.
 */
#include "ui/widgets/Skins.h"

#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "tests/TestApplication.h"
#include "ui/RegisterUi.h"

namespace Dodi {
namespace {

// The members are built before the constructor's body runs, so `app.content` exists when
// RegisterUi() uses it. `element` lives in `app` and must be declared after it.
struct Skins : testing::Test {
    Skins() { RegisterUi(app.content); }
    TestApplication app{"build/content"};
    BaseSkinsConfig::ViewElementData data;
    Engine::SceneObject& element = app.scenes.Add("element");

    // Sprites are compared as pointers, so the tests rely on a second load of the same name giving
    // the same object.
    std::shared_ptr<Engine::Sprite> Picture(const char* name) { return app.content.Load<Engine::Sprite>(name); }
};

TEST_F(Skins, ChangeTheFieldsOfAnElement) {
    auto& image = element.Add<Engine::Image>();
    data.imageWithData = {
        {"Christmas", {.sprite = "merge/Snow", .alpha = 0.5f, .localEulerAngles = Base::Vector3(0, 180, 90)}}};
    data.shouldSetNativeSize = true;
    EXPECT_TRUE(data.ApplyTo(element, "Christmas"));
    EXPECT_EQ(image.GetSprite(), Picture("merge/Snow"));
    EXPECT_EQ(element.Rectangle()->Size(), image.GetSprite()->pixelSize);
    EXPECT_FLOAT_EQ(image.GetColor().a, 0.5f);
    EXPECT_FLOAT_EQ(element.LocalEuler().y, 180) << "the rotation of the skin must be applied";
    EXPECT_FLOAT_EQ(element.LocalEuler().z, 90);
    EXPECT_FALSE(data.ApplyTo(element, "Easter")) << "an unknown skin must change nothing";
    EXPECT_EQ(image.GetSprite(), Picture("merge/Snow"));
    EXPECT_EQ(data.TryFindSprite("Christmas"), Picture("merge/Snow"));

    // Emptying `data` leaves one kind of field for each section, but `element` keeps what earlier
    // sections did to it.
    data = {};
    data.color = {{"Christmas", Base::Color(1, 0, 0)}};
    EXPECT_TRUE(data.ApplyTo(element, "Christmas"));
    EXPECT_EQ(image.GetColor(), Base::Color(1, 0, 0));
    EXPECT_FALSE(data.TryFindSprite("Christmas"));
    EXPECT_FALSE(data.ApplyTo(app.scenes.Add("empty"), "Christmas"))
        << "an object without a picture must not be coloured";

    data = {};
    data.sprite = {{"Christmas", "merge/Snow"}};
    auto& drawn = app.scenes.Add("drawn");
    const auto& renderer = drawn.Add<Engine::SpriteRenderer>();
    EXPECT_TRUE(data.ApplyTo(drawn, "Christmas"));
    EXPECT_EQ(renderer.sprite, Picture("merge/Snow"));

    data = {};
    // The value false must still count as an entry: the skin is found, applied and reported as
    // true. This comes last because it switches `element` off.
    data.objectActive = {{"Christmas", false}};
    EXPECT_TRUE(data.ApplyTo(element, "Christmas"));
    EXPECT_FALSE(element.IsActive());
}

// `element` has no picture or text here. Each skin does know "Christmas", so a result of false
// comes from the absent component and not from an unknown name.
TEST_F(Skins, IgnoreFieldsThatAnElementLacks) {
    for (const char* skin :
         {R"({"image": {"Christmas": "merge/Snow"}, "shouldSetNativeSize": true})",
          R"({"imageWithData": {"Christmas": {"sprite": "merge/Snow", "alpha": 0.5}}})",
          R"({"sprite": {"Christmas": "merge/Snow"}})", R"({"text": {"Christmas": "merge.levelup"}})",
          R"({"font": {"Christmas": {"material": "TextOnIcon"}}})"}) {
        data = {};
        // Parsing is asserted because a skin that failed to load would also make ApplyTo() return
        // false and let the test pass for the wrong reason.
        ASSERT_TRUE(Engine::FromJsonText(skin, data)) << skin;
        EXPECT_FALSE(data.ApplyTo(element, "Christmas")) << skin;
    }
}

TEST_F(Skins, TextKeepsItsTermInEachLanguage) {
    auto& text = element.Add<Engine::Text>();
    element.Add<Engine::TermText>().SetTerm("general.continue");
    // The skin gives a term, not finished text. It has to replace the term set above, or the
    // change of language below would not bring the translation of "merge.levelup".
    data.text = {{"Christmas", "merge.levelup"}};
    data.font = {{"Christmas", {.top = {}, .bottom = {}, .material = "TextOnIcon"}}};
    EXPECT_TRUE(data.ApplyTo(element, "Christmas"));
    EXPECT_EQ(text.SharedMaterial(), app.content.Load<Engine::Material>("TextOnIcon"));
    ASSERT_TRUE(app.languages.Switch("Russian"));
    EXPECT_EQ(text.GetText(), Engine::Translate("merge.levelup"));
}

} // namespace
} // namespace Dodi
