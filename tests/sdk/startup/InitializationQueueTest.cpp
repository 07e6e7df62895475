/*
 * Checks that the queue starts services in the order of their numbers, waits for each answer, and
 * ends them in reverse. The services of the tests write to `events`: their number or name when
 * they start, and the same after a minus when they end. What a Numbered service answers is chosen
 * in `statuses`. Both are global, so a test that reads them must clear them first.
 */
#include "engine/content/Content.h"
#include "engine/files/Files.h"
#include "engine/scene/Component.h"
#include "engine/scene/Scenes.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Modules::General;

namespace {

std::string events;
std::map<int, InitializationStatus> statuses; // by the service's number; Success by default

struct ITwo {
    virtual ~ITwo() = default;
};

void Write(const std::string& event) { events += event + " "; }

/// Service that starts in the order of its number.
template <int n>
class Numbered : public IInitializableService {
public:
    using InQueue = InitQueueService<n, Numbered>;
    ~Numbered() override {
        Write("-" + std::to_string(n));
        // When 6 ends, for example, 7 must not be found any more. If the next number was never
        // queued, as 5 is here, the result is null anyway.
        EXPECT_EQ(Services::GetService<Numbered<n + 1>>(), nullptr) << "later services must end before this one";
    }
    void InitializeService(ServiceContainer&, ServiceStart done) override {
        Write(std::to_string(n));
        // Asks contains() first, as operator[] would add an entry with an empty value instead of
        // answering Success.
        done(statuses.contains(n) ? statuses[n] : InitializationStatus::Success);
    }
};

/// Service that needs no initialization.
class Two : public ITwo {
public:
    using InQueue = InitQueueService<2, ITwo>;
    ~Two() override { Write("-2"); }
};

/// Service that is ready a frame later, by way of another thread.
class Slow : public IInitializableService {
public:
    using InQueue = InitQueueService<5>;
    ~Slow() { Write("-slow"); }
    void InitializeService(ServiceContainer&, ServiceStart newDone) override {
        Write("slow");
        // Must be kept, because an answer that is destroyed before it is called counts as a
        // failure.
        done = std::move(newDone);
        // The thread has ended when this returns, but the answer is only posted and comes when the
        // application runs its next frame. Until then the queue has to wait.
        std::thread([this] { Engine::App().Post([this] { done(InitializationStatus::Success); }); }).join();
    }

private:
    ServiceStart done;
};

class Placed : public Engine::Component, public IInitializableService {
public:
    using InQueue = InitQueueService<-1, Placed>;
    void InitializeService(ServiceContainer&, ServiceStart done) override {
        Write("component");
        done(InitializationStatus::Success);
    }

protected:
    void Destroyed() override { Write("-component"); }
};

/// Config that is a service as soon as it is loaded.
class Settings : public Engine::Config {
public:
    using InQueue = InitQueueService<12, Settings>;
    int price = 0;
    void Describe(Base::Fields& f) override { f("price", price); }
};

/// Service that never says whether it has started.
class Forgetful : public IInitializableService {
public:
    using InQueue = InitQueueService<0>;
    void InitializeService(ServiceContainer&, ServiceStart) override {}
};

class InitializationQueueTest : public testing::Test {
protected:
    // Adds 12 services in a mixed order, so the order in `events` can only come from their
    // numbers. Only 7 is named in reports; a report on another service would show up as "?".
    InitializationQueueTest() {
        events.clear();
        statuses.clear();
        prefab->Add<Placed>();
        root->queue.AddService<Numbered<11>>()
            .AddService<Numbered<3>>()
            .AddService<Numbered<10>>()
            .AddService<Numbered<1>>()
            .AddService<Slow>()
            .AddService<Numbered<4>>()
            .AddService<Two>()
            .AddService<Numbered<6>>()
            .AddService<Placed>(*prefab)
            .AddService<Numbered<9>>()
            .AddService<Numbered<7>>()
            .AddService<Numbered<8>>()
            .SetOnComplete([] { Write("complete"); })
            .SetOnError([](Base::TypeKey service, InitializationStatus status) {
                Write((status == InitializationStatus::Warning ? "warning:" : "error:") +
                      std::string(service == Base::TypeKey::Of<Numbered<7>>() ? "7" : "?"));
            });
    }

    std::unique_ptr<Engine::SceneObject> prefab = Engine::Scenes::MakeTemplate("Placed");
    TestApplication application;
    // A pointer, so that a test can end all services early and still read what they wrote.
    std::unique_ptr<ServiceRoot> root = std::make_unique<ServiceRoot>();
};

} // namespace

TEST_F(InitializationQueueTest, StartsServicesInOrderAndEndsThemInReverse) {
    statuses[7] = InitializationStatus::Warning;
    int before = 0, after = 0;
    const void* slow = nullptr;
    const auto pre = InitializationQueue::Instance().OnServicePreInit.Subscribe([&](const QueuedService& service) {
        ++before;
        // As() gives null for services of other classes, so `slow` is set only once.
        if (auto* found = service.As<Slow>()) slow = found;
    });
    const auto post = InitializationQueue::Instance().OnServicePostInit.Subscribe([&] { ++after; });

    // Returns as soon as Slow keeps it waiting. Two is started between 1 and 3 but writes nothing,
    // as it has no InitializeService().
    root->queue.Apply();
    EXPECT_EQ(events, "component 1 3 4 slow ");
    EXPECT_NE(Services::GetService<ITwo>(), nullptr);
    EXPECT_EQ(Services::GetService<Numbered<6>>(), nullptr) << "a service must not be found before it is ready";
    EXPECT_NE(slow, nullptr) << "OnServicePreInit must pass the service, so that it can be configured";
    events.clear();

    // A single frame brings the answer of Slow, and the rest start within it. A warning is
    // reported, but the service counts as started and the queue goes on.
    application.RunFrame(0.02);
    EXPECT_EQ(events, "6 7 warning:7 8 9 10 11 complete ");
    EXPECT_EQ(before, 12);
    EXPECT_EQ(after, 12);
    EXPECT_NE(Services::GetService<Numbered<7>>(), nullptr);
    events.clear();

    root.reset();
    // The "-1" is the end of Numbered<1>. Placed, whose number is -1, writes "-component" and
    // comes last because it started first.
    EXPECT_EQ(events, "-11 -10 -9 -8 -7 -6 -slow -4 -3 -2 -1 -component ");
    EXPECT_EQ(Services::GetService<ITwo>(), nullptr);
}

TEST_F(InitializationQueueTest, StopsAtAFailure) {
    statuses[7] = InitializationStatus::Failed;
    root->queue.Apply();
    application.RunFrame(0.02);
    // After the failure neither 8 to 11 nor "complete" follow, and 7 itself can't be found, unlike
    // after a warning.
    EXPECT_EQ(events, "component 1 3 4 slow 6 7 error:7 ");
    EXPECT_EQ(Services::GetService<Numbered<7>>(), nullptr);
}

TEST_F(InitializationQueueTest, CanBeDestroyedWhileAServiceStarts) {
    root->queue.Apply();
    events.clear();
    root.reset();
    // Slow and the services that still wait for their turn end first, in the order of their
    // numbers. Those that have started follow in reverse.
    EXPECT_EQ(events, "-slow -6 -7 -8 -9 -10 -11 -4 -3 -2 -1 -component ");
}

TEST(InitializationQueue, SkipsServicesThatExistAlready) {
    events.clear();
    statuses.clear();
    ServiceRoot root;
    Two early;
    root.services.AddSingletonService<ITwo>(early);
    bool isComplete = false;
    root.queue.AddService<Two>().AddService<Numbered<7>>().SetOnComplete([&] { isComplete = true; });
    root.queue.Apply();
    EXPECT_TRUE(isComplete);
    // There is no "-2", so no second Two was made and dropped on the way. The skipped service does
    // not keep the queue from completing.
    EXPECT_EQ(events, "7 ");
    EXPECT_EQ(Services::GetService<ITwo>(), &early);
}

TEST(InitializationQueue, QueuedServiceReplacesARegisteredOne) {
    struct Usual : ITwo {};
    ServiceRoot root;
    // Unlike `early` above, which is a Two that belongs to the test, this service is of another
    // class and is handed over to the container. Here the queued one takes its place.
    root.services.AddSingletonService<ITwo>(std::make_unique<Usual>());
    root.queue.AddService<Two>();
    root.queue.Apply();
    EXPECT_TRUE(dynamic_cast<Two*>(Services::GetService<ITwo>()));
}

TEST(InitializationQueue, CompletionCallbackCanReplaceItself) {
    ServiceRoot root;
    std::string text = "first of all";
    // The text is long, so it is freed with the callback, unless the queue keeps the callback until it has returned.
    root.queue.SetOnComplete([&root, &text, newText = std::string("a text that has no place in the object itself")] {
        // From here on the queue holds the next callback, while this one still runs and has yet to
        // read its own `newText`.
        root.queue.SetOnComplete([&text] { text = "the next"; });
        text = newText;
    });
    root.queue.Apply();
    EXPECT_EQ(text, "a text that has no place in the object itself");
    // A queue without services completes at each Apply(), and this time it calls the new callback.
    root.queue.Apply();
    EXPECT_EQ(text, "the next");
}

TEST(InitializationQueue, TreatsADroppedAnswerAsFailure) {
    ServiceContainer services;
    InitializationQueue queue(services);
    // Starts with a value that differs from Failed, so that a missing report is noticed.
    auto reported = InitializationStatus::None;
    queue.AddService<Forgetful>().SetOnError([&](Base::TypeKey, InitializationStatus status) { reported = status; });
    queue.Apply();
    EXPECT_EQ(reported, InitializationStatus::Failed);
}

TEST(InitializationQueue, StartsTheServicesConfiguredForTheStore) {
    events.clear();
    statuses.clear();
    TestApplication application;
    ServiceRoot root;
    const auto write = [](const std::string& path, std::string_view text) {
        // ASSERT_EQ leaves only this lambda when it fails; the test itself goes on.
        ASSERT_EQ(Engine::Files::Write(TestApplication::Folder() + "/content/" + path, text), Engine::FileResult::Done);
    };
    write("templates/Speaker.json", R"({"Placed": {}})");
    write("configs/OurSettings.json", R"({"$type": "Settings", "price": 7})");
    // Bindings that can't be used are passed over, and the others still start. Forgotten is not
    // among the registered classes, and of the two bindings of Placed just one writes "component".
    // The platforms may be given as a name or as a number; the number at Slow keeps it from
    // starting here.
    write("configs/InitializationQueueConfiguration.json", R"({"serviceBindings": [
        {"serviceClass": "Settings", "serviceAsset": "OurSettings"},
        {"serviceClass": "Two", "supportedPlarforms": "Google"},
        {"serviceClass": "Slow", "supportedPlarforms": 12},
        {"serviceClass": "Forgotten"},
        {"serviceClass": "Placed"},
        {"serviceClass": "Placed", "servicePrefab": "Speaker"}
    ]})");
    auto& content = application.content;
    content.components.Add<Placed>();
    content.configs.Add<Settings>().Add<InitializationQueueConfiguration>();

    // The configuration names its services as text, so the queue must know the classes before
    // Apply() can make them.
    root.queue.RegisterClasses<Settings, Two, Slow, Placed>();
    const auto configuration = content.Load<InitializationQueueConfiguration>("InitializationQueueConfiguration");
    configuration->AddBinding({.serviceClass = "Forgotten", .supportedPlarforms = SupportedPlarforms::None});
    configuration->RemoveBinding("Unknown");
    // The count stays at 6: Forgotten has a binding already, so it gets no second one, and
    // removing an unknown class changes nothing.
    EXPECT_EQ(configuration->serviceBindings.size(), 6u);
    root.queue.Apply(*configuration);
    EXPECT_EQ(events, "component ");
    EXPECT_TRUE(Services::GetService<ITwo>());
    EXPECT_EQ(Services::GetService<Settings>(), content.Load<Settings>("OurSettings").get())
        << "the service must be the shared config";
}
