#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

/// The views of boxes with pieces of a goal in them.
namespace Puzzle::Match3 {

/// The first hit takes its cover away. Then one piece after the other leaves its place, the last one first.
class FilledBoxView final : public StateBasedCellObjectView {
public:
    /// Where the piece lies that is the next to go.
    Base::Vector3 PlaceOfLast() const;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    void ShowContent(int health);

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> cover;
    std::vector<Engine::Ref<Engine::SceneObject>> content;
    Engine::Ref<Engine::SceneObject> coverFx, pieceFx;
};

/// What comes out of one. It flies to its goal from the place that it had there.
class BoxContentView final : public CellObjectView {
public:
    bool SmartDestroy() override;

    void Describe(Base::Fields& f) override;

protected:
    void BuildViewComponents(ViewComponents& components) override;
    void OnChangedCell() override;
    bool CanBeShaken() const override { return false; }

private:
    Engine::Ref<Engine::SceneObject> piece;

    CollectViewComponent* collecting = nullptr;
};

} // namespace Puzzle::Match3
