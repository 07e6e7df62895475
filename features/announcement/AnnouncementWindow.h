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

/// Name and icon of a craft that the new room has to offer.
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

/// Presents the crafts of a new room, one card for each. A touch sends the cards to the tasks button and closes the
/// window.
class AnnouncementWindow final : public BaseFrame {
public:
    /// Calls `onFinish` once: at the player's touch, while the cards still fly away, or when the window is closed
    /// before.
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

    Engine::Ref<Engine::CanvasGroup> backdrop; // backdrop and pressToOpen may be missing
    Engine::Ref<ScreenTitleLocalize> windowTitle;
    Engine::Ref<Engine::SceneObject> cardsRoot;
    Engine::Ref<MinigameView> cardSample; // template of a card
    Engine::Ref<Engine::Button> continueButton;
    Engine::Ref<Engine::Text> pressToOpen;
    /// By number of cards: places for one card, for two ...; the first list also serves larger numbers.
    std::vector<std::vector<Base::Vector2>> places;
    float fadeStartValue = 0, fadeValue = 0.8f; // alpha of the backdrop
    float fadeInFadeOutDuration = 1;            // seconds

    Base::Vector3 titleScale; // initial scale, restored at each Show()
    std::vector<Engine::Ref<Engine::SceneObject>> cards;
    Engine::Sequence cardAnimation;       // running animation of the cards
    std::function<void()> notifyFinished; // callback of Show(); empty after the call
    Base::Connection click;
};

} // namespace Dodi
