#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/ui/LayoutGroup.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/screen/goals/GoalItemView.h"
#include "match3/screen/goals/GoalsPanelControl.h"
#include "match3/screen/windows/PanelMotion.h"
#include "match3/screen/windows/UIWindowControlBase.h"

#include <optional>

namespace Puzzle::Match3 {

class CharacterPresenter;
struct UISkin;

/// Above the board, or with another template beside it: an item for each goal, somebody who shares the player's luck,
/// and the moves that are left. What it shows stays clear of a notch at the upper edge of the screen.
class GoalsPanel final : public UIWindowControlBase, public IGoalsPanel, public Engine::ClickHandler {
public:
    Base::Signal<> Clicked;

    /// For the goals of another level.
    std::vector<GoalItemView*> Setup(IObjectIconFactory& icons, const std::string& levelUid,
                                     ILevelObjectivesBoardComponent::ObjectiveObservers goals);

    /// Hard levels look different.
    void SetSkin(const UISkin& skin, bool keepsBackground) const;

    /// In place of the title.
    void SetLevelId(const std::string& levelId) const;

    /// Leaves only the coins, which are counted from now on.
    GoalItemView& SwitchToCoinCollection(IObjectIconFactory& icons);

    /// Those that the player has bought are counted up one by one; beside the board all are.
    void SetMoves(int value, bool areBought = false) { moves.Set(value, areBought || isBesideBoard); }
    void AnimateMovesCounter() const;
    CharacterPresenter& Character() const { return *character; }
    void DoUpdate(DeltaTime dTime);

    /// From one piece of a goal to the next, for those that ask.
    DeltaTime GetDelayCollect() const { return DeltaTime(delayCollectMs); }
    /// Pieces that arrive within this time of one another come in one burst.
    DeltaTime GetMaxDelayBetweenCollect() const { return DeltaTime(maxDelayBetweenCollectMs); }

    /// Where pieces of its kind fly to.
    Engine::SceneObject& TargetOf(const GoalItemView& item) const {
        return isBesideBoard ? item.IconTransform() : item.Object();
    }
    /// The icon of the goal; null when there is no such item.
    Engine::SceneObject* FindGoalTransform(const ILevelObjective& objective) const;
    Engine::SceneObject& GetTargetLayout() const override { return *targetLayout; }
    Engine::SceneObject& GetMovesCounterTransform() const override;

    void MoveOffScreen() override { slide.MoveAway(Object()); }
    void ReturnToScreen() override { slide.Return(Object()); }
    void ResetPosition() override { slide.Reset(Object()); }
    void SetAlpha(float alpha) override;
    void OnClick(Engine::PointerEvent&) override { Clicked.Raise(); }

    void Show() override;

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;

private:
    /// Looks of its own for goals of some kinds.
    struct ItemOfKinds {
        std::vector<std::string> kinds;
        Engine::Ref<GoalItemView> item;
        void Describe(Base::Fields& f) { FIELDS(f, kinds, item); }
    };

    void SetTitle(const std::string& term) const;
    GoalItemView& AddItem(std::string_view kind) const;
    const GoalItemViewData& PlaceGoals(std::size_t count) const;

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> targetLayout, goalsRoot;
    Engine::Ref<GoalItemView> goalTemplate;
    std::vector<ItemOfKinds> goalTemplates;                                       // instead of that one
    GoalItemViewData oneItem, bigItem, smallItem;                                 // for one goal, two, more
    Engine::Padding oneGroupRectOffset, bigGroupRectOffset, smallGroupRectOffset; // around them
    Engine::Ref<Engine::Text> title, movesTitle, movesCounter;
    Engine::Ref<CharacterPresenter> character;
    std::string heartsVfx; // when bought moves arrive
    PanelSlide slide{{0, 600}};
    RisingNumber moves{50};
    int delayCollectMs = 100, maxDelayBetweenCollectMs = 100;
    bool isBesideBoard = false; // the number of the level is its title

    std::optional<float> ownHeight; // without the inset
};

} // namespace Puzzle::Match3
