#pragma once

#include "match3/rules/kinds/ShootingRange.h"
#include "match3/view/board/BoardComponentView.h"
#include "match3/view/board/TilemapController.h"

#include <map>

namespace Engine {
class Text;
}

namespace Puzzle::Match3 {

/// Shows a common floor below each group of targets. It shrinks when targets are hit.
class ShootingRangeBoardView final : public BoardComponentView<IShootingRangeBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    using Positions = IShootingRangeBoardComponent::Positions;

    void CreateGroup(int group, const Positions& cells);
    void DeleteGroup(int group, const Positions& cells);
    void ShowNumber(int group);

    Engine::Ref<TilemapController> tilemapTemplate;
    Engine::Ref<Engine::Text> labelTemplate;              // shows the number of a group in the level editor
    std::map<int, Engine::Ref<Engine::Text>> labels;      // by group
    std::map<int, Engine::Ref<TilemapController>> floors; // by group
    std::vector<Engine::Ref<TilemapController>> unused;
};

} // namespace Puzzle::Match3
