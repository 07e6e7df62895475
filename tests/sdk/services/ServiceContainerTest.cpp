/*
 * Checks the service container: how services are registered, found, removed and destroyed, and how
 * the static Services calls depend on a living ServiceRoot. A service is looked up by the
 * interface it was registered under, but duplicates and removal go by its own class. The helper
 * classes write to a shared text when they are destroyed, which makes the order visible.
 */
#include "sdk/services/ServiceContainer.h"

#include "sdk/services/ServiceRoot.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

using namespace Modules::General;

namespace {

// Shared by the tests in this file, so a test clears it before it relies on the contents.
std::string events;

struct IClock {
    virtual ~IClock() = default;
    virtual int Now() const = 0;
};
struct OldClock : IClock {
    int Now() const override { return 3; }
};
struct Clock : IClock {
    ~Clock() override { events += "clock "; }
    int Now() const override { return 12; }
};

/// Service whose destructor uses the clock on another thread, and waits for that thread.
struct Diary {
    explicit Diary(ServiceContainer& services) : services(services) {}
    ~Diary() {
        // If the container held a lock while it destroys its services, this thread would wait for
        // the lock and join() would never return.
        std::thread([this] { events += std::to_string(services.GetRequiredService<IClock>().Now()); }).join();
        // By the time its destructor runs, the service must no longer be found.
        events += services.GetService<Diary>() ? " still found " : " diary ";
    }
    ServiceContainer& services;
};

// Returns the message of a std::logic_error. Exceptions of other kinds pass through and fail the
// test.
template <class Act>
std::string ErrorOf(Act&& act) {
    try {
        act();
    } catch (const std::logic_error& error) {
        return error.what();
    }
    return "no error";
}

} // namespace

TEST(ServiceContainer, ReturnsTheLastRegisteredService) {
    ServiceContainer services;
    EXPECT_EQ(services.GetService<IClock>(), nullptr);
    EXPECT_EQ(ErrorOf([&] { services.GetRequiredService<IClock>(); }),
              "There is no service of type '(anonymous namespace)::IClock'.");

    OldClock old, older;
    services.AddSingletonService<IClock>(old);
    // The container owns this clock, while `old` was passed by reference and stays with the test.
    services.AddSingletonService<IClock>(std::make_unique<Clock>());
    EXPECT_EQ(services.GetRequiredService<IClock>().Now(), 12);
    EXPECT_EQ(services.GetService<Clock>(), nullptr) << "a service must be found only by its registered interface";
    // Two classes may share the interface IClock, but the class OldClock is already present
    // through `old`, even though it was registered as IClock.
    EXPECT_EQ(ErrorOf([&] { services.AddSingletonService<OldClock>(older); }),
              "Unable to add a new service of type '(anonymous namespace)::OldClock'. The service container already "
              "contains a service with the same type.");
    EXPECT_EQ(services.GetService<OldClock>(), nullptr);

    events.clear();
    EXPECT_TRUE(services.RemoveService<Clock>());
    EXPECT_FALSE(services.RemoveService<Clock>());
    // With the newer clock removed, the earlier registration is visible again.
    EXPECT_EQ(services.GetService<IClock>(), &old);
    EXPECT_EQ(events, "") << "a removed service must not be destroyed yet";
}

TEST(ServiceContainer, ServicesCanUseEachOtherWhileTheyAreDestroyed) {
    events.clear();
    {
        ServiceContainer services;
        services.AddSingletonService<IClock>(std::make_unique<Clock>());
        services.AddSingletonService<Diary>(std::make_unique<Diary>(services));
    }
    // The diary was added last and is destroyed first, while the clock still answers 12.
    EXPECT_EQ(events, "12 diary clock ");
}

TEST(Services, BelongToTheCurrentApplication) {
    EXPECT_EQ(Services::GetService<IClock>(), nullptr);
    EXPECT_THROW(Services::Container(), std::logic_error);
    OldClock clock;
    // The second round shows that a new ServiceRoot can be created once the former one is gone.
    for (int application = 0; application < 2; ++application) {
        ServiceRoot root;
        EXPECT_THROW(ServiceRoot(), std::logic_error) << "a second ServiceRoot must be refused";
        Services::Container().AddSingletonService<IClock>(clock);
        EXPECT_EQ(Services::GetService<IClock>(), &clock);
        EXPECT_EQ(&Services::GetOrCreateService<Clock>(), Services::GetService<Clock>());
    }
}
