#pragma once

#include "ui/frames/FrameManager.h"

namespace Engine {
class Button;
class Image;
class Text;
class TextField;
} // namespace Engine

namespace Dodi {

class Tooltip;

/// One of the faces to choose from.
class AvatarWidget final : public Engine::Component {
public:
    Base::Signal<const std::string&> OnAvatarClicked;
    void SetData(const std::string& newId);
    void SetCheckMarkActive(const std::string& chosenId) const { checkMark->SetActive(chosenId == avatarId); }
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Image> avatar;
    Engine::Ref<Engine::Button> avatarButton;
    Engine::Ref<Engine::SceneObject> checkMark;
    std::string avatarId;
};

/// Lets the player choose his face.
class ChooseAvatarWindow final : public BaseFrame {
public:
    std::function<void(const std::string& avatarId)> OnContinueButtonClicked;

    /// None: he has not chosen before.
    void SetChosenAvatar(const std::string& avatarId);
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::SceneObject> avatarsContainer;
    Engine::Ref<AvatarWidget> avatarWidget; // a template
    std::int32_t defaultAvatar = 4;
    std::vector<Engine::Ref<AvatarWidget>> avatars;
    std::string chosenAvatarId;
};

/// Asks the player for his name until it is long enough, or he closes it. Who has none, and types none, gets the one
/// that stands there as an example. The face beside it leads to all others.
class EnterNameWindow final : public BaseFrame {
public:
    static constexpr int MinimumCharactersInName = 3;
    std::function<void(const std::string& name)> OnContinueButtonClicked;
    std::function<void(const std::string& name)> OnFaceClicked; // what he has typed so far

    /// Without an example he has to type one.
    void Show(const std::string& faceId, const std::string& name, const std::string& newExample);
    /// Who waits for the name is not answered any more.
    void Forget() { OnContinueButtonClicked = OnFaceClicked = {}; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    void Submit();

    Engine::Ref<Tooltip> tooltip;
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::TextField> nameInputField;
    Engine::Ref<Engine::Text> exampleText; // while the field is empty
    Engine::Ref<AvatarWidget> face;
    std::string example;
};

/// The player's face and name, which others see.
struct ChooseAvatarController {
    /// Goes on when the player has a name. Who has none chooses one first, and a face if he likes.
    static void CheckPlayerAvatar(const UiManager& ui, std::function<void()> callback);

    // For somebody who wants another one.

    static void ChangeAvatar(const UiManager& ui, std::function<void()> onComplete);
    static void ChangeName(const UiManager& ui, std::function<void()> onComplete);
};

} // namespace Dodi
