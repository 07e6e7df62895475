#pragma once

#include "ui/rewards/RewardView.h"
#include "ui/windows/QuestionWindow.h"
#include "widgets/ScreenTitle.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class CanvasGroup;
}

namespace Dodi {

/// Tells the player something, and asks whether he wants it. Many windows are templates of this one kind.
class NoticeWindow final : public QuestionWindow {
public:
    struct Notice {
        std::string text; // none: what the template says
        std::vector<RewardInfo> rewards;
        /// Whether he has pressed the large button. The window has gone.
        std::function<void(bool isAccepted)> answer;
        std::string button = {};                      // none: what the template says
        std::shared_ptr<Engine::Sprite> picture = {}; // the same
        std::string subTitle = {};                    // a term, in large letters
        std::shared_ptr<Engine::Sprite> buttonPicture = {};
        /// Instead of an answer, when he has pressed it: the window stays until something covers it.
        std::function<void()> leave = {};
        /// At his touch, whatever he presses: the rewards are on their way, and the window fades behind them. Then it
        /// answers.
        std::function<void()> taken = {};
    };
    /// Answers also when there is no such window.
    static void Open(UiManager& ui, const std::string& name, Notice notice,
                     ShowingQueueType way = ShowingQueueType::ReplaceServed) {
        Ask(*ui.Windows, name, way, std::move(notice), &NoticeWindow::Fill);
    }
    void Describe(Base::Fields& f) override;

protected:
    bool CanAccept() override;
    void Leave() override;

private:
    void SetAnimated(bool value) const;
    void Appear() const;
    void Fill(const Notice& notice);

    Engine::Ref<Engine::Text> description, acceptText;
    Engine::Ref<Engine::Image> picture, acceptIcon;
    Engine::Ref<ScreenTitleLocalize> subTitle;
    Engine::Ref<Engine::SceneObject> rewardsRoot;
    Engine::Ref<RewardView> rewardSample;                     // a template
    Engine::Ref<Engine::CanvasGroup> windowCanvasGroup, fade; // its body, and the dark around it
    TweenConfig showWindow{0};                                // of both, in place of the usual way in
    TweenConfig hideWindow{0.2f, "OutQuad"}, fadeOut{0.6f, "OutQuad"};
    float windowStartScale = 0.9f; // and with that it goes
    std::function<void()> leave, taken;
    bool isLeaving = false;
};

} // namespace Dodi
