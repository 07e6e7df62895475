/*
 * Starts groups of modules through a ServicesInitializer, on the main thread or on others, and
 * checks the one result that comes when all have answered. A Module raises OnServiceInitialized
 * with the status it was given, and Manager counts the callbacks around the start. The result
 * arrives in a later frame, so the tests run frames in AwaitResult(), except for an empty group,
 * which is answered at once.
 */
#include "sdk/startup/ServicesInitializer.h"

#include "base/ClassName.h"
#include "sdk/privacy/PrivacyManager.h"
#include "sdk/privacy/PrivacySettings.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "tests/TestApplication.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Modules::General;
using testing::ElementsAre;
using enum InitializationStatus;

namespace {

struct Module : IInitializable {
    explicit Module(InitializationStatus status, bool isAsync = false) : status(status), isAsync(isAsync) {}

    bool IsAsyncInitializationEnabled() const override { return isAsync; }
    void PreInitialize() override { prepared = true; }
    void SetUserConsent(bool value) override { consent = value; }
    void Initialize() override {
        // PreInitialize() is called just for modules that start asynchronously, and only those run
        // on another thread. Both checks therefore compare with `isAsync`.
        EXPECT_EQ(prepared, isAsync);
        EXPECT_EQ(std::this_thread::get_id() != mainThread, isAsync);
        // None stands for a module that throws instead of answering. This must count as a failure
        // of this module alone.
        if (status == None) throw std::runtime_error("broken");
        ++starts;
        OnServiceInitialized.Raise(*this, status);
    }

    const InitializationStatus status;
    const bool isAsync;
    // Taken when the module is made, so modules must be created on the main thread.
    const std::thread::id mainThread = std::this_thread::get_id();
    bool prepared = false, consent = false;
    int starts = 0;
};

struct Manager : ServicesInitializer {
    using ServicesInitializer::AvailableServices;
    using ServicesInitializer::Initialize;
    void BeforeInitializationCallback(InitializationStatus) override { ++before; }
    void AfterInitializationCallback(InitializationStatus) override { ++after; }
    int before = 0, after = 0;
};

class ServicesInitializerTest : public testing::Test {
protected:
    /// Runs frames until there is a result, and returns it.
    InitializationStatus AwaitResult() {
        while (results.empty()) application.RunFrame(0.02);
        return results.back();
    }

    TestApplication application;
    ServiceRoot root;
    Manager manager;
    std::vector<InitializationStatus> results;
    // Declared last, so it ends before `results` and `manager`, which it uses.
    Base::Connection connection = manager.OnInitialized.Subscribe([this](auto status) { results.push_back(status); });
};

} // namespace

TEST_F(ServicesInitializerTest, ReportsWhenAllServicesHaveAnswered) {
    // A warning or a skipped module does not spoil the overall Success. The skipped one is missing
    // from AvailableServices(), and the others keep the order in which they were passed, even if
    // one of them runs on another thread.
    Module good(Success), slow(Success, true), fair(Warning), skipped(Skipped);
    manager.Initialize({&good, &slow, &fair, &skipped});
    EXPECT_THAT(results, ElementsAre()) << "results must not come inside of Initialize()";
    EXPECT_EQ(AwaitResult(), Success);
    EXPECT_THAT(manager.AvailableServices(), ElementsAre(&good, &slow, &fair));
    EXPECT_TRUE(good.consent && slow.consent) << "without a privacy manager, consent must count as given";
    // One more frame, to see that the result is not reported twice.
    application.RunFrame(0.02);
    EXPECT_THAT(results, ElementsAre(Success));
    EXPECT_EQ(manager.before + manager.after, 2);
}

TEST_F(ServicesInitializerTest, OneFailureIsReportedButStopsNoOtherService) {
    for (const bool isAsync : {false, true}) {
        Module broken(None, isAsync), failed(Failed, isAsync), good(Success, isAsync);
        results.clear();
        // Declared after the modules, so it ends before them.
        Manager other;
        const auto listener = other.OnInitialized.Subscribe([this](auto status) { results.push_back(status); });
        other.Initialize({&broken, &failed, &good});
        EXPECT_EQ(AwaitResult(), Failed);
        EXPECT_THAT(other.AvailableServices(), ElementsAre(&good));
    }
}

TEST_F(ServicesInitializerTest, AnswersImmediatelyWithoutServices) {
    manager.Initialize({});
    // No frame has run: without services the result comes inside of Initialize(), and
    // AfterInitializationCallback() is not called.
    EXPECT_THAT(results, ElementsAre(None));
    EXPECT_EQ(manager.before, 1);
    EXPECT_EQ(manager.after, 0);
}

TEST_F(ServicesInitializerTest, SettingsSelectTheServicesThatReceiveConsent) {
    // Behaves like Module but has a class name of its own, which is what the settings compare.
    struct Another : Module {
        using Module::Module;
    };
    auto& privacy = Services::GetOrCreateService<PrivacyManager>();
    Module named(Success);
    Another other(Success);
    manager.Initialize({&named, &other});
    AwaitResult();
    // Takes back what the start may have set, so that only the consent raised below counts.
    named.consent = other.consent = false;
    // A reference to the list in the settings, so each change applies to the next Raise() without
    // a new start.
    auto& names = FeskPrivacySettings::Instance().consentApiClasses;
    names = {Base::ClassName(typeid(named))};
    privacy.ConsentChanged.Raise(true);
    // The name must match the class of the object itself: Another is derived from Module, and
    // still gets nothing.
    EXPECT_TRUE(named.consent && !other.consent);
    names.clear();
    privacy.ConsentChanged.Raise(true);
    EXPECT_TRUE(other.consent) << "without a list of names, all services must get the consent";
}
