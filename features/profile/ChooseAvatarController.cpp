/*
 * Lets the player pick an avatar and type a name, and saves both in CommonSavedData. A pressed
 * AvatarWidget raises its signal, ChooseAvatarWindow moves the check mark there, and a button then
 * hands ChosenAvatarId to the window's callback. The functions of ChooseAvatarController open the
 * windows through AskForAvatar and AskForName and pass in the callbacks that do the saving; the
 * windows store nothing themselves. SetData has to run before an avatar can be chosen, because a
 * choice is checked against the widgets made there.
 */
#include "features/profile/ChooseAvatarController.h"

#include "app/player/PlayerConfigs.h"
#include "app/storage/CommonStorage.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextField.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/ScrollFocus.h"
#include "ui/widgets/Tooltips.h"

#include <algorithm>

namespace Dodi {

using Engine::Sprite;

// --- avatars

void AvatarWidget::Describe(Base::Fields& f) { FIELDS(f, avatar, avatarButton, checkMark); }

void AvatarWidget::Created() {
    connections += avatarButton->Clicked.Subscribe([this] {
        // The check mark itself is the state: a widget that has it ignores the press. Otherwise it
        // marks itself at once, and the subscriber in ChooseAvatarWindow::SetData takes the mark
        // off the others.
        if (checkMark->IsActive()) return;
        checkMark->SetActive(true);
        UiManager::Instance()->SoundManager().Play("ButtonClickDefault");
        OnAvatarClicked.Raise(avatarId);
    });
}

void AvatarWidget::SetData(const std::string& newId, std::shared_ptr<Sprite> sprite) {
    avatarId = newId;
    avatar->SetSprite(std::move(sprite));
}

void ChooseAvatarWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, continueButton, avatarsContainer, avatarWidget, defaultAvatar);
}

void ChooseAvatarWindow::OnInitialize() {
    for (auto& button : {closeButton, continueButton})
        connections += button->Clicked.Subscribe([this] {
            // Without a callback the channel isn't locked at all, as the condition stops there.
            // The window doesn't close itself here; that is up to the callback.
            if (OnContinueButtonClicked && Ui().TryToLockChannel()) OnContinueButtonClicked(ChosenAvatarId);
        });
}

void ChooseAvatarWindow::SetData(const std::vector<std::string>& avatarsId) {
    // An empty list must not get past this line, because the last line of the method reads an
    // element.
    if (!avatars.empty() || avatarsId.empty()) return;
    for (auto& id : avatarsId) {
        // `widget` refers to the copied component, not to the element of the vector, so it stays
        // valid when `avatars` grows.
        AvatarWidget& widget = *avatars.emplace_back(&Engine::Copy(*avatarWidget, avatarsContainer.Get()));
        widget.SetData(id, Engine::App().content.Load<Sprite>(id));
        connections += widget.OnAvatarClicked.Subscribe([this](auto& chosen) { TrySetChosenAvatar(chosen); });
    }
    // The cast turns a negative index into a huge one, which falls back to the first avatar like
    // any index that is too high. With defaultAvatar 4, six avatars give the fifth one, and three
    // give the first.
    TrySetChosenAvatar(avatarsId[static_cast<std::size_t>(defaultAvatar) < avatarsId.size() ? defaultAvatar : 0]);
}

void ChooseAvatarWindow::TrySetChosenAvatar(const std::string& avatarId) {
    // An unknown id, such as a saved avatar that is no longer in the config, leaves the earlier
    // choice and its check mark as they are.
    if (!std::ranges::count(avatars, avatarId, &AvatarWidget::AvatarId))
        return CustomDebug::LogWarning("Cannot set avatar with id '" + avatarId + "'");
    ChosenAvatarId = avatarId;
    for (auto& widget : avatars) widget->SetCheckMarkActive(widget->AvatarId() == avatarId);
}

void ChooseAvatarWindow::ScrollToChosen() const {
    const auto chosen = std::ranges::find(avatars, ChosenAvatarId, &AvatarWidget::AvatarId);
    if (auto* list = avatarsContainer->GetAbove<Engine::ScrollView>(); list && chosen != avatars.end())
        DOScrollToTarget(*list, *(*chosen)->Object().Rectangle(), 0); // after the layout
}

// --- the name

void EnterNameWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, tooltip, continueButton, nameInputField);
}

void EnterNameWindow::OnInitialize() {
    for (auto& button : {closeButton, continueButton}) connections += button->Clicked.Subscribe([this] { Submit(); });
    connections += nameInputField->FocusChanged.Subscribe([this](bool isFocused) {
        if (isFocused && nameInputField->Text() == Player) nameInputField->SelectAll(); // new players replace it
    });
}

void EnterNameWindow::OnShow() {
    // Drops the name of an earlier opening, so that DefaultName() returns "Player" until
    // SetDefaultName() is called again.
    defaultName.clear();
    nameInputField->Focus();
}

void EnterNameWindow::OnHide() {
    defaultName.clear();
    nameInputField->Unfocus();
}

void EnterNameWindow::SetDefaultName(const std::string& username) {
    defaultName = username;
    nameInputField->Unfocus();
    nameInputField->SetText(DefaultName());
    nameInputField->Focus(); // puts the cursor behind the text
}

void EnterNameWindow::Submit() {
    nameInputField->Unfocus();
    std::string name = nameInputField->Text();
    std::erase(name, '<'); // other texts would take it for the start of a tag
    // The length is counted in UTF-16 units, so an emoji beyond the basic plane counts as two.
    // "<Al" has already lost its first character here, and the 2 units left are fewer than 3, so
    // it is refused.
    if (Base::Trim(name).empty() || Base::ToUtf16(name).size() < MinimumCharactersInName) {
        if (tooltip) return tooltip->ShowTooltip(nameInputField->Object().Position());
        name = DefaultName();
    }
    if (!Ui().TryToLockChannel()) return;
    // The callback is copied because hiding may destroy the window together with its members.
    // After that only the locals `onContinue` and `name` are used.
    const auto onContinue = OnContinueButtonClicked;
    Ui().HideActiveFrame(*this);
    if (onContinue) onContinue(name);
}

// --- ChooseAvatarController

namespace {

using Chosen = std::function<void(const std::string&)>;

void AskForAvatar(FrameManager& frames, const char* name, ShowingQueueType queueType, Chosen onChosen) {
    const auto fill = [onChosen = std::move(onChosen)](ChooseAvatarWindow* window) {
        if (!window) return;
        // The order matters: SetData makes the widgets and checks the default one, the saved
        // avatar then takes its place, and only then is it settled where to scroll.
        window->SetData(AvatarsConfig::Instance().AvatarsRuntimeKeys);
        if (const auto current = CommonSavedData::ProfileAvatar(); !current.empty())
            window->TrySetChosenAvatar(current);
        window->ScrollToChosen();
        window->OnContinueButtonClicked = onChosen;
    };
    frames.Show<ChooseAvatarWindow>(name, queueType, fill);
}

/// Asks for a name. If `currentName` is empty, the field keeps the text of its template.
void AskForName(FrameManager& frames, const char* name, const std::string& currentName, Chosen onChosen) {
    frames.Show<EnterNameWindow>(name, [currentName, onChosen = std::move(onChosen)](EnterNameWindow* window) {
        if (!window) return;
        if (!currentName.empty()) window->SetDefaultName(currentName);
        window->OnContinueButtonClicked = onChosen;
    });
}

} // namespace

std::string ChooseAvatarController::PlayerName() {
    const std::string chosen = CommonSavedData::ProfileName();
    return chosen.empty() ? EnterNameWindow::Player : chosen;
}

std::string ChooseAvatarController::NameOrYou() {
    const std::string chosen = CommonSavedData::ProfileName();
    return chosen.empty() ? Engine::Translate("leaderboard.you") : chosen;
}

void ChooseAvatarController::CheckPlayerAvatar(const UiManager& ui, std::function<void()> callback,
                                               FrameManager* frames, ShowingQueueType queueType) {
    // The name alone tells whether the player has chosen before, since avatar and name are saved
    // together below.
    if (!CommonSavedData::ProfileName().empty()) return callback ? callback() : void();
    FrameManager& layer = frames ? *frames : *ui.Windows;
    // The avatar is only carried along into the second callback. If the player gets no further
    // than the first window, nothing is stored and the next check asks for both again. `layer` is
    // captured by reference, so the frame manager must outlive both windows.
    AskForAvatar(layer, "ChooseAvatarWindow", queueType, [&layer, callback](const std::string& avatarId) {
        AskForName(layer, "EnterNameWindow", "", [avatarId, callback](const std::string& playerName) {
            CommonSavedData::SetProfileAvatar(avatarId);
            CommonSavedData::SetProfileName(playerName);
            if (callback) callback();
        });
    });
}

/// The wait also ends if the windows are closed without a choice: UiConfig.json has them destroyed then, together with
/// `done`.
Engine::Ask<> ChooseAvatarController::CheckPlayerAvatar(const UiManager& ui) {
    return Engine::Ask<>([&ui](auto done) { CheckPlayerAvatar(ui, done); });
}

void ChooseAvatarController::ChangeAvatar(const UiManager& ui, std::function<void()> onComplete) {
    // Saving comes before `onComplete`, which may show the result, as the profile window does. The
    // popup is hidden here because ChooseAvatarWindow doesn't close itself; EnterNameWindow does
    // so in Submit(), so ChangeName needs no such call. Neither function checks `onComplete`,
    // which therefore must not be empty.
    const auto change = [&frames = *ui.Popups, onComplete = std::move(onComplete)](const std::string& avatarId) {
        CommonSavedData::SetProfileAvatar(avatarId);
        frames.Hide();
        onComplete();
    };
    AskForAvatar(*ui.Popups, "UserProfileChooseAvatar", ShowingQueueType::ReplaceServed, change);
}

void ChooseAvatarController::ChangeName(const UiManager& ui, std::function<void()> onComplete) {
    const auto change = [onComplete = std::move(onComplete)](const std::string& name) {
        CommonSavedData::SetProfileName(name);
        onComplete();
    };
    AskForName(*ui.Popups, "UserProfileChooseUsername", CommonSavedData::ProfileName(), change);
}

} // namespace Dodi
