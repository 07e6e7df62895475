/*
 * Displays a finished UserProfileInfoData in the profile window and drives the avatar button on
 * the home screen. Initialize() writes all texts, switches the parts that only some profiles have,
 * and lets FitToContent() adapt the layout to what is left. Presses on the avatar, the name and
 * the home button are only passed on as signals, so the subscriber decides what happens.
 * OnInitialize() has to run first, as it records the measures that the layout starts from.
 */
#include "features/profile/UserProfileWindow.h"

#include "app/storage/CommonStorage.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "features/friends/FriendsLeaderboard.h"
#include "features/leaderboards/LeaderBoardsWidget.h"
#include "features/leaderboards/PlayerFace.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

void UserProfileWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, face, avatar, usernameLabel, levelNumberLabel, keysCountLabel, registrationDateLabel, avatarButton,
           usernameButton, vipBlock, items, registrationDateButton, editAvatarImage, editUsernameImage,
           keysCountContainer, tabSwitcher, registrationDateTooltip, registrationDateTooltipOffset, friendsLeaderboard);
    f("panel", panel, {.child = "Panel"})("figures", figures, {.child = "Panel/Figures"});
}

void UserProfileWindow::OnInitialize() {
    // FitToContent() works from these original values and not from the current ones. Otherwise the
    // window would shrink and the figures would move further with each opening.
    panelSize = panel->Rectangle()->Size();
    figuresPosition = figures->Rectangle()->AnchoredPosition();
    figuresSpacing = figures->Get<Engine::ColumnLayout>()->Spacing();
    connections += avatarButton->Clicked.Subscribe([this] { AvatarPressed.Raise(); });
    connections += usernameButton->Clicked.Subscribe([this] { UsernamePressed.Raise(); });
    connections += registrationDateButton->Clicked.Subscribe([this] {
        registrationDateTooltip->ShowTooltip(registrationDateButton->Object().Position(), TooltipAlign::Down,
                                             registrationDateTooltipOffset);
    });
}

// Initialize() uses this for the first filling, and the feature controller calls it again after a
// new avatar or name, without touching the figures.
void UserProfileWindow::ShowPlayer(const LeaderboardPlayerResultInfo& player) const {
    face->Show(player);
    usernameLabel->SetText(player.userName);
}

void UserProfileWindow::Initialize(const UserProfileInfoData& data, FriendsLeaderboardController* friends) {
    ShowPlayer(data.Player);
    avatar->Show(data.Player);
    // Only the player's own profile can be edited, and only there does the date button open its
    // tooltip.
    for (auto* button : {avatarButton.Get(), usernameButton.Get(), registrationDateButton.Get()})
        button->SetEnabled(data.IsUser);
    editAvatarImage->SetActive(data.IsUser);
    editUsernameImage->SetActive(data.IsUser);
    levelNumberLabel->SetText(std::to_string(data.Player.level));
    keysCountContainer->SetActive(data.EndContentKeysCount.has_value());
    // Must be set before FitToContent(), which reads from this block whether its height is free.
    vipBlock->SetActive(data.EndContentKeysCount.has_value());
    keysCountLabel->SetText(std::to_string(data.EndContentKeysCount.value_or(0)));
    const auto& date = data.RegistrationDate;
    // Month and year, filled up with zeros: March 2023 becomes "03.2023".
    registrationDateLabel->SetText(Base::Format("{0:D2}.{1:D4}", date.Month(), date.Year()));
    registrationDateTooltip->SetContent(Base::Format(Engine::Translate("profile.days"), data.DaysFromRegistrationDate));
    for (const StatsItem& item : items) {
        // Goes by the window's items, so a figure missing from the profile shows as 0 instead of
        // keeping the text of the previous one.
        const auto found = data.Stats.find(item.Key);
        item.valueText->SetText(std::to_string(found == data.Stats.end() ? 0 : found->second));
    }
    // The opposite check: finds figures for which the window has no item.
    for (const auto& [key, value] : data.Stats)
        if (!std::ranges::count(items, key, &StatsItem::Key)) Engine::Log::Warning("Item " + key + " is NULL");
    if (!friends) tabSwitcher->SelectTab(0); // otherwise the last tab stays open
    tabSwitcher->Object().SetActive(friends != nullptr);
    friendsLeaderboard->SetObserver(friends);
    FitToContent(friends != nullptr);
}

/// Fits the window to its content. Without tabs the statistics move up and the window becomes lower. With tabs the
/// window keeps its height, which the friends need, and fewer lines of statistics stand in its middle.
void UserProfileWindow::FitToContent(bool hasTabs) const {
    // Take tabs 80 high and a hidden VIP block of 160. Without tabs, the figures move up by 80 and
    // the panel loses 240. With tabs, `spareHeight` is 160: each of the two gaps grows by 20, and
    // the figures move down by 60, which leaves the other 60 below them. If the VIP block is
    // visible, only missing tabs change anything.
    const float hiddenTabsHeight = hasTabs ? 0 : tabSwitcher->Object().Rectangle()->Size().y;
    const float hiddenLinesHeight = vipBlock->IsActive() ? 0 : vipBlock->Rectangle()->Size().y;
    const float spareHeight = hasTabs ? hiddenLinesHeight : 0; // a quarter fills the two gaps between the lines
    figures->Get<Engine::ColumnLayout>()->SetSpacing(figuresSpacing + spareHeight / 8);
    figures->Rectangle()->SetAnchoredPosition(figuresPosition +
                                              Base::Vector2(0, hiddenTabsHeight - spareHeight * 3 / 8));
    panel->Rectangle()->SetSize(panelSize - Base::Vector2(0, hasTabs ? 0 : hiddenTabsHeight + hiddenLinesHeight));
}

// --- at home

void UserProfileAvatarController::Describe(Base::Fields& f) {
    FIELDS(f, button, avatar, disabledAvatarContainer, tooltip, tooltipOffset, tooltipAlign);
}

void UserProfileAvatarController::Created() {
    connections += button->Clicked.Subscribe([this] { Clicked.Raise(); });
}

void UserProfileAvatarController::Refresh() const {
    // A saved name is the sign that the player has chosen, the same test as in CheckPlayerAvatar.
    // Until then the placeholder is shown and the avatar isn't loaded with player data.
    const bool isSet = !CommonSavedData::ProfileName().empty();
    avatar->Object().SetActive(isSet);
    disabledAvatarContainer->SetActive(!isSet);
    if (isSet) avatar->ShowPlayer();
}

void UserProfileAvatarController::ShowLocked(int activationLevel) const {
    // The text is set before the tooltip is shown, with the unlock level filled into the
    // translated sentence.
    tooltip->SetContent(Base::Format(Engine::Translate("profile.locked"), activationLevel));
    tooltip->ShowTooltip(Object().Position(), tooltipAlign, tooltipOffset, true);
    Engine::Pulse(button->Object()); // in case the tooltip is already visible
}

} // namespace Dodi
