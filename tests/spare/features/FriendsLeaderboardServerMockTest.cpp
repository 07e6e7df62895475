/*
 * Runs the mock inside a game and checks that a request for players is answered only after a
 * sign-in. Both the sign-in and the list arrive with a delay, so game time has to pass before each
 * result is read.
 */
#include "spare/features/friends/FriendsLeaderboardServerMock.h"

#include "tests/features/GameWithFeatures.h"

#include <algorithm>

using namespace Dodi;

namespace {

TEST_F(GameWithFeatures, FriendsLeaderboardServerMockInventsFriendsAfterTheSignIn) {
    FriendsLeaderboardServerMock server(*game);
    server.RequestPlayers();
    Play(1.5);
    // The wait before this check matters: without it the list could be empty just because the
    // answer was still on its way.
    EXPECT_TRUE(server.Players().empty());
    server.LogIn();
    EXPECT_FALSE(server.LoggedIn()) << "the answer takes a second";
    Play(1.5);
    EXPECT_TRUE(server.LoggedIn());
    server.RequestPlayers();
    Play(1.5);
    ASSERT_EQ(server.Players().size(), 10u);
    EXPECT_TRUE(server.Players().front().IsLocal);
    EXPECT_EQ(std::ranges::count(server.Players(), true, &FriendsLeaderboardPlayer::IsLocal), 1);
}

} // namespace
