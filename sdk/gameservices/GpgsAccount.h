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
    int currentSteps = 0, totalSteps = 0; // of an incremental one
    int points = 0;
    Base::DateTime lastReportedDate;
    double percentCompleted = 0;      // up to 100; what is reported
    SocialGpgs* socialGpgs = nullptr; // that learns of it

    /// By its state or its steps.
    double CountPercent() const;
    bool IsIncremental() const { return type == AchievementType::Incremental; }
    /// Tells the service how far it is, which takes only whole ones. Throws for one in steps: nobody can tell them.
    void ReportProgress(const std::function<void(bool)>& callback) const;
    void Describe(Base::Fields& f);
};

struct ScoreGpgs {
    std::string userID;
    std::int64_t value = 0;
    Base::DateTime date;
    int rank = 0;               // in the list that was asked for, from 1
    std::string formattedValue; // as it is shown there
    std::string leaderboardID = {};
    SocialGpgs* socialGpgs = nullptr; // that learns of it

    void ReportScore(const std::function<void(bool)>& callback) const;
    void Describe(Base::Fields& f);
};

/// Who the game is to them.
class FeskGPGSSettings final : public AssetSingleton<FeskGPGSSettings> {
public:
    std::string appId, webClientId;

    /// Other stores than Google's do not offer them.
    bool IsGpgsEnabled() const;
    void Describe(Base::Fields& f) override;

private:
    bool isGpgsEnabled = false;
};

/// What the store's game services hold of the player. On a phone they keep it in the cloud, here it is a file, and what
/// they would ask the player he is asked by a message of the device. Without a connection they do nothing.
class GpgsAccount {
public:
    /// Takes up what was left on this device.
    GpgsAccount();

    std::string id, displayName = "Player";
    std::string serverAuthCode; // with which the game's server may ask for the player
    bool isSignedIn = false, isUnderage = false;
    std::vector<GooglePermission> permissions;
    std::string gameProgress;
    std::vector<AchievementGpgs> achievements;
    std::map<std::string, std::vector<ScoreGpgs>> leaderboards; // all that was ever submitted, by anybody

    /// Other stores than Google's do not offer them.
    static bool IsReachable();
    bool IsInUse() const { return isSignedIn && IsReachable(); }
    static void Ask(std::string question, std::string yes, std::function<void(bool)> answer);
    bool Save() const;

    void Describe(Base::Fields& f);
};

} // namespace Modules::General::GooglePlayGameServices
