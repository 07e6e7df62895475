#pragma once

#include "engine/motion/Tween.h"
#include "ui/frames/BaseFrame.h"

#include <memory>
#include <vector>

namespace Engine {
class Button;
class CanvasGroup;
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Dodi {

class ScreenTitleLocalize;

/// A craft that the player is going to try.
struct MinigameViewData {
    std::shared_ptr<Engine::Sprite> Icon;
    std::string LocalizationKey;
};

class MinigameView final : public Engine::Component {
public:
    void Initialize(const MinigameViewData& data) const;
    void Describe(Base::Fields& f) override { FIELDS(f, icon, title); }

private:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> title;
};

/// Shows the crafts of a new room, one card each. With a touch they fly to the button of the tasks.
class AnnouncementWindow final : public BaseFrame {
public:
    /// `onFinish` is called with the touch, or when somebody else closes the window; it goes with the last card.
    void Show(const std::vector<MinigameViewData>& minigames, std::function<void()> onFinish);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { Clear(); }

private:
    void Clear();
    Engine::Routine Play();
    Engine::Routine FlyToTasks();
    void AddCards(const std::vector<MinigameViewData>& minigames);

    Engine::Ref<Engine::CanvasGroup> backdrop; // may be missing, as the line that asks for a touch
    Engine::Ref<ScreenTitleLocalize> windowTitle;
    Engine::Ref<Engine::SceneObject> cardsRoot;
    Engine::Ref<MinigameView> cardSample; // a template
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::Text> pressToOpen;
    std::vector<std::vector<Base::Vector2>> places; // for one card, for two and so on; more use the first
    float fadeStartValue = 0, fadeValue = 0.8f;     // of what lies behind them
    float fadeInFadeOutDuration = 1;                // seconds

    Base::Vector3 titleScale; // as the designer has set it
    std::vector<Engine::Ref<Engine::SceneObject>> cards;
    Engine::Sequence moves;       // of the cards
    std::function<void()> finish; // until it is called
    Base::Connection click;
};

} // namespace Dodi
