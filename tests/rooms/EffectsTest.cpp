/*
 * Runs the components that animate, shake, light and decorate a room object through simulated
 * frames and checks their state at given moments. The tests build a small tree of objects, fill in
 * the components from JSON or by field name, then take turns between running frames and checking.
 * Time moves in steps of 0.1 seconds, so something due between two frames shows up at the next
 * one. Checks without a Play before them test what a call does at once.
 */
#include "app/storage/StorageManager.h"
#include "engine/content/JsonFields.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Haptics.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/objects/ClickReactions.h"
#include "rooms/objects/QuonVisualComponent.h"
#include "rooms/objects/RoomEffects.h"
#include "rooms/room/RoomObject.h"
#include "rooms/save/RoomEffectStorage.h"
#include "rooms/save/RoomStorage.h"
#include "rooms/weather/Weather.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>

using namespace Dodi;
using testing::ElementsAre;

namespace {

/// Sets a private field, as a template would.
template <class T, class Record>
void Set(Record& record, const char* field, T value) {
    *static_cast<T*>(Base::FindField(record, field).field) = std::move(value);
}

// Each test gets a new application and object. The object lives in a scene of the application, so
// app must be declared before it.
struct EffectsTest : testing::Test {
    TestApplication app;
    Engine::SceneObject& object = app.scenes.Add("thing");

    void Play(double seconds) {
        // The small margin keeps rounding from adding a frame: ten steps of 0.1 add up to slightly
        // less than 1, so without it Play(1) would run an eleventh frame.
        for (double time = 0; time < seconds - 1e-6; time += 0.1) app.RunFrame(0.1);
    }
};

TEST_F(EffectsTest, AnimatedObjectReportsItsAnimations) {
    auto& visual = object.AddChild("Visual");
    auto& skeleton = visual.Add<Engine::Skeleton>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"clips": {
        "appear": {"length": 1, "events": [{"time": 0.4, "action": "Event", "text": "switch"},
                                           {"time": 0.8, "action": "Event", "text": "appeared"}]},
        "idle": {"length": 0.5}, "disappear": {"length": 0.3}}})",
                                     skeleton));
    auto& roomObject = object.Add<RoomObject>();
    visual.Add<AnimatedVisualComponent>();
    Set<Engine::Ref<VisualComponent>>(roomObject, "visualComponent", visual.Get<VisualComponent>());
    auto& module = object.Add<AnimationModule>();
    // The log below must hold only what the test starts itself, so no idle animation may begin on
    // its own.
    module.LaunchIdleOnStart = false;
    std::string events;
    Base::Connections connections;
    connections += module.OnPlayAnimation.Subscribe([&](auto& name, int) { events += "play " + name + ' '; });

    // Appearing lasts until the event "appeared" at 0.8 s, while completing lasts until the end of
    // the clip at 1 s.
    EXPECT_FLOAT_EQ(module.AppearDuration(), 0.8f);
    EXPECT_FLOAT_EQ(module.CompleteDuration(), 1);
    EXPECT_FLOAT_EQ(module.DisappearDuration(), 0.3f);
    // Only one of the first two callbacks runs in an appearance: "switched" at 0.4 s here, and
    // "there" at 0.25 s when the times come from the template further down.
    module.PlayAppearAnimation([&] { events += "there "; }, [&] { events += "switched "; }, [&] { events += "done "; });
    Play(0.6);
    // Taking the log also empties it, so each check sees only what happened since the one before.
    EXPECT_EQ(std::exchange(events, ""), "play appear switched ");
    Play(0.6);
    EXPECT_EQ(std::exchange(events, ""), "done ") << "the callback must be called only once";

    module.PlayIdleAnimation([&] { events += "once "; });
    // The loop of 0.5 s reaches its end twice in this time, at 0.5 and 1 s.
    Play(1.2);
    EXPECT_EQ(std::exchange(events, ""), "play idle once ") << "the end of a looped animation must be reported once";
    // There is no clip called "dance". The start is still announced and the callback runs inside
    // the call, so code that waits for the end does not hang.
    module.PlayAnimation("dance", 0, false, [&] { events += "can't "; });
    EXPECT_EQ(std::exchange(events, ""), "play dance can't ");
    // With 1 as the second argument the animation is announced, but its callback stays silent even
    // after its 0.3 s have passed.
    module.PlayAnimation("disappear", 1, false, [&] { events += "never "; });
    Play(0.4);
    EXPECT_EQ(std::exchange(events, ""), "play disappear ") << "an additional animation must not stop the other one";
    EXPECT_TRUE(module.TryPlayDisappearAnimation([&] { events += "gone "; }));
    // While the object is already disappearing, a second attempt is refused: it announces nothing
    // and drops its callback.
    EXPECT_FALSE(module.TryPlayDisappearAnimation([&] { events += "never "; }));
    Play(0.4);
    EXPECT_EQ(std::exchange(events, ""), "play disappear gone ");

    // Times in the template replace the events of the animation.
    ASSERT_TRUE(Engine::FromJsonText(R"({"timerAnimationInfos": [{"AnimationName": "Appear", "EventInfos": [
        {"EventName": "appeared", "Time": 0.25}]}]})",
                                     module));
    // The entry is found although it says "Appear" and the clip is called "appear". Its 0.25 s
    // take the place of the 0.8 s in the clip.
    EXPECT_FLOAT_EQ(module.AppearDuration(), 0.25f);
    module.PlayAppearAnimation([&] { events += "there "; }, [&] { events += "switched "; }, [&] { events += "done "; });
    // "there" is due at 0.25 s. "switched" does not come at all, since the template lists no such
    // event, and "done" still waits for the end of the clip at 1 s.
    Play(0.3);
    EXPECT_EQ(std::exchange(events, ""), "play appear there ");
    Play(0.9);
    EXPECT_EQ(std::exchange(events, ""), "done ");
    module.PlayAppearAnimation([&] { events += "there "; }, {}, {});
    // Idle takes over before 0.25 s have passed, so the pending "there" must be dropped with the
    // animation it belonged to.
    module.PlayIdleAnimation();
    Play(0.4);
    EXPECT_EQ(events, "play appear play idle ") << "the callback must not be called for a replaced animation";
}

TEST_F(EffectsTest, ObjectWithoutASkeletonUsesClips) {
    object.Add<RoomObject>();
    auto& module = object.Add<AnimationModule>();
    auto& clips = object.AddChild("lid").Add<Engine::ClipPlayer>();
    // The clips can be empty, because the test only asks which one is current.
    for (const char* name : {"come", "go", "hide"}) clips.Add(name, std::make_shared<Engine::Clip>());
    auto& animation = clips.Object().Add<RoomObjectAnimation>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"appearClip": "come", "disappearClip": "go", "instantDisappearClip": "hide",
        "delayBeforeAppear": true, "delayTime": 0.5})",
                                     animation));
    Set<Engine::Ref<Engine::ClipPlayer>>(animation, "roomObjectAnimation", &clips);
    module.PlayAppearAnimation({}, {}, {});
    // During the delay of 0.5 s the object must already be hidden, or it would be seen before it
    // appears. The clip "come" follows once the delay is over.
    EXPECT_EQ(clips.Current(), "hide");
    Play(0.7);
    EXPECT_EQ(clips.Current(), "come");
    // This special name leads to the ordinary disappearing clip, and without waiting for a frame.
    module.PlayAnimation("disappear_day_night", 0, false);
    EXPECT_EQ(clips.Current(), "go");
}

TEST_F(EffectsTest, FireFollowsTheAnimationsOfItsObject) {
    object.Add<RoomObject>();
    auto& module = object.Add<AnimationModule>();
    auto& fire = object.AddChild("fire").Add<Engine::ParticleEffect>();
    // The fire must not burn by itself, so that any particles counted below come from the effect
    // under test.
    fire.playWhenLive = false;
    fire.StopAndClear();
    fire.loop = true;
    fire.SetOrder(3);
    auto& effect = object.AddChild("effect").Add<RoomObjectEffectFireplace>();
    // The object is inactive while its fields are filled in, so the effect comes alive with its
    // animation names and particles already set.
    effect.Object().SetActive(false);
    ASSERT_TRUE(Engine::FromJsonText(R"({"animations": ["open"], "stopWhenDisappear": true})", effect));
    Set<Engine::Ref<Engine::ParticleEffect>>(effect, "effect", &fire);
    effect.Object().SetActive(true);
    // The order is 7 * 100 + 3 = 703. The repeated call shows that the 3 is remembered from the
    // start: adding to the current order would give 700 + 703 = 1403.
    effect.SetSortingOrder(7);
    effect.SetSortingOrder(7);
    EXPECT_EQ(fire.Order(), 703) << "the effect's own order, 3, must be added to that of the object";
    // Names are compared with case, so "Open" does nothing. Disappearing ends the emission but
    // lets the remaining sparks live on, while an animation that is not listed, such as "appear",
    // removes them at once.
    const struct {
        const char* animation;
        bool burns, hasSparks;
    } steps[] = {
        {"Open", false, false}, {"open", true, true}, {"disappear_day_night", false, true}, {"appear", false, false}};
    for (auto& step : steps) {
        SCOPED_TRACE(step.animation);
        module.PlayAnimation(step.animation, 0, false);
        EXPECT_EQ(fire.IsEmitting(), step.burns);
        // Frames run only while the fire burns, so the other steps check the effect of the call
        // itself.
        if (step.burns) Play(0.3);
        EXPECT_EQ(fire.Count() > 0, step.hasSparks);
    }
}

TEST_F(EffectsTest, TouchedObjectShakesAndReturnsToRest) {
    object.SetLocalPosition({5, 6});
    auto& shake = object.Add<ClickReactionMove>();
    auto profile = std::make_shared<ShakeProfile>();
    profile->ShakeCurveX = Base::Curve::Linear();
    Set<std::shared_ptr<ShakeProfile>>(shake, "profile", profile);
    shake.ClickReaction();
    // The profile keeps its default duration, of which 0.2 s is half. The linear curve then stands
    // at 0.5, and a curve value of 1 is worth 400 units.
    Play(0.2);
    EXPECT_NEAR(object.LocalPosition().x, 5 + 400 * 0.5, 0.1)
        << "after half of the time, the object must have moved by half of the distance";
    shake.ClickReaction(); // starts again from the resting position
    EXPECT_NEAR(object.LocalPosition().x, 5, 0.1);
    // This is longer than the whole shake. The comparison after it is exact, so no remainder of
    // the movement may be left in the position.
    Play(0.6);
    EXPECT_EQ(object.LocalPosition(), Base::Vector3(5, 6));
}

TEST_F(EffectsTest, TouchedObjectIsSqueezedWithItsParts) {
    object.SetActive(false); // until all fields are set
    Engine::SceneObject &thing = object.AddChild("cup"), &part = object.AddChild("part");
    thing.SetLocalPosition({10, 20});
    part.SetLocalPosition({30, 0});
    auto& squeeze = thing.Add<ClickReactionScale>();
    auto& shake = thing.Add<ClickReactionMove>();
    const auto profile = std::make_shared<ShakeProfile>();
    profile->ShakeTime = 1;
    // A constant curve holds the scale at one half for the whole second, so the checks do not
    // depend on the exact frame.
    profile->ZoomCurveX = profile->ZoomCurveY = Base::Curve::Constant(0.5f);
    Set<std::shared_ptr<ShakeProfile>>(squeeze, "profile", profile);
    // The fixed point uses the same coordinates as the positions. At half scale the cup goes from
    // (10, 20) to (10, 10), and the part from (30, 0) to (20, 0).
    Set<Base::Vector3>(squeeze, "pivot", {10, 0});
    Set<std::vector<Engine::Ref<Engine::SceneObject>>>(squeeze, "additionalTransforms", {&part});
    const auto shaking = std::make_shared<ShakeProfile>();
    shaking->ShakeTime = 1;
    shaking->ShakeCurveX = Base::Curve::Constant(0.01f);
    Set<std::shared_ptr<ShakeProfile>>(shake, "profile", shaking);
    object.SetActive(true);
    // The second touch comes while the first squeeze is still running. It must start from the
    // resting state: squeezing the squeezed cup again would put it at (10, 5) and give the part a
    // scale of 0.25.
    for (int touches = 0; touches < 2; ++touches) {
        squeeze.ClickReaction();
        Play(0.5);
        EXPECT_EQ(thing.Position(), Base::Vector3(10, 10)) << "the part must be half as far from the fixed point";
        EXPECT_EQ(part.Position(), Base::Vector3(20, 0));
        EXPECT_FLOAT_EQ(part.Scale().x, 0.5f);
    }
    // The squeeze is only half over here, so both reactions overlap. The shake gives 0.01 * 400 =
    // 4 units, which the half scale turns into 2, and x goes from 10 to 12.
    shake.ClickReaction();
    EXPECT_EQ(thing.Position(), Base::Vector3(12, 10)) << "both reactions must add up";
    // Both reactions last 1 s and are over by now, so position and scale must be back at their
    // resting values.
    Play(1.2);
    EXPECT_EQ(thing.Position(), Base::Vector3(10, 20));
    EXPECT_EQ(part.Scale(), Base::Vector3::One);
}

TEST_F(EffectsTest, ParticlesFadeAndVibrate) {
    auto& fire = object.AddChild("fire").Add<Engine::ParticleEffect>();
    fire.playWhenLive = false;
    fire.loop = true;
    // With a life of 10 s the first particle outlives the test, so both fades are measured on it.
    fire.life = 10;
    auto& pulses = object.AddChild("pulses").Add<RoomObjectVibroEffect>();
    // Nine pulses are far more than the test has time for. When the count stays at 3 after
    // StopEffect, the pulses were stopped and had not run out.
    ASSERT_TRUE(Engine::FromJsonText(R"({"hapticsCount": 9, "startDelay": 0.2, "pauseBetweenHaptic": 0.3})", pulses));
    auto& effect = object.AddChild("effect").Add<RoomEffect>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"isFadingIn": true, "isFadingOut": true, "fadeInTime": 1, "fadeOutTime": 1})",
                                     effect));
    Set<Engine::Ref<Engine::ParticleEffect>>(effect, "effect", &fire);
    Set<Engine::Ref<RoomObjectVibroEffect>>(effect, "vibroEffect", &pulses);
    Set<std::vector<Engine::Ref<Engine::ParticleEffect>>>(effect, "effectsForFadout", {&fire});
    // The starting count is captured when the lambda is created, so this must stand before
    // PlayEffect.
    const auto vibrations = [this, before = app.haptics.Played().size()] {
        return app.haptics.Played().size() - before;
    };
    effect.PlayEffect();
    Play(0.6);
    EXPECT_EQ(vibrations(), 1u);
    ASSERT_GT(fire.Count(), 0);
    // After 0.6 s of a fade of 1 s the alpha is about 0.6. The tolerance allows for one frame,
    // which changes it by 0.1.
    EXPECT_NEAR(fire.Particles()[0].color.a, 0.6f, 0.11f);
    Play(0.6);
    EXPECT_EQ(vibrations(), 3u);
    effect.StopEffect();
    Play(0.5);
    EXPECT_EQ(vibrations(), 3u);
    // The fade in was complete after 1.2 s, so half of the fade out leaves an alpha of about 0.5.
    EXPECT_NEAR(fire.Particles()[0].color.a, 0.5f, 0.11f);
}

TEST_F(EffectsTest, IdleObjectMovesFromTimeToTime) {
    auto& skeleton = object.AddChild("Visual").Add<Engine::Skeleton>();
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"clips": {"idle": {"length": 0.4}, "idle_active": {"length": 0.4}, "wag": {"length": 0.2}}})", skeleton));
    auto& visual = skeleton.Object().Add<AnimatedVisualComponent>();
    Set<Engine::Ref<VisualComponent>>(object.Add<RoomObject>(), "visualComponent", &visual);
    auto& module = object.Add<AnimationModule>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"enableActiveIdle": true, "activeIdleDelay": 0.3})", module));
    std::string events;
    const auto playing = module.OnPlayAnimation.Subscribe([&](auto& name, int) { events += name + ' '; });
    module.PlayIdleAnimation();
    // The delay of 0.3 s is shorter than this, yet only "idle" has been announced. "idle_active"
    // must follow within the next 0.4 s.
    Play(0.5);
    EXPECT_EQ(events, "idle ");
    Play(0.4);
    EXPECT_EQ(events, "idle idle_active ");

    auto& tail = object.AddChild("tail").Add<Engine::Skeleton>();
    ASSERT_TRUE(Engine::FromJsonText(R"({"clips": {"wag": {"length": 0.2}}})", tail));
    int wags = 0;
    const auto wagging = tail.AnimationCompleted.Subscribe([&](auto&) { ++wags; });
    auto& loop = tail.Object().Add<SkeletonAnimationCustomLoop>();
    // Equal limits take the chance out of the pause. A movement of 0.2 s and a pause of 0.4 s give
    // ends at 0.2, 0.8 and 1.4 s, three within 1.5 s.
    ASSERT_TRUE(Engine::FromJsonText(R"({"animations": ["wag"], "minDelay": 0.4, "maxDelay": 0.4})", loop));
    loop.PlayAnimation();
    Play(1.5);
    EXPECT_EQ(wags, 3) << "there must be a pause after each movement";
}

TEST_F(EffectsTest, LampCanBeSelectedAndSwitched) {
    auto& skeleton = object.AddChild("Visual").Add<Engine::Skeleton>();
    ASSERT_TRUE(Engine::FromJsonText(
        R"({"clips": {"select": {"length": 0.3}, "switch_on": {"length": 0.3}, "on": {"length": 0.3}}})", skeleton));
    auto& visual = skeleton.Object().Add<AnimatedVisualComponent>();
    Set<Engine::Ref<VisualComponent>>(object.Add<RoomObject>(), "visualComponent", &visual);
    auto& module = object.Add<AnimationModule>();
    module.LaunchIdleOnStart = false;
    std::string events;
    const auto playing = module.OnPlayAnimation.Subscribe([&](auto& name, int) { events += name + ' '; });
    // Each animation is started by the end of the one before. The three take 0.9 s together, so at
    // 1.5 s "on" has already outlasted its own length of 0.3 s.
    module.PlaySelectAnimation([&] { module.PlaySwitchOnAnimation(0, [&] { module.PlayOnAnimation(0); }); });
    Play(1.5);
    EXPECT_EQ(events, "select switch_on on ");
    EXPECT_TRUE(module.IsPlayingAnimation("on")) << "the lamp must stay on";
    events.clear();
    // The skeleton has no clips for these names. The callback therefore runs within the call,
    // which puts "off" in the log before "switch" without any frame.
    module.PlaySwitchOffAnimation(0, [&] { module.PlayOffAnimation(0); });
    module.PlaySwitchAnimation(0);
    module.PlayInteractionAnimation();
    EXPECT_EQ(events, "switch_off off switch interaction ") << "a missing animation must end at once";
}

TEST_F(EffectsTest, CraftShowsWhatThePlayerMade) {
    auto& craft = object.Add<QuonVisualComponent>();
    auto& pot = object.AddChild("pot").Add<Engine::SpriteRenderer>();
    pot.sprite = std::make_shared<Engine::Sprite>(std::make_shared<Engine::Texture>(200, 100), 1);
    auto prepared = std::make_shared<Engine::Sprite>();
    // The JSON also creates the first entry of each list. It must be read before the fields are
    // set, because paths such as "madePictures.0.subject" need that entry.
    ASSERT_TRUE(Engine::FromJsonText(R"({"madePictures": [{}], "preparedPictures": [{"part": "Material"}]})", craft));
    Set<Engine::Ref<Engine::SpriteRenderer>>(craft, "madePictures.0.subject", &pot);
    auto& glaze = object.AddChild("glaze").Add<Engine::SpriteRenderer>();
    Set<Engine::Ref<Engine::SpriteRenderer>>(craft, "preparedPictures.0.picture", &glaze);
    // The value of the material is an index into this list: "1" selects the second sprite. The
    // part "Material" is matched with the key "material" regardless of case.
    Set<std::vector<std::shared_ptr<Engine::Sprite>>>(craft, "preparedPictures.0.sprites", {nullptr, prepared});

    EXPECT_EQ(craft.GetQuonCountResultRequired(), 1);
    EXPECT_FALSE(craft.Ready().IsLoaded());
    const auto image = std::make_shared<Engine::Texture>(50, 50);
    // The frame of 80 x 40 is shown at 200 x 100, which is 2.5 times as large. A piece of 20 x 20
    // around (30, 20) starts at (20, 10), and 2.5 times that is the expected (50, 25).
    craft.SetQuonResult({{.Subject = {image, {30, 20}, {20, 20}, {80, 40}}, .Shadow = {}}}, {{"material", "1"}});
    EXPECT_TRUE(craft.Ready().IsLoaded());
    EXPECT_EQ(pot.sprite->texture, image);
    EXPECT_EQ(pot.sprite->Size(), Base::Vector2(200, 100)) << "the picture must be as large as the prepared one";
    EXPECT_EQ(pot.sprite->trimmed, Base::Vector2(50, 25)) << "the picture must be at the same place in its frame";
    EXPECT_EQ(glaze.sprite, prepared);
    // The list has only two sprites, so 7 lies outside it. An empty list of pictures is accepted
    // too.
    craft.SetQuonResult({}, {{"material", "7"}});
    EXPECT_EQ(glaze.sprite, prepared) << "an unknown material must keep the prepared picture";
}

TEST_F(EffectsTest, CloudsKeepTheirPositionsWhileInvisible) {
    StorageManager storage(SaveFile(app.Folder() + "/save", "key"));
    RegisterRoomsStorage(storage);
    object.SetActive(false);
    auto& clouds = object.AddChild("weather").Add<CloudController>();
    auto& sky = clouds.Object().AddChild("clouds").Add<Engine::ParticleEffect>();
    // The particle system makes no clouds of its own, so the ones counted come from the
    // controller.
    sky.rate = 0;
    sky.life = 20;
    sky.loop = true;
    Set<Engine::Ref<Engine::ParticleEffect>>(clouds, "particleSystem", &sky);
    Set<Engine::Ref<EnablingListener>>(clouds, "enablingListener", &clouds.Object().Add<EnablingListener>());
    auto& sun = object.AddChild("sun").Add<Engine::ParticleEffect>();
    auto& light = sun.Object().Add<LightController>();
    // The null makes room for one reference, which the next line sets by its index.
    ASSERT_TRUE(Engine::FromJsonText(R"({"emissionDependentSystems": [null]})", light));
    Set<Engine::Ref<Engine::ParticleEffect>>(light, "emissionDependentSystems.0", &sun);
    // The equal limits fix the number of clouds at 2. Of the maximum of 4 that is one half, where
    // the line from (0, 1) to (1, 0) gives 0.5 and so halves the rate of the sun.
    ASSERT_TRUE(Engine::FromJsonText(R"({"lightCloudDependency": [[0, 1], [1, 0]], "lowAlphaCloudsCount": 0,
        "maxAlphaCloudsCount": 4, "weatherSettings": [{"weatherType": "Cloudy", "minCount": 2, "maxCount": 2,
        "minSpawnTime": 3, "maxSpawnTime": 3}]})",
                                     object.Add<WeatherController>()));
    object.SetActive(true);
    Play(1);
    EXPECT_EQ(clouds.CurrentParticleCount(), 2);
    EXPECT_FLOAT_EQ(sun.rate, 5) << "with half of the clouds, there must be half as many rays as without clouds";
    // Deactivating the objects is what saves the clouds. After 1 s about 19 of their 20 s of life
    // are left.
    object.SetActive(false);

    const auto& saved = storage.GetOrCreateItem<RoomEffectStorage>();
    ASSERT_EQ(saved.CloudEmitterSettings.size(), 2u);
    EXPECT_NEAR(saved.CloudEmitterSettings[0].startLifetime, 19, 0.2);
    EXPECT_GT(saved.CurrentWeatherRemainTime, 28);
    EXPECT_FALSE(saved.CloudEmitterSettings[0].applyShapeToPosition);
    // With the sky emptied, the two clouds counted after activation can only come from the saved
    // state.
    sky.StopAndClear();
    object.SetActive(true);
    EXPECT_EQ(clouds.CurrentParticleCount(), 2);

    // No frame runs between this call and the checks, so the age of 3 s was not played through. It
    // equals the spawn time set above.
    object.Get<WeatherController>()->ShowCloudyWeather();
    ASSERT_EQ(clouds.CurrentParticleCount(), 1);
    EXPECT_NEAR(sky.Particles()[0].age, 3, 0.01) << "the cloud must have moved while it was not visible";
}

} // namespace
