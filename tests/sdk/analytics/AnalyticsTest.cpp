/*
 * Tests the path of an event from AnalyticsManager to LocalAnalyticsService objects, which record
 * what they receive. The fixture keeps one application for the whole test, while Restart()
 * replaces the service root to imitate a new launch, and StartServices() runs the queue until it
 * reports a result. Tests that need other services change the settings first, then call Restart()
 * and StartServices(). TakeEvents() empties the record it reads, so an expectation covers just the
 * events since the previous reading.
 */
#include "engine/time/Clock.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/analytics/AdRevenueTracker.h"
#include "sdk/analytics/AnalyticsManager.h"
#include "sdk/analytics/CommonEvents.h"
#include "sdk/services/ServiceRoot.h"
#include "tests/TestApplication.h"

using namespace Modules::General;
using Base::DateTime;
using Base::TimeSpan;

namespace {

struct AnalyticsTest : testing::Test {
    TestApplication app;
    std::shared_ptr<LocalAnalyticsService> productService = std::make_shared<LocalAnalyticsService>("product"),
                                           attributionService = std::make_shared<LocalAnalyticsService>("attribution");
    // These references point into the objects that the settings share, so a test can set a status
    // before the start and read the records afterwards. They must stay below the shared pointers,
    // because members are initialized in the order of declaration.
    LocalAnalyticsService &product = *productService, &attribution = *attributionService;
    AnalyticsManagerSettings settings{{productService, attributionService}};
    // Declared after the application and the settings, so it is destroyed before them.
    std::unique_ptr<ServiceRoot> root;
    InitializationStatus status = InitializationStatus::None;

    AnalyticsTest() {
        app.RunFrame(0);
        Restart();
    }
    void Restart() {
        // The old root must be gone before the new one is built. With the assignment alone, the
        // new root would be constructed while the old one still exists.
        root.reset();
        root = std::make_unique<ServiceRoot>();
        root->services.AddSingletonService<AnalyticsManagerSettings>(settings);
        Services::GetOrCreateService<AnalyticsManager>();
    }
    void StartServices() {
        // An error is kept in `status`, and the completion handler replaces only None, so a start
        // that ends after a warning still reads as Warning. `status` is not reset here: a test
        // that has to wait for a second start must set it to None first, or the condition of
        // RunUntil() holds from the beginning.
        root->queue.SetOnError([this](auto, auto error) { status = error; });
        root->queue.SetOnComplete([this] {
            if (status == InitializationStatus::None) status = InitializationStatus::Success;
        });
        root->queue.AddService<AnalyticsProcessor>().Apply();
        app.RunUntil([this] { return status != InitializationStatus::None; });
        app.RunFrame(0);
    }
    static void Send(const char* name, const char* service = "") {
        Services::AnalyticsManager()->Send({name, {}, AnalyticsEvent::Kind::Event, service});
    }

    /// Returns and forgets the events that a service has received, as "name name=value" with the value of `parameter`.
    std::string TakeEvents(LocalAnalyticsService& service, const char* parameter = nullptr) {
        std::string text;
        for (auto& event : service.events) {
            text += (text.empty() ? "" : " ") + event.name;
            // Without `parameter`, or if the event lacks it, the iterator is end() and the name
            // stands alone. For example, "count" turns an event with count 5 into "name=5".
            if (const auto value = parameter ? event.parameters.find(parameter) : event.parameters.end();
                value != event.parameters.end())
                text += "=" + value->second;
        }
        service.events.clear();
        return text;
    }
};

TEST_F(AnalyticsTest, EarlyEventsWaitForTheServices) {
    // Two events are sent before any service has started, and the root is then replaced, so they
    // have to outlive the manager that took them. "second" names its receiver and must not show up
    // in attribution.
    Send("first");
    Send("second", "product");
    Restart();
    Send("third");
    StartServices();
    EXPECT_EQ(status, InitializationStatus::Success);
    EXPECT_FALSE(product.installData.uid.empty());
    // The device id is a SHA-1 hash in hexadecimal, as the DeviceInfo test checks, hence 40
    // characters.
    EXPECT_EQ(product.deviceId.size(), 40u);
    EXPECT_TRUE(product.isConsentAvailable) << "without a privacy manager, consent must count as given";
    // Waiting events must arrive in the order of sending and ahead of session_start.
    EXPECT_EQ(TakeEvents(product), "first second third session_start");
    EXPECT_EQ(TakeEvents(attribution), "first third session_start");

    const std::string uid = product.installData.uid;
    Restart();
    StartServices();
    EXPECT_EQ(TakeEvents(product), "session_start") << "sent events must not be sent again";
    EXPECT_EQ(product.installData.uid, uid);
}

TEST_F(AnalyticsTest, OneFailedServiceDoesNotBlockOthers) {
    // The status has to be set before the start, which is when the service reports it. Afterwards
    // even an event addressed to the failed service by name must not reach it.
    attribution.status = InitializationStatus::Failed;
    StartServices();
    EXPECT_EQ(status, InitializationStatus::Warning) << "a failed service must cause only a warning";
    Send("a");
    Send("b", "attribution");
    EXPECT_EQ(TakeEvents(product), "session_start a");
    EXPECT_EQ(TakeEvents(attribution), "");
}

// Blocks "often" for attribution alone. The list is the same for any module, so the first method
// decides whether it applies, and product still receives "often".
struct Sampling final : IEventsSamplingService {
    bool IsBlockingEventsEnabledForModule(const std::string& module) const override { return module == "attribution"; }
    std::vector<std::string> FindBlockedEventsListForModule(const std::string&) const override { return {"often"}; }
};

TEST_F(AnalyticsTest, SpecialCallsReachOnlyTheServiceThatSupportsThem) {
    struct Counting final : LocalAnalyticsService {
        Counting() : LocalAnalyticsService("counting") {}
        void Count() { ++calls; }
        int calls = 0;
    };
    const auto count = [] {
        // The lookup goes by type and gives null if no such service is running, so the call is
        // then skipped. That lets the same lambda serve both halves of the test.
        if (auto* service = Services::AnalyticsProcessor()->GetService<Counting>()) service->Count();
    };
    const auto counting = std::make_shared<Counting>();
    settings.Services.push_back(counting);
    Restart();
    StartServices();
    count();
    EXPECT_EQ(counting->calls, 1);
    counting->status = InitializationStatus::Failed;
    // Without this, Success from the first start would end the wait in StartServices() at once.
    status = InitializationStatus::None;
    Restart();
    StartServices();
    count();
    EXPECT_EQ(counting->calls, 1) << "a service that has not started must not be called";
}

TEST_F(AnalyticsTest, SampledEventsAreDroppedForSomeServices) {
    StartServices();
    // Drops session_start, so that only the events sent under sampling are compared.
    for (auto* service : {&product, &attribution}) TakeEvents(*service);
    root->services.AddSingletonService<IEventsSamplingService>(std::make_unique<Sampling>());
    for (const char* name : {"often", "rarely"}) Send(name);
    // Addressing the service by name must not get a blocked event past the sampling.
    Send("often", "attribution");
    EXPECT_EQ(TakeEvents(product), "often rarely");
    EXPECT_EQ(TakeEvents(attribution), "rarely");
}

TEST_F(AnalyticsTest, SomeEventsGoToOneServiceOnly) {
    const auto firebase = std::make_shared<LocalAnalyticsService>(AnalyticsServices::Firebase),
               appsFlyer = std::make_shared<LocalAnalyticsService>(AnalyticsServices::AppsFlyer);
    settings.Services.insert(settings.Services.end(), {firebase, appsFlyer});
    Restart();
    StartServices();
    // appsFlyer is left out here and emptied just before its own check.
    for (auto* service : {firebase.get(), &product}) TakeEvents(*service);
    Services::AnalyticsManager()->SetScreenName("shop", "BankScreen");
    EXPECT_EQ(TakeEvents(*firebase, "screen_name"), "screen_view=shop");
    Services::AnalyticsManager()->SetCrashlyticsUserMetadata("room", "Kitchen");
    EXPECT_EQ(TakeEvents(*firebase, "room"), "crashlytics_key=Kitchen");
    Services::AnalyticsManager()->SetCrashlyticsUserId("7");
    Services::AnalyticsManager()->Log("The oven is on");
    EXPECT_EQ(TakeEvents(*firebase, "value"), "crashlytics_user_id=7 crashlytics_log=The oven is on");
    TakeEvents(*appsFlyer);
    Services::AnalyticsManager()->SetCustomerUserId("7");
    EXPECT_EQ(TakeEvents(*appsFlyer, "value"), "customer_user_id=7");
    // product was last emptied before SetScreenName(), so this proves that none of the calls since
    // then reached it. For firebase it covers only SetCustomerUserId().
    EXPECT_EQ(TakeEvents(*firebase) + TakeEvents(product), "");
}

TEST_F(AnalyticsTest, CommonEventsContainCounters) {
    StartServices();
    TakeEvents(product);
    using namespace CommonEvents;

    SendAdShowOptimizationEvent(AdModule::RewardedVideo);
    // The interstitial counter is reported at 1 and then stays silent up to 4. The common counter
    // goes on from the rewarded video, 1 + 4 = 5, and is reported at 1 and 5 but not in between.
    for (int i = 0; i < 4; ++i) SendAdShowOptimizationEvent(AdModule::Interstitial);
    EXPECT_EQ(TakeEvents(product, "count"), "rewarded_shown=1 interstitials_and_rewarded_shown=1 interstitials_shown=1 "
                                            "interstitials_and_rewarded_shown=5");
    // The sums are 600, 1200 and 3700. The first reaches no thousand, the second reports 1000, and
    // the third passes 2000 and 3000 at once but reports only 3000.
    for (int amount : {600, 600, 2500}) SendEarnedSoftCurrency(amount); // the sum is reported at each new thousand
    EXPECT_EQ(TakeEvents(product, "amount"), "earned_soft_currency=1000 earned_soft_currency=3000");
    // 2, 25 and 210 are left out. As 30 is reported and 210 is not, the steps must get wider as
    // the level grows.
    for (int level : {1, 2, 20, 25, 30, 200, 210}) SendMatchesCount(level);
    EXPECT_EQ(TakeEvents(product, "count"), "matches_count=1 matches_count=20 matches_count=30 matches_count=200");

    // The JSON of the first call is cut short, and only the revenue event comes out. The second
    // call adds ad_impression, which has no "revenue" parameter and so appears as a bare name.
    SendImpressionData("max", "{", "id", -1);
    SendImpressionData("max", R"({"network_name":"N"})", "id", 0.0125f);
    EXPECT_EQ(TakeEvents(product, "revenue"), "af_max_ilrd_revenue=-1 af_max_ilrd_revenue=0.0125 ad_impression");
    SendLevelFinish(7, 60, LevelResult::Fail, "", {{"mode", "hard"}});
    // ASSERT stops the test here if nothing has arrived, as the next line would otherwise index an
    // empty vector. The size is checked before TakeEvents() clears the events.
    ASSERT_EQ(product.events.size(), 1u);
    EXPECT_EQ(product.events[0].parameters.size(), 5u);
    EXPECT_EQ(TakeEvents(product, "status"), "level_finish=Fail");

    SendLevelStart(7);
    SendSubLevelStart(7, 2);
    SendSubLevelFinish(7, 2, 60, LevelResult::Fail);
    SendUnlockContent(7, UnlockType{}, "rooms", "attic");
    EXPECT_EQ(TakeEvents(product, "level_number"), "level_start=7 sublevel_start=7 sublevel_finish=7 unlock_content=7");
    for (int i = 0; i < 2; ++i) SendSkinUnlocking();
    SendMiniGameUnlock();
    EXPECT_EQ(TakeEvents(product, "count"), "skins_unlocked=1 skins_unlocked=2 mini_games_unlocked=1");
    // Spending has a sum of its own: 1200 gives 1000, while added to the 3700 earned above it
    // would give 4000.
    SendSpentSoftCurrency(1200);
    EXPECT_EQ(TakeEvents(product, "amount"), "spent_soft_currency=1000");
}

TEST_F(AnalyticsTest, ReportsReturningPlayersOncePerDay) {
    const DateTime first(2026, 5, 1, 23);
    // With no offset, local dates equal UTC dates, so the hours below can be counted from 23:00 on
    // May 1.
    app.clock.SetLocalOffset(0);
    const auto startAt = [&](double hoursLater) {
        // The clock must be set before the restart, so that the new services see the new time from
        // the beginning.
        app.clock.SetUtcTicks((first + TimeSpan::FromHours(hoursLater)).Ticks());
        status = InitializationStatus::None;
        Restart();
        StartServices();
        return TakeEvents(product);
    };
    EXPECT_EQ(startAt(0), "session_start");
    EXPECT_EQ(startAt(2.5), "session_start") << "playing past midnight must not count as a return on the next day";
    // Both this start, at 03:30, and the previous one, at 01:30, fall on May 2, but only this one
    // counts as a return.
    EXPECT_EQ(startAt(4.5), "retention_1 session_start");
    EXPECT_EQ(startAt(5), "session_start") << "only one return a day must be reported";
    // 96 hours later it is May 5, day 4, for which no event is expected. A day later retention_5
    // is.
    EXPECT_EQ(startAt(4 * 24), "session_start");
    EXPECT_EQ(startAt(5 * 24), "retention_5 session_start");
}

TEST_F(AnalyticsTest, MeasuresSessionTime) {
    StartServices();
    TakeEvents(product);
    for (int i = 0; i < 299; ++i) app.RunFrame(1);
    EXPECT_EQ(TakeEvents(product), "");
    app.Pause();
    // The time is read from the clock instead of being written as 299, since starting the services
    // may have taken frames of its own.
    const double played = app.clock.RealSinceStart();
    EXPECT_EQ(TakeEvents(product, "time"), "session_finish=" + std::to_string(int(played)));
    app.RunFrame(3600); // an hour in the background
    app.Resume();
    EXPECT_EQ(TakeEvents(product, "count"), "playtime=5 session_start");
    app.RunFrame(8);
    app.Pause();
    // The session is timed from Resume(), so neither the earlier play nor the hour in the
    // background is part of the 8 seconds.
    EXPECT_EQ(TakeEvents(product, "time"), "session_finish=8");
    app.Resume();
    TakeEvents(product);
    app.RunFrame(5);
    app.Quit();
    EXPECT_EQ(TakeEvents(product, "time"), "session_finish=5") << "quitting must end the session";
}

// The fixture itself serves as the A/B test service. FindTestData() ignores the key and returns
// the same struct, so the caller must be asking for AdRevenueAbTestData. The sums of tier1 are out
// of order on purpose of the check: the tracker must not rely on sorted values.
struct AdRevenueTest : AnalyticsTest, IAbTestService {
    AdRevenueAbTestData data{{{"tier1", {{"US", "CA"}, {2.5f, 0.5f, 1}}}, {"tier2", {{"FR"}, {0.1f}}}}};
    const void* FindTestData(Base::TypeKey) const override { return &data; }
};

TEST_F(AdRevenueTest, EachAmountIsReportedOnce) {
    const auto firebase = std::make_shared<LocalAnalyticsService>("Firebase");
    settings.Services.push_back(firebase);
    Restart();
    // Must come after Restart(), which replaces the root, and before StartServices(), so that the
    // data is there when the services start.
    root->services.AddSingletonService<IAbTestService>(static_cast<IAbTestService&>(*this));
    StartServices();
    TakeEvents(*firebase);
    const auto addRevenue = [&](float revenue, const char* country) {
        app.The<AdRevenueTracker>().AddRevenue(revenue, country);
        return TakeEvents(*firebase);
    };
    EXPECT_EQ(addRevenue(0.3f, "us"), "");
    // The total is 0.6. Had "FR" switched the player to tier2, its sum of 0.1 would have been
    // reported instead.
    EXPECT_EQ(addRevenue(0.3f, "FR"), "tier1_revenue_0_5") << "the first country of a player must count for good";
    EXPECT_EQ(addRevenue(0.3f, "us"), "");
    // A negative amount must not lower the total of 0.9. If it did, the 2.4 below would end at
    // -1.7 and report nothing.
    EXPECT_EQ(addRevenue(-5, "us"), "");
    data.CountriesGroups.begin()->second.RevenueValue.push_back(2); // ignored until the next start
    // 0.9 + 2.4 = 3.3 passes both 1 and 2.5. The skipped 1 must not be reported later either,
    // which the last call checks.
    EXPECT_EQ(addRevenue(2.4f, "us"), "tier1_revenue_2_5") << "of several sums, only the highest must be reported";
    EXPECT_EQ(addRevenue(9, "us"), "");
}

} // namespace
