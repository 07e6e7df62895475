#pragma once

#include "engine/scene/Component.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/screen/windows/PanelMotion.h"

namespace Engine {
class Animator;
class Button;
class Image;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class IBrixMetaGame;
class IFeedback;
class IMetaGameBoardComponent;

/// Shows how many of a booster the player has, whether he may use it, and that he has it in his hand.
class InGameBoosterItemView final : public Engine::Component, public IInGameBoosterItemView {
public:
    /// What a tap means. All of them have to be there.
    std::function<void(InGameBoosterType)> Selected, TryBuy;
    std::function<void()> Unselected;
    std::function<void(InGameBoosterItemView&)> ShowHint; // he may not use it yet

    void Init(IBrixMetaGame& newMetaGame, const Board& board, InGameBoosterType newType, const std::string& freeText,
              IFeedback* newFeedback);

    InGameBoosterType BoosterType() const { return type; }
    Engine::SceneObject& Root() const override { return Object(); }
    void SetInteractable(bool value);

    void UpdateSelected(IBoostersPanelControl::Choice booster);
    void UpdateInfinitySelection(IBoostersPanelControl::Choice booster);
    /// Those that come while a window covers it are counted when that has gone.
    void DoUpdate(DeltaTime dTime, bool isCovered);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void UpdateState();
    void Tap();
    void Highlight(bool isOn);
    void OnCountChanged();

    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Image> icon, iconShadow;
    Engine::Ref<Engine::SceneObject> backEnabled, backSelected, backDisabled;
    Engine::Ref<Engine::SceneObject> counterPoint, addPoint, infinityPoint, lock, glow, shade;
    Engine::Ref<Engine::Text> counterText, infinityText;
    Engine::Ref<Engine::Animator> animator;
    RisingNumber count{200};
    std::string buyTickVfx, buyFinalVfx; // while bought ones are counted

    IBrixMetaGame* metaGame = nullptr;
    const IMetaGameBoardComponent* stock = nullptr;
    IFeedback* feedback = nullptr;
    InGameBoosterType type{};
    int lastCount = -1;   // below 0: not known yet
    bool hasMore = false; // than it shows
    bool isSelected = false, isInfinity = false, isHighlighted = false;
    Base::Connections events; // of the level
};

} // namespace Puzzle::Match3
