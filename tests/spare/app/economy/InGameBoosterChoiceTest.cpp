/*
 * Checks which selections are reported and that a locked choice keeps its booster.
 */
#include "spare/app/economy/InGameBoosterChoice.h"

#include <gtest/gtest.h>

#include <vector>

using namespace Dodi;

TEST(InGameBoosterChoice, ReportsChanges) {
    using enum InGameBoosterType;
    InGameBoosterChoice choice;
    std::vector<InGameBoosterType> reported;
    const auto listening = choice.InGameBoosterStateChanged.Subscribe([&](auto type) { reported.push_back(type); });
    // Only one report results: selecting Single yields none, and the second Aoe changes nothing.
    for (const auto type : {Single, Aoe, Aoe}) choice.Select(type);
    choice.CanBeSelected = false;
    choice.Select(Move);
    EXPECT_FALSE(choice.TrySelectInGameBooster(Move));
    EXPECT_EQ(choice.SelectedInGameBoosterType(), Aoe);
    EXPECT_EQ(reported, std::vector{Aoe});
}
