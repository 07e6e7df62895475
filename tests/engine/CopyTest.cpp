/*
 * Checks that copying a component copies its whole object with the children, and what becomes of
 * references on the way. References to something inside the copied object must lead to its copy,
 * while those to anything outside keep their target. Fields travel only if Describe lists them, so
 * the test components decide there what a copy receives.
 */
#include "engine/scene/Copy.h"

#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <map>
#include <stdexcept>

using namespace Engine;

namespace {

struct Petal : Component {
    float size = 1;
    void Describe(Base::Fields& f) override { f("size", size); }
};

// Keeps references inside a list of structures, in a map and directly, since each of these has to
// be found and redirected.
struct Flower : Component {
    struct Part {
        Ref<Petal> petal;
        std::string name;
        void Describe(Base::Fields& f) { f("petal", petal)("name", name); }
    };
    std::vector<Part> parts;
    std::map<std::string, Ref<SceneObject>> byName;
    Ref<Petal> elsewhere;
    // Both are left out of Describe, so a copy starts with zeros and `loaded` counts only its own
    // calls.
    int loaded = 0, notDescribed = 0;

    void Describe(Base::Fields& f) override { f("parts", parts)("byName", byName)("elsewhere", elsewhere); }
    void Loaded() override { ++loaded; }
};

} // namespace

TEST(Copy, RedirectsInnerReferencesAndSharesOuterOnes) {
    TestApplication app{"content"};
    auto& elsewhere = app.scenes.Add("elsewhere").Add<Petal>();
    SceneObject& object = app.scenes.Add("flower");
    auto& flower = object.Add<Flower>();
    auto& petal = object.AddChild("petal").Add<Petal>();
    petal.size = 3;
    petal.Object().SetLocalPosition({1, 2, 3});
    flower.parts = {{&petal, "left"}};
    flower.byName["root"] = &object;
    flower.elsewhere = &elsewhere;
    flower.notDescribed = 5;

    SceneObject& pot = app.scenes.Add("pot");
    // The given position replaces the flower's own; the petal keeps its offset, so it ends at 7 +
    // 1 = 8 along x.
    Flower& copy = CopyTo({{7, 0, 0}, {}}, flower, &pot);
    EXPECT_EQ(copy.Object().Name(), "flower(Clone)");
    EXPECT_EQ(copy.Object().Parent(), &pot);
    EXPECT_EQ(copy.parts[0].petal, copy.Object().GetBelow<Petal>());
    EXPECT_EQ(copy.parts[0].petal->size, 3);
    EXPECT_EQ(copy.parts[0].petal->Object().Position(), Base::Vector3(8, 2, 3));
    EXPECT_EQ(copy.byName["root"], &copy.Object());
    EXPECT_EQ(copy.elsewhere, &elsewhere);
    EXPECT_EQ(copy.notDescribed, 0);
    EXPECT_EQ(copy.loaded, 1);
    EXPECT_EQ(flower.parts[0].petal, &petal);
}

TEST(Copy, ErrorInAHookEndsOnlyThatCall) {
    struct Thorn : Component {
        void CopiedFrom(const Component&) override { throw std::runtime_error("too sharp"); }
    };
    TestApplication app{"content"};
    auto& thorn = app.scenes.Add("thorn").Add<Thorn>();
    thorn.Object().Add<Flower>();
    // The flower shares the object with the failing thorn, and its Loaded must still run exactly
    // once.
    EXPECT_EQ(Copy(thorn).Object().Get<Flower>()->loaded, 1);
    // The link from an original to its copy must be gone after copying, even if a hook threw.
    EXPECT_EQ(thorn.Counterpart(), nullptr);
}
