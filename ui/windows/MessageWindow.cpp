/*
 * Fills a window with the texts, pictures and sound that a config record holds for a message type.
 * Open() gives a layer the function that does this when the window is shown, and that sets both
 * callbacks to hide the window again. The continue button and the back button run copies of these
 * callbacks.
 */
#include "ui/windows/MessageWindow.h"

#include "app/configs/Shipped.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

using Engine::App;

void MessageData::Describe(Base::Fields& f) {
    FIELDS(f, icon, iconShadow, resultIcon, resultIconShadow, titleLocalizeTerm, descriptionLocalizeTerm,
           showSoundName);
}

namespace {

/// Takes a copy, because the callback may change the window's callbacks.
void CallCopy(std::function<void()> callback) {
    if (callback) callback();
}

} // namespace

void MessageWindow::OnInitialize() {
    // Looks up OnContinuePressed at the press, so the callback can be replaced without subscribing
    // again.
    connections += continueButton->Clicked.Subscribe([this] { CallCopy(OnContinuePressed); });
}

MessageData MessageWindow::FindMessage(MessageType messageType) {
    const auto config = LoadRecord<MessageConfig>("Records/MessageConfig");
    if (config)
        if (const auto found = config->messageCollection.find(messageType); found != config->messageCollection.end())
            return found->second;
    // Reached if the record does not load and also if it lacks this type. The caller then gets
    // empty data, with null sprites and no sound.
    Engine::Log::Error(Base::Format("There is no message for {0}", messageType));
    return {};
}

void MessageWindow::PlaySoundOf(const MessageData& message) const {
    if (!message.showSoundName.empty()) Ui().SoundManager().Play(message.showSoundName);
}

void MessageWindow::SetWindowData(MessageType messageType) {
    const MessageData data = FindMessage(messageType);
    PlaySoundOf(data);
    const std::string description = Engine::Translate(data.descriptionLocalizeTerm);
    headerText->SetText(Engine::Translate(data.titleLocalizeTerm));
    icon->SetSprite(data.icon);
    iconShadow->SetSprite(data.iconShadow);
    iconShadow->Object().SetActive(data.iconShadow != nullptr);

    // Without a connection the description goes to descriptionInfoText, and the result pictures
    // are not set at all. The other types use descriptionText in its container, with the rays.
    const bool hasResult = messageType != MessageType::NoInternetConnection;
    rays->SetActive(hasResult);
    descriptionContainer->SetActive(hasResult);
    descriptionInfoText->Object().SetActive(!hasResult);
    (hasResult ? descriptionText : descriptionInfoText)->SetText(description);
    if (!hasResult) return;
    resultIcon->SetSprite(data.resultIcon);
    resultIconShadow->SetSprite(data.resultIconShadow);
    resultIconShadow->Object().SetActive(data.resultIconShadow != nullptr);
}

void MessageWindow::Open(MessageType messageType, std::function<void()> onClosed, bool isAbovePopups) {
    UiManager* ui = UiManager::Instance();
    // Without a manager no window can appear, so onClosed runs at once and code that waits for the
    // answer still goes on.
    if (!ui) return onClosed ? onClosed() : void();
    const auto fill = [=](MessageWindow* window) {
        if (!window) return;
        window->SetWindowData(messageType);
        window->OnContinuePressed = window->OnClosePressed = [=] { ui->HideActiveFrame(*window); };
    };
    FrameManager& layer = isAbovePopups ? *ui->Popups : *ui->Windows;
    layer.Show<MessageWindow>("MessageWindow", ShowingQueueType::OutOfQueue, fill, std::move(onClosed));
}

std::function<void()> MessageWindow::OnCloseRequestedByBackButton() {
    return [this] { CallCopy(OnClosePressed); };
}

void MessageWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, rays, icon, iconShadow, resultIcon, resultIconShadow, continueButton, headerText, descriptionContainer,
           descriptionText, descriptionInfoText);
}

} // namespace Dodi
