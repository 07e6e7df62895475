#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Function.h"
#include "sdk/singletons/AssetSingleton.h"

#include <map>
#include <string>
#include <vector>

namespace Modules::General::GooglePlayGameServices {

enum class GooglePermission { Profile, DriveAppFolder, GamesLite };
ENUM_NAMES(GooglePermission, Profile, DriveAppFolder, GamesLite);

enum class AchievementState { Unlocked, Revealed, Hidden };
ENUM_NAMES(AchievementState, Unlocked, Revealed, Hidden);

enum class AchievementType { Standart, Incremental };
ENUM_NAMES(AchievementType, Standart, Incremental);

class SocialGpgs;

struct AchievementGpgs {
    std::string id, title, description;
    AchievementState state = AchievementState::Revealed;
    AchievementType type = AchievementType::Standart;
    int currentSteps = 0, totalSteps = 0; // only for incremental achievements
    int points = 0;
    Base::DateTime lastReportedDate;
    double percentCompleted = 0;      // 0 to 100; value for ReportProgress()
    SocialGpgs* socialGpgs = nullptr; // receives reports

    /// Computes the percentage from the state or the steps.
    double CountPercent() const;
    bool IsIncremental() const { return type == AchievementType::Incremental; }
    /// Reports percentCompleted; only 100 has an effect. Throws for incremental achievements, whose steps cannot be
    /// reported.
    void ReportProgress(const std::function<void(bool)>& callback) const;
    void Describe(Base::Fields& f);
};

struct ScoreGpgs {
    std::string userID;
    std::int64_t value = 0;
    Base::DateTime date;
    int rank = 0;               // place among all players, from 1
    std::string formattedValue; // `value` as a text for players
    std::string leaderboardID = {};
    SocialGpgs* socialGpgs = nullptr; // receives reports

    void ReportScore(const std::function<void(bool)>& callback) const;
    void Describe(Base::Fields& f);
};

/// Ids of the game at the store's game services.
class FeskGPGSSettings final : public AssetSingleton<FeskGPGSSettings> {
public:
    std::string appId, webClientId;

    /// False for builds for other stores.
    bool IsGpgsEnabled() const;
    void Describe(Base::Fields& f) override;

private:
    bool isGpgsEnabled = false;
};

/// The player's account at the store's game services, simulated on this device: a file replaces the cloud, and system
/// messages replace the dialogs of the services. Like a real account, it cannot be used offline.
class GpgsAccount {
public:
    /// Loads the account from its file.
    GpgsAccount();

    std::string id, displayName = "Player";
    std::string serverAuthCode; // allows the game's server to access the account
    bool isSignedIn = false, isUnderage = false;
    std::vector<GooglePermission> permissions;
    std::string gameProgress;
    std::vector<AchievementGpgs> achievements;
    std::map<std::string, std::vector<ScoreGpgs>> leaderboards; // all submitted scores of all players

    /// False when offline, and in builds for other stores.
    static bool IsReachable();
    bool IsInUse() const { return isSignedIn && IsReachable(); }
    /// Shows a question with the buttons "Cancel" (false) and `yes` (true).
    static void Ask(std::string question, std::string yes, std::function<void(bool)> answer);
    bool Save() const;

    void Describe(Base::Fields& f);
};

} // namespace Modules::General::GooglePlayGameServices
