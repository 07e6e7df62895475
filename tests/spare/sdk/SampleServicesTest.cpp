/*
 * Tests that the sample component registers services A, B and C once its object is placed in a
 * scene.
 */
#include "spare/sdk/startup/SampleServices.h"

#include "engine/scene/Scenes.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::General;

TEST(SampleServices, ContainExamplesOfEachTypeOfService) {
    const auto prefab = Engine::Scenes::MakeTemplate("Sign");
    prefab->Add<Sample::ServiceC>();
    TestApplication application;
    ServiceRoot root;
    auto object = Engine::Scenes::MakeTemplate("Samples");
    // The prefab must be set before the object is placed, since the services are made from then
    // on.
    object->Add<Sample::TestInitializationQueue>().serviceCPrefab = prefab.get();
    application.scenes.Place(std::move(object));
    EXPECT_TRUE(dynamic_cast<Sample::ServiceA*>(Services::GetService<Sample::IServiceA>()));
    EXPECT_TRUE(Services::GetService<Sample::IServiceB>());
    // The suffix shows that the service sits on a copy of the prefab.
    EXPECT_EQ(Services::GetRequiredService<Sample::IServiceC>().ObjectName(), "Sign(Clone)");
}
