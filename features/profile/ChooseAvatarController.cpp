#include "features/profile/ChooseAvatarController.h"

#include "app/player/PlayerConfigs.h"
#include "app/storage/CommonStorage.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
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
    connections += continueButton->Clicked.Subscribe([this] {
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
    FIELDS(f, tooltip, continueButton, nameInputField, exampleText, face);
}

void EnterNameWindow::OnInitialize() {
    connections += continueButton->Clicked.Subscribe([this] { Submit(); });
    connections += face->OnAvatarClicked.Subscribe([this](auto&) {
        if (OnFaceClicked) OnFaceClicked(nameInputField->Text());
    });
}

void EnterNameWindow::OnHide() { nameInputField->Unfocus(); }

void EnterNameWindow::Show(const std::string& faceId, const std::string& name, const std::string& newExample) {
    face->SetData(faceId);
    example = newExample;
    exampleText->SetText(example.empty() ? "" : Base::Format(Engine::Translate("profile.name_example"), example));
    nameInputField->Unfocus();
    nameInputField->SetText(name);
    nameInputField->Focus(); // behind the last letter
}

void EnterNameWindow::Submit() {
    nameInputField->Unfocus();
    std::string name = nameInputField->Text();
    std::erase(name, '<'); // everybody's texts would take it for the start of a tag
    if (name.empty()) name = example;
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

void ShowFaces(FrameManager& frames, const std::string& present, Chosen onChosen) {
    const auto fill = [present, onChosen = std::move(onChosen)](ChooseAvatarWindow* window) {
        if (!window) return;
        window->SetChosenAvatar(present);
        window->OnContinueButtonClicked = onChosen;
    };
    frames.Show<ChooseAvatarWindow>("ChooseAvatarWindow", ShowingQueueType::OutOfQueue, fill);
}

/// What he has chosen so far. The faces lie over the name for a while.
struct Identity {
    std::string face, name;
};

/// One that goes with the face. Who has a name already keeps it until he has typed another one.
std::string ExampleFor(const std::string& face) {
    const auto &names = NamesConfig::Instance().Names, &faces = AvatarsConfig::Instance().AvatarsRuntimeKeys;
    if (!CommonSavedData::ProfileName().empty() || names.empty()) return "";
    std::vector<std::string> fitting;
    for (std::size_t i = 0; i < names.size() && !faces.empty(); ++i)
        if (faces[i % faces.size()] == face) fitting.push_back(names[i]);
    return Engine::App().random.Pick(fitting.empty() ? names : fitting);
}

void ShowName(FrameManager& frames, std::function<void()> onChosen) {
    constexpr const char* Name = "EnterNameWindow";
    const auto own = std::make_shared<Identity>(CommonSavedData::ProfileAvatar(), CommonSavedData::ProfileName());
    const auto& faces = AvatarsConfig::Instance().AvatarsRuntimeKeys;
    if (own->face.empty() && !faces.empty()) own->face = faces.front(); // with which he has been seen so far
    const auto fill = [&frames, own, onChosen = std::move(onChosen)](EnterNameWindow* window) {
        if (!window) return;
        window->Show(own->face, own->name, ExampleFor(own->face));
        window->OnFaceClicked = [&frames, own](const std::string& typed) {
            own->name = typed;
            ShowFaces(frames, own->face, [&frames, own](const std::string& faceId) {
                own->face = faceId;
                frames.Hide();
            });
        };
        window->OnContinueButtonClicked = [own, onChosen](const std::string& name) {
            CommonSavedData::SetProfileAvatar(own->face);
            CommonSavedData::SetProfileName(name);
            if (onChosen) onChosen();
        };
    };
    frames.Show<EnterNameWindow>(Name, ShowingQueueType::ReplaceServed, fill, [&frames] {
        auto* window = frames.Find<EnterNameWindow>(Name);
        if (window && !window->IsActive()) window->Forget(); // else somebody else has asked
    });
}

} // namespace

void ChooseAvatarController::CheckPlayerAvatar(const UiManager& ui, std::function<void()> callback) {
    if (CommonSavedData::ProfileName().empty()) return ShowName(*ui.Popups, std::move(callback));
    if (callback) callback();
}

void ChooseAvatarController::ChangeAvatar(const UiManager& ui, std::function<void()> onComplete) {
    FrameManager& frames = *ui.Popups;
    ShowFaces(frames, CommonSavedData::ProfileAvatar(),
              [&frames, onComplete = std::move(onComplete)](const std::string& avatarId) {
                  CommonSavedData::SetProfileAvatar(avatarId);
                  frames.Hide();
                  onComplete();
              });
}

void ChooseAvatarController::ChangeName(const UiManager& ui, std::function<void()> onComplete) {
    ShowName(*ui.Popups, std::move(onComplete));
}

} // namespace Dodi
