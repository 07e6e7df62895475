#pragma once

#include "ui/frames/UiManager.h"

namespace Dodi {

/// Window with one question. The large button says yes, everything else that closes the window says no.
class QuestionWindow : public BaseFrame {
public:
    /// Says no. Does nothing while the close button is hidden, or until `closesAfter` is over. Null if
    /// `ignoresBackButton` is set.
    std::function<void()> OnCloseRequestedByBackButton() final;
    void Describe(Base::Fields& f) override;

protected:
    /// Shows the question. Its `answer` is called once, when the window has closed for good, whatever has closed it, or
    /// if there is no such window. True: the player has said yes.
    template <class Window, class Question>
    static void Ask(FrameManager& layer, const std::string& name, ShowingQueueType queueType, Question question,
                    void (Window::*fill)(const Question&)) {
        const auto isAccepted = std::make_shared<bool>(false);
        const auto notify = [answer = question.answer, isAccepted] { answer(*isAccepted); };
        const auto show = [question = std::move(question), fill, isAccepted](Window* window) {
            if (!window) return;
            (window->*fill)(question);
            window->ExpectAnswer(isAccepted);
        };
        layer.Show<Window>(name, queueType, show, notify);
    }

    void OnInitialize() override;
    /// Called when the player presses the large button. If it returns false, the window stays.
    virtual bool CanAccept() { return true; }
    /// Called when the player has answered. Hides the window.
    virtual void Leave() { Ui().HideActiveFrame(*this); }

private:
    void ExpectAnswer(std::shared_ptr<bool> newIsAccepted);
    void Refuse();
    void Finish(bool value);

    Engine::Ref<Engine::Button> acceptButton;
    std::shared_ptr<bool> isAccepted; // takes the answer for Ask()
    bool isAnswered = false;
    bool ignoresBackButton = false; // frames below can handle it
    float closesAfter = 0;          // seconds until the player can say no
    double askedTime = 0;
};

} // namespace Dodi
