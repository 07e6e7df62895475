#pragma once

#include "ui/frames/BaseFrame.h"
#include "ui/rewards/RewardView.h"

namespace Engine {
class Button;
}

namespace Dodi {

/// Tells the player something, and asks whether he wants it. Many windows are templates of this one kind.
class NoticeWindow final : public BaseFrame {
public:
    struct Notice {
        std::string text; // none: what the template says
        std::vector<RewardInfo> rewards;
        /// Whether he has pressed the large button. The window has gone.
        std::function<void(bool isAccepted)> answer;
        std::string button = {};                      // none: what the template says
        std::shared_ptr<Engine::Sprite> picture = {}; // the same
    };
    /// Answers also when there is no such window.
    static void Open(UiManager& ui, const std::string& name, Notice notice);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Answer(false); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Answer(bool isAccepted);

    Engine::Ref<Engine::Button> acceptButton;
    Engine::Ref<Engine::Text> description, acceptText;
    Engine::Ref<Engine::Image> picture;
    Engine::Ref<Engine::SceneObject> rewardsRoot;
    Engine::Ref<RewardView> rewardSample; // a template
    std::function<void(bool)> answer;
    Base::Connections clicks;
};

} // namespace Dodi
