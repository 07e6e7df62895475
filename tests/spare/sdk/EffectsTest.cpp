/*
 * Runs the effect helpers and the asset preloader against a test application whose time moves only
 * through RunFrame. The UiTest cases build objects under the fixture's root or in app.scenes,
 * start a tween, clip or component, advance some frames and compare the resulting state. Durations
 * and frame counts are chosen together: six frames of 0.1 stop inside an effect of length 1, and
 * twelve go past its end. The last test makes its own application, because it also needs content
 * files on disk.
 */
#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/motion/Animations.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/time/Routine.h"
#include "spare/sdk/assets/AssetPreloader.h"
#include "spare/sdk/effects/EffectExtensions.h"
#include "spare/sdk/effects/TemplateHelpers.h"
#include "spare/sdk/effects/TestObjects.h"
#include "tests/TestApplication.h"
#include "tests/engine/UiFixture.h"

using namespace Modules::General;
using namespace Engine;

namespace {

struct EffectsTest : UiTest {};

TEST_F(EffectsTest, AnimationsCanHaveTheirOwnSpeed) {
    SceneObject& lamp = app.scenes.Add("lamp");
    auto& skeleton = lamp.Add<Skeleton>();
    ASSERT_TRUE(FromJsonText(R"({"clips": {"Shine": {"length": 1}, "Swing": {"length": 1, "events": [
        {"time": 0.25, "action": "Event", "text": "left"}, {"time": 0.75, "action": "Event", "text": "right"}]}}})",
                             skeleton));
    // Swing has an entry and Shine has none, so Shine is expected to run at the normal speed of 1.
    lamp.Add<Dodi::SkeletonAnimationTimeScaleOverride>().timeScaleEntries = {{"Swing", 3}};
    // Shine is played again after Swing to show that the speed of 3 doesn't stick to the next
    // animation.
    for (const auto& [animation, speed] :
         {std::pair("Shine", 1.0f), std::pair("Swing", 3.0f), std::pair("Shine", 1.0f)}) {
        skeleton.Play(animation);
        app.RunFrame(0.1);
        EXPECT_EQ(skeleton.timeScale, speed) << animation;
    }
    using Dodi::ValueTweenExtensions::FetchTimeBetweenEvents;
    // The result is in clip time, 0.75 - 0.25 = 0.5, and isn't divided by the speed of 3 that
    // Swing has here.
    EXPECT_EQ(FetchTimeBetweenEvents(skeleton, "Swing", "left", "right"), 0.5f);
    // Shine has no events, and the expected answer is then 1 rather than 0 or an exception.
    EXPECT_EQ(FetchTimeBetweenEvents(skeleton, "Shine", "left", "right"), 1);
}

TEST_F(EffectsTest, CollidersFollowTheirRectangle) {
    SceneObject& panel = root.AddChild("panel");
    panel.Add<RectTransform>().SetSize({100, 50});
    panel.Add<BoxCollider2D>();
    auto& scaler = panel.Add<Dodi::BoxCollider2dScaler>();
    // The margins shrink the collider to 100 - 10 - 20 = 70 by 50 - 5 = 45. Its centre moves by
    // half the difference of opposite margins: (10 - 20) / 2 = -5 and, without a bottom margin, -5
    // / 2 = -2.5.
    scaler.Left = 10, scaler.Right = 20, scaler.Top = 5;
    panel.Add<Dodi::ScaleChildsByParent>();
    // The grandchild is the one checked, so passing the scale to direct children alone would not
    // be enough.
    SceneObject& deep = panel.AddChild("child").AddChild("deep");
    panel.SetLocalScale({2, 2, 1});
    app.RunFrame(0.1);
    EXPECT_EQ(panel.Get<BoxCollider2D>()->size, Base::Vector2(70, 45));
    EXPECT_EQ(panel.Get<BoxCollider2D>()->offset, Base::Vector2(-5, -2.5f));
    EXPECT_EQ(deep.LocalScale(), Base::Vector3(2, 2, 1));
}

TEST_F(EffectsTest, AnimationEventsAreForwarded) {
    SceneObject& door = app.scenes.Add("door");
    std::string eventText;
    door.Add<Dodi::AnimationEventListener>().onAnimationEvent = [&](auto& value) { eventText = value; };
    auto clip = std::make_shared<Clip>();
    ASSERT_TRUE(
        FromJsonText(R"({"length": 1, "events": [{"time": 0.4, "action": "CallEvent", "text": "opened"}]})", *clip));
    auto& player = door.Add<ClipPlayer>();
    player.Add("open", clip);
    player.Play("open");
    // The event lies at 0.4, so 0.6 seconds reach it while the clip of length 1 is still playing.
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    EXPECT_EQ(eventText, "opened");

    const auto& hand = door.Add<Dodi::AnimatorTapticEventListener>();
    // "Opened" names no impact and must be ignored, which leaves three haptics for four calls.
    for (const char* impact : {"LightImpact", "MediumImpact", "HeavyImpact", "Opened"}) hand.CallEvent(impact);
    EXPECT_EQ(app.haptics.Played(), (std::vector{Haptic::Light, Haptic::Medium, Haptic::Heavy}));
}

TEST_F(EffectsTest, NumbersInATextCanBeAnimated) {
    auto& text = root.AddChild("text").Add<Text>();
    Dodi::ValueTweenExtensions::DOCounter(text, 0, 12345, 1);
    // After 0.6 of 1 second the counter must still be on its way. The next six frames carry it
    // past the end, where the exact target appears with a thousands separator.
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    EXPECT_NE(text.GetText(), "12,345");
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    EXPECT_EQ(text.GetText(), "12,345");
    // The opacity is set on the root but read from the text, so it has to reach children.
    Dodi::TransformExtensions::SetOpacity(root, 0.25f);
    EXPECT_EQ(text.Alpha(), 0.25f);
    // Both tweens run on the same text at once. The colour tween must leave alpha alone and the
    // alpha tween must leave the colour alone, or the final (1, 0, 0, 0.5) would not come out.
    Dodi::SeparateColorAlphaTweenUI::DOOnlyColor(text, Base::Color(1, 0, 0), 0.5f);
    Dodi::SeparateColorAlphaTweenUI::DOOnlyAlpha(text, 0.5f, 0.5f);
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    EXPECT_EQ(text.GetColor(), Base::Color(1, 0, 0, 0.5f));

    Dodi::ValueTweenExtensions::DOCounter(text, 0, 5, 1);
    Dodi::SeparateColorAlphaTweenUI::DOOnlyColor(text, Base::Color(0, 0, 1), 1);
    Dodi::SeparateColorAlphaTweenUI::DOOnlyAlpha(text, 1, 1);
    // All three tweens are killed before a frame has run, so the text and the colour must keep the
    // values of the first half. This holds only if each helper ties its tween to the text.
    app.tweens.KillAll(text);
    for (int i = 0; i < 6; ++i) app.RunFrame(0.1);
    EXPECT_EQ(text.GetText(), "12,345");
    EXPECT_EQ(text.GetColor(), Base::Color(1, 0, 0, 0.5f));
}

TEST_F(EffectsTest, ValuesOfAMaterialCanBeAnimated) {
    const auto material = std::make_shared<Material>("Text");
    const Tween widening = Dodi::ValueTweenExtensions::DOFloat(material, 0.4f, "_OutlineWidth", 1);
    EXPECT_TRUE(widening);
    for (int i = 0; i < 12; ++i) app.RunFrame(0.1);
    EXPECT_FLOAT_EQ(material->Float("_OutlineWidth"), 0.4f);
    // A property that the material lacks gives an empty tween, which converts to false.
    EXPECT_FALSE(Dodi::ValueTweenExtensions::DOFloat(material, 1, "_Sweetness", 1));
}

TEST_F(EffectsTest, EffectsOfATreeCanBeScaledAndStopped) {
    const auto add = [](SceneObject& parent, bool isInRectangle) -> ParticleEffect& {
        SceneObject& object = parent.AddChild("sparks");
        if (isInRectangle) object.Add<RectTransform>();
        auto& sparks = object.Add<ParticleEffect>();
        // Three particles come at time 0, and a life of 9 outlasts the test, so a later count of 3
        // can't be changed by particles that expire.
        sparks.bursts = {{0, 3}};
        sparks.life = 9;
        sparks.Play();
        return sparks;
    };
    // "below" has a rectangle of its own but hangs under "beside", which has none. The scale
    // therefore reaches "inside" alone, while stopping the emission reaches all three.
    ParticleEffect &inside = add(root, true), &beside = add(root, false), &below = add(beside.Object(), true);
    Dodi::ParticleSystemExtensions::SetFxScale(*root.Rectangle(), 3);
    EXPECT_EQ(inside.Object().LocalScale(), Base::Vector3(3, 3, 1));
    for (const auto* other : {&beside, &below}) EXPECT_EQ(other->Object().LocalScale(), Base::Vector3::One);

    // This frame lets the bursts fire first; otherwise there would be no particles whose survival
    // could be checked.
    app.RunFrame(0.1);
    Dodi::ParticleSystemExtensions::StopEmission(root);
    app.RunFrame(0.1);
    for (const auto* effect : {&inside, &beside, &below}) {
        EXPECT_FALSE(effect->IsEmitting());
        EXPECT_EQ(effect->Count(), 3u) << "existing particles live on";
    }
}

TEST_F(EffectsTest, WorldPointsAreConvertedToTexturePoints) {
    // At 100 pixels per unit the sprite measures 2 by 1 units around the position of its object. A
    // point 0.5 units to the right of the centre is thus 50 pixels further: 100 + 50 = 150.
    const Sprite sprite(std::make_shared<Texture>(200, 100), 100);
    SceneObject& picture = app.scenes.Add("picture");
    picture.SetPosition({5, 5, 0});
    using namespace Dodi::SpriteCoordinateCalculator;
    EXPECT_EQ(TextureSpaceUV(sprite, picture, {5, 5, 0}), Base::Vector2(0.5f, 0.5f));
    EXPECT_EQ(TextureSpaceCoord(sprite, picture, {5.5f, 5, 0}), Base::Vector2(150, 50));
}

TEST_F(EffectsTest, HiddenGroupsTakeNoTouches) {
    auto& group = app.scenes.Add("group").Add<CanvasGroup>();
    // Hiding comes first, so Show has to restore all three values and can't pass on the defaults
    // of a new group.
    for (const bool isVisible : {false, true}) {
        if (isVisible)
            Dodi::CanvasGroupExtensions::Show(group);
        else
            Dodi::CanvasGroupExtensions::Hide(group);
        EXPECT_EQ(group.Alpha(), isVisible);
        EXPECT_EQ(group.takesTouches, isVisible);
        EXPECT_EQ(group.IsInteractable(), isVisible);
    }
}

TEST_F(EffectsTest, DevelopersCanDragAndTurnObjects) {
    Image& thing = AddChild<Image>(root, "thing", {50, 50});
    thing.Object().Add<Dodi::Test::DragObject>();
    const Base::Vector2 point = PointOf(thing);
    Press(point);
    Move(point + Base::Vector2(20, 0));
    Move(point + Base::Vector2(20, 30));
    Release();
    EXPECT_EQ(thing.Object().LocalPosition().y, 30);
    thing.Object().Add<Dodi::Test::RotateObject>().direction = {0, 0, 1};
    // Half a second turns the object by 32 degrees, which is 64 degrees per second.
    app.RunFrame(0.5);
    EXPECT_NEAR(thing.Object().LocalEuler().z, 32, 0.01);
}

TEST(AssetPreloader, LoadsTheReferencedAssets) {
    TestApplication app;
    Files::Write(app.settings.contentFolder + "/templates/Later.json", R"({"name": "Later"})");
    SceneObject& target = app.scenes.Add("target");
    auto& references = target.Add<AssetReferencesContainer>();
    // "Never" has no file and "Later" occurs twice. Neither the failed load nor the duplicate may
    // keep the preloader from finishing.
    for (const char* address : {"Later", "Never", "Later"}) references.assetReferences.emplace_back(address);
    Files::Write(app.settings.contentFolder + "/configs/Price.json", R"({"$type": "Price"})");
    struct Price final : Config {
        void Describe(Base::Fields&) override {}
    };
    app.content.configs.Add<Price>();
    references.configs.emplace_back("Price");
    const Loading<Config> price = references.configs[0].Load();
    AssetPreloader preloader;
    preloader.Preload(target);
    bool isLoaded = false;
    const auto waiting = app.scenes.routines.Start([&]() -> Routine {
        co_await preloader.WaitForPreloadFinished();
        isLoaded = true;
    });
    SceneObject& spawner = app.scenes.Add("place");
    // The object is inactive while the component gets its link, so that the reference is already
    // set when activation starts the spawning.
    spawner.SetActive(false);
    spawner.Add<SpawnReferencedAsset>().assetReference = TemplateLink("Later");
    spawner.SetActive(true);
    // The limit of nine frames turns a wait that never ends into a failed test instead of an
    // endless loop.
    for (int i = 0; i < 9 && !isLoaded; ++i) app.RunFrame(0.1);
    EXPECT_TRUE(isLoaded && price.Result());
    EXPECT_EQ(spawner.ChildCount(), 1u);
    preloader.Unload();
}

} // namespace
