/*
 * Checks that the device's review dialog is requested at most once in 90 days and that a failed
 * request doesn't start this period.
 */
#include "features/reviewapp/ReviewApp.h"

#include "engine/app/Device.h"
#include "tests/features/GameWithFeatures.h"

using namespace Dodi;

namespace {

struct ReviewApp : GameWithFeatures {
    ReviewApp() : GameWithFeatures({"RateUsConfig"}) {}
};

TEST_F(ReviewApp, StoreAsksOnceIn90Days) {
    const ReviewAppControllerConfig config;
    ReviewAppController review(*game, config);
    // Any error but 0 is a failure, so the first attempt shows nothing.
    int error = 7, asked = 0;
    app.device.review = [&](auto answer) {
        ++asked;
        answer("flow", error);
    };
    const auto tryToAsk = [&] {
        std::optional<Shown> shown;
        review.Show({}, Engine::Completion<Shown>([&](Shown how) { shown = how; }, Shown::Nothing));
        EXPECT_TRUE(shown) << "the callback must always be called";
        return shown == Shown::Something;
    };
    EXPECT_FALSE(tryToAsk());
    error = 0;
    EXPECT_TRUE(tryToAsk()) << "after a failure the next call must try again";
    PassDays(89.9);
    EXPECT_FALSE(tryToAsk());
    // The failure and the first success make two requests. The attempt after 89.9 days must not
    // reach the device, while 90.1 days are enough.
    EXPECT_EQ(asked, 2);
    PassDays(0.2);
    EXPECT_TRUE(tryToAsk());
}

} // namespace
