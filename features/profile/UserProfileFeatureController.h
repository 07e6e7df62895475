#pragma once

#include "engine/scene/Ref.h"
#include "features/GameFeature.h"
#include "features/profile/UserProfile.h"

namespace Dodi {

class EndContentEventController;
class FriendsLeaderboardController;
class UserProfileAvatarController;
struct LeaderboardPlayerResultInfo;
struct UserProfileInfoData;

/// Shows profiles: the player's own, and those of the players in leaderboards.
class UserProfileFeatureController final : public GameFeature<UserProfileFeatureConfig, UserProfileStorage>,
                                           public IEnterMetaHandler,
                                           public IMatch3LevelCompleteHandler {
public:
    UserProfileFeatureController(MainManager& game, const UserProfileFeatureConfig& config);
    ~UserProfileFeatureController() override;

    /// Shows the player's own profile.
    void ShowWindow();
    /// Shows a player of a leaderboard. Opponents get a made-up profile; if their level is unknown, it is at least
    /// `minLevel`.
    void ShowWindow(const LeaderboardPlayerResultInfo& player, int minLevel);

    UserProfileInfoData OwnProfile() const;
    /// Returns the profile of an opponent. Makes one up and saves it if there is none yet.
    UserProfileInfoData ProfileOf(const LeaderboardPlayerResultInfo& player, int minLevel);

    void EnterMeta(GameState from) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;

private:
    /// Before the unlock level the player only sees the locked button.
    bool IsNeedToBeActive() const override { return IsEnabled() || CheatActivated(); }
    void Begin() override;
    void End() override;

    void Open(const UserProfileInfoData& profile);
    void ButtonPressed();
    void ListenToRows();
    const EndContentEventController* EndlessRounds() const;
    int NewElementsUntil(int level) const;
    UserProfileInfoSaveData& GetOrCreateUser(const std::string& userId, int level);
    /// Changes the level of a saved profile, and the numbers that depend on it.
    void UpdateLevel(UserProfileInfoSaveData& user, int level);

    int lastCompletedLevel; // level that the player had reached after the last victory or defeat
    std::unique_ptr<FriendsLeaderboardController> friends; // null while the feature is off
    Engine::Ref<UserProfileAvatarController> button;
    Base::Connections events, windowEvents;
    Base::Connection rowsPressed;
};

} // namespace Dodi
