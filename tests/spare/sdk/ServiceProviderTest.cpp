/*
 * Tests a container that builds services from their constructors and finds them by the interfaces
 * they are bound to. A registration names a service type, its interfaces and a lifetime; objects
 * are made on the first request, together with the arguments they need. The test types write "+"
 * or "-" and a letter into the global string events when they are made or destroyed, so that
 * comparing it proves order, sharing and ownership at once. The later tests cover the choice among
 * constructors, the texts of errors and the use as container of a whole application.
 */
#include "spare/sdk/services/ServiceProvider.h"

#include "sdk/services/ServiceRoot.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

using namespace Modules::General;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::string events; // what was made (+) and destroyed (-), by name

// Works as a base class, so the "+" is written before the constructor of the service runs, and the
// "-" after its destructor.
template <char name>
struct Named {
    Named() { (events += '+') += name; }
    ~Named() { (events += '-') += name; }
};

struct IClock {
    virtual ~IClock() = default;
    virtual int Now() const = 0;
};
struct Clock : Named<'c'>, IClock {
    int Now() const override { return 12; }
};
// Writes no events, unlike Clock, and tells another time, so a result shows which clock was used.
struct OldClock : IClock {
    int Now() const override { return 3; }
};

struct IDiary {
    virtual ~IDiary() = default;
    virtual int LastEntry() const = 0;
};

// Its three parameters show three ways to ask for a service: a reference needs one, a pointer is
// null if there is none, and a list takes all there are.
class Diary : Named<'d'>, public IDiary {
public:
    Diary() : Diary(broken, nullptr, {}) { ADD_FAILURE() << "the longest possible constructor must be used"; }
    Diary(const IClock& clock, Named<'x'>* missing, const std::vector<IClock*>& clocks) : clock(clock), clocks(clocks) {
        EXPECT_EQ(missing, nullptr);
    }
    // Encodes both arguments in one number: 112 is a clock at 12 and a list of one.
    int LastEntry() const override { return clock.Now() + 100 * static_cast<int>(clocks.size()); }

private:
    // Gives the default constructor something to bind its reference to.
    static inline const OldClock broken;
    const IClock& clock;
    std::vector<IClock*> clocks;
};

struct Note {
    explicit Note(const IClock&) {}
};

// Hen and Egg need each other, so neither can be made first.
struct Hen;
struct Egg {
    explicit Egg(Hen&) {}
};
struct Hen {
    explicit Hen(Egg&) {}
};

// Other exceptions than std::logic_error pass through and fail the test.
template <class Act>
std::string ErrorOf(Act&& act) {
    try {
        act();
    } catch (const std::logic_error& error) {
        return error.what();
    }
    return "no error";
}

class ServiceProviderTest : public testing::Test {
protected:
    // The string is global, so each test has to start by emptying it.
    ServiceProviderTest() { events.clear(); }
    // Defaults must be allowed here, or the Diary could not be made without a Named<'x'>.
    static constexpr ServiceContainerOptions options{.AllowToInjectDefaults = true};
    ServiceProvider services{options};
};

} // namespace

TEST_F(ServiceProviderTest, CreatesConstructorArgumentsAndDestroysInReverse) {
    {
        ServiceProvider provider(options);
        // The diary is registered before the clock it needs. This works because nothing is made
        // until the first request.
        provider.AddSingletonService<IDiary, Diary>();
        provider.AddSingletonService<IClock, Clock>();
        EXPECT_EQ(provider.Count(), 2);
        EXPECT_EQ(events, "");
        EXPECT_EQ(provider.GetRequiredService<IDiary>().LastEntry(), 112);
        EXPECT_EQ(provider.GetService<IDiary>(), provider.GetService<IDiary>());
        EXPECT_EQ(provider.GetService<Diary>(), nullptr) << "a service is found only by the interfaces it is bound to";
        EXPECT_EQ(provider.GetService<ServiceProvider>(), &provider);
        EXPECT_EQ(provider.CreateScope()->GetService<ServiceContainer>(), &provider);
    }
    // The clock is made first as an argument of the diary, and goes last, so the diary can use it
    // to its end.
    EXPECT_EQ(events, "+c+d-d-c");
}

TEST_F(ServiceProviderTest, ReturnsTheLastServiceOrAll) {
    EXPECT_EQ(services.GetService<IClock>(), nullptr);
    EXPECT_THAT(services.GetServices<IClock>(), ElementsAre());
    EXPECT_EQ(ErrorOf([&] { services.GetRequiredService<IClock>(); }),
              "There is no service of type '(anonymous namespace)::IClock'.");
    EXPECT_EQ(ErrorOf([&] { services.GetRequiredServices<IClock>(); }),
              "There is no service of type '(anonymous namespace)::IClock'.");

    OldClock old;
    // The container refers to this object without owning it.
    services.AddSingletonService<IClock>(old);
    services.AddSingletonService<IClock, Clock>();
    IClock* const clock = services.GetService<IClock>();
    EXPECT_EQ(clock->Now(), 12);
    EXPECT_THAT(services.GetServices<IClock>(), ElementsAre(&old, clock));

    EXPECT_TRUE(services.RemoveService<Clock>());
    EXPECT_FALSE(services.RemoveService<Clock>());
    EXPECT_EQ(services.GetService<IClock>(), &old);
    EXPECT_EQ(events, "+c") << "a removed service is not destroyed, because others may still use it";

    auto transient = services.CreateService<Clock>();
    transient.BindTo<IClock>().BindTo<IClock>().AsTransient();
    // The list holds old and one new clock. The new one ends with the temporary list, hence the
    // "+c-c" at the end of the record.
    EXPECT_EQ(services.TakeServices<IClock>().size(), 2u) << "a service that is bound twice is returned once";
    EXPECT_EQ(events, "+c+c-c");
    EXPECT_FALSE(services.RemoveService(services.CreateService<Clock>()))
        << "the service was registered with other bindings";
    EXPECT_TRUE(services.RemoveService(transient));

    // Each call describes the same type and binding, but with a factory function of its own, so
    // two results do not count as the same registration.
    const auto describeClock = [&] {
        auto service = services.CreateService<Clock>([](ServiceScope&) { return std::make_unique<Clock>(); });
        service.BindTo<IClock>();
        return service;
    };
    auto clock1 = describeClock();
    clock1.AsSingleton();
    EXPECT_FALSE(services.RemoveService(describeClock())) << "this registration has its own factory function";
    EXPECT_TRUE(services.RemoveService(clock1));
}

TEST_F(ServiceProviderTest, LifetimesDecideWhetherServicesAreShared) {
    services.AddSingletonService<IClock, Clock>();
    services.AddScopedService<IDiary, Diary>([](ServiceScope& scope) { return ConstructService<Diary>(scope); });
    {
        const auto scope = services.CreateScope();
        IDiary* const diary = scope->GetService<IDiary>();
        EXPECT_EQ(scope->GetService<IDiary>(), diary);
        // The provider acts as a scope of its own, with a diary of its own.
        EXPECT_NE(services.GetService<IDiary>(), diary);
        EXPECT_EQ(scope->GetService<IClock>(), services.GetService<IClock>());
        events.clear();
    }
    EXPECT_EQ(events, "-d") << "the clock is a singleton, and does not end with the scope";
}

TEST_F(ServiceProviderTest, TransientServicesBelongToTheirCaller) {
    struct Page : Named<'p'> {
        explicit Page(IDiary&) {}
    };
    for (const bool isCaptured : {false, true}) {
        events.clear();
        const ServiceContainerOptions options{.AllowToInjectDefaults = true,
                                              .CaptureDisposableTransientServices = isCaptured};
        ServiceProvider provider(options);
        provider.AddTransientService<IClock, Clock>();
        provider.AddTransientService<IDiary, Diary>();
        provider.AddTransientService<Page, Page>();
        provider.AddSingletonService<Note, Note>(); // its constructor takes a clock
        auto scope = provider.CreateScope();
        auto page = scope->TakeService<Page>();
        // Arguments come before the object that takes them: two clocks, then the diary, then the
        // page.
        EXPECT_EQ(events, "+c+c+d+p") << "a diary takes one clock, and a list of all clocks";
        // The singleton is requested through the scope but belongs to the provider, and so does
        // the clock made for it. That clock must not end with the scope.
        scope->GetService<Note>();
        events.clear();
        scope.reset();
        // With capturing, the scope owns the page and its arguments and destroys them in reverse.
        // Without it, they stay until the caller lets go of page.
        EXPECT_EQ(events, isCaptured ? "-p-d-c-c" : "");
        if (isCaptured) continue;
        page.reset();
        EXPECT_EQ(events, "-p-d-c-c");
        EXPECT_FALSE(provider.TakeService<Named<'x'>>());
        EXPECT_TRUE(provider.TakeService<Note>()) << "the container keeps a singleton that is taken";
        // GetService() hands out a plain pointer, so without capturing nobody could destroy the
        // new clock.
        EXPECT_EQ(ErrorOf([&] { provider.GetService<IClock>(); }),
                  "Nothing would own the new transient service of type '(anonymous namespace)::Clock'.");
    }
    // This is the second round: the last "-c" is the clock of the note, which ended with the
    // provider.
    EXPECT_EQ(events, "-p-d-c-c-c");
}

TEST_F(ServiceProviderTest, CreatesAServiceOnceForAllThreads) {
    services.AddSingletonService<IClock, Clock>();
    {
        // The destructors of the threads wait for them, so all requests are done before events is
        // read.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 8; ++i) threads.emplace_back([&] { services.GetService<IClock>(); });
    }
    EXPECT_EQ(events, "+c");
}

TEST_F(ServiceProviderTest, InvalidBindingsAreRejectedWithoutChanges) {
    services.CreateService<Clock>().BindTo<IClock>(ServiceBindingOptions::Exclusive).AsSingleton();
    EXPECT_EQ(ErrorOf([&] { services.AddScopedService<Clock, Clock>(); }),
              "Unable to add a new service of type '(anonymous namespace)::Clock'. The service container already "
              "contains a service with the same type.");
    // The first binding would be allowed and the second is not. The whole registration must fail,
    // which the missing OldClock below confirms.
    EXPECT_EQ(ErrorOf([&] { services.CreateService<OldClock>().BindTo<OldClock>().BindTo<IClock>().AsSingleton(); }),
              "Unable to make a binding between a service of type '(anonymous namespace)::OldClock' and a service "
              "abstraction of type '(anonymous namespace)::IClock' because the abstraction is already reserved by "
              "another service and marked as exclusive.");
    EXPECT_EQ(services.GetService<OldClock>(), nullptr);

    struct SlowClock : OldClock {};
    services.AddSingletonService<OldClock, OldClock>();
    // The other direction: an interface that already has a service cannot be reserved afterwards.
    EXPECT_THAT(ErrorOf([&] {
                    services.CreateService<SlowClock>().BindTo<OldClock>(ServiceBindingOptions::Exclusive).AsScoped();
                }),
                HasSubstr("Unable to make an exclusive binding between"));
    // Clock and OldClock; the three rejected registrations left nothing behind.
    EXPECT_EQ(services.Count(), 2);
}

TEST_F(ServiceProviderTest, UsesTheLongestPossibleConstructor) {
    struct Visitor {
        Visitor() = default;
        explicit Visitor(ServiceScope& scope) : scope(&scope) {}
        Visitor(ServiceScope& scope, const IClock& clock) : scope(&scope), clock(&clock) {}
        ServiceScope* scope = nullptr;
        const IClock* clock = nullptr;
    };
    services.AddTransientService<Visitor, Visitor>();
    EXPECT_EQ(services.TakeService<Visitor>()->scope, &services);
    EXPECT_EQ(services.TakeService<Visitor>()->clock, nullptr);
    // The choice is made again for each new object, so a service added later opens up the longer
    // constructor.
    services.AddSingletonService<IClock, Clock>();
    EXPECT_TRUE(services.TakeService<Visitor>()->clock);

    // No diary is registered in this test. The second constructor is possible only if a null
    // pointer may stand for it.
    struct Guest {
        explicit Guest(IClock*) {}
        Guest(IClock*, IDiary*) : takesAll(true) {}
        bool takesAll = false;
    };
    // Names its constructors itself instead of leaving them to be detected; both ways must lead to
    // the same choice.
    struct ListedGuest : Guest {
        using Constructors = ConstructorList<Takes<IClock*>, Takes<IClock*, IDiary*>>;
        using Guest::Guest;
    };
    for (const bool allowsDefaults : {false, true}) {
        const ServiceContainerOptions options{.AllowToInjectDefaults = allowsDefaults};
        ServiceProvider provider(options);
        provider.AddSingletonService<IClock, Clock>();
        provider.AddSingletonService<Guest, Guest>();
        provider.AddSingletonService<ListedGuest, ListedGuest>();
        EXPECT_EQ(provider.GetRequiredService<Guest>().takesAll, allowsDefaults);
        EXPECT_EQ(provider.GetRequiredService<ListedGuest>().takesAll, allowsDefaults);
    }
}

TEST_F(ServiceProviderTest, AmbiguousConstructorsAreRejected) {
    struct Report {
        using Constructors = ConstructorList<Takes<>, Takes<IDiary&>, Takes<const IClock&, const std::vector<IClock*>&>,
                                             Takes<IDiary&, Named<'y'>&, IClock*>>;
        Report() = default;
        explicit Report(IDiary&) : taken("diary") {}
        Report(const IClock&, const std::vector<IClock*>&) : taken("clock") {}
        Report(IDiary&, Named<'y'>&, IClock*) : taken("all") {}
        std::string taken = "nothing";
    };
    services.AddTransientService<Report, Report>();
    struct Shelf {
        Shelf() = default;
        explicit Shelf(std::vector<const IClock*> clocks) : clocks(clocks.size()) {}
        // 99 remains if the default constructor is used, 0 if the empty list was passed.
        std::size_t clocks = 99;
    };
    services.AddTransientService<Shelf, Shelf>();
    EXPECT_EQ(services.TakeService<Shelf>()->clocks, 0u) << "a list may be empty, too";
    const auto taken = [&] { return services.TakeService<Report>()->taken; };
    EXPECT_EQ(taken(), "nothing");
    services.AddSingletonService<IClock, Clock>();
    // The clock makes the constructor with two parameters possible; those with a diary are still
    // out.
    EXPECT_EQ(taken(), "clock");
    events.clear();
    // Now the constructor with a diary and the one with clocks are both possible, and neither
    // takes all that the other does, so there is no best one.
    services.AddSingletonService<IDiary, Diary>();
    EXPECT_THAT(ErrorOf(taken), testing::AllOf(testing::StartsWith("Unable to activate type '"),
                                               HasSubstr("The following constructors are ambiguous:\n")));
    EXPECT_EQ(events, "") << "no diary is made while the constructor is chosen";
    // The longest constructor becomes possible. It takes both a diary and a clock, which settles
    // the choice.
    services.AddSingletonService<Named<'y'>, Named<'y'>>();
    EXPECT_EQ(taken(), "all");
}

TEST_F(ServiceProviderTest, ReportsMissingServicesAndCircles) {
    services.AddSingletonService<Note, Note>();
    const auto getNote = [&] { services.GetService<Note>(); };
    EXPECT_EQ(ErrorOf(getNote), "No constructor for type '(anonymous namespace)::Note' can be instantiated using "
                                "services from the service container and default values.\n"
                                "There is no service of type '(anonymous namespace)::IClock'.");
    services.AddSingletonService<IClock, Clock>();
    // The earlier failure must not be remembered.
    EXPECT_EQ(ErrorOf(getNote), "no error") << "the service can be made as soon as the missing one is there";

    services.AddSingletonService<Hen, Hen>();
    services.AddSingletonService<Egg, Egg>();
    // The second attempt must give the same text: a failed one may not leave Hen marked as being
    // made.
    for (int time = 0; time < 2; ++time)
        EXPECT_EQ(ErrorOf([&] { services.GetService<Hen>(); }),
                  "A circular dependency was detected for the service of type '(anonymous namespace)::Hen'.\n"
                  "(anonymous namespace)::Hen ->\n(anonymous namespace)::Egg ->\n(anonymous namespace)::Hen");
}

TEST_F(ServiceProviderTest, CanServeAWholeApplication) {
    // Declared outside the block, because the container refers to it and must end first.
    OldClock old;
    {
        ServiceRoot root(std::make_unique<ServiceProvider>());
        CreateServiceSingleton<IClock>(std::make_unique<Clock>());
        Services::Container().AddSingletonService<IClock>(old); // through the interface of plain containers
        CreateServiceScoped<IDiary, Diary>([](ServiceScope& scope) {
            return std::make_unique<Diary>(scope.GetRequiredService<IClock>(), nullptr, scope.GetServices<IClock>());
        });
        // The clock added last is old, at 3, and the list holds two: 3 + 100 * 2.
        EXPECT_EQ(Services::GetRequiredService<IDiary>().LastEntry(), 203);
        EXPECT_TRUE(Services::Container().RemoveService<OldClock>());
        EXPECT_EQ(Services::GetRequiredService<IClock>().Now(), 12);
        IClock& unknown = old;
        CreateServiceSingleton<IClock, Clock>(unknown); // does nothing, because the object is no Clock
        EXPECT_EQ(Services::GetRequiredService<IClock>().Now(), 12);
        // Here the named type matches the actual type of the object, so it is registered and
        // becomes the last clock.
        CreateServiceSingleton<IClock, OldClock>(unknown);
        EXPECT_EQ(&Services::GetRequiredService<IClock>(), &old);
        EXPECT_TRUE(Services::Container().RemoveService<OldClock>());

        ServiceProvider::Instance().CreateService<Note>().BindTo<Note>(ServiceBindingOptions::Exclusive).AsSingleton();
        struct LongNote : Note {
            using Note::Note;
        } note(old);
        EXPECT_THROW(Services::Container().AddSingletonService<Note>(note), std::logic_error);
    }
    // The container owned the Clock it was given and destroys it after the diary; old leaves no
    // trace, as it writes no events.
    EXPECT_EQ(events, "+c+d-d-c");
    ServiceRoot plain;
    // A root made without an argument has a plain container, which cannot be cast to a
    // ServiceProvider.
    EXPECT_THROW(ServiceProvider::Instance(), std::bad_cast);
}
