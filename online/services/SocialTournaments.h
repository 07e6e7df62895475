#pragma once

#include "base/DateTime.h"
#include "online/network/Network.h"

#include <vector>

namespace ZephOnline {

class SocialTournamentsConfig : public ZephOnlineFeatureConfig {};

enum class TypeOfAvatar { None, Internal, Facebook };

/// Public profile of a player.
struct SocialTournamentsPlayer {
    std::string socialId, playerName;
    TypeOfAvatar avatarType = TypeOfAvatar::None;
    std::string avatar;
    void Describe(Base::Fields& f);
    /// Shortens names from other players, and removes line breaks and "<", which could begin a tag in the game's texts.
    void Loaded();
};

struct SocialTournamentsScoredUser : SocialTournamentsPlayer {
    int scores = 0, level = 0;
    void Describe(Base::Fields& f);
};

struct SocialTournamentsLeaderboard {
    /// In ticks, as in DateTime and TimeSpan.
    std::int64_t startTime = 0, endTime = 0, timeLeft = 0;
    std::vector<SocialTournamentsScoredUser> scoredUsers;
    void Describe(Base::Fields& f);
};

struct SocialTournamentsFriends {
    std::optional<std::vector<SocialTournamentsScoredUser>> friends; // empty: the server does not know
    void Describe(Base::Fields& f) { FIELDS(f, friends); }
};

struct SocialTournamentsLeaderboardsHistory {
    std::vector<SocialTournamentsLeaderboard> leaderboards;
    void Describe(Base::Fields& f) { FIELDS(f, leaderboards); }
};

/// Scores that have not been sent yet, by the time when they were made (ticks of DateTime).
struct ScoreAccumulator {
    std::vector<std::int64_t> items;

    void AddItem(Base::DateTime moment) { items.push_back(moment.Ticks()); }
    /// Adds the items of another list, without duplicates.
    void AddItems(const std::vector<std::int64_t>& list);
    /// Removes one occurrence of each item.
    void RemoveItems(const std::vector<std::int64_t>& list);
    void Clear() { items.clear(); }

    void Describe(Base::Fields& f) { FIELDS(f, items); }
};

/// Tournament between the player and their friends in the social network.
class SocialTournaments : public ZephOnlineFeature {
public:
    SocialTournaments(Network& network, const SocialTournamentsConfig& config) : ZephOnlineFeature(network, config) {}

    /// Sets the player's profile, which is part of every request.
    void SetCommonData(SocialTournamentsPlayer newPlayer) { player = std::move(newPlayer); }

    /// Reports a score. If that fails, the score stays stored for the next report.
    void OnScore(int level, Base::DateTime moment, std::function<void(bool)> onFinished);
    /// Reports the scores that have not reached the server yet. If there are none, calls `onFinished` at once.
    void SendStoredScores(int level, std::function<void(bool)> onFinished);
    void SendFriendsList(std::vector<std::string> friends, std::function<void(bool)> onFinished);
    void GetFriends(std::function<void(std::optional<SocialTournamentsFriends>)> onFinished);
    void GetLeaderboard(std::function<void(std::optional<SocialTournamentsLeaderboard>)> onFinished);
    void GetLeaderboardsHistory(std::function<void(std::optional<SocialTournamentsLeaderboardsHistory>)> onFinished);
    void OnLeaderboardsHistoryClaimed(std::function<void(bool)> onFinished);
    /// Takes over the progress of another social id.
    void UseExistingAccountProgress(std::string sourceSocialId, std::function<void(bool)> onFinished);

private:
    SocialTournamentsPlayer player;
};

} // namespace ZephOnline
