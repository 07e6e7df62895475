/*
 * Plays the closing scene of a minigame, where an object is lit by several lights in a dark room,
 * and checks the times of its lights and callbacks. The scene works through shader values, both
 * those shared by all shaders and those of the object's own renderer, so the test reads brightness
 * from there. References are filled in first, then Init() starts the sequence and frames of a
 * hundredth of a second carry it on. At the end the scene must give back the values it found.
 */
#include "spare/minigames/framework/FinalScene.h"

#include "engine/drawing/Drawing.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <map>

using namespace QuonMinigames;

namespace {

/// Sets the references of a component, as its template would.
struct References final : Base::Fields {
    std::map<std::string, Engine::SceneObject*> objects;

protected:
    void Field(const char* name, void* field, const Base::FieldType&, const Base::FieldMarks&) override {
        // Fields with other names are left alone. The cast checks nothing, so a name listed in
        // objects must belong to a reference to a scene object.
        if (const auto found = objects.find(name); found != objects.end())
            *static_cast<Engine::Ref<Engine::SceneObject>*>(field) = found->second;
    }
};

} // namespace

TEST(FinalScene, LightsAnObjectInADarkRoom) {
    TestApplication app{"content"};
    auto& thing = app.scenes.Add("Thing");
    auto& body = thing.AddChild("Box").Add<Engine::MeshRenderer>();
    // These values exist before the scene starts, so the end of the test can tell restoring from
    // clearing.
    body.OwnValues().SetColor("_Color", {0, 1, 0, 1});
    body.OwnValues().SetFloat("_Amount", 0.5f);
    auto& room = app.scenes.Add("Room");
    Engine::ShaderValues& everywhere = app.drawing.forAllShaders;
    everywhere.SetColor("_SkyColor", Base::Color::White);
    References references;
    references.objects = {{"objectRoot", &room.AddChild("Place")}, {"cameraRoot", &room.AddChild("Camera's place")}};
    auto& finalScene = room.Add<FinalSceneController>();
    // Init() relies on the places for the object and the camera, so the references are set before
    // it.
    finalScene.Describe(references);
    std::vector<std::string> calls;
    finalScene.Init([&] { calls.emplace_back("end"); }, [&] { calls.emplace_back("touch"); },
                    app.scenes.Add("Camera").Add<Engine::Camera>(), thing);
    const auto brightness = [&] { return body.OwnValues().Find("_LightColor")->number.x; };
    EXPECT_LT(everywhere.Find("_SkyColor")->number.x, 0.3f) << "the room itself is dark, too";
    EXPECT_GT(brightness(), 0.9f) << "the first light is fully on at once";
    std::vector<int> lights; // when they were turned on, in hundredths of a second
    float lastBrightness = brightness();
    // Four seconds in steps of 0.01, so the index is the time in hundredths of a second.
    for (int time = 1; time <= 400; ++time) {
        app.RunFrame(0.01);
        // Each new light starts dark.
        if (brightness() < lastBrightness) lights.push_back(time);
        lastBrightness = brightness();
        // The touch is expected between 3.05 and 3.12 s, and the end after 3.63 s but within the
        // four seconds.
        if (time == 305) EXPECT_TRUE(calls.empty());
        if (time == 312) EXPECT_EQ(calls, std::vector<std::string>{"touch"});
        if (time == 363) EXPECT_EQ(calls.size(), 1u);
    }
    // The first light was on before the loop, so three drops in brightness mean three further
    // lights, at about 1, 1.5 and 2.25 s.
    ASSERT_EQ(lights.size(), 3u);
    EXPECT_NEAR(lights[0], 100, 1);
    EXPECT_NEAR(lights[1], 150, 1);
    EXPECT_NEAR(lights[2], 225, 1);
    EXPECT_EQ(calls, (std::vector<std::string>{"touch", "end"}));
    EXPECT_NEAR(body.OwnValues().Find("_Reflections")->number.x, 0.8f, 0.001f);
    finalScene.TurnOnLight1();
    EXPECT_LT(brightness(), 0.1f) << "a light that is turned on again starts dark";
    finalScene.RestoreFinalScene();
    EXPECT_EQ(everywhere.Find("_SkyColor")->number.x, 1);
    // Values that did not exist before the scene must be removed, not set to some default; the
    // same holds for the renderer's own values below.
    EXPECT_FALSE(everywhere.Find("_LightColor"));
    EXPECT_EQ(body.OwnValues().Find("_Color")->number.y, 1) << "the original colour is restored";
    EXPECT_EQ(body.OwnValues().Find("_Amount")->number.x, 0.5f);
    EXPECT_FALSE(body.OwnValues().Find("_LightColor"));
}
