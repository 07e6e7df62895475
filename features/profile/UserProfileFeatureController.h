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

/// The profile of the player, and of everybody whom he finds in a leaderboard.
class UserProfileFeatureController final : public GameFeature<UserProfileFeatureConfig, UserProfileStorage>,
                                           public IEnterMetaHandler,
                                           public IMatch3LevelCompleteHandler {
public:
    UserProfileFeatureController(MainManager& game, const UserProfileFeatureConfig& config);
    ~UserProfileFeatureController() override;

    /// The player's own.
    void ShowWindow();
    /// Who has none gets one, from this level on.
    void ShowWindow(const LeaderboardPlayerResultInfo& player, int minLevel);

    UserProfileInfoData OwnProfile() const;
    UserProfileInfoData ProfileOf(const LeaderboardPlayerResultInfo& player, int minLevel);

    void EnterMeta(GameState from) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;

private:
    /// Before its level there is only the locked button.
    bool IsNeedToBeActive() const override { return IsEnabled() || CheatActivated(); }
    void Begin() override;
    void End() override;

    void Open(const UserProfileInfoData& profile);
    void ButtonPressed();
    void ListenToRows();
    const EndContentEventController* Rounds() const;
    int NewElementsUntil(int level) const;
    UserProfileInfoSaveData& GetOrCreateUser(const std::string& userId, int level);

    int lastCompletedLevel;
    std::unique_ptr<FriendsLeaderboardController> friends; // while it is active
    Engine::Ref<UserProfileAvatarController> button;
    Base::Connections events, windowEvents;
    Base::Connection rowsPressed;
};

} // namespace Dodi
