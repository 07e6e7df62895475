#pragma once

#include "ui/rewards/RewardView.h"
#include "ui/windows/QuestionWindow.h"
#include "widgets/ScreenTitle.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class CanvasGroup;
}

namespace Dodi {

/// Window with a text, a large button and optional rewards. The templates of many windows use this class.
class NoticeWindow final : public QuestionWindow {
public:
    struct Notice {
        std::string text; // empty = as in the template
        std::vector<RewardInfo> rewards;
        /// Called when the window has closed. `isAccepted` is true if the player has pressed the large button.
        std::function<void(bool isAccepted)> answer;
        std::string button = {};                      // empty = as in the template
        std::shared_ptr<Engine::Sprite> picture = {}; // null = as in the template
        std::string subTitle = {};                    // key of a text, in large letters
        std::shared_ptr<Engine::Sprite> buttonPicture = {};
        /// If set, the large button only calls this, and the window stays open until something replaces it. Then
        /// `answer` gets false.
        std::function<void()> onAccepted = {};
        /// If set, this is called as soon as the player presses any button: the rewards fly away while the window fades
        /// out. `answer` follows.
        std::function<void()> onTaken = {};
    };
    /// Opens the window with this name. `answer` is called even if there is no such window.
    static void Open(UiManager& ui, const std::string& name, Notice notice,
                     ShowingQueueType queueType = ShowingQueueType::ReplaceServed) {
        Ask(*ui.Windows, name, queueType, std::move(notice), &NoticeWindow::Fill);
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
    Engine::Ref<Engine::CanvasGroup> windowCanvasGroup, fade; // the body of the window, and the dimming around it
    TweenConfig showWindow{0};                                // a duration of 0 = the usual animation of windows
    TweenConfig hideWindow{0.2f, "OutQuad"}, fadeOut{0.6f, "OutQuad"};
    float windowStartScale = 0.9f; // also its scale after hideWindow
    std::function<void()> onAccepted, onTaken;
    bool staysOpen = false; // the large button only calls `onAccepted`, once
};

} // namespace Dodi
