#include "features/profile/ChooseAvatarController.h"

#include "app/player/PlayerConfigs.h"
#include "app/storage/CommonStorage.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Tooltips.h"

#include <algorithm>

namespace Dodi {

// --- faces

void AvatarWidget::Describe(Base::Fields& f) { FIELDS(f, avatar, avatarButton, checkMark); }

void AvatarWidget::Created() {
    connections += avatarButton->Clicked.Subscribe([this] {
        Engine::Pulse(avatarButton->Object()); // also the one that is chosen already
        OnAvatarClicked.Raise(avatarId);
    });
}

void AvatarWidget::SetData(const std::string& newId) {
    avatarId = newId;
    avatar->SetSprite(Engine::App().content.Load<Engine::Sprite>(avatarId));
}

void ChooseAvatarWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, continueButton, avatarsContainer, avatarWidget, defaultAvatar);
}

void ChooseAvatarWindow::OnInitialize() {
    for (auto& id : AvatarsConfig::Instance().AvatarsRuntimeKeys) {
        AvatarWidget& widget = *avatars.emplace_back(&Engine::Copy(*avatarWidget, avatarsContainer.Get()));
        widget.SetData(id);
        connections += widget.OnAvatarClicked.Subscribe([this](const std::string& chosen) {
            if (chosen == chosenAvatarId) return;
            Ui().SoundManager().Play("ButtonClickDefault");
            SetChosenAvatar(chosen);
        });
    }
    for (const auto& button : {closeButton, continueButton})
        connections += button->Clicked.Subscribe([this] {
            if (OnContinueButtonClicked && Ui().TryToLockChannel()) OnContinueButtonClicked(chosenAvatarId);
        });
}

void ChooseAvatarWindow::SetChosenAvatar(const std::string& avatarId) {
    const auto& all = AvatarsConfig::Instance().AvatarsRuntimeKeys;
    const auto first = static_cast<std::size_t>(defaultAvatar) < all.size() ? defaultAvatar : 0;
    const bool isKnown = std::ranges::count(all, avatarId) > 0;
    if (!isKnown && !avatarId.empty()) CustomDebug::LogWarning("Cannot set avatar with id '" + avatarId + "'");
    chosenAvatarId = isKnown || all.empty() ? avatarId : all[static_cast<std::size_t>(first)];
    for (auto& widget : avatars) widget->SetCheckMarkActive(chosenAvatarId);
}

// --- the name

void EnterNameWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, tooltip, continueButton, nameInputField);
}

void EnterNameWindow::OnInitialize() {
    for (const auto& button : {closeButton, continueButton})
        connections += button->Clicked.Subscribe([this] { Submit(); });
}

void EnterNameWindow::OnHide() { nameInputField->Unfocus(); }

void EnterNameWindow::SetDefaultName(const std::string& name) const {
    nameInputField->Unfocus();
    nameInputField->SetText(name.empty() ? "Player" : name);
    nameInputField->Focus(); // behind the last letter
}

void EnterNameWindow::Submit() {
    nameInputField->Unfocus();
    std::string name = nameInputField->Text();
    std::erase(name, '<'); // everybody's texts would take it for the start of a tag
    if (Base::Trim(name).empty() || Base::ToUtf16(name).size() < MinimumCharactersInName)
        return tooltip->ShowTooltip(nameInputField->Object().Position());
    if (!Ui().TryToLockChannel()) return;
    const auto tell = OnContinueButtonClicked;
    Ui().HideActiveFrame(*this);
    if (tell) tell(name);
}

// --- both

namespace {

using Chosen = std::function<void(const std::string&)>;

void ShowFaces(FrameManager& frames, Chosen onChosen) {
    frames.Show<ChooseAvatarWindow>("ChooseAvatarWindow", [onChosen = std::move(onChosen)](auto* window) {
        if (!window) return;
        window->SetChosenAvatar(CommonSavedData::ProfileAvatar());
        window->OnContinueButtonClicked = onChosen;
    });
}

void ShowName(FrameManager& frames, Chosen onChosen) {
    frames.Show<EnterNameWindow>("EnterNameWindow", [onChosen = std::move(onChosen)](auto* window) {
        if (!window) return;
        window->SetDefaultName(CommonSavedData::ProfileName());
        window->OnContinueButtonClicked = onChosen;
    });
}

} // namespace

void ChooseAvatarController::CheckPlayerAvatar(const UiManager& ui, std::function<void()> callback) {
    if (!callback) callback = [] {};
    if (!CommonSavedData::ProfileName().empty()) return callback();
    FrameManager& frames = *ui.Popups;
    ShowFaces(frames, [&frames, callback = std::move(callback)](const std::string& avatarId) {
        ShowName(frames, [avatarId, callback](const std::string& name) {
            CommonSavedData::SetProfileAvatar(avatarId);
            CommonSavedData::SetProfileName(name);
            callback();
        });
    });
}

void ChooseAvatarController::ChangeAvatar(const UiManager& ui, std::function<void()> onComplete) {
    FrameManager& frames = *ui.Popups;
    ShowFaces(frames, [&frames, onComplete = std::move(onComplete)](const std::string& avatarId) {
        CommonSavedData::SetProfileAvatar(avatarId);
        frames.Hide();
        onComplete();
    });
}

void ChooseAvatarController::ChangeName(const UiManager& ui, std::function<void()> onComplete) {
    ShowName(*ui.Popups, [onComplete = std::move(onComplete)](const std::string& name) {
        CommonSavedData::SetProfileName(name);
        onComplete();
    });
}

} // namespace Dodi
