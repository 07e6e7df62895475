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

/// Button of a booster. Shows how many the player has, whether the booster is unlocked, and whether it is selected.
class InGameBoosterItemView final : public Engine::Component, public IInGameBoosterItemView {
public:
    /// Callbacks of a tap, depending on the state of the booster. None of them may be null.
    std::function<void(InGameBoosterType)> Selected, TryBuy;
    std::function<void()> Unselected;
    std::function<void(InGameBoosterItemView&)> ShowHint; // the booster is locked

    void Init(IBrixMetaGame& newMetaGame, const Board& board, InGameBoosterType newType, const std::string& freeText,
              IFeedback* newFeedback);

    InGameBoosterType BoosterType() const { return type; }
    Engine::SceneObject& Root() const override { return Object(); }
    void SetInteractable(bool value);

    void UpdateSelected(IBoostersPanelControl::Choice booster);
    void UpdateInfinitySelection(IBoostersPanelControl::Choice booster);
    /// `isCovered`: a window is open, so new boosters are counted up only after it has closed.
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
    std::string buyTickVfx, buyFinalVfx; // effects while new boosters are counted up

    IBrixMetaGame* metaGame = nullptr;
    const IMetaGameBoardComponent* stock = nullptr;
    IFeedback* feedback = nullptr;
    InGameBoosterType type{};
    int lastCount = -1;          // -1 = not known yet
    bool hasNewBoosters = false; // more boosters than the button shows
    bool isSelected = false, isInfinity = false, isHighlighted = false;
    Base::Connections events; // of the running level
};

} // namespace Puzzle::Match3
