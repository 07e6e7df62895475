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

/// One of the avatars to choose from.
class AvatarWidget final : public Engine::Component {
public:
    Base::Signal<const std::string&> OnAvatarClicked; // not raised for the chosen one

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

/// Lets the player choose an avatar. All its buttons accept the checked one.
class ChooseAvatarWindow final : public BaseFrame {
public:
    std::function<void(const std::string& avatarId)> OnContinueButtonClicked;
    std::string ChosenAvatarId;

    /// Fills the window with at least one avatar. Later calls are ignored.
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
    std::int32_t defaultAvatar = 4;         // index
    std::vector<Engine::Ref<AvatarWidget>> avatars;
};

/// Asks the player for a name until it is long enough. All its buttons submit the name.
class EnterNameWindow final : public BaseFrame {
public:
    static constexpr const char* Player = "Player";
    static constexpr int MinimumCharactersInName = 3;
    std::function<void(const std::string& name)> OnContinueButtonClicked;

    /// Sets the initial text of the field. If `username` is empty, the text is "Player".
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

    Engine::Ref<Tooltip> tooltip; // says that a name is too short; without it the default name is used instead
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::TextField> nameInputField;
    std::string defaultName;
};

/// Lets the player choose the avatar and the name that other players see.
struct ChooseAvatarController {
    /// Returns "Player" if the player has no name yet.
    static std::string PlayerName();
    /// Returns the player's name for windows that only the player sees: "You" in their language if they have none yet.
    static std::string NameOrYou();

    /// Calls `callback` when the player has a name: at once, or after they have chosen an avatar and a name. `frames`
    /// is the layer of both windows; null stands for ui.Windows. `queueType` is for the first window.
    static void CheckPlayerAvatar(const UiManager& ui, std::function<void()> callback, FrameManager* frames = nullptr,
                                  ShowingQueueType queueType = ShowingQueueType::ReplaceServed);
    /// The same for routines. Returns false if other windows have replaced these.
    static Engine::Ask<> CheckPlayerAvatar(const UiManager& ui);

    // Both let the player replace an earlier choice.

    static void ChangeAvatar(const UiManager& ui, std::function<void()> onComplete);
    static void ChangeName(const UiManager& ui, std::function<void()> onComplete);
};

} // namespace Dodi
