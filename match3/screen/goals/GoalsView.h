#pragma once

#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/screen/goals/GoalsPanel.h"
#include "match3/screen/windows/PanelMotion.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/view/board/BoardComponentView.h"
#include "match3/view/pieces/Collecting.h"

#include <optional>

namespace Engine {
class RectTransform;
class Sprite;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class CharacterPresenter;
class GoalItemView;
class GoalsView;
class IObjectIconFactory;
struct LevelObjectiveUpdateData;

/// Above the board: an item for each goal, and the moves that are left.
class GoalsPanel final : public UIWindowControlBase, public IGoalsPanel {
public:
    /// For the goals of another level.
    std::vector<GoalItemView*> Setup(IObjectIconFactory& icons,
                                     ILevelObjectivesBoardComponent::ObjectiveObservers goals);

    /// Hard levels have another one.
    void SetBackground(std::shared_ptr<Engine::Sprite> sprite) const;

    /// Leaves only the coins, which are counted from now on.
    GoalItemView& SwitchToCoinCollection(IObjectIconFactory& icons);

    /// More moves are counted up one by one, fewer are shown at once.
    void SetMoves(int value) { moves.Set(value); }
    const Engine::SceneObject& MovesCounter() const;
    CharacterPresenter& Character() const;
    void DoUpdate(DeltaTime dTime);

    void MoveOffScreen() override { slide.MoveAway(Object()); }
    void ReturnToScreen() override { slide.Return(Object()); }
    void ResetPosition() override { slide.Reset(Object()); }

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> goalsRoot;
    Engine::Ref<GoalItemView> goalTemplate;
    Engine::Ref<Engine::Text> movesCounter;
    Engine::Ref<CharacterPresenter> character;
    PanelSlide slide{{0, 600}};
    RisingNumber moves{120};
};

/// Stands between the goals of the rules and their panel. The rules count a piece when it is destroyed; the player sees
/// it counted when it has flown to its goal.
class GoalsView final : public BoardComponentView<ILevelObjectivesBoardComponent>, public ICollectTarget {
public:
    Engine::SceneObject* FindTargetTransform(const IEntityData& data) override;

    /// When the moves that are left fly off one by one: from then on so many are shown.
    void ShowMovesLeft(int count) { movesLeft = count; }
    /// Null without a panel.
    const Engine::SceneObject* MovesCounter() const { return panel ? &panel->MovesCounter() : nullptr; }

    /// Collected pieces are still on their way.
    bool InProgress() const;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    struct Goal {
        const ILevelObjective* objective;
        Engine::Ref<GoalItemView> item;
        int shown;
        std::vector<Engine::Ref<CellObjectViewBinding>> flying;

        bool CountsUp() const;
    };
    struct Coin {
        Engine::Ref<CellObjectViewBinding> view;
        int cost;
    };
    void Follow(Goal& goal, const LevelObjectiveUpdateData* data) const;
    void FollowCoin(const ICellObject& object);
    void CountCoins();
    /// Null without a panel.
    GoalItemView* CoinItem();
    static void CountArrived(Goal& goal);

    Engine::Ref<GoalsPanel> panel;
    std::vector<Goal> goals;
    Engine::Ref<GoalItemView> coinItem; // since there are coins
    std::vector<Coin> flyingCoins;
    int coins = 0;
    std::optional<int> movesLeft;
};

} // namespace Puzzle::Match3
