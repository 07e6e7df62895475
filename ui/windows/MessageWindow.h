#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Sprite.h"
#include "ui/frames/BaseFrame.h"

#include <map>

namespace Engine {
class Button;
class Image;
class Text;
} // namespace Engine

namespace Dodi {

enum class MessageType : std::int32_t {
    PurchaseSuccess,
    PurchaseFailed,
    PurchaseCanceled,
    NoInternetConnection,
    NoAdsAvailable,
    PurchasePending,
};
ENUM_NAMES(MessageType, PurchaseSuccess, PurchaseFailed, PurchaseCanceled, NoInternetConnection, NoAdsAvailable,
           PurchasePending);

/// Texts, pictures and sound of a message.
struct MessageData {
    std::shared_ptr<Engine::Sprite> icon, iconShadow, resultIcon, resultIconShadow;
    std::string titleLocalizeTerm, descriptionLocalizeTerm, showSoundName;

    void Describe(Base::Fields& f);
};

class MessageConfig final : public Engine::Config {
public:
    std::map<MessageType, MessageData> messageCollection;

    void Describe(Base::Fields& f) override { FIELDS(f, messageCollection); }
};

/// Tells the player the result of something, such as a purchase. The window stays until its owner hides it.
class MessageWindow : public BaseFrame {
public:
    std::function<void()> OnContinuePressed, OnClosePressed;

    virtual void SetWindowData(MessageType messageType);

    /// Shows a message above all windows, or above all popups if `isAbovePopups`. It closes when the player answers;
    /// then `onClosed` is called.
    static void Open(MessageType messageType, std::function<void()> onClosed = {}, bool isAbovePopups = false);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    static MessageData FindMessage(MessageType messageType);
    void PlaySoundOf(const MessageData& message) const;

    Engine::Ref<Engine::SceneObject> descriptionContainer;
    Engine::Ref<Engine::Text> headerText;

private:
    Engine::Ref<Engine::SceneObject> rays;
    Engine::Ref<Engine::Image> icon, iconShadow, resultIcon, resultIconShadow;
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::Text> descriptionText, descriptionInfoText;
};

} // namespace Dodi
