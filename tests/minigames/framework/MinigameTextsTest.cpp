/*
 * Pins how values replace placeholders: in order, whatever the names in braces are, and not at all
 * if values are missing or a brace stays open.
 */
#include "minigames/framework/MinigameTexts.h"

#include <gtest/gtest.h>

using namespace QuonMinigames;

TEST(MinigameTexts, FillPlaceholdersWithAnyNames) {
    EXPECT_EQ(ChectPastingValues("{FROM} of {ALL} balls", {3, 5}), "3 of 5 balls");
    EXPECT_EQ(ChectPastingValues("Fewer than {COUNT} balls", {}), "Fewer than {COUNT} balls");
    EXPECT_EQ(ChectPastingValues("{0}, and no more {", {3}), "{0}, and no more {")
        << "a text with a stray brace has to stay as it is";
}
