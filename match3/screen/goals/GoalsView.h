#pragma once

#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/screen/goals/GoalsPanel.h"
#include "match3/view/board/BoardComponentView.h"
#include "match3/view/pieces/Collecting.h"

#include <optional>

namespace Puzzle::Match3 {

struct LevelObjectiveUpdateData;

/// Connects the goals of the rules with their panel. The rules count a piece when it is destroyed, the panel when it
/// has flown to its goal.
class GoalsView final : public BoardComponentView<ILevelObjectivesBoardComponent>, public ICollectTarget {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, coinRevealDelayMs); }

    Engine::SceneObject* FindTargetTransform(const IEntityData& data) override;
    /// Returns how long the next piece of this kind should wait before it flies, so that pieces arrive one by one.
    /// Each call counts as one piece, and makes the next one wait longer.
    DeltaTime GetDelay(const IEntityData& data);
    void SetAnimationDuration(const IEntityData& data, DeltaTime duration) override;

    /// Replaces the goals by the coins that the player gets for the victory, after `coinRevealDelayMs`.
    void RevealReward();

    /// Shows this number of moves from now on, instead of that of the rules. Used while the moves that are left fly to
    /// the board one by one.
    void ShowMovesLeft(int count);
    /// Returns the object from which moves fly to the board, and to which new ones fly. Null if there is no panel.
    const Engine::SceneObject* MovesCounter() const {
        return panel ? &panel->GetMovesCounterTransform() : fallbackTarget.Get();
    }

    /// True while collected pieces are flying, and for a moment after coins have arrived.
    bool InProgress() const;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    /// Collected piece on its way to its goal.
    struct Flying {
        Engine::Ref<CellObjectViewBinding> view;
        const ICellObject* piece;

        /// The view comes from a pool, and may show another piece by now.
        bool HasArrived() const { return !view || view->IsCounted() || &view->Observer() != piece; }
    };
    /// Collected pieces that fly to the same GoalItemView, which plays an animation for each of them.
    struct Arrivals {
        std::vector<DeltaTime> remainingTimes; // time until each of them arrives
        DeltaTime sinceLast;

        /// Plays the animations that are due. A burst ends when the next piece is farther away than `gap`.
        void Play(GoalItemView* item, DeltaTime gap, DeltaTime dTime);
    };
    struct Goal {
        const ILevelObjective* objective = nullptr;
        Engine::Ref<GoalItemView> item;
        int shownProgress = 0;
        std::vector<Flying> flying;
        Arrivals arrivals;
        DeltaTime delay; // next result of GetDelay()
        bool isCelebrated = false;

        bool CountsUp() const;
        void Show();
    };
    struct Coin {
        Flying flying;
        int cost;
    };
    void UpdateGoal(Goal& goal, const LevelObjectiveUpdateData* data) const;
    void TrackCoin(const ICellObject& object);
    void CountArrivedCoins();
    /// Replaces the goals by the coins, unless that has been done already.
    void SwitchToCoins();
    /// Returns the counter for coins. During the celebration, it replaces the goals if it has not done so yet; before
    /// that, null is returned.
    GoalItemView* GetOrShowCoinItem();
    static void CountArrived(Goal& goal);

    Engine::Ref<GoalsPanel> panel;
    /// Stands for all goals and counters if the panel is not a GoalsPanel.
    Engine::Ref<Engine::SceneObject> fallbackTarget;
    std::vector<Goal> goals;
    Engine::Ref<GoalItemView> coinItem; // null until coins have replaced the goals
    std::vector<Coin> flyingCoins;
    Arrivals coinArrivals;
    int coins = 0, coinRevealDelayMs = 0;
    std::optional<int> movesLeft;
};

} // namespace Puzzle::Match3
