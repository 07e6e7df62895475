/*
 * Checks that loading an existing template logs nothing, while a missing one gives an empty result
 * and one message with its name.
 */
#include "sdk/assets/ResourcesLoader.h"

#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

TEST(ResourcesLoader, LogsMissingAssets) {
    TestApplication application;
    Engine::Files::Write(application.settings.contentFolder + "/templates/Lamp.json", "{}");
    std::string log;
    const auto connection = Engine::Log::Written().Subscribe([&](auto, auto& text, auto&) { log += text; });
    EXPECT_TRUE(Dodi::ResourcesLoader::Load<Engine::SceneObject>("Lamp"));
    // Must be checked before the second load, as both write to the same string.
    EXPECT_EQ(log, "");
    EXPECT_FALSE(Dodi::ResourcesLoader::Load<Engine::SceneObject>("Moon"));
    EXPECT_EQ(log, "Fail to load Resources asset: Moon");
}
