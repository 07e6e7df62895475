#pragma once

#include "base/DateTime.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "ui/frames/BaseFrame.h"
#include "ui/widgets/Tooltips.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

class FriendsLeaderboard;
class FriendsLeaderboardController;
class PlayerFace;
class TabSwitcher;

/// Content of a profile.
struct UserProfileInfoData {
    LeaderboardPlayerResultInfo Player;     // with the level
    bool IsUser = false;                    // true: the player's own profile; false: that of another player
    std::optional<int> EndContentKeysCount; // keys won in the event of the endless rounds; empty = it does not run
    Base::DateTime RegistrationDate;
    int DaysFromRegistrationDate = 0;
    std::map<std::string, std::int32_t> Stats;
};

class UserProfileWindow final : public BaseFrame {
public:
    /// Raised when the player wants to change the avatar, or the name.
    Base::Signal<> AvatarPressed, UsernamePressed;

    /// Fills the window. Without `friends` it has no tabs.
    void Initialize(const UserProfileInfoData& data, FriendsLeaderboardController* friends);
    void ShowPlayer(const LeaderboardPlayerResultInfo& player) const;

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void FitToContent(bool hasTabs) const;

    struct StatsItem {
        std::string Key;
        Engine::Ref<Engine::Text> valueText;
        void Describe(Base::Fields& f) { FIELDS(f, Key, valueText); }
    };
    Engine::Ref<PlayerFace> face;
    Engine::Ref<PlayerFace> avatar; // beside the statistics; not updated while the window is open
    Engine::Ref<Engine::Text> usernameLabel, levelNumberLabel, keysCountLabel, registrationDateLabel;
    Engine::Ref<Engine::Button> avatarButton, usernameButton, registrationDateButton;
    Engine::Ref<Engine::SceneObject> editAvatarImage, editUsernameImage, keysCountContainer, vipBlock, panel, figures;
    Base::Vector2 panelSize, figuresPosition; // initial size of the window, and place of the statistics
    float figuresSpacing = 0;
    Engine::Ref<TextTooltip> registrationDateTooltip;
    float registrationDateTooltipOffset = 50;
    std::vector<StatsItem> items;
    Engine::Ref<TabSwitcher> tabSwitcher;
    Engine::Ref<FriendsLeaderboard> friendsLeaderboard;
};

/// Button with the player's avatar, beside the counters of the home screen. Opens the profile, or says which level
/// unlocks it.
class UserProfileAvatarController final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    /// Shows the avatar, or a placeholder if the player has no name yet.
    void Refresh() const;
    void ShowLocked(int activationLevel) const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<PlayerFace> avatar;
    Engine::Ref<Engine::SceneObject> disabledAvatarContainer;
    Engine::Ref<TextTooltip> tooltip; // says when the profile is unlocked
    float tooltipOffset = 100;
    TooltipAlign tooltipAlign = TooltipAlign::Right;
};

} // namespace Dodi
