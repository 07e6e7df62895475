#pragma once

#include "base/DateTime.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

class FriendsLeaderboard;
class FriendsLeaderboardController;
class PlayerFace;
class TabSwitcher;
class TextTooltip;

/// What a player's profile says about him.
struct UserProfileInfoData {
    LeaderboardPlayerResultInfo Player; // with his level
    bool IsUser = false;
    std::optional<int> EndContentKeysCount; // none: there are no rounds without an end now
    Base::DateTime RegistrationDate;
    int DaysFromRegistrationDate = 0;
    std::map<std::string, std::int32_t> Stats;
};

class UserProfileWindow final : public BaseFrame {
public:
    /// The player wants another face, or another name.
    Base::Signal<> AvatarPressed, UsernamePressed;

    /// Without friends there is no tab for them.
    void Initialize(const UserProfileInfoData& data, FriendsLeaderboardController* friends);
    void ShowPlayer(const LeaderboardPlayerResultInfo& player) const;

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void FitFigures(bool hasTabs) const;

    struct StatsItem {
        std::string Key;
        Engine::Ref<Engine::Text> valueText;
        void Describe(Base::Fields& f) { FIELDS(f, Key, valueText); }
    };
    Engine::Ref<PlayerFace> face;
    Engine::Ref<PlayerFace> avatar; // beside his figures, as it was when the window opened
    Engine::Ref<Engine::Text> usernameLabel, levelNumberLabel, keysCountLabel, registrationDateLabel;
    Engine::Ref<Engine::Button> avatarButton, usernameButton, registrationDateButton;
    Engine::Ref<Engine::SceneObject> editAvatarImage, editUsernameImage, keysCountContainer, vipBlock, panel, figures;
    Base::Vector2 panelSize, figuresPlace; // with all that there is
    float figuresSpacing = 0;
    Engine::Ref<TextTooltip> registrationDateTooltip;
    float registrationDateTooltipOffset = 50;
    std::vector<StatsItem> items;
    Engine::Ref<TabSwitcher> tabSwitcher;
    Engine::Ref<FriendsLeaderboard> friendsLeaderboard;
};

/// The player's face beside what he owns. It opens his profile, or says from which level on he has one.
class UserProfileAvatarController final : public Engine::Component {
public:
    Base::Signal<> Clicked;

    /// Without a name there is nobody yet.
    void Refresh() const;
    void ShowLocked(int activationLevel) const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Button> button;
    Engine::Ref<PlayerFace> avatar;
    Engine::Ref<Engine::SceneObject> disabledAvatarContainer;
    Engine::Ref<TextTooltip> tooltip;
};

} // namespace Dodi
