#pragma once

#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/screen/goals/GoalsPanel.h"
#include "match3/view/board/BoardComponentView.h"
#include "match3/view/pieces/Collecting.h"

#include <optional>

namespace Puzzle::Match3 {

struct LevelObjectiveUpdateData;

/// Stands between the goals of the rules and their panel. The rules count a piece when it is destroyed; the player sees
/// it counted when it has flown to its goal.
class GoalsView final : public BoardComponentView<ILevelObjectivesBoardComponent>, public ICollectTarget {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, coinRevealDelayMs); }

    Engine::SceneObject* FindTargetTransform(const IEntityData& data) override;
    /// How long the next piece of this kind may be held back, so that they come one by one.
    DeltaTime GetDelay(const IEntityData& data);
    void SetAnimationDuration(const IEntityData& data, DeltaTime duration) override;

    /// After the victory: soon the coins that the player gets take the place of the goals.
    void RevealReward();

    /// When the moves that are left fly off one by one: from then on so many are shown.
    void ShowMovesLeft(int count);
    /// Null without a panel.
    const Engine::SceneObject* MovesCounter() const {
        return panel ? &panel->GetMovesCounterTransform() : standIn.Get();
    }

    /// Collected pieces are still on their way, or coins have just arrived.
    bool InProgress() const;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    /// A piece on its way to where it is counted.
    struct Flying {
        Engine::Ref<CellObjectViewBinding> view;
        const ICellObject* piece;

        /// Its view may show another one by now.
        bool HasArrived() const { return !view || view->IsCounted() || &view->Observer() != piece; }
    };
    /// Those in flight to an item, which shows them in bursts.
    struct Arrivals {
        std::vector<DeltaTime> left; // from now on
        DeltaTime sinceLast;

        /// A burst ends where the next one is farther away than the gap.
        void Play(GoalItemView* item, DeltaTime gap, DeltaTime dTime);
    };
    struct Goal {
        const ILevelObjective* objective = nullptr;
        Engine::Ref<GoalItemView> item;
        int shown = 0;
        std::vector<Flying> flying;
        Arrivals arrivals;
        DeltaTime delay; // of the next one that asks
        bool isCelebrated = false;

        bool CountsUp() const;
        void Show();
    };
    struct Coin {
        Flying flying;
        int cost;
    };
    void Follow(Goal& goal, const LevelObjectiveUpdateData* data) const;
    void FollowCoin(const ICellObject& object);
    void CountCoins();
    /// From now on.
    void SwitchToCoins();
    /// Null while the goals are still to be reached.
    GoalItemView* CoinItem();
    static void CountArrived(Goal& goal);

    Engine::Ref<GoalsPanel> panel;
    Engine::Ref<Engine::SceneObject> standIn; // where a level without a panel sends what is collected
    std::vector<Goal> goals;
    Engine::Ref<GoalItemView> coinItem; // since there are coins
    std::vector<Coin> flyingCoins;
    Arrivals coinArrivals;
    int coins = 0, coinRevealDelayMs = 0;
    std::optional<int> movesLeft;
};

} // namespace Puzzle::Match3
