/*
 * Turns saved tournaments, leaderboard rows and prizes into plain structs for the views. The
 * overloads of ToDto build on one another: a tournament converts its reward state, which converts
 * the prize inside it. The structs own their strings and numbers, so they keep the values of the
 * moment of conversion and must be made again after the save changes. Only the list of rewards is
 * converted lazily.
 */
#pragma once

#include "base/DateTime.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "features/tournaments/Tournaments.h"

#include <ranges>

// Data of tournaments for their views.
namespace Dodi {

struct RewardInfoDto {
    std::string Type, Subtype;
    std::int32_t Amount = 0;
};

struct RewardStateDto {
    std::optional<RewardInfoDto> RewardInfo;
    bool Claimed = false;
    // False without a prize as well as after the claim, so views need no separate check of
    // RewardInfo.
    bool CanClaim() const { return RewardInfo && !Claimed; }
};

struct LeaderboardPlayerResultInfoDto {
    std::string UserId, UserName, AvatarId;
    std::int32_t Position = 0, Score = 0;
};

struct TournamentInfoDto {
    std::int32_t TournamentInstanceId = 0, ActivePlayersCount = 0;
    bool Completed = false;
    std::string TournamentName;
    Base::DateTime EndDateTime;
    // The type is qualified because the field has the same name, which hides it inside this
    // struct.
    Dodi::RewardStateDto RewardStateDto;
    std::int32_t PlayersCapacity = 0;
};

struct TournamentDtoMapper {
    static RewardInfoDto ToDto(const RewardInfo& reward) { return {reward.Type, reward.Subtype, reward.Amount}; }
    static RewardStateDto ToDto(const TournamentInfo::RewardState& state) {
        return {state.RewardInfo ? std::optional(ToDto(*state.RewardInfo)) : std::nullopt, state.Claimed};
    }
    static LeaderboardPlayerResultInfoDto ToDto(const LeaderboardPlayerResultInfo& row) {
        return {row.userId, row.userName, row.avatarId, row.position, row.score};
    }
    static TournamentInfoDto ToDto(const TournamentInfo& info, const TournamentModel& model) {
        return {.TournamentInstanceId = info.TournamentInstanceId,
                .ActivePlayersCount = static_cast<std::int32_t>(info.ActivePlayers.size()),
                .Completed = info.Completed(),
                .TournamentName = model.Name(),
                .EndDateTime = Base::DateTime(info.EndDateTimeTicks),
                .RewardStateDto = ToDto(info.Reward),
                .PlayersCapacity = model.PlayerCapacity};
    }
    /// Returns a view that converts each reward when it is read. `rewards` must outlive it.
    static auto ToDto(const std::vector<RewardInfo>& rewards) {
        return rewards | std::views::transform([](const RewardInfo& reward) { return ToDto(reward); });
    }
};

} // namespace Dodi
