#pragma once

#include "ui/frames/UiManager.h"

namespace Dodi {

/// A window with one question: the large button says yes, whatever closes it says no.
class QuestionWindow : public BaseFrame {
public:
    /// Without a cross the player has to answer.
    std::function<void()> OnCloseRequestedByBackButton() final;
    void Describe(Base::Fields& f) override;

protected:
    /// Shows the question. Its `answer` is told once, when the window has gone for good, whatever has closed it, or
    /// when there is no such window.
    template <class Window, class Question>
    static void Ask(FrameManager& layer, const std::string& name, ShowingQueueType way, Question question,
                    void (Window::*fill)(const Question&)) {
        const auto isAccepted = std::make_shared<bool>(false);
        const auto tell = [answer = question.answer, isAccepted] { answer(*isAccepted); };
        const auto show = [question = std::move(question), fill, isAccepted](Window* window) {
            if (!window) return;
            (window->*fill)(question);
            window->Wait(isAccepted);
        };
        layer.Show<Window>(name, way, show, tell);
    }

    void OnInitialize() override;
    /// Asked when he has pressed the large button; without it the window stays.
    virtual bool CanAccept() { return true; }
    /// He has answered.
    virtual void Leave() { Ui().HideActiveFrame(*this); }

private:
    void Wait(std::shared_ptr<bool> forAnswer);
    void Refuse();
    void Finish(bool value);

    Engine::Ref<Engine::Button> acceptButton;
    std::shared_ptr<bool> isAccepted; // for who has asked
    bool isAnswered = false;
    bool ignoresBackButton = false; // which then is for what lies below
    float closesAfter = 0;          // seconds; it has to be there before it can go
    double askedAt = 0;
};

} // namespace Dodi
