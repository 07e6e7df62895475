#pragma once

#include "engine/scene/Component.h"
#include "puzzle/geometry/CellPosition.h"

#include <cstdint>
#include <vector>

namespace Puzzle::Match3 {

class ViewContext;

/// Draws a frame around some cells of the board, with up to four parts for each cell.
class TileBuilder final : public Engine::Component {
public:
    enum class Corner : std::int32_t { TopLeft, TopRight, BottomLeft, BottomRight };

    void SetViewContext(const ViewContext& newContext) { context = &newContext; }
    /// Sets the cells inside the frame, and removes the previous frame.
    void SetPositions(const std::vector<CellPosition>& positions);
    /// Returns the objects that hold the parts of the frame, counterclockwise from the lowest cell. Stops after 20
    /// steps, so that the end of a long frame is missing.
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
    /// Returns the template for a corner of a cell. It is empty where the frame has no part.
    const Engine::Ref<Engine::SceneObject>& GetMask(CellPosition cell, Corner corner) const;
    void AddPrefab(Engine::SceneObject& holder, CellPosition cell, Corner corner);

    /// Parts for the upper left corner of a cell; other corners use them rotated. cornerOut: the left and the upper
    /// neighbour are in the frame; cornerIn: neither; hor: only the left one; ver: only the upper one.
    Engine::Ref<Engine::SceneObject> cornerOut, cornerIn, hor, ver;

    const ViewContext* context = nullptr;
    std::vector<CellPosition> cells;
    std::vector<Block> blocks;
    std::vector<Engine::Ref<Engine::SceneObject>> parts;
};

} // namespace Puzzle::Match3
