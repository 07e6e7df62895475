#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Button;
class Image;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class IBrixMetaGame;
enum class StartBoosterType : std::int32_t;

/// Start booster in a window before a level. The player selects it, or buys some if they have none.
class BoosterItemView final : public Engine::Component {
public:
    using TryBuy = std::function<void(StartBoosterType)>;

    void Init(IBrixMetaGame& newMetaGame, StartBoosterType newType, TryBuy newTryBuy);

    /// The host stores the selection.
    bool IsSelected() const;
    StartBoosterType BoosterType() const { return type; }

    /// Called when the player taps the booster: selects or deselects it, calls `TryBuy`, or explains when it will be
    /// unlocked. The button is disabled while the booster is unlimited.
    void Tap();
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    void Redraw();
    void SetDisabledView();
    void SetLockedView();
    void SetEmptyView();
    void SetDefaultView(bool isSelected);
    void SetInfinityForTimeView();
    void SetInfinityView(bool isSelected);
    void ShowBackground(const Engine::Ref<Engine::SceneObject>& visible) const;
    /// Shows or hides the text that says at which level the booster will be unlocked. The next touch hides it.
    void SetHintShown(bool isShown);

    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::SceneObject> backEnabled, backDisabled, backSelected;
    Engine::Ref<Engine::SceneObject> selectedPoint, addPoint, counterPoint;
    Engine::Ref<Engine::SceneObject> lockPoint, endlessPoint, endlessTimer, hint;
    Engine::Ref<Engine::Text> counterText, hintText, endlessText;

    IBrixMetaGame* metaGame = nullptr;
    StartBoosterType type{};
    TryBuy tryBuy;
    bool isHintShown = false;
    double hintShownAt = 0; // by Clock::SteadyNow()
    Base::Connection refresh;
};

} // namespace Puzzle::Match3
