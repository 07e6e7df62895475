#pragma once

#include "engine/time/Ask.h"
#include "ui/frames/FrameManager.h"

namespace Engine {
class Button;
class Image;
class Sprite;
class TextField;
} // namespace Engine

namespace Dodi {

class Tooltip;

/// One of the faces to choose from.
class AvatarWidget final : public Engine::Component {
public:
    Base::Signal<const std::string&> OnAvatarClicked; // not for one that is chosen already

    void SetData(const std::string& newId, std::shared_ptr<Engine::Sprite> sprite);
    void SetCheckMarkActive(bool value) const { checkMark->SetActive(value); }
    const std::string& AvatarId() const { return avatarId; }
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Image> avatar;
    Engine::Ref<Engine::Button> avatarButton;
    Engine::Ref<Engine::SceneObject> checkMark;
    std::string avatarId;
};

/// Lets the player choose his face. All its buttons take the one that is checked.
class ChooseAvatarWindow final : public BaseFrame {
public:
    std::function<void(const std::string& avatarId)> OnContinueButtonClicked;
    std::string ChosenAvatarId;

    /// At least one. Those that come first stay.
    void SetData(const std::vector<std::string>& avatarsId);
    void TrySetChosenAvatar(const std::string& avatarId);
    void ScrollToChosen() const;
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::SceneObject> avatarsContainer;
    Engine::Ref<AvatarWidget> avatarWidget; // a template
    std::int32_t defaultAvatar = 4;         // by its place
    std::vector<Engine::Ref<AvatarWidget>> avatars;
};

/// Asks the player for his name until it is long enough. All its buttons take it.
class EnterNameWindow final : public BaseFrame {
public:
    static constexpr const char* Player = "Player";
    static constexpr int MinimumCharactersInName = 3;
    std::function<void(const std::string& name)> OnContinueButtonClicked;

    /// Stands in the field until he types another one. Empty: he is called "Player".
    void SetDefaultName(const std::string& username);
    std::string DefaultName() const { return defaultName.empty() ? Player : defaultName; }
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void OnHide() override;

private:
    void Submit();

    Engine::Ref<Tooltip> tooltip; // without it a name that is too short becomes the default one
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::TextField> nameInputField;
    std::string defaultName;
};

/// The player's face and name, which others see.
struct ChooseAvatarController {
    /// "Player" for who has not chosen one yet.
    static std::string PlayerName();

    /// Goes on when the player has a name. Who has none chooses his face first, and then his name. Where both are asked
    /// for, if not among the windows, and whether that takes the place of what is shown there, says who asks.
    static void CheckPlayerAvatar(const UiManager& ui, std::function<void()> callback, FrameManager* frames = nullptr,
                                  ShowingQueueType queueType = ShowingQueueType::ReplaceServed);
    /// The same for routines; false when something else has taken the place of these windows.
    static Engine::Ask<> CheckPlayerAvatar(const UiManager& ui);

    // For somebody who wants another one.

    static void ChangeAvatar(const UiManager& ui, std::function<void()> onComplete);
    static void ChangeName(const UiManager& ui, std::function<void()> onComplete);
};

} // namespace Dodi
