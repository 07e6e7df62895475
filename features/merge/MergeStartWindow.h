#pragma once

#include "ui/tutorials/Tips.h"
#include "ui/windows/QuestionWindow.h"

namespace Engine {
class Image;
class Text;
}

namespace Dodi {

class LiveText;

/// Window that invites the player to a merge event, or says which level will unlock it.
class MergeStartWindow final : public QuestionWindow {
public:
    struct Content {
        std::string eventName;                 // key of a text
        std::string emblem, place;             // sprites: the picture of the event, and what is behind it
        std::function<std::string()> timeLeft; // none = the event is still locked
        int level = 0;                         // that unlocks the event
        std::function<void(bool isAccepted)> answer;
    };
    /// Also calls `answer` if the window does not exist.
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
    Engine::Ref<Engine::Image> picture, place; // emblem of the event; what is behind it
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::SceneObject> panel; // pops up with the window
    float animationSpeed = 0.7f;
};

/// Tutorial for a new merge event: dims everything but its button at home.
class MergeButtonTutorial final : public BaseFrame {
public:
    /// `text` is the key of a text. `onTouched` is called at the first touch, wherever it is.
    void Show(const Engine::SceneObject& button, const std::string& text, std::function<void()> onTouched);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Tips> tips;
};

} // namespace Dodi
