#pragma once

#include "base/DateTime.h"
#include "online/network/Network.h"

#include <vector>

namespace ZephOnline {

class SocialTournamentsConfig : public ZephOnlineFeatureConfig {};

enum class TypeOfAvatar { None, Internal, Facebook };

/// A player as the others see him.
struct SocialTournamentsPlayer {
    std::string socialId, playerName;
    TypeOfAvatar avatarType = TypeOfAvatar::None;
    std::string avatar;
    void Describe(Base::Fields& f);
    /// Anybody may have sent the name: it is one short line now, and begins no tag in the texts of the game.
    void Loaded();
};

struct SocialTournamentsScoredUser : SocialTournamentsPlayer {
    int scores = 0, level = 0;
    void Describe(Base::Fields& f);
};

struct SocialTournamentsLeaderboard {
    std::int64_t startTime = 0, endTime = 0, timeLeft = 0;
    std::vector<SocialTournamentsScoredUser> scoredUsers;
    void Describe(Base::Fields& f);
};

struct SocialTournamentsFriends {
    std::optional<std::vector<SocialTournamentsScoredUser>> friends; // none: the server can't tell
    void Describe(Base::Fields& f) { FIELDS(f, friends); }
};

struct SocialTournamentsLeaderboardsHistory {
    std::vector<SocialTournamentsLeaderboard> leaderboards;
    void Describe(Base::Fields& f) { FIELDS(f, leaderboards); }
};

/// The moments of scores that the server does not know yet, in ticks.
struct ScoreAccumulator {
    std::vector<std::int64_t> items;

    void AddItem(Base::DateTime moment) { items.push_back(moment.Ticks()); }
    /// Takes over those of another list, each once.
    void AddItems(const std::vector<std::int64_t>& list);
    /// Each of them once.
    void RemoveItems(const std::vector<std::int64_t>& list);
    void Clear() { items.clear(); }

    void Describe(Base::Fields& f) { FIELDS(f, items); }
};

/// The tournament between the player and the friends he has in his social network.
class SocialTournaments : public ZephOnlineFeature {
public:
    SocialTournaments(Network& network, const SocialTournamentsConfig& config) : ZephOnlineFeature(network, config) {}

    /// Goes with every request.
    void SetCommonData(SocialTournamentsPlayer newPlayer) { player = std::move(newPlayer); }

    /// Scores that do not arrive are kept, also over restarts, and sent with the next one.
    void OnScore(int level, Base::DateTime moment, std::function<void(bool)> onFinished);
    void SendFriendsList(std::vector<std::string> friends, std::function<void(bool)> onFinished);
    void GetFriends(std::function<void(std::optional<SocialTournamentsFriends>)> onFinished);
    void GetLeaderboard(std::function<void(std::optional<SocialTournamentsLeaderboard>)> onFinished);
    void GetLeaderboardsHistory(std::function<void(std::optional<SocialTournamentsLeaderboardsHistory>)> onFinished);
    void OnLeaderboardsHistoryClaimed(std::function<void(bool)> onFinished);
    /// The player goes on with what he has reached under another id.
    void UseExistingAccountProgress(std::string sourceSocialId, std::function<void(bool)> onFinished);

private:
    SocialTournamentsPlayer player;
};

} // namespace ZephOnline
