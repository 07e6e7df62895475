#pragma once

#include "match3/rules/elements/Health.h"
#include "match3/rules/playing/Commands.h"
#include "match3/view/pieces/Collecting.h"
#include "tests/match3/view/BoardOnScreen.h"

namespace Puzzle::Match3 {

/// Target above the board for all collected pieces. `departed` counts the pieces that have left for it.
struct GoalTarget : BoardComponentViewBinding, ICollectTarget {
    int departed = 0;
    bool Updatable() const override { return true; }
    Engine::SceneObject* FindTargetTransform(const IEntityData&) override { return &Object(); }
    void SetAnimationDuration(const IEntityData&, DeltaTime) override { ++departed; }
    void OnUpdate(DeltaTime) override { Object().SetLocalPosition({2, 9}); }
};

/// Records the feedback of single pieces, such as sounds, as "kind moment".
struct FeedbackRecorder : IFeedback {
    std::vector<std::string> moments;
    void Play(std::string_view) override {}
    void Play(const EntityTypeId& kind, std::string_view moment) override {
        moments.push_back(std::string(kind.Id) + " " + std::string(moment));
    }
};

/// Fixture: a level with all views of the game, except for the panel of goals.
struct ElementsOnScreen : BoardOnScreen {
    std::shared_ptr<Engine::SceneObject> goals = Engine::Scenes::MakeTemplate("goals");

    ElementsOnScreen() {
        chip = app.content.Load<Engine::SceneObject>("match3/CellObjectChip");
        goals->Add<GoalTarget>();
    }
    std::shared_ptr<void> Find(Base::TypeKey kind, const AssetBundleId& bundle, const AssetId& id) override {
        return id.Id == "BoardComponentLevelObjectives" ? goals : BoardOnScreen::Find(kind, bundle, id);
    }

    Cell& At(int x, int y) { return *game->Board().GetCell({x, y}); }
    void Hit(int x, int y, DamageType type = DamageType::Explosion, int value = 1) {
        Match3::Hit(&At(x, y), Damage(*game, type, value));
    }
    /// Returns the view of the topmost object in a cell, or null if it is of another class.
    template <class T = CellObjectViewBinding>
    T* ViewAt(int x, int y) {
        const ICellObject* object = At(x, y).FindTopObject();
        return object ? dynamic_cast<T*>(view.Board().FindCellObject(*object)) : nullptr;
    }
    void Swipe(CellPosition from, CellPosition to) { Action(std::make_shared<SwipeCommand>(from, to)); }
};

} // namespace Puzzle::Match3
