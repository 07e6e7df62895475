#pragma once

#include "sdk/gameservices/GpgsAccount.h"

#include <optional>

namespace Modules::General::GooglePlayGameServices {

enum class LeaderboardType { CurrentPlayer, Centered, Top };
enum class LeaderboardTimeSpan { Daily, Weekly, AllTime };

/// Which scores are meant when nobody says it.
struct LeaderboardConfiguration {
    LeaderboardType leaderboardType = LeaderboardType::CurrentPlayer;
    LeaderboardTimeSpan timeScope = LeaderboardTimeSpan::Daily;
    int rowCount = 0;
};

/// The player as the game services know him.
class LocalUserGpgs {
public:
    explicit LocalUserGpgs(GpgsAccount& account) : account(account) {}

    /// Those of the last one who signed in during this run.
    std::string userName, id;

    bool IsAuthenticated() const { return account.isSignedIn; }
    bool IsUnderage() const { return account.IsInUse() && account.isUnderage; }
    /// The answer is whether he is signed in now. He may refuse.
    void Authenticate(std::function<void(bool)> callback);

private:
    GpgsAccount& account;
};

class SocialGpgs;

/// A list of scores that remembers what was last loaded of it.
class LeaderboardGpgs {
public:
    explicit LeaderboardGpgs(SocialGpgs& social) : social(social) {}

    std::string id, title = "Default";
    std::uint32_t maxRange = 25;
    LeaderboardTimeSpan timeScope = LeaderboardTimeSpan::AllTime;
    GooglePlayGameServices::LeaderboardType LeaderboardType = GooglePlayGameServices::LeaderboardType::CurrentPlayer;

    /// The answer is whether there are any, and the player's own among them. The list has to stay until then.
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

/// What the player allows the game, and what he has achieved in it.
class SocialGpgs {
public:
    explicit SocialGpgs(GpgsAccount& account) : account(account) {}

    GooglePlayGameServices::LeaderboardConfiguration LeaderboardConfiguration;

    /// When the sign-in begins to use them.
    void Activate() const;
    void SignOut();
    /// Whether the game's server wants to know the player from the services.
    bool IsRequestedAuthCode() const;
    /// Empty where nobody wants it, or nobody is signed in.
    std::string GetServerAuthCode() const;
    bool HasPermission(GooglePermission permission) const;
    void RequestPermission(GooglePermission permission, std::function<void(bool)> callback);

    /// One that can report itself.
    AchievementGpgs CreateAchievement() { return {.socialGpgs = this}; }
    void LoadAchievements(const std::function<void(const std::vector<AchievementGpgs>&)>& callback);
    /// Only 100 percent unlock an achievement; for anything else the answer is false.
    void ReportProgress(const std::string& achievementID, double progress, const std::function<void(bool)>& callback);
    void ShowAchievementsUI() const;

    void ReportScore(std::int64_t score, const std::string& leaderboardID, const std::function<void(bool)>& callback);
    /// The best score of everybody, or only that of the player, or those around him. Without a count all of them.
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
