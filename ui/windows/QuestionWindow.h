#pragma once

#include "ui/frames/UiManager.h"

namespace Dodi {

/// A window with one question: the large button says yes, whatever closes it says no.
class QuestionWindow : public BaseFrame {
public:
    std::function<void()> OnCloseRequestedByBackButton() final {
        return [this] { Finish(false); };
    }
    void Describe(Base::Fields& f) override;

protected:
    /// Shows the question. Its `answer` is told once, when the window has gone, or when there is no such window.
    template <class Window, class Question>
    static void Ask(UiManager& ui, const std::string& name, ShowingQueueType way, Question question,
                    void (Window::*fill)(const Question&)) {
        ui.Windows->Show(name, way, [question = std::move(question), fill](BaseFrame* frame) {
            auto* window = dynamic_cast<Window*>(frame);
            if (!window) return question.answer(false);
            (window->*fill)(question);
            window->answer = question.answer;
        });
    }

    void OnInitialize() override;

private:
    void Finish(bool isAccepted);

    Engine::Ref<Engine::Button> acceptButton;
    std::function<void(bool isAccepted)> answer;
};

} // namespace Dodi
