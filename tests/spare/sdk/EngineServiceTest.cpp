/*
 * Checks how components and configs from the content folder become services of a ServiceProvider.
 * The test writes a template and a config, registers their types and then binds them with
 * different options. It compares the resulting services with the config that the content itself
 * holds, to tell copies from the shared object.
 */
#include "spare/sdk/services/EngineService.h"

#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/scene/Component.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;

namespace {

struct Speaker : Engine::Component {};

struct Prices : Engine::Config {
    int price = 0;
    void Describe(Base::Fields& f) override { f("price", price); }
};

} // namespace

TEST(EngineService, IsCreatedFromTheContent) {
    TestApplication application;
    // ASSERT_EQ returns from the lambda alone, so a failed write is reported but the test goes on.
    const auto write = [](const std::string& path, std::string_view text) {
        ASSERT_EQ(Engine::Files::Write(TestApplication::Folder() + "/content/" + path, text), Engine::FileResult::Done);
    };
    write("templates/Speaker.json", R"({"Speaker": {}})");
    write("configs/OurPrices.json", R"({"$type": "Prices", "price": 7})");
    auto& content = application.content;
    content.components.Add<Speaker>();
    content.configs.Add<Prices>();
    const auto shared = content.Load<Prices>("OurPrices");

    ServiceProvider services;
    CreateEngineService<Speaker>(services, "Speaker").BindTo<Speaker>().AsSingleton();
    EXPECT_TRUE(services.GetService<Speaker>());
    CreateEngineService<Prices>(services, "OurPrices").BindTo<Prices>().AsTransient();
    const auto copy = services.TakeService<Prices>();
    // The exchange reads 7 and leaves 8 in this copy. The sum of 7 + 7 = 14 below then shows that
    // neither the next service nor the shared config was touched.
    EXPECT_EQ(std::exchange(copy->price, 8), 7);
    EXPECT_EQ(services.TakeService<Prices>()->price + shared->price, 14) << "each service is a copy of the config";
    services.RemoveService<Prices>();
    CreateEngineService<Prices>(services, "OurPrices").SetInstantiateOnDemand(false).BindTo<Prices>().AsSingleton();
    // Without instantiation the service is the loaded config itself, so changes to it would be
    // seen by every other user of that config.
    EXPECT_EQ(services.GetService<Prices>(), shared.get());

    ServiceProvider more;
    CreateEngineService<Prices>(more, "").SetReferenceToResource(shared).BindTo<Prices>().AsSingleton();
    EXPECT_EQ(more.GetRequiredService<Prices>().price, 7);
    // A directly given config is copied too, as long as instantiation isn't turned off.
    EXPECT_NE(more.GetService<Prices>(), shared.get());
    CreateEngineService<Speaker>(more, "Speaker").SetKeepReferenceToResource(true).BindTo<Speaker>().AsTransient();
    EXPECT_TRUE(more.TakeService<Speaker>());
    Engine::Files::Delete(TestApplication::Folder() + "/content/templates/Speaker.json");
    EXPECT_TRUE(more.TakeService<Speaker>()) << "the loaded template is kept, though its file was deleted";
}
