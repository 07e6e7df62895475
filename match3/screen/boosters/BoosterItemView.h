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

/// A booster to begin the level with: the player takes it along, or buys some when he has none.
class BoosterItemView final : public Engine::Component {
public:
    using TryBuy = std::function<void(StartBoosterType)>;

    void Init(IBrixMetaGame& newMetaGame, StartBoosterType newType, TryBuy newTryBuy);

    /// The host keeps it.
    bool IsSelected() const;
    StartBoosterType BoosterType() const { return type; }

    /// What a touch does. The button of an endless one rests, and he has it in any case.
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
    void SetBack(const Engine::Ref<Engine::SceneObject>& shown) const;
    /// Says when it can be used, until the next touch.
    void ShowHint(bool isShown);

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
    Base::Connection refresh;
};

} // namespace Puzzle::Match3
