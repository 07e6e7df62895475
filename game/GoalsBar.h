#pragma once

#include "match3/view/binding/CellObjectViewBinding.h"
#include "match3/view/pieces/Collecting.h"

namespace Engine {
class Text;
}

/// Shows above the board what is still to be collected and how many moves are left. Collected pieces fly to it.
class GoalsBar final : public Puzzle::Match3::BoardComponentViewBinding, public Puzzle::Match3::ICollectTarget {
public:
    bool Updatable() const override { return true; }
    Engine::SceneObject* FindTargetTransform(const Puzzle::IEntityData& data) override;

protected:
    void OnInit() override;
    void OnUpdate(Puzzle::DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    struct Goal {
        Engine::Ref<Engine::SceneObject> icon;
        Engine::Ref<Engine::Text> count;
        int shown = -1;
    };
    static void Show(Goal& goal, int count);

    Engine::Ref<Engine::SceneObject> panel;
    std::vector<Goal> goals; // in the order of the level's
    Goal moves;
};
