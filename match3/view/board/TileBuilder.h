#pragma once

#include "engine/scene/Component.h"
#include "puzzle/geometry/CellPosition.h"

#include <cstdint>
#include <vector>

namespace Puzzle::Match3 {

class ViewContext;

/// Frames some cells of the board with up to four pieces for each, and leads around the frame.
class TileBuilder final : public Engine::Component {
public:
    enum class Corner : std::int32_t { TopLeft, TopRight, BottomLeft, BottomRight };

    void SetViewContext(const ViewContext& newContext) { context = &newContext; }
    /// Of the frame; that of other cells goes.
    void SetPositions(const std::vector<CellPosition>& positions);
    /// What carries the pieces, each once, counterclockwise from the lowest cell. Long ways are not walked to their
    /// end.
    std::vector<Engine::SceneObject*> Iterate() const;
    void Clear();

    void Describe(Base::Fields& f) override;

private:
    struct Block {
        CellPosition Cell;
        Corner At;
        Engine::Ref<Engine::SceneObject> Holder;
    };

    bool Has(CellPosition cell) const;
    const Engine::Ref<Engine::SceneObject>& GetMask(CellPosition cell, Corner corner) const;
    void AddPrefab(Engine::SceneObject& holder, CellPosition cell, Corner corner);

    /// For the upper left corner, by its neighbours: both beside it, none, only the one to the left, only the upper
    /// one.
    Engine::Ref<Engine::SceneObject> cornerOut, cornerIn, hor, ver;

    const ViewContext* context = nullptr;
    std::vector<CellPosition> cells;
    std::vector<Block> blocks;
    std::vector<Engine::Ref<Engine::SceneObject>> pieces;
};

} // namespace Puzzle::Match3
