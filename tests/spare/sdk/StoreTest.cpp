/*
 * Follows one reward manager through two months of subscriptions and checks how many reward days
 * it offers at each point. The test swaps the subscription list of a small store stub and moves
 * the time forward with At, so the expectations depend on the claims made before them. At the end
 * a local server supplies a time that differs from that of the device.
 */
#include "sdk/device/TargetSettings.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/time/CheckServerTimeService.h"
#include "spare/sdk/store/SubscriptionReward.h"
#include "tests/engine/LocalServer.h"
#include "tests/sdk/store/StoreFixture.h"

using namespace Modules::General;
using Base::DateTime;
using Base::TimeSpan;
using enum ProductType;

namespace {

TEST_F(StoreTest, SubscribersGetDailyRewards) {
    struct RealStore final : IStoreManager {
        std::vector<StoreItem> items;
        std::vector<SubscriptionInfo> subscriptions;
        const std::vector<StoreItem>& StoreItems() const override { return items; }
        bool IsPurchasesInSandbox() const override { return false; }
        void Purchase(const StoreItem&, const std::string&, Engine::Completion<StoreAnswer> done) override { done({}); }
        std::vector<StorePurchase> GetPendingPurchases() const override { return {}; }
        void ConfirmPendingPurchase(const std::string&) override {}
        std::vector<SubscriptionInfo> GetSubscriptions() const override { return subscriptions; }
    } real;
    SubscriptionRewardManager reward(real, TimeSpan::FromDays(1));
    EXPECT_FALSE(reward.IsRewardPopupAvailable());
    real.subscriptions = {{"club", begin, begin + TimeSpan::FromDays(7)}};
    At(0.1);
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 1);
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 1) << "the reward stays until it is claimed";
    reward.ClaimReward();
    EXPECT_FALSE(reward.IsRewardPopupAvailable());
    At(3.9);
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 3);
    reward.ClaimReward();
    // The claim on day 3.9 paid three whole days and kept the remaining 0.9, so 0.1 of a day more
    // completes the next one.
    At(4);
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 1) << "the hours after the last full day count for the next reward";
    real.subscriptions.push_back({"gold", begin + TimeSpan::FromDays(10), begin + TimeSpan::FromDays(40)});
    // Day 8 lies between the two subscriptions, so nothing is offered, but the unclaimed days are
    // not lost: they are part of the six on day 12.
    At(8);
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 0);
    EXPECT_EQ(SubscriptionUtilities::GetLastSubscription(real)->ProductId, "gold");
    EXPECT_EQ(SubscriptionUtilities::GetSubscriptionsForDate(real, begin + TimeSpan::FromDays(2)).at(0).ProductId,
              "club");
    At(12);
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 6) << "four days of the first subscription, two of the second";
    reward.ClaimReward();
    real.subscriptions = {{"gold", begin + TimeSpan::FromDays(60), begin + TimeSpan::FromDays(90)}};
    At(60.5);
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 1) << "a subscription after a break starts with one day";
    reward.ClaimReward();
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 0);
    At(61);
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 1);

    // Half a day behind the device, which is at day 61. The claim made on day 60.5 has used up the
    // reward for this time, so the result drops from 1 to 0.
    const DateTime serverTime = begin + TimeSpan::FromDays(60.5);
    LocalServer server(
        [&](auto&) { return LocalServer::Reply(200, '"' + serverTime.ToText("yyyy-MM-ddTHH:mm:ss.fffZ") + '"'); });
    TargetSettings::Instance().timeHost = server.Address("");
    ServiceRoot root;
    const auto& time = Services::GetOrCreateService<CheckServerTimeService>();
    // The answer arrives asynchronously, so frames must run until the date of the service falls
    // more than an hour behind the device clock.
    app.RunUntil([&] { return time.CheckedDate() < app.clock.UtcNow() - TimeSpan::FromHours(1); });
    EXPECT_EQ(reward.SubscriptionDaysForReward(), 0) << "the time of the server counts, not that of the device";
}

} // namespace
