#pragma once

#include "sdk/gameservices/GpgsAccount.h"

#include <optional>

namespace Modules::General::GooglePlayGameServices {

enum class LeaderboardType { CurrentPlayer, Centered, Top };
enum class LeaderboardTimeSpan { Daily, Weekly, AllTime };

/// Defaults for loading scores.
struct LeaderboardConfiguration {
    LeaderboardType leaderboardType = LeaderboardType::CurrentPlayer;
    LeaderboardTimeSpan timeScope = LeaderboardTimeSpan::Daily;
    int rowCount = 0;
};

/// The signed-in player.
class LocalUserGpgs {
public:
    explicit LocalUserGpgs(GpgsAccount& account) : account(account) {}

    /// Name and id of the player who signed in last. Empty until the first sign-in after the start of the game.
    std::string userName, id;

    bool IsAuthenticated() const { return account.isSignedIn; }
    bool IsUnderage() const { return account.IsInUse() && account.isUnderage; }
    /// Asks the player to sign in. `callback` gets whether they are signed in now.
    void Authenticate(std::function<void(bool)> callback);

private:
    GpgsAccount& account;
};

class SocialGpgs;

/// Leaderboard that keeps the scores it has loaded.
class LeaderboardGpgs {
public:
    explicit LeaderboardGpgs(SocialGpgs& social) : social(social) {}

    std::string id, title = "Default";
    std::uint32_t maxRange = 25; // not used
    LeaderboardTimeSpan timeScope = LeaderboardTimeSpan::AllTime;
    GooglePlayGameServices::LeaderboardType LeaderboardType = GooglePlayGameServices::LeaderboardType::CurrentPlayer;

    /// Loads Scores(), and then LocalUserScore(). `callback` gets false if one of them is missing. With the type
    /// CurrentPlayer, Scores() contains only the player's own score, and LocalUserScore() is not loaded. This object
    /// must exist until `callback` is called.
    void LoadScores(const std::function<void(bool)>& callback);
    void LoadLocalUserScore(const std::function<void(bool)>& callback);

    bool IsLoading() const { return loading; }
    const std::vector<ScoreGpgs>& Scores() const { return scores; }
    const std::optional<ScoreGpgs>& LocalUserScore() const { return localUserScore; }

private:
    SocialGpgs& social;
    bool loading = false;
    std::vector<ScoreGpgs> scores;
    std::optional<ScoreGpgs> localUserScore;
};

/// The player's permissions, achievements and scores.
class SocialGpgs {
public:
    explicit SocialGpgs(GpgsAccount& account) : account(account) {}

    GooglePlayGameServices::LeaderboardConfiguration LeaderboardConfiguration;

    /// To be called before the sign-in. The simulated account needs no preparation, so this only writes to the log.
    void Activate() const;
    void SignOut();
    /// Whether the game's server uses the player's account.
    bool IsRequestedAuthCode() const;
    /// Returns an empty text if the server does not use the account, or if the player is not signed in.
    std::string GetServerAuthCode() const;
    bool HasPermission(GooglePermission permission) const;
    void RequestPermission(GooglePermission permission, std::function<void(bool)> callback);

    /// Creates an achievement that can report itself.
    AchievementGpgs CreateAchievement() { return {.socialGpgs = this}; }
    void LoadAchievements(const std::function<void(const std::vector<AchievementGpgs>&)>& callback);
    /// Unlocks the achievement if `progress` is 100. Any other value has no effect, and `callback` gets false.
    void ReportProgress(const std::string& achievementID, double progress, const std::function<void(bool)>& callback);
    void ShowAchievementsUI() const;

    void ReportScore(std::int64_t score, const std::string& leaderboardID, const std::function<void(bool)>& callback);
    /// Loads the best score of each player, best first: all, only that of the player, or those around the player.
    /// `rowCount` below 1 means no limit.
    void LoadScores(const std::string& leaderboardID, LeaderboardType type, LeaderboardTimeSpan timeSpan, int rowCount,
                    const std::function<void(const std::vector<ScoreGpgs>&)>& callback);
    void LoadScores(const std::string& leaderboardID,
                    const std::function<void(const std::vector<ScoreGpgs>&)>& callback);
    LeaderboardGpgs CreateLeaderboard(std::string id);
    void ShowLeaderboardUI();

private:
    GpgsAccount& account;
};

} // namespace Modules::General::GooglePlayGameServices
