#include "merge/window/Widgets.h"

#include "engine/scene/Scenes.h"
#include "merge/board/DestroyAfterTime.h"
#include "merge/board/ParticleSystemSeed.h"
#include "merge/window/Skins.h"
#include "tests/merge/board/MergeOnScreen.h"
#include "tests/sdk/TestApplication.h"

using namespace MergeGame;

namespace {

TEST(DestroyAfterTime, EndsItsObjectOrOnlySwitchesItOff) {
    TestApplication app{"content"};
    const auto make = [&](bool disable) -> Engine::SceneObject& {
        auto& object = app.scenes.Add("part");
        object.SetActive(false);
        auto& part = object.Add<DestroyAfterTime>();
        part.waitTime = 2;
        part.disable = disable;
        object.SetActive(true);
        return object;
    };
    Engine::SceneObject& resting = make(true);
    const Engine::Ref<Engine::SceneObject> ending = &make(false);
    app.RunFrame(1.5);
    EXPECT_TRUE(resting.IsActive() && ending);
    app.RunFrame(1);
    app.RunFrame(0);
    EXPECT_FALSE(resting.IsActive() || ending);
    resting.SetActive(true);
    app.RunFrame(1.5);
    EXPECT_TRUE(resting.IsActive()) << "it counts anew";
    app.RunFrame(1);
    EXPECT_FALSE(resting.IsActive());
}

TEST(ParticleSystemAutoDestroy, WaitsForTheFirstParticleAndForTheLast) {
    TestApplication app{"content"};
    auto& object = app.scenes.Add("sparks");
    auto& system = object.Add<Engine::ParticleEffect>();
    system.life = 0.5f;
    object.Add<ParticleSystemAutoDestroy>();
    const Engine::Ref<Engine::SceneObject> sparks = &object;
    system.StopAndClear();
    app.RunFrame(1);
    app.RunFrame(1);
    ASSERT_TRUE(sparks) << "it may begin later";
    system.Emit(3);
    app.RunFrame(0.3);
    EXPECT_TRUE(sparks);
    app.RunFrame(0.3);
    app.RunFrame(0);
    app.RunFrame(0);
    EXPECT_FALSE(sparks);
}

TEST(UiRectAnchorSetter, KeepsAnEdgeAtTheMiddleOfAnotherRectangle) {
    using enum UiRectAnchorSetter::RectAnchor;
    TestApplication app{"content"};
    auto& other = app.scenes.Add("other").GetOrAdd<Engine::RectTransform>();
    other.SetSize({200, 60});
    for (const auto& [edge, low, high] : {std::tuple(Left, Base::Vector2(100, 0), Base::Vector2(50, 50)),
                                          std::tuple(Top, Base::Vector2(-50, -50), Base::Vector2(0, -30)),
                                          std::tuple(Right, Base::Vector2(-50, -50), Base::Vector2(-100, 0)),
                                          std::tuple(Bottom, Base::Vector2(0, 30), Base::Vector2(50, 50))}) {
        auto& setter = app.scenes.Add("part").Add<UiRectAnchorSetter>();
        setter.targetAnchor = edge;
        setter.rectReference = &other;
        auto& own = setter.Object().GetOrAdd<Engine::RectTransform>();
        own.SetOffsets({-50, -50}, {50, 50});
        app.RunFrame(0.1);
        EXPECT_EQ(own.LowerLeftOffset(), low) << Base::NameOf(edge);
        EXPECT_EQ(own.LowerLeftOffset() + own.ExtraSize(), high) << Base::NameOf(edge);
    }
}

struct MergeWindow : MergeOnScreen {
    MergeWindow() { OpenStartBoard(); }
    Engine::SceneObject& Part(const char* path) { return *window->Object().FindChild(path); }
};

TEST_F(MergeWindow, ItsPartsThrowReflectionsThatCanBeSwitchedOff) {
    const auto& panel = *window->Object().Get<BackgroundReflectionsPanel>();
    const auto count = [this] {
        int active = Part("Album/Reflection").IsActive() + Part("Buttons/Stack/Reflection").IsActive();
        for (auto& quest : Part("Quests/Viewport/Content").Children())
            active += quest->FindChild("Reflection")->IsActive();
        return active;
    };
    EXPECT_GT(count(), 1);
    panel.DisableAll();
    EXPECT_EQ(count(), 0);
    for (const int index : {-1, 0, 99}) panel.SetActiveReflectionAt(index, true);
    EXPECT_EQ(count(), 1);
}

TEST_F(MergeWindow, WearsTheSkinOfTheEventAtOnceWhenItIsTold) {
    EXPECT_TRUE(window->Object().GetBelow<MergeSkinChangeRouter>());
    const auto* const snow = window->Object().GetBelow<Dodi::SkinConfigChanger>(Engine::Inactive::Too);
    ASSERT_TRUE(snow);
    MergeSkinChangeRouter::SetCurrentSkin(MergeSkinType::Christmas);
    const bool before = snow->Object().IsActive();
    MergeSkinChangeRouter::RefreshCurrentSkin();
    EXPECT_NE(snow->Object().IsActive(), before);
}

} // namespace
