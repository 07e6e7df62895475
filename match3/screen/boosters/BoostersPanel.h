/*
 * Implements the booster panel's contract on top of three kinds of state: what a level hands over,
 * the button views, and one slide object that moves the whole panel. Switching the panel off goes
 * through the activity of its scene object and sliding goes through the slide, so the two work
 * independently of each other.
 */
#pragma once

#include "engine/input/PointerEvent.h"
#include "match3/rules/boosters/BoosterTypes.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/screen/windows/PanelMotion.h"
#include "match3/screen/windows/UIWindowControlBase.h"

namespace Puzzle::Match3 {

class IFeedback;
class InGameBoosterItemView;
class SettingsItemView;

/// Panel below the board: a button for each booster, and one for the settings.
class BoostersPanel final : public UIWindowControlBase, public IBoostersPanelControl, public Engine::ClickHandler {
public:
    void Setup(const Board& newBoard, ViewContext& context, std::function<void(Choice)> newSelect,
               std::function<void(InGameBoosterType)> newTryBuy) override;
    void UpdateSelectedBooster(Choice booster) override;
    void UpdateInfinitySelection(Choice booster) override;
    void SelectBooster(InGameBoosterType booster) override;
    void Disable() override { Object().SetActive(false); }
    void Enable() override;
    IInGameBoosterItemView* GetBoosterItemView(InGameBoosterType booster) override;
    void DoUpdate(DeltaTime dTime) override;

    // These three share one PanelSlide and hand it the panel's own object, so the buttons travel
    // with the panel and the offset is kept in one place.
    void MoveOffScreen() override { slide.MoveAway(Object()); }
    void ReturnToScreen() override { slide.Return(Object()); }
    void ResetPosition() override { slide.Reset(Object()); }
    void SetAlpha(float alpha) override;
    void OnClick(Engine::PointerEvent& event) override;

    void Describe(Base::Fields& f) override;

private:
    bool IsInputLocked() const;
    void DeselectBooster();
    void ShowHint(InGameBoosterItemView& item) const;

    Engine::Ref<Engine::SceneObject> itemsRoot;
    Engine::Ref<InGameBoosterItemView> itemTemplate;
    // Move and Aoe are not in this default row. GetBoosterItemView() returns null for a type
    // without a button, so its callers have to check.
    std::vector<InGameBoosterType> boosters{InGameBoosterType::Single, InGameBoosterType::Horizontal,
                                            InGameBoosterType::Vertical, InGameBoosterType::Shuffle};
    Engine::Ref<SettingsItemView> settings; // last in the row
    PanelSlide slide{{0, -500}};

    // These four are plain pointers that own nothing; they are null until a level has been set up.
    const Board* board = nullptr;
    const ViewContext* viewContext = nullptr;
    IMatch3GameUI* ui = nullptr;
    IFeedback* feedback = nullptr;
    std::function<void(Choice)> select;
    std::function<void(InGameBoosterType)> tryBuy;
    std::vector<Engine::Ref<InGameBoosterItemView>> items;
    Base::Connection interactableChanges;
};

} // namespace Puzzle::Match3
