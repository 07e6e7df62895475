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

/// Panel above the board, or beside it: the goals of the level, a character who reacts to the level, and the moves that
/// are left. Its content stays clear of a notch at the top of the screen.
class GoalsPanel final : public UIWindowControlBase, public IGoalsPanel, public Engine::ClickHandler {
public:
    Base::Signal<> Clicked;

    /// Creates an item for each goal of a level. They don't follow the goals: GoalsView updates them.
    std::vector<GoalItemView*> Setup(IObjectIconFactory& icons, const std::string& levelUid,
                                     ILevelObjectivesBoardComponent::ObjectiveObservers goals);

    /// Sets the look for the difficulty of the level. `keepsBackground`: the panel keeps the background of its
    /// template.
    void SetSkin(const UISkin& skin, bool keepsBackground) const;

    /// Shows `levelId` as the title.
    void SetLevelId(const std::string& levelId) const;

    /// Replaces the goals by a counter for coins, which is returned.
    GoalItemView& SwitchToCoinCollection(IObjectIconFactory& icons);

    /// `areBought`: a higher number is counted up one by one. Beside the board, it always is.
    void SetMoves(int value, bool areBought = false) { moves.Set(value, areBought || isBesideBoard); }
    void AnimateMovesCounter() const;
    CharacterPresenter& Character() const { return *character; }
    void DoUpdate(DeltaTime dTime);

    /// Time from one piece of a goal to the next, for elements that send their pieces one by one.
    DeltaTime GetDelayCollect() const { return DeltaTime(delayCollectMs); }
    /// Pieces that arrive within this time of one another belong to the same burst.
    DeltaTime GetMaxDelayBetweenCollect() const { return DeltaTime(maxDelayBetweenCollectMs); }

    /// Returns the object that pieces of this goal fly to.
    Engine::SceneObject& TargetOf(const GoalItemView& item) const {
        return isBesideBoard ? item.IconTransform() : item.Object();
    }
    /// Returns the icon of the goal, or null if it has no item.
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
    /// Template for goals of certain kinds.
    struct ItemOfKinds {
        std::vector<std::string> kinds;
        Engine::Ref<GoalItemView> item;
        void Describe(Base::Fields& f) { FIELDS(f, kinds, item); }
    };

    void SetTitle(const std::string& text) const;
    GoalItemView& AddItem(std::string_view kind) const;
    const GoalItemViewData& PlaceGoals(std::size_t count) const;

    // --- set by designers
    Engine::Ref<Engine::SceneObject> targetLayout, goalsRoot;
    Engine::Ref<GoalItemView> goalTemplate;
    std::vector<ItemOfKinds> goalTemplates;                                       // replace goalTemplate for some kinds
    GoalItemViewData oneItem, bigItem, smallItem;                                 // for one goal, for two, and for more
    Engine::Padding oneGroupRectOffset, bigGroupRectOffset, smallGroupRectOffset; // space around the goals
    Engine::Ref<Engine::Text> title, movesTitle, movesCounter;
    Engine::Ref<CharacterPresenter> character;
    std::string heartsVfx; // effect of bought moves
    PanelSlide slide{{0, 600}};
    RisingNumber moves{50};
    int delayCollectMs = 100, maxDelayBetweenCollectMs = 100;
    bool isBesideBoard = false; // true: the title is the number of the level

    std::optional<float> heightWithoutNotch;
};

} // namespace Puzzle::Match3
