#pragma once

#include "sdk/gameservices/GpgsAccount.h"

namespace Modules::General::GooglePlayGameServices {

enum class LeaderboardType { CurrentPlayer, Centered, Top };
enum class LeaderboardTimeSpan { Daily, Weekly, AllTime };

/// The player as the game services know him.
class LocalUserGpgs {
public:
    explicit LocalUserGpgs(GpgsAccount& account) : account(account) {}

    /// Those of the last one who signed in during this run.
    std::string userName, id;

    bool IsAuthenticated() const { return account.isSignedIn; }
    /// The answer is whether he is signed in now. He may refuse.
    void Authenticate(std::function<void(bool)> callback);

private:
    GpgsAccount& account;
};

/// What the player allows the game, and what he has achieved in it.
class SocialGpgs {
public:
    explicit SocialGpgs(GpgsAccount& account) : account(account) {}

    void SignOut();
    bool HasPermission(GooglePermission permission) const;
    void RequestPermission(GooglePermission permission, std::function<void(bool)> callback);

    void LoadAchievements(const std::function<void(const std::vector<AchievementGpgs>&)>& callback) const;
    /// Only 100 percent unlock an achievement; for anything else the answer is false.
    void ReportProgress(const std::string& achievementID, double progress, const std::function<void(bool)>& callback);
    void ShowAchievementsUI() const;

    void ReportScore(std::int64_t score, const std::string& leaderboardID, const std::function<void(bool)>& callback);
    /// The best score of everybody, or only that of the player, or those around him. Without a count all of them.
    void LoadScores(const std::string& leaderboardID, LeaderboardType type, LeaderboardTimeSpan timeSpan, int rowCount,
                    const std::function<void(const std::vector<ScoreGpgs>&)>& callback) const;
    void ShowLeaderboardUI() const;

private:
    GpgsAccount& account;
};

} // namespace Modules::General::GooglePlayGameServices
