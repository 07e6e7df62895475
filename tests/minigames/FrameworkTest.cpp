/*
 * Checks the parts the minigames share, from a rotor and a repeating action up to whole crafts
 * that are entered, played and left. The plain tests drive an object directly or put it into an
 * Engine::Application of their own and run frames. The fixture tests enter a craft, work its panel
 * with clicks, drags and waits, and read what came of it from the fixture's minigame, result and
 * events. Time advances by the steps a test asks for, so frame counts and the expectations after
 * them belong together: whoever changes a duration or a curve has to work out both again.
 */
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "app/storage/StorageTypes.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutPart.h"
#include "minigames/bouquet/BouquetAssets.h"
#include "minigames/framework/CameraHelper.h"
#include "minigames/framework/MinigameTutorial.h"
#include "minigames/framework/Posteffect.h"
#include "minigames/framework/QualityFPSHelper.h"
#include "minigames/framework/SceneParts.h"
#include "minigames/framework/rendering/FinalRenderingResultUIOutput.h"
#include "minigames/framework/rendering/HDRIUpdater.h"
#include "minigames/framework/rendering/MultistateItem.h"
#include "minigames/framework/ui/AnnouncersScreen.h"
#include "minigames/framework/ui/CommonButton.h"
#include "minigames/framework/ui/Placement.h"
#include "minigames/framework/ui/RepeatAction.h"
#include "minigames/framework/ui/RoundProgressBar.h"
#include "minigames/painting/PaintingController.h"
#include "sdk/sound/RandomSoundList.h"
#include "tests/minigames/PotteryOnScreen.h"

#include <algorithm>

using namespace QuonMinigames;
using namespace QuonMinigames::Potter;

TEST(Rotor, SpinsByItselfAndFollowsTheFinger) {
    Rotor rotor;
    // 100 steps of 0.02 s make two seconds, enough to come within 0.01 of the default speed of 0.3
    // without any touch.
    for (int i = 0; i < 100; ++i) rotor.UpdateSelf(0.02f);
    EXPECT_NEAR(rotor.GetCurrentRotationSpeed(), 0.3f, 0.01f);
    for (int i = 0; i < 60; ++i) {
        // Each frame moves the finger 40 to the right and then lets the rotor take its step, as in
        // a running game. After one second of this the angle has to fall.
        rotor.OnUserTouchMove({40, 0}, 1 / 60.0f);
        rotor.UpdateSelf(1 / 60.0f);
    }
    const float before = rotor.Angle();
    rotor.UpdateSelf(0.05f);
    EXPECT_LT(rotor.Angle(), before) << "a drag to the right turns it the other way";
    rotor.OnUserTouchUp();
    // Twenty seconds pass without a finger. The angle still falls afterwards, so the direction of
    // the last push outlives the touch and the rotor does not return to the way it turned at
    // first.
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    const float later = rotor.Angle();
    rotor.UpdateSelf(0.05f);
    EXPECT_LT(rotor.Angle(), later) << "it goes on as it was pushed";

    rotor.SetAngle(0);
    rotor.SetAngleRestrictions(10);
    // The rotor still turns backwards from the push above, so out of the range of 10 on either
    // side of 0 it comes to rest near the lower end, -10.
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    EXPECT_NEAR(rotor.Angle(), -10, 1);

    rotor.SetAngle(350);
    // From 350 to 10 the short way is 20 degrees upwards through 360, so the angle goes on to 370
    // and does not run back by 340. The time shrinks with the distance: 0.55 * 20 / 180 is about
    // 0.061 s, after which half of the way is done and the angle is 360.
    rotor.Apply({.FixAngle = true, .FixedAngle = 10, .RestrictAngle = true, .AngleRestrictionsDelta = 5});
    rotor.UpdateSelf(0.55f * 20 / 180);
    EXPECT_NEAR(rotor.Angle(), 360, 0.1f) << "the short way, and sooner than half a turn";
    for (int i = 0; i < 1000; ++i) rotor.UpdateSelf(0.02f);
    // A delta of 5 lets the rotor wander between 365 and 375 around the fixed angle. The tolerance
    // of 6 leaves one degree more.
    EXPECT_NEAR(rotor.Angle(), 370, 6);

    Rotor::Config slow, fast;
    slow.DefaultSpeed = 0.1f;
    fast.DefaultSpeed = 3;
    rotor.Apply({.UseCustomRotorConfig = true, .customRotorConfig = fast});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 3);
    // Settings without a custom config bring back the one that was in force before the custom one,
    // here the default speed of 0.3.
    rotor.Apply({});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 0.3f) << "as before";
    rotor.Apply({.UseCustomRotorConfig = true, .customRotorConfig = fast});
    // SetConfig during a custom config replaces what would be brought back. Without that, the
    // empty settings below would return to 0.3 and undo the new config of 0.1.
    rotor.SetConfig(slow); // the next step has one of its own
    rotor.Apply({});
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 0.1f);

    // Set takes the rotor for a named holder and answers whether it got it. While "one" has it,
    // the settings of "two" are refused and the speed stays at 3, and Free from someone who is not
    // the holder changes nothing.
    EXPECT_TRUE(rotor.Set("one", {.UseCustomRotorConfig = true, .customRotorConfig = fast}));
    EXPECT_FALSE(rotor.Set("two", {}));
    rotor.Free("two");
    EXPECT_FALSE(rotor.Set("two", {})) << "the first one still has it";
    EXPECT_EQ(rotor.CurrentConfig().DefaultSpeed, 3);
    rotor.Free("one");
    EXPECT_TRUE(rotor.Set("two", {}));
}

TEST(RepeatAction, GoesOnFasterAndFaster) {
    std::vector<int> numbers;
    // The curve gives the pause between calls, falling from 0.5 s at its start to 0.1 s at its
    // end.
    RepeatAction repeated([&](int number) { numbers.push_back(number); }, Base::Curve::Linear({0, 0.5f}, {2, 0.1f}));
    // Advances in steps of 0.01 s and returns how many calls there have been since the test began,
    // not just those within this hold.
    const auto hold = [&](float seconds) {
        for (float time = 0; time < seconds; time += 0.01f) repeated.Update(0.01f);
        return numbers.size();
    };
    EXPECT_EQ(hold(1), 0u);
    repeated.StartCalling();
    // The press calls the action at once with 1. The first repeat then comes after the full pause
    // of about 0.5 s: not yet after 0.45 s, but by 0.55 s. One more follows within 0.3 s and two
    // within the next 0.25 s, as the pauses shrink.
    repeated.CallAction();
    EXPECT_EQ(hold(0.45f), 1u) << "the press itself takes no pause";
    EXPECT_EQ(hold(0.1f), 2u);
    EXPECT_EQ(hold(0.3f), 3u);
    EXPECT_EQ(hold(0.25f), 5u);
    EXPECT_EQ(numbers, (std::vector<int>{1, 2, 3, 4, 5}));
    // With false the pace is kept for the next hold, so a call comes within 0.15 s and not after
    // half a second. The number handed to the action starts again at 1 all the same.
    repeated.StopCalling(false);
    EXPECT_EQ(hold(1), 5u);
    repeated.StartCalling();
    EXPECT_EQ(hold(0.15f), 6u) << "at the pace of the last hold";
    EXPECT_EQ(numbers.back(), 1);
    // Without the argument the pace is forgotten too. The next hold begins with the long pause,
    // and 0.45 s bring no call.
    repeated.StopCalling();
    repeated.StartCalling();
    EXPECT_EQ(hold(0.45f), 6u);
}

TEST(QualityFPSHelper, FailsWhenADeviceIsSlowForLonger) {
    QualityFPSHelper helper({});
    for (int i = 0; i < 20; ++i) helper.UpdateSelf(1 / 60.0f);
    // This one frame of 0.5 s lasts longer than the eight slow frames below, which take 0.4 s
    // together. So the sum of slow time cannot be the measure; it takes several slow frames to
    // fail.
    helper.UpdateSelf(0.5f);
    for (int i = 0; i < 20; ++i) helper.UpdateSelf(1 / 60.0f);
    EXPECT_TRUE(helper.QualityLevelPassed) << "a moment does not count";
    for (int i = 0; i < 8; ++i) helper.UpdateSelf(1 / 20.0f);
    EXPECT_FALSE(helper.QualityLevelPassed);
}

TEST(RandomSoundList, NeverPlaysOneTwiceInARow) {
    Engine::Application app;
    EXPECT_EQ(Modules::Sound::RandomSoundList().Get(), "");
    Modules::Sound::RandomSoundList three({"a", "b", "c"});
    std::map<std::string, int> heard;
    // Runs until one sound has been heard 40 times. Reading heard[last] before the first pick
    // already makes an entry for the still unset name, so three sounds give four entries. Without
    // repeats, leaving one sound out would take about 79 picks in a row that pass it over.
    for (std::string last; heard[last] < 40;) {
        const std::string next = three.Get();
        ASSERT_NE(next, last);
        ++heard[last = next];
    }
    EXPECT_EQ(heard.size(), 4u) << "with the one before the first";
}

TEST(MultistateItem, StandsElsewhereInPicturesAndInTheFinale) {
    Engine::Application app;
    auto& thing = app.scenes.Add("thing");
    auto& lid = thing.AddChild("lid").Add<MultistateItemTransform>();
    lid.mainPosition = {1, 0, 0};
    lid.secondaryPosition = {2, 0, 0};
    lid.finalScenePosition = {3, 0, 0};
    // The three positions differ in x alone, so this one number tells which state the lid is in.
    const auto place = [&lid] { return lid.Object().LocalPosition().x; };
    const auto play = [&app](int frames) {
        for (int i = 0; i < frames; ++i) app.RunFrame(0.05);
    };
    // The switch is called on the parent and has to reach the items below it. Unlike the finale it
    // takes effect at once, without a frame in between.
    MultistateItemBase::SwitchToSecondary(thing);
    EXPECT_EQ(place(), 2);
    MultistateItemBase::SwitchToFinalScene(thing);
    // The finale moves the items after a delay. 12 frames of 0.05 s are 0.6 s, too early; with the
    // next 10 it is 1.1 s, and the lid has moved.
    play(12);
    EXPECT_EQ(place(), 2) << "not before the finale has begun";
    play(10);
    EXPECT_EQ(place(), 3);
    MultistateItemBase::SwitchToFinalScene(thing);
    // Going back to main has to cancel the switch that is still waiting. Otherwise the lid would
    // jump to 3 within the 1.1 s that follow.
    MultistateItemBase::SwitchToMain(thing);
    play(22);
    EXPECT_EQ(place(), 1) << "who goes back to work has it as it was";
}

TEST(HDRIUpdater, GlowsAsAClipSays) {
    Engine::Application app;
    auto& lamp = app.scenes.Add("lamp");
    const auto shared = std::make_shared<Engine::Material>("Solid");
    lamp.Add<Engine::MeshRenderer>().SetMaterial(shared);
    lamp.Add<HDRIUpdater>();
    const auto clip = std::make_shared<Engine::Clip>();
    clip->length = 1;
    // The track raises the field "G" from 0 to 2 within a second. 30 frames of 0.02 s are 0.6 s,
    // so about 1.2 is reached, well above the 0.9 asked for below.
    clip->tracks.push_back({.field = "G", .curve = Base::Curve::Linear({0, 0}, {1, 2})});
    PlayClip(lamp, "Emission", clip);
    for (int i = 0; i < 30; ++i) app.RunFrame(0.02);
    const auto glow = lamp.Get<Engine::MeshRenderer>()->SharedMaterial()->Color("_EmissionColor");
    EXPECT_GT(glow.g, 0.9f);
    EXPECT_EQ(glow.r, 0);
    // The renderer began with this shared material, yet the glow is found on the one it has now.
    // The updater must therefore work on a copy of its own, or everything else with the same
    // material would glow as well.
    EXPECT_EQ(shared->Color("_EmissionColor").g, 0) << "others keep theirs";
}

TEST(CameraHelper, GoesAwayUntilATallThingIsSeen) {
    Engine::View view;
    view.orthographic = false;
    view.halfHeight = 0.4f;
    view.near = 0.1f;
    view.rotation = Base::Quaternion::Euler({15, 0, 0});
    view.position = {0, 1.5f, -4};
    const Engine::Ray lowest = view.ScreenRay({0, 0});
    // The ray goes through a corner at the lower edge of the view, so a point 3 along it lies
    // exactly on that edge. The point "top" is above the upper edge, and "low" is already in view.
    const Base::Vector3 foot = lowest.At(3), top(0, 4, 0), low(0, 0.5f, 0);
    // A point that is already seen must leave the position exactly as it was, hence the comparison
    // without a tolerance.
    EXPECT_EQ(CameraHelper::RecalculatePosition(view, low), view.position);
    EXPECT_GT(view.WorldToViewport(top).y, 1.2f);
    // Just the position is replaced while the rotation stays. It has to meet two conditions at
    // once: the tall point comes down to the upper edge, at 1, and the foot remains on the lower
    // one, at 0.
    view.position = CameraHelper::RecalculatePosition(view, top);
    EXPECT_NEAR(view.WorldToViewport(top).y, 1, 0.001f);
    EXPECT_NEAR(view.WorldToViewport(foot).y, 0, 0.001f) << "what stands at the lower edge stays there";
}

namespace {
/// Takes up the pixels from 100 to 299 and from 50 to 149 of a frame.
FinalRenderedResult::RenderedSprite SpriteOfAFrame() {
    // The centre of the pixels 100 to 299 is (100 + 299) / 2 = 199.5, and that of 50 to 149 is
    // 99.5. Centre, size, frame size and image stand in this order, and the tests below calculate
    // with them.
    return {{199.5f, 99.5f}, {200, 100}, {1024, 1024}, std::make_shared<Engine::Texture>(200, 100)};
}
} // namespace

TEST(FinalRenderedResult, SaysInItsFilesWhereItBelongs) {
    // Negative numbers, zero and a negative number without a whole part all have to survive the
    // way into four bytes and back. -0.4975 is also the offset expected further down.
    for (const float number : {1.5f, -1.5f, 0.0f, -0.4975f, 127.25f})
        EXPECT_NEAR(FinalRenderedResult::Color32ToFloat(FinalRenderedResult::FloatToColor32(number)), number, 0.0001f);
    // The round trip above would succeed with any order of the bytes as long as both directions
    // agree, so this pins the bytes themselves.
    EXPECT_EQ(FinalRenderedResult::FloatToColor32(-1.5f), (FinalRenderedResult::Color32{129, 128, 0, 0}));

    const auto made = SpriteOfAFrame();
    const auto found = FinalRenderedResult::ReadTileOffsetFromTexture2D(*made.ImageForFile());
    ASSERT_TRUE(found);
    // The scale is the frame divided by the sprite: 1024 / 200 = 5.12 and 1024 / 100 = 10.24. The
    // offset is the lower corner in sprite sizes with its sign turned: (199.5 - 100) / 200 =
    // 0.4975 and (99.5 - 50) / 100 = 0.495.
    EXPECT_NEAR(found->scale.x, 5.12f, 0.0001f);
    EXPECT_NEAR(found->scale.y, 10.24f, 0.0001f);
    EXPECT_NEAR(found->offset.x, -0.4975f, 0.0001f);
    EXPECT_NEAR(found->offset.y, -0.495f, 0.0001f);
    // The place is written into pixels that cannot be seen. If saving as PNG dropped the colours
    // of transparent pixels, both files would be the same and the place would be lost.
    EXPECT_NE(ToPng(*made.ImageForFile()), ToPng(*made.Image)) << "invisible pixels are kept";
    // A picture of a single pixel holds no such place, and reading it gives an empty result
    // instead of numbers.
    EXPECT_FALSE(FinalRenderedResult::ReadTileOffsetFromTexture2D(Engine::Texture(1, 1)));
}

TEST_F(CraftOnScreen, AMaskSaysHowLargeAPaintingIsAndWhatIsSeenOfIt) {
    // A painting of just two pixels, red on the left and blue on the right, so that any pixel of
    // the result shows which half it was taken from.
    struct Painted final : Engine::Component, IDrawableSurface {
        std::shared_ptr<Engine::Texture> DrawedTexture() const override {
            auto half = std::make_shared<Engine::Texture>(2, 1);
            half->SetPixel(0, 0, {1, 0, 0, 1});
            half->SetPixel(1, 0, {0, 0, 1, 1});
            return half;
        }
        void HideCanvas() override {}
    };
    OpenWindow();
    const auto mask = std::make_shared<Engine::Texture>(8, 4);
    // Row 0 is left untouched, row 1 is half transparent and rows 2 and 3 are solid. The result
    // has to take over these three degrees of visibility.
    for (int x = 0; x < 8; ++x)
        for (int y = 1; y < 4; ++y) mask->SetPixel(x, y, {1, 1, 1, y == 1 ? 0.5f : 1});
    FinalRenderer renderer;
    renderer.kind = FinalRenderer::Kind::PaintingTexture;
    renderer.maskTexture = std::make_shared<Engine::Sprite>(mask);
    auto& painting = app.scenes.Add("painting");
    painting.Add<Painted>();
    const auto all = renderer.RenderResult(painting);
    ASSERT_EQ(all.size(), 1u);
    const Engine::Texture& seen = *all[0].at(0).Subject->Image;
    // The size comes from the mask of 8 by 4, not from the painting of 2 by 1. Each pixel of the
    // painting is stretched over four columns, so 3 is the last red one and 4 the first blue one,
    // with no blending between them.
    EXPECT_EQ(seen.Size(), Base::Vector2(8, 4));
    EXPECT_EQ(seen.Pixel(3, 0).a, 0);
    EXPECT_NEAR(seen.Pixel(3, 1).a, 0.5f, 0.01f);
    EXPECT_EQ(seen.Pixel(3, 3), Base::Color(1, 0, 0, 1));
    EXPECT_EQ(seen.Pixel(4, 3), Base::Color(0, 0, 1, 1));
}

TEST_F(CraftOnScreen, ShowsWhatWasMadeOverAllShadows) {
    // Works on a copy, so that the loaded preview itself is not changed by what is shown in it.
    auto& output = Engine::Copy(*app.content.Load<FinalRenderingResultUIOutput>("minigames/ResultPreview"));
    const auto shown = [&] {
        std::vector<const Engine::Texture*> textures;
        for (auto* image : output.Object().GetAllBelow<Engine::TextureImage>())
            textures.push_back(image->GetTexture().get());
        return textures;
    };
    const auto a = SpriteOfAFrame(), b = SpriteOfAFrame(), shadow = SpriteOfAFrame();
    // Showing the same twice must replace the pictures and not add to them. The shadow belongs to
    // the second piece but comes first in the list, under both subjects, and the piece without a
    // shadow adds no picture for it.
    for (int i = 0; i < 2; ++i) {
        output.Show({{.Shadow = {}, .Subject = a}, {.Shadow = shadow, .Subject = b}});
        EXPECT_EQ(shown(), (std::vector<const Engine::Texture*>{shadow.Image.get(), a.Image.get(), b.Image.get()}));
    }
    const auto& place = output.Object().GetBelow<Engine::TextureImage>()->Rectangle();
    // The picture is 200 pixels wide, so this is the size of one pixel of the frame on the screen.
    // The pixels 100 to 299 have their middle at 200 when measured from edge to edge, and 512 is
    // the middle of the frame, hence 200 - 512 across and 100 - 512 upwards.
    const float pixel = place.Width() / 200;
    EXPECT_NEAR(place.AnchoredPosition().x, (200 - 512) * pixel, 0.01f);
    EXPECT_NEAR(place.AnchoredPosition().y, (100 - 512) * pixel, 0.01f);
    output.Show(a.Image);
    EXPECT_EQ(shown(), std::vector<const Engine::Texture*>{a.Image.get()});
    output.Hide();
    EXPECT_TRUE(shown().empty());
}

TEST(SceneParts, FollowOthersOrDoNotTurnWithThem) {
    Engine::Application app;
    auto& table = app.scenes.Add("table");
    auto& frozen = table.AddChild("frozen");
    frozen.Add<RotationFreezer>().Freeze();
    auto& copycat = app.scenes.Add("copycat").Add<CopycatTransform>();
    copycat.source = &table;
    copycat.offsetPosition = {0, 1, 0};
    table.SetPosition({3, 0, 0});
    table.SetEuler({0, 40, 0});
    app.RunFrame(0.01);
    EXPECT_EQ(copycat.Object().Position(), Base::Vector3(3, 1, 0));
    EXPECT_NEAR(copycat.Object().Euler().y, 40, 0.01f);
    // An angle of 0 may also be reported as one close to 360. The remainder makes both count as 0.
    EXPECT_NEAR(std::remainder(frozen.Euler().y, 360.0f), 0, 0.01f);
    // Once freed, the child keeps the angle it has against the table, which is -40 here. The table
    // then goes from 40 to 50, so the child ends at 10 and does not jump to 50.
    frozen.Get<RotationFreezer>()->UnFreeze();
    table.SetEuler({0, 50, 0});
    app.RunFrame(0.01);
    EXPECT_NEAR(frozen.Euler().y, 10, 0.01f);

    auto& smoke = table.AddChild("smoke").Add<Engine::ParticleEffect>();
    auto& still = table.AddChild("still").Add<Engine::ParticleEffect>();
    // This rate is 0 before the controller is added. Switching on again has to bring back the rate
    // each effect had before, so this one must stay silent while the smoke returns.
    still.rate = 0;
    auto& effects = table.Add<ParticleSystemController>();
    effects.SetEmissionActivity(false);
    EXPECT_EQ(smoke.rate, 0);
    effects.SetEmissionActivity(true);
    EXPECT_GT(smoke.rate, 0);
    EXPECT_EQ(still.rate, 0) << "it never gave off any";
}

TEST(UIMaxWidthLimiter, LetsWordsGrowOnlySoFar) {
    Engine::Application app;
    auto& canvas = app.scenes.Add("canvas").Add<Engine::Canvas>().Object();
    auto& words = canvas.AddChild("words");
    words.Add<Engine::RectTransform>();
    auto& wish = words.Add<Engine::LayoutElement>();
    words.Add<UIMaxWidthLimiter>().maxWidth = 200;
    // Wishes below the limit of 200 are granted as they are and 500 is cut to 200. The 80 at the
    // end shows that the width shrinks again after it has been limited.
    for (const auto& [wanted, given] : {std::pair(120.0f, 120.0f), {500.0f, 200.0f}, {80.0f, 80.0f}}) {
        wish.SetPreferredSize({wanted, 40});
        for (int i = 0; i < 2; ++i) app.RunFrame(1 / 60.0);
        EXPECT_EQ(words.Rectangle()->Width(), given);
    }
}

TEST(UIFloatingAnchor, StaysWithinReach) {
    Engine::Application app;
    auto& other = app.scenes.Add("other");
    auto& part = app.scenes.Add("part").Add<UIFloatingAnchor>();
    part.anchored = &other;
    part.limitLeft = part.limitRight = true;
    part.leftRange = 10;
    part.rightRange = 20;
    // The other object stands at 0. The left range of 10 bounds the part on the positive side,
    // where the other is to its left, and the right range of 20 bounds it on the negative side: 50
    // becomes 10 and -50 becomes -20. Positions in between stay, and so does the height of 7.
    for (const auto& [from, to] : std::map<float, float>{{50, 10}, {5, 5}, {-5, -5}, {-50, -20}}) {
        part.Object().SetPosition({from, 7, 0});
        app.RunFrame(0.01);
        EXPECT_EQ(part.Object().Position(), Base::Vector3(to, 7, 0));
    }
}

TEST_F(CraftOnScreen, LetsWhatIsBrightShineOnFastDevices) {
    window.emplace(app, Engine::WindowSettings{.width = 64, .height = 64, .hidden = true});
    app.drawing.isOn = true;
    auto& camera = app.scenes.Add("camera").Add<Engine::Camera>();
    // Half the height is 32 units in a window of 64 pixels, so one unit is one pixel. The lamp of
    // 16 pixels reaches 8 from the middle.
    camera.orthographicSize = 32;
    auto& lamp = app.scenes.Add("lamp").Add<Engine::SpriteRenderer>();
    const auto white = std::make_shared<Engine::Texture>(16, 16);
    std::ranges::fill(white->ChangePixels(), 255);
    lamp.sprite = std::make_shared<Engine::Sprite>(white, 1);
    const auto lightBeside = [&](double seconds) {
        app.RunFrame(seconds);
        // The pixel 12 to the right of the middle lies 4 beyond the edge of the lamp. Any red
        // there is light that was spread by the effect, which is why it is 0 before there is one.
        return window->Device().Read()->Pixel(32 + 12, 32).r;
    };
    EXPECT_EQ(lightBeside(1 / 60.0), 0);

    const PosteffectConfig config{.posteffectRef = "minigames/posteffects/Embers"};
    // The config names the effect by a path, and Create returns a general type. The cast both
    // checks that the right kind was made and gives access to its settings.
    auto* bloom = dynamic_cast<PosteffectFastMobileBloom*>(config.Create(camera));
    ASSERT_TRUE(bloom);
    EXPECT_GT(lightBeside(1 / 60.0), 0.02f);
    bloom->blurIterations = 1;
    EXPECT_EQ(lightBeside(1 / 60.0), 0) << "hardly blurred, it does not get that far";
    bloom->blurIterations = 4;
    // With a threshold of 1 even plain white gives off no glow. The 0.5 afterwards brings the
    // light back, so that the next part begins with an effect that can be seen to go out.
    bloom->threshold = 1;
    EXPECT_EQ(lightBeside(1 / 60.0), 0);
    bloom->threshold = 0.5f;
    EXPECT_GT(lightBeside(1 / 60.0), 0.02f);

    // One second at 10 frames a second makes the effect switch itself off. The twenty fast frames
    // that follow must not wake it again.
    for (int i = 0; i < 10; ++i) app.RunFrame(0.1);
    EXPECT_EQ(lightBeside(1 / 60.0), 0);
    for (int i = 0; i < 20; ++i) app.RunFrame(1 / 60.0);
    EXPECT_FALSE(bloom->IsEnabled()) << "for good";
    // With false the effect is not watched for speed. The same ten slow frames leave it on, and
    // the light is still there.
    EXPECT_TRUE(config.Create(camera, false));
    for (int i = 0; i < 10; ++i) app.RunFrame(0.1);
    EXPECT_GT(lightBeside(0.1), 0.02f) << "nobody watches this one";
}

TEST(UIAnimator, GoesOnSmoothlyWhenItIsAskedForSomethingElse) {
    Engine::Application app;
    auto& object = app.scenes.Add("button");
    auto& part = object.Add<UIAnimator>();
    part.SetImmediately(&UIAnimationSet::Hide);
    const float hidden = object.LocalScale().x;
    EXPECT_LT(hidden, 0.1f);
    float last = hidden;
    // Compares the scale after each frame with that of the frame before and keeps the new one in
    // "last". A change of 0.25 or more counts as a jump.
    const auto play = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            app.RunFrame(1 / 60.0);
            EXPECT_LT(std::abs(object.LocalScale().x - std::exchange(last, object.LocalScale().x)), 0.25f) << "a jump";
        }
    };
    part.Play(&UIAnimationSet::Show);
    // 8 frames of showing and 5 of hiding break the animations off midway. Each new one has to go
    // on from the scale it finds; starting at the beginning of its own curve would show as a jump
    // in the check above.
    play(8);
    EXPECT_GT(last, hidden);
    part.Play(&UIAnimationSet::Hide);
    play(5);
    part.Play(&UIAnimationSet::Show);
    play(60);
    EXPECT_FLOAT_EQ(last, 1);
    EXPECT_FALSE(part.IsInAnimationProgress());
}

TEST(UIAnimator, WaitsForItsTurnAndPlaysAgain) {
    Engine::Application app;
    auto set = std::make_shared<UIAnimationSet>();
    // Each animation lasts 0.5 s, which is ten of the frames run below. The ranges 1 to 2, 5 to 6
    // and 2 to 3 tell from the height alone which one is playing.
    const auto rise = [](float from, float to) {
        return UIAnimationPreset{.FullDuration = 0.5f, .ScaleYCurve = Base::Curve::Linear({0, from}, {1, to})};
    };
    set->Show = rise(1, 2);
    set->Hide = rise(5, 6);
    set->Press = rise(2, 3);
    auto& object = app.scenes.Add("flag");
    // The set and the waiting flag are filled in through their field names. The casts have to name
    // the exact types of the fields, since a static_cast from an untyped pointer is not checked.
    auto& part = object.Add<UIAnimator>();
    *static_cast<std::shared_ptr<UIAnimationSet>*>(Base::FindField(part, "animationSet").field) = set;
    *static_cast<bool*>(Base::FindField(part, "waitForPlayedAnimationFinished").field) = true;
    const auto play = [&app](int frames) {
        for (int i = 0; i < frames; ++i) app.RunFrame(0.05);
    };
    part.SetImmediately(&UIAnimationSet::Show);
    EXPECT_FLOAT_EQ(object.LocalScale().y, 2);
    EXPECT_FLOAT_EQ(object.LocalScale().x, 1) << "nothing is said of its width";
    // The number is the time that remains: 0.25 s of 0.5 s leave half of the way from 1 to 2,
    // hence 1.5.
    part.SetImmediately(&UIAnimationSet::Show, 0.25f);
    EXPECT_FLOAT_EQ(object.LocalScale().y, 1.5f) << "so much is still to come";
    part.Play(&UIAnimationSet::Hide);
    // Show still has 0.25 s to go, so both requests have to wait. There is room for one: Press
    // pushes out Hide, whose heights of 5 to 6 are not seen at any check.
    part.Play(&UIAnimationSet::Press, 0.5f); // instead of the one before
    play(6);
    EXPECT_FLOAT_EQ(object.LocalScale().y, 2);
    // The delay of 0.5 s counts from the end of Show, so Press begins at 0.25 + 0.5 = 0.75 s,
    // which is just now after 15 frames. Counted from the call it would already be halfway, at
    // 2.5. At 1.25 s it is done, and the 12 frames below go past that.
    play(9);
    EXPECT_NEAR(object.LocalScale().y, 2, 0.01f) << "it is late";
    play(12);
    EXPECT_FLOAT_EQ(object.LocalScale().y, 3);
    // Replay puts the last animation back to its beginning at once, so Press stands at 2 again
    // before another frame has run.
    part.Replay();
    EXPECT_FLOAT_EQ(object.LocalScale().y, 2);
}

TEST_F(CraftOnScreen, ButtonsGiveWayUnderTheFinger) {
    OpenWindow();
    Enter("Pottery", "Vase");
    auto& button = *minigame->Panel().buttonClose->Object().GetBelow<CommonButton>();
    std::string told;
    const auto pressed = button.OnPress.Subscribe([&told] { told += "down "; });
    const auto released = button.OnRelease.Subscribe([&told] { told += "up "; });
    const auto size = [&button] { return button.Object().LocalScale().x; };
    EXPECT_FLOAT_EQ(size(), 1);
    app.input.MoveMouse(button.Object().LocalToWorld(button.Object().Rectangle()->OwnRect().Center()).XY());
    app.input.PressMouse();
    Play(0.1);
    EXPECT_LT(size(), 0.97f);
    Play(0.5);
    EXPECT_FLOAT_EQ(size(), 0.9f);
    // Lets go of the button while the mouse is still held down. The size returns and "up" is told
    // once, without waiting for a release.
    minigame->Panel().UnpressAllButtons();
    Play(0.6);
    EXPECT_FLOAT_EQ(size(), 1) << "though the finger is still there";
    EXPECT_EQ(told, "down up ");

    int comings = 0;
    HidingPart& part = *minigame->Panel().buttonApply;
    part.HideAtOnce();
    const auto shown = part.OnShown.Subscribe([&comings] { ++comings; });
    part.Show();
    part.Show();
    Play(0.5);
    part.Hide();
    // Hide was called a moment ago and no time has passed, so the part has not gone yet and coming
    // back does not count as being shown. After a full half second of hiding, it does.
    part.Show(); // it was still there
    EXPECT_EQ(comings, 1);
    part.Hide();
    Play(0.5);
    part.Show();
    EXPECT_EQ(comings, 2);
}

TEST_F(CraftOnScreen, TellsShortClicksFromLongOnes) {
    using enum MainPanelEvent::TypeOfEvent;
    OpenWindow();
    auto& listener = app.scenes.Add("Background").Add<UIBackgroundListener>();
    std::vector<MainPanelEvent::TypeOfEvent> told;
    const auto hearing = listener.OnTouch.Subscribe([&told](const MainPanelEvent& event) {
        // Relies on the order of the enumerators: whatever lies between TouchClick and
        // TouchDoubleDown is kept, and events outside of that range are left out of the list.
        if (event.EventType >= TouchClick && event.EventType <= TouchDoubleDown) told.push_back(event.EventType);
    });
    Engine::PointerEvent finger;
    // Calls the listener's pointer methods directly. The mouse is put in place and a frame is run
    // before the press, so that the way moved is measured from there.
    const auto click = [&](double seconds, Base::Vector2 way = {}) {
        app.input.MoveMouse({50, 50});
        app.RunFrame(0.01);
        listener.OnPointerDown(finger);
        app.input.MoveMouse(Base::Vector2(50, 50) + way);
        Play(seconds);
        listener.OnPointerUp(finger);
    };
    // The first short click gives TouchFastClick. The second follows at once and gives
    // TouchDoubleDown when pressed and TouchDoubleClick when released. After a second of rest, one
    // of 0.4 s is a plain TouchClick, and the last one adds nothing because the finger moved by
    // 100.
    click(0.1);
    click(0.1);
    Play(1);
    click(0.4);
    Play(1);
    click(0.1, {100, 0});
    EXPECT_EQ(told, (std::vector{TouchFastClick, TouchDoubleDown, TouchDoubleClick, TouchClick}));
}

TEST_F(CraftOnScreen, AFingerThatTremblesDoesNotMoveInRepairs) {
    using enum MainPanelEvent::TypeOfEvent;
    OpenWindow();
    // The flag isPatient, set by its field name below, is what makes the listener overlook small
    // movements.
    auto& listener = app.scenes.Add("Background").Add<UIBackgroundListener>();
    *static_cast<bool*>(Base::FindField(listener, "isPatient").field) = true;
    std::vector<MainPanelEvent> told;
    const auto hearing = listener.OnTouch.Subscribe([&told](const MainPanelEvent& event) {
        if (event.EventType != TouchActive) told.push_back(event);
    });
    // Hands over the kinds heard so far and empties the list, so each check sees just what came
    // after the one before.
    const auto heard = [&told] {
        std::vector<MainPanelEvent::TypeOfEvent> types;
        for (const MainPanelEvent& event : std::exchange(told, {})) types.push_back(event.EventType);
        return types;
    };
    Engine::PointerEvent finger;
    const float width = app.screen.Size().x;
    const auto moveTo = [&](float share) {
        app.input.MoveMouse({width * share, 50});
        app.RunFrame(0.01);
    };
    moveTo(0.5f);
    listener.OnPointerDown(finger);
    // 0.05 of the width is still taken as trembling and tells nothing, while 0.07 is a movement.
    // The limit lies between the two.
    moveTo(0.55f);
    EXPECT_EQ(heard(), std::vector{TouchDown});
    moveTo(0.57f);
    ASSERT_EQ(told.size(), 2u);
    // The first move covers the whole way since the press, 0.07 of the width, and not the last
    // 0.02. What was held back as trembling is not lost.
    EXPECT_NEAR(told[0].TouchDelta.x, 0.07f * width, 0.01f) << "from where it came down";
    moveTo(0.57f);
    listener.OnPointerUp(finger);
    EXPECT_EQ(heard(), (std::vector{TouchMove, TouchMoveBegin, TouchMove, TouchUp, TouchMoveEnd}));
    // The finger is up here, so this movement is not told. The press that follows soon after the
    // last release is heard as a TouchDoubleDown in place of a TouchDown.
    moveTo(0.5f);
    listener.OnPointerDown(finger);
    EXPECT_EQ(heard(), std::vector{TouchDoubleDown});
}

TEST_F(CraftOnScreen, SaysWhatIsToBeReadForAMoment) {
    const auto look = app.content.Load<Announcer>("minigames/Announcer");
    const auto say = [&](bool isTapped) {
        // The reference turns empty once the announcer is gone, which is what the checks below ask
        // for. A plain reference could not be tested after that.
        Engine::Ref said = &Engine::Copy(*look, &app.scenes.Add("screen"));
        said->Init({.texts = {"Done"}, .stayTime = 0.5f}, false, isTapped, {});
        Play(0.5);
        EXPECT_EQ(said->Object().Get<Engine::CanvasGroup>()->Alpha(), 1);
        Play(1);
        return said;
    };
    EXPECT_FALSE(say(false));
    const auto waiting = say(true);
    ASSERT_TRUE(waiting) << "until it is tapped";
    // The tap makes it leave, though not at once: half a second is given for it to go.
    waiting->Object().GetBelow<Engine::Button>()->Clicked.Raise();
    Play(0.5);
    EXPECT_FALSE(waiting);
}

TEST_F(CraftOnScreen, PraisesInTheMiddleAndClosesRings) {
    OpenWindow();
    Enter("Pottery", "Vase");
    MainPanel& panel = minigame->Panel();
    int answers = 0;
    panel.ShowAnnouncer([&answers] { ++answers; });
    Play(0.5);
    Look("praise");
    const auto* words = panel.Object().FindChild("WellDone")->FindChild("Words");
    EXPECT_TRUE(words->IsLive());
    // Hiding takes the words away at once but does not answer early. The callback still comes
    // after its usual time, and just once, so whoever waits for it is not left hanging.
    panel.HideAnnouncer();
    EXPECT_FALSE(words->IsLive());
    EXPECT_EQ(answers, 0);
    Play(1.5);
    EXPECT_EQ(answers, 1) << "whether it is still seen or not";

    RoundProgressBar& ring = *panel.roundProgressBar;
    const auto* cap = ring.Object().FindChild("End")->FindChild("Cap");
    ring.SetShown(true);
    ring.SetProgress(0.25f, true);
    Play(0.5);
    Look("ring");
    // A quarter of the way round brings the end of the ring to the right of its middle. When the
    // ring is full its end meets its beginning, so the cap is taken away.
    EXPECT_GT(cap->Position().x, ring.Object().Position().x + 10) << "a quarter of the way round";
    ring.SetProgress(1);
    Play(1);
    EXPECT_FALSE(cap->IsLive()) << "it is closed";

    const auto said = [&panel] { return panel.announcersScreen->Object().GetAllBelow<Announcer>().size(); };
    panel.announcersScreen->PlayWinAnnouncer();
    panel.announcersScreen->PlayTutorialAnnouncer({.texts = {"Turn it"},
                                                   .color = Base::Color::White,
                                                   .placementType = AnnouncerData::PlacementType::Bottom,
                                                   .textPlacement = {0, 700, 0},
                                                   .stayTime = 3,
                                                   .appearDelay = 0.3f});
    panel.announcersScreen->PlayWinFx();
    Play(0.7);
    Look("said");
    // The two announcers are counted and the effect is not. After 2.2 s the winning one has gone,
    // while the tutorial one stays for 3 s after its delay of 0.3 s.
    EXPECT_EQ(said(), 2u);
    Play(1.5);
    EXPECT_EQ(said(), 1u);
}

TEST_F(CraftOnScreen, ShowsNoHintsThatAreSkipped) {
    Enter("Pottery", "Vase");
    // Both stages use the same widget, so a single hand tells whether either of them is shown.
    MinigameTutorial hints(minigame->Panel(), {{.id = "a", .widget = "Drag"}, {.id = "b", .widget = "Drag"}});
    const auto* hand = minigame->Panel().Object().FindDescendant("Drag")->Get<Engine::CanvasGroup>();
    hints.SetSkipped("a");
    // Starting a skipped stage completes it without showing its hand. That also makes the next
    // stage ready, so the order of hints does not get stuck on the skipped one.
    hints.StartStage("a");
    EXPECT_TRUE(hints.IsStageComplete("a"));
    Play(0.5);
    EXPECT_EQ(hand->Alpha(), 0);
    EXPECT_TRUE(hints.IsStageReadyToStart("b"));
    hints.StartStage("b");
    Play(0.5);
    EXPECT_EQ(hand->Alpha(), 1);
}

TEST_F(CraftOnScreen, TheBoxOfATargetStandsBeforeItsWords) {
    OpenWindow();
    Enter("Pottery", "Vase");
    const auto* target = minigame->Panel().Object().FindChild("Target");
    const auto left = [&](const std::string& words) {
        minigame->Panel().ShowTarget(words);
        Play(0.5);
        Look("target");
        return target->FindChild("Box")->LocalPosition().x;
    };
    const float before = left("A low vase");
    // The longer words push the box at least 50 further to the left, since it stands in front of
    // them. The short words have to be measured first.
    EXPECT_LT(left("A low vase with a wide belly"), before - 50);
}

TEST_F(CraftOnScreen, StarsFollowTheFinger) {
    OpenWindow();
    Enter("Pottery", "Vase");
    minigame->Panel().TouchResponseActivity = MainPanel::ActivityType::Auto;
    const auto& trail = minigame->Panel().FingerTrail().Object();
    const auto finger = [this](float share) { return app.screen.Size() * Base::Vector2(share, 0.4f); };
    app.input.MoveMouse(finger(0.2f));
    app.input.PressMouse();
    // 21 steps of 0.02 lead from 0.2 to 0.6 of the width, which is where the stars are expected
    // below.
    for (int i = 0; i <= 20; ++i) {
        app.input.MoveMouse(finger(0.2f + 0.02f * float(i)));
        Play(1 / 60.0);
    }
    Look("stars");
    const auto* stars = trail.GetBelow<Engine::ParticleEffect>();
    ASSERT_TRUE(stars);
    EXPECT_NEAR(stars->Object().Position().x, finger(0.6f).x, 1);
    EXPECT_GT(stars->Count(), 5u);
    app.input.ReleaseMouse();
    Play(0.1);
    // Letting go ends the trail gradually. The stars that were given off are still there after 0.1
    // s, and a second later the object that carried them has been removed, so "stars" is not read
    // again.
    EXPECT_GT(stars->Count(), 0u) << "they fade";
    Play(1);
    EXPECT_TRUE(trail.Children().empty());
}

TEST_F(CraftOnScreen, ABadgeHasAPictureForEachKind) {
    using enum BadgeIcon::TypeOfWidget;
    auto& object = app.scenes.Add("badge");
    auto& badge = object.Add<BadgeIcon>();
    const auto own = app.content.Load<Engine::Sprite>("ui/Coin");
    badge.Set(own);
    EXPECT_TRUE(object.IsActive());
    EXPECT_EQ(object.Get<Engine::Image>()->GetSprite(), own);
    // A kind without a picture must clear the sprite set before, or the coin would stay. The badge
    // itself remains active; Off is what hides it.
    badge.Set(New);
    EXPECT_TRUE(object.IsActive());
    EXPECT_FALSE(object.Get<Engine::Image>()->GetSprite()) << "it has none for this";
    badge.Set(Off);
    EXPECT_FALSE(object.IsActive());
}

TEST(IngameTargets, AreReachedGroupByGroup) {
    using enum IngameTarget::Function;
    using ResultType = IngameTargetResult::ResultType;
    // The first group has two conditions, the second has none, and the last target compares with
    // another measured source in place of a fixed number.
    const std::vector<IngameTarget> targets = {
        {.targetID = TargetID::First, .source = "a", .function = AboveOrEquals, .comparing = 3},
        {.targetID = TargetID::First, .source = "b", .function = BelowThan, .comparing = 2},
        {.targetID = TargetID::Third, .source = "a", .function = EqualsTo, .comparing = 1},
        {.targetID = TargetID::Fourth, .source = "a", .function = AboveThan, .comparingValueB = "b"}};
    float a = 3, b = 2;
    const auto measure = [&](const std::string& source) { return source == "a" ? a : b; };
    IngameTargetController controller(targets, true);
    controller.Refresh(measure);
    EXPECT_EQ(controller.Result().Of(TargetID::First), ResultType::Incomplete) << "it is not their time";
    // Targets count from the time their group is activated. With a = 3 and b = 2 the first
    // condition holds, but 2 is not below 2, so the group stays incomplete until b is 1. Both
    // conditions have to hold.
    controller.ActivateTargets(TargetID::First);
    controller.Refresh(measure);
    EXPECT_EQ(controller.Result().Of(TargetID::First), ResultType::Incomplete);
    b = 1;
    controller.Refresh(measure);
    EXPECT_EQ(controller.Result().Of(TargetID::First), ResultType::Complete);
    EXPECT_EQ(controller.Result().Of(TargetID::Second), ResultType::NotRequired);
    // The third and fourth groups have targets that were not activated, so the whole is not done
    // although the first group is. An empty group does not stand in the way.
    EXPECT_FALSE(controller.Result().IsAllTasksCompleted());
    controller.DisableAndCompleteAll();
    EXPECT_TRUE(controller.Result().IsAllTasksCompleted());
    EXPECT_EQ(controller.Shown(), nullptr);

    IngameTarget text{.comparing = 1,
                      .isNumeric = true,
                      .localizationKeySingle = "one",
                      .localizationKeyDouble = "few",
                      .localizationKeyMultiple = "many"};
    // One has a form of its own, 3 takes the form for few, and both 5 and 0 take the one for many.
    for (const auto& [count, key] : std::map<float, std::string>{{1, "one"}, {3, "few"}, {5, "many"}, {0, "many"}}) {
        text.comparing = count;
        EXPECT_EQ(text.TextKey(), key);
    }
}

TEST_F(PotteryOnScreen, SaysWhyItCannotBePlayed) {
    // A request that names no environment is refused on the spot with an exception. Unknown names
    // are answered through onLoaded instead, with null and exactly once.
    EXPECT_THROW(host.EnterMinigame({.minigameId = "Pottery"}), std::invalid_argument);
    for (const auto& [id, environment] : {std::pair("Weaving", "Rug"), std::pair("Pottery", "Rug")}) {
        int answers = 0;
        host.EnterMinigame({.minigameId = id, .environmentId = environment, .onLoaded = [&](Minigame* loaded) {
                                EXPECT_EQ(loaded, nullptr);
                                ++answers;
                            }});
        // The callback writes to a counter that lives for one round of the loop, so the answer has
        // to come before the round ends.
        Play(0.5);
        EXPECT_EQ(answers, 1);
    }
}

TEST_F(PotteryOnScreen, GoesBackWhenItCannotBegin) {
    const auto config = app.content.Load<QuonMinigames::MinigameConfig>("minigames/Pottery");
    // Gives the pottery an environment made for painting. The names are found, so the failure
    // comes later, while the craft is being set up, and the host has to undo what it began: the
    // scene is gone and Home is active again.
    config->environments.try_emplace("Painting", "minigames/painting/Sunset");
    int answers = 0;
    host.EnterMinigame({.minigameId = "Pottery", .environmentId = "Painting", .onLoaded = [&](Minigame* loaded) {
                            EXPECT_EQ(loaded, nullptr);
                            ++answers;
                        }});
    Play(0.5);
    EXPECT_EQ(answers, 1);
    EXPECT_FALSE(app.scenes.Find("Pottery"));
    EXPECT_EQ(app.scenes.Active().name, "Home");
}

TEST_F(PotteryOnScreen, CanBeLeftOnceTheGameAroundItAgrees) {
    // An unusual scale shows that the host runs the minigame at 1 and afterwards brings back what
    // it found.
    app.clock.SetScale(0.5f);
    std::function<void()> goOn;
    int closed = 0;
    host.EnterMinigame({.minigameId = "Pottery",
                        .environmentId = "Vase",
                        .onLoaded = [this](Minigame* loaded) { minigame = loaded; },
                        .onWantsToClose = [&](std::function<void()> action) { goOn = std::move(action); },
                        .onClosed =
                            [&](MinigameResult made) {
                                result = std::move(made);
                                ++closed;
                            }});
    for (int i = 0; i < 200 && !minigame; ++i) Play(0.02);
    EXPECT_EQ(app.clock.Scale(), 1);
    EXPECT_EQ(host.ActiveMinigame(), minigame);
    Play(1);
    Click(*minigame->Panel().buttonClose);
    Play(0.5);
    ASSERT_TRUE(goOn);
    EXPECT_EQ(closed, 0) << "the player may still change their mind";
    // A second click while the question is open and an action carried out twice must still close
    // the minigame just once.
    Click(*minigame->Panel().buttonClose);
    goOn();
    goOn();
    Play(0.1);
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(host.ActiveMinigame(), nullptr);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Aborted);
    EXPECT_TRUE(result->FinalRenderedResult.empty());
    EXPECT_EQ(result->GetData(), "{}");
    EXPECT_EQ(events.back().first, "quon_finish");
    EXPECT_EQ(events.back().second.back().second, "cancel");

    // Closing and cleaning up are separate steps. The scene stays after onClosed, and
    // DestroyAction removes it, makes Home active and brings back the scale.
    ASSERT_TRUE(app.scenes.Find("Pottery"));
    result->DestroyAction();
    Play(0.1);
    EXPECT_FALSE(app.scenes.Find("Pottery"));
    EXPECT_EQ(app.scenes.Active().name, "Home");
    EXPECT_EQ(app.clock.Scale(), 0.5f);
}

TEST_F(CraftOnScreen, HasThePlayersSwitchesWhereThatIsWanted) {
    OpenWindow();
    Dodi::StorageManager storage{Dodi::SaveFile(testing::TempDir() + "/crafts-storage.json", "key")};
    Dodi::RegisterStorageTypes(storage);
    Dodi::SettingsManager settings;
    settings.SetMusicActive(true);
    // The environment is given a pointer to the settings. They are declared before it and so
    // outlive it.
    QuonEnvironment withSettings({.Settings = &settings});
    withSettings.EnterMinigame({.minigameId = "Pottery", .environmentId = "Vase", .onLoaded = [this](Minigame* loaded) {
                                    minigame = loaded;
                                }});
    for (int i = 0; i < 200 && !minigame; ++i) app.RunFrame(1 / 60.0);
    ASSERT_TRUE(minigame);
    Play(1);
    const auto part = [this](const char* name) {
        return minigame->Panel().Object().FindChild("SettingsPlate")->FindChild(name)->Get<HidingPart>();
    };
    EXPECT_FALSE(part("Music")->IsShown());
    Click(*part("Settings"));
    Play(0.5);
    Look("settings");
    Click(*part("Music"));
    Play(0.2);
    EXPECT_FALSE(settings.IsMusicActive());
    Look("silent");
    // A touch that moves by 2 near the edge lies beside the plate and folds it up, so the music
    // switch is hidden as it was at the start.
    Drag({{10, 200}, {12, 200}}, 0.1);
    EXPECT_FALSE(part("Music")->IsShown()) << "a touch beside it folds it away";
}

TEST_F(CraftOnScreen, TakesItsSceneAlong) {
    const std::pair<const char*, const char*> crafts[] = {
        {"Pottery", "Vase"}, {"Bouquet", "Spring"}, {"Sculpting", "Cat"}, {"Pendulum", "Sunset"}, {"Repair", "Table"}};
    for (const auto& [craft, environment] : crafts) {
        Enter(craft, environment);
        // Holds the scene weakly, so the test does not keep it alive itself. It is found alive
        // while the minigame runs, and must be gone once that has been taken down.
        const std::weak_ptr scene = app.content.Load<Engine::SceneObject>("Scenes/" + minigame->Config().minigameScene);
        EXPECT_FALSE(scene.expired());
        minigame->Close();
        Play(0.2);
        ASSERT_TRUE(result);
        result->DestroyAction();
        // The result is dropped before the check as well, since it could be one more place that
        // holds on to the scene.
        result.reset();
        minigame = nullptr;
        Play(0.1);
        EXPECT_TRUE(scene.expired()) << craft;
    }
}

TEST_F(CraftOnScreen, EndsWhenTheNextStepCannotBeMade) {
    const auto config = app.content.Load<QuonMinigames::MinigameConfig>("minigames/Bouquet");
    // Changes the second step in the loaded config before the minigame is entered, and "config"
    // keeps that config alive. The bouquet has no step of this name, so going on to it has to end
    // in an aborted result and not leave the player in between.
    static_cast<Florist::MinigameConfig&>(*config).table.states[1].state = "Weaving";
    Enter("Bouquet", "Spring");
    minigame->Object().Get<TableController>()->NextState();
    Play(0.5);
    ASSERT_TRUE(result) << "the player is locked in";
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Aborted);
    result->DestroyAction();
    result.reset();
    minigame = nullptr;

    // A step that throws while it is added. The painting has to turn the exception into an end
    // with a result, just as the bouquet does with an unknown name.
    struct Broken final : PaintingMinigames::GameStateConfig {
        PaintingMinigames::PaintingState& AddTo(Engine::SceneObject&) const override {
            throw std::runtime_error("there are too few masks");
        }
    };
    const auto work = app.content.Load<QuonMinigames::MinigameEnvironment>("minigames/painting/Sunset");
    static_cast<PaintingMinigames::PaintingEnvironment&>(*work).states[1] = std::make_unique<Broken>();
    Enter("Pendulum", "Sunset");
    minigame->Object().Get<PaintingMinigames::MinigameController>()->EnterNextState();
    Play(0.5);
    ASSERT_TRUE(result) << "the painter is locked in";
}

TEST_F(PotteryOnScreen, PraisesUntilThePlayerTaps) {
    Enter("Vase", {.DisableTapToContinue = false});
    int calls = 0;
    minigame->Panel().PlayComplete([&] { ++calls; });
    const auto tap = [this] { Drag({PointAt(0, 0.3f), PointAt(0, 0.3f)}, 0); };
    // A tap that comes together with the praise is ignored for good: even four seconds later it
    // has not gone on. The next tap does go on, and the one after it must not call back again.
    tap();
    Play(4);
    EXPECT_EQ(calls, 0) << "he has not seen it yet";
    tap();
    tap();
    EXPECT_EQ(calls, 1);
}

TEST_F(PotteryOnScreen, ChangesStepsOneAtATimeAndTellsIt) {
    Enter("Vase");
    const auto changes = [&] {
        return std::ranges::count(events, "quon_change_scene", &std::pair<std::string, EventData>::first);
    };
    EXPECT_EQ(changes(), 0);
    // Two requests in a row make a single change, since the second arrives while the first is
    // still being carried out.
    Controller().EnterNextState();
    Controller().EnterNextState(); // while the first one is under way
    Await("Firing");
    EXPECT_EQ(changes(), 1);
    // Asked for before it can be played, the next step follows as soon as it could.
    Await("Painting");
    Controller().EnterNextState();
    Await("Brushes");
    Controller().Reset();
    Await("Sculpting");
    // The four are Firing, Painting, Brushes and the return to Sculpting by Reset. Entering the
    // craft is not counted as a change.
    EXPECT_EQ(changes(), 4);
    Controller().EnterPrevState();
    Play(0.5);
    EXPECT_EQ(State(), "Sculpting") << "there is nothing before it";
}

TEST_F(PotteryOnScreen, TeachesAndComesBackWithTheHand) {
    OpenWindow();
    Enter("Vase", {.TutorialEnabled = true});
    Play(1);
    Look("tutorial");
    const auto* hint = minigame->Panel().Object().FindDescendant("Drag")->Get<Engine::CanvasGroup>();
    EXPECT_EQ(hint->Alpha(), 1);
    // Doing what the hint shows takes it away. It comes back after some seconds without a touch,
    // so a pause must not be put in carelessly where a hint is expected to be gone.
    Drag({PointAt(0.5f, 0.3f), PointAt(0.45f, 0.3f)});
    Play(1);
    EXPECT_EQ(hint->Alpha(), 0);
    Play(5);
    EXPECT_EQ(hint->Alpha(), 1) << "nobody touched it for a while";
}

TEST_F(PotteryOnScreen, ShowsWithoutWordsWhatToDoInEachStep) {
    OpenWindow();
    // Waits for the step and another 1.5 s, so that the widget has time to fade in, then returns
    // it for later checks.
    const auto expectHint = [this](const char* widget, const char* step) {
        Await(step);
        Play(1.5);
        Look(step);
        const auto* hint = minigame->Panel().Object().FindDescendant(widget)->Get<Engine::CanvasGroup>();
        EXPECT_EQ(hint->Alpha(), 1) << step;
        return hint;
    };
    const auto choose = [this] {
        Choose(0);
        Play(1.5);
        Click(*minigame->Panel().buttonApply);
    };
    const auto addJewels = [this] {
        Choose(0);
        Play(0.5);
        Drag({PointAt(0, 0.3f)}, 0.1);
        Play(0.5);
    };
    Enter("Jar", {.TutorialEnabled = true}); // which gets its lid before its jewels
    Click(*minigame->Panel().buttonSkip);
    expectHint("Tap", "Painting");
    choose();
    expectHint("Knock", "Colouring");
    Drag({PointAt(0, 0.3f)}, 0.1);
    Click(*minigame->Panel().buttonApply);
    expectHint("Tap", "Decoration");
    choose();
    expectHint("Tap", "PropsDecoration");
    Choose(0);
    Play(0.5);
    // This step has two hints in a row: "Tap" until a jewel is chosen, then "Knock" until it is
    // placed. After that the hint goes away.
    const auto* hint = expectHint("Knock", "PropsDecoration");
    Drag({PointAt(0, 0.3f)}, 0.1);
    Play(0.5);
    EXPECT_EQ(hint->Alpha(), 0);

    minigame->Abort();
    Play(1);
    result->DestroyAction();
    // In the jug the handle follows the jewels, so the steps before it are just played through
    // without looking at their hints.
    Enter("Jug", {.TutorialEnabled = true});
    Click(*minigame->Panel().buttonSkip);
    Await("Painting");
    Play(1);
    choose();
    Await("PropsDecoration");
    Play(1);
    addJewels();
    Click(*minigame->Panel().buttonApply);
    expectHint("Drag", "HandleDecoration");
}

TEST_F(PotteryOnScreen, TakesAwayTheHintOfAStepThatWasSkipped) {
    Enter("Glass", {.TutorialEnabled = true});
    Play(0.7);
    const auto* hint = minigame->Panel().Object().FindDescendant("Paint")->Get<Engine::CanvasGroup>();
    EXPECT_EQ(hint->Alpha(), 1);
    Click(*minigame->Panel().buttonSkip);
    Await("GlassBlowing");
    Play(1);
    // Skipping ends the step without the hint having been followed. Its widget has to go all the
    // same, and the one of the next step takes its place.
    EXPECT_EQ(hint->Alpha(), 0);
    EXPECT_EQ(minigame->Panel().Object().FindDescendant("Drag")->Get<Engine::CanvasGroup>()->Alpha(), 1);
}
