#pragma once

#include "ui/tutorials/Tips.h"
#include "ui/windows/QuestionWindow.h"

namespace Engine {
class Text;
}

namespace Dodi {

class LiveText;

/// Invites to a merge event, or says with which level there will be one.
class MergeStartWindow final : public QuestionWindow {
public:
    struct Content {
        std::string eventName;                 // a term
        std::function<std::string()> timeLeft; // none: it is still locked
        int level = 0;                         // that opens it
        std::function<void(bool isAccepted)> answer;
    };
    /// Answers also when there is no such window.
    static void Open(UiManager& ui, Content content) {
        Ask(*ui.Windows, "MergeStartWindow", ShowingQueueType::ReplaceServed, std::move(content),
            &MergeStartWindow::Fill);
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnShow() override;

private:
    void Fill(const Content& content);

    Engine::Ref<Engine::Text> eventNameText, eventDescriptionText, playButtonText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::SceneObject> panel; // leaps when it comes
    float animationSpeed = 0.7f;
};

/// Shows the way to a new merge event: all is dark but its button at home.
class MergeButtonTutorial final : public BaseFrame {
public:
    /// `touched` hears of the first touch, wherever it is.
    void Show(const Engine::SceneObject& button, std::function<void()> touched);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Tips> tips;
};

} // namespace Dodi
