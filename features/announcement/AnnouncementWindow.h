#pragma once

#include "engine/motion/Tween.h"
#include "ui/frames/BaseFrame.h"
#include "widgets/Hurry.h"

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

/// Shows what a new room can become, and its crafts, one card each. With a touch they fly to the button of the tasks,
/// and the picture makes way for the room as it is.
class AnnouncementWindow final : public BaseFrame {
public:
    /// `onFinish` is called with the touch, or when somebody else closes the window; it goes with the last card.
    void Show(std::shared_ptr<Engine::Sprite> room, const std::vector<MinigameViewData>& minigames,
              std::function<void()> onFinish);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnHide() override { Clear(); }

private:
    void Clear();
    Engine::Routine Play();
    Engine::Routine FlyToTasks();
    void AddCards(const std::vector<MinigameViewData>& minigames);

    Engine::Ref<Engine::CanvasGroup> backdrop;
    Engine::Ref<ScreenTitleLocalize> windowTitle;
    Engine::Ref<Engine::Image> picture;
    Engine::Ref<Engine::SceneObject> cardsRoot;
    Engine::Ref<MinigameView> cardSample; // a template
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::Text> pressToOpen, craftsText;
    std::vector<std::vector<Base::Vector2>> places;     // for one card, for two and so on; more use the first
    float fadeInFadeOutDuration = 1, cardsDelay = 0.5f; // seconds
    float pictureGrowth = 1.6f;                         // while it fades

    std::vector<Engine::Ref<Engine::SceneObject>> cards;
    Engine::Sequence moves;       // of the cards
    Hurry hurry;                  // while they come
    std::function<void()> finish; // until it is called
    Base::Connection click;
};

} // namespace Dodi
