/*
 * Tests three helpers: one removes an object after its particles have died, one fits a picture to
 * a camera, and one aligns a rectangle with another. The first and the last are components that
 * work during frames, so their tests prepare the fields before running any. The picture is fitted
 * by a plain call with an immediate result.
 */
#include "spare/merge/window/BoardParts.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace MergeGame;

TEST(ParticleSystemAutoDestroy, WaitsForTheFirstAndTheLastParticle) {
    TestApplication app{"content"};
    auto& object = app.scenes.Add("sparks");
    auto& system = object.Add<Engine::ParticleEffect>();
    system.life = 0.5f;
    object.Add<ParticleSystemAutoDestroy>();
    const Engine::Ref<Engine::SceneObject> sparks = &object;
    system.StopAndClear();
    app.RunFrame(1);
    app.RunFrame(1);
    ASSERT_TRUE(sparks) << "the object waits for the first particle";
    system.Emit(3);
    app.RunFrame(0.3);
    EXPECT_TRUE(sparks);
    // This makes the particles 0.6 s old, beyond their life of 0.5 s. The two frames without
    // duration then leave room for the removal itself.
    app.RunFrame(0.3);
    app.RunFrame(0);
    app.RunFrame(0);
    EXPECT_FALSE(sparks);
}

TEST(SetUpBackground, FillsTheViewOfTheCamera) {
    TestApplication app{"content"};
    auto& camera = app.scenes.Add("camera").Add<Engine::Camera>();
    camera.Object().SetPosition({3, 4, -10});
    camera.orthographicSize = 5;
    camera.SetAspect(0.5f);
    auto& picture = app.scenes.Add("sky").Add<Engine::SpriteRenderer>();
    picture.Object().SetPosition({0, 0, 7});
    SetUpBackground(camera, &picture);
    // The height is twice the orthographic size, and the aspect of 0.5 makes the width half of
    // that. The picture keeps its own z.
    EXPECT_EQ(picture.size, Base::Vector2(5, 10));
    EXPECT_EQ(picture.Object().Position(), Base::Vector3(3, 4, 7));
    SetUpBackground(camera, nullptr);
}

TEST(UiRectAnchorSetter, KeepsAnEdgeAtTheMiddleOfAnotherRectangle) {
    using enum UiRectAnchorSetter::RectAnchor;
    TestApplication app{"content"};
    auto& other = app.scenes.Add("other").GetOrAdd<Engine::RectTransform>();
    other.SetSize({200, 60});
    // Half of 200 by 60 gives 100 and 30, negated for right and top. Left and bottom replace the
    // lower left corner, top and right the upper right one; the other coordinate of that corner
    // becomes 0, and the opposite corner stays.
    for (const auto& [edge, low, high] : {std::tuple(Left, Base::Vector2(100, 0), Base::Vector2(50, 50)),
                                          std::tuple(Top, Base::Vector2(-50, -50), Base::Vector2(0, -30)),
                                          std::tuple(Right, Base::Vector2(-50, -50), Base::Vector2(-100, 0)),
                                          std::tuple(Bottom, Base::Vector2(0, 30), Base::Vector2(50, 50))}) {
        auto& setter = app.scenes.Add("part").Add<UiRectAnchorSetter>();
        setter.targetAnchor = edge;
        setter.rectReference = &other;
        auto& rectangle = setter.Object().GetOrAdd<Engine::RectTransform>();
        rectangle.SetOffsets({-50, -50}, {50, 50});
        app.RunFrame(0.1);
        EXPECT_EQ(rectangle.LowerLeftOffset(), low) << Base::NameOf(edge);
        EXPECT_EQ(rectangle.LowerLeftOffset() + rectangle.ExtraSize(), high) << Base::NameOf(edge);
    }
}
