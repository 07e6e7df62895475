/*
 * Builds a frame around a set of cells from quarter-cell parts, and lists their holders in the
 * order of a walk around it. SetPositions() makes a holder at each corner of each cell, and
 * GetMask() picks the part for it from the neighbours. Iterate() finds the holders again through
 * `blocks`. A view context must be set before SetPositions(), because the parts come from its
 * pool.
 */
#include "match3/view/board/TileBuilder.h"

#include "engine/scene/SceneObject.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Puzzle::Match3 {

namespace {

using Corner = TileBuilder::Corner;

// First and Second are the left and the upper neighbour of the template, turned by Degrees. At
// TopRight, -90 degrees turn left into up and up into right.
struct CornerPlace {
    Corner At;
    float X, Y, Degrees;
    CellOffset First, Second; // neighbours of the cell at this corner
};
// Must stay in the order of the Corner enum, whose values GetMask() uses as indices.
constexpr CornerPlace places[] = {
    {Corner::TopLeft, -0.25f, 0.25f, 0, {-1, 0}, {0, 1}},
    {Corner::TopRight, 0.25f, 0.25f, -90, {0, 1}, {1, 0}},
    {Corner::BottomLeft, -0.25f, -0.25f, 90, {0, -1}, {-1, 0}},
    {Corner::BottomRight, 0.25f, -0.25f, 180, {1, 0}, {0, -1}},
};

/// Returns the two corners of a cell on the side of `cursor`, which is a neighbour, in the order of the walk.
std::array<Corner, 2> GetCorners(CellPosition cell, CellPosition cursor) {
    // The walk goes up along the right side of a cell, so its lower corner comes first.
    if (cell.X < cursor.X) return {Corner::BottomRight, Corner::TopRight};
    if (cell.X > cursor.X) return {Corner::TopLeft, Corner::BottomLeft};
    if (cell.Y < cursor.Y) return {Corner::TopRight, Corner::TopLeft};
    return {Corner::BottomLeft, Corner::BottomRight};
}

} // namespace

void TileBuilder::Describe(Base::Fields& f) { FIELDS(f, cornerOut, cornerIn, hor, ver); }

bool TileBuilder::Has(CellPosition cell) const { return std::ranges::find(cells, cell) != cells.end(); }

const Engine::Ref<Engine::SceneObject>& TileBuilder::GetMask(CellPosition cell, Corner corner) const {
    static const Engine::Ref<Engine::SceneObject> none;
    const CornerPlace& place = places[static_cast<std::size_t>(corner)];
    const bool hasFirst = Has(cell + place.First), hasSecond = Has(cell + place.Second);
    if (!hasFirst && !hasSecond) return cornerIn;
    // Nothing to draw inside a full square of cells. At an inner bend, only the cell in the bend
    // draws: with (0, 0), (-1, 0) and (-1, 1), that is (-1, 0) with cornerOut, while the other two
    // get nothing there.
    if (Has(cell + place.First + place.Second)) return none;
    return hasFirst && hasSecond ? cornerOut : hasFirst ? hor : ver;
}

void TileBuilder::AddPrefab(Engine::SceneObject& holder, CellPosition cell, Corner corner) {
    const auto& mask = GetMask(cell, corner);
    if (!mask) return;
    Engine::SceneObject& part = context->ObjectPool().GetObject(*mask, holder);
    // The holder already halves the size, so the part itself must be at full scale.
    part.SetLocalScale(Base::Vector3::One);
    parts.emplace_back(&part);
}

void TileBuilder::SetPositions(const std::vector<CellPosition>& positions) {
    Clear();
    // Skips duplicates, which would get a second set of parts in the same place.
    for (const CellPosition cell : positions)
        if (!Has(cell)) cells.push_back(cell);
    // A separate loop, because GetMask() needs the complete set of cells to judge the neighbours.
    for (const CellPosition cell : cells)
        for (const CornerPlace& place : places) {
            Engine::SceneObject& holder = Object().AddChild("Corner");
            holder.SetLocalPosition({static_cast<float>(cell.X) + place.X, static_cast<float>(cell.Y) + place.Y, 0});
            holder.SetLocalEuler({0, 0, place.Degrees});
            holder.SetLocalScale(Base::Vector3::One * 0.5f);
            AddPrefab(holder, cell, place.At);
            // Corners without a part get a block, too: Iterate() uses the block it looks up
            // without checking that there is one.
            blocks.push_back({cell, place.At, Engine::Ref<Engine::SceneObject>(&holder)});
        }
}

std::vector<Engine::SceneObject*> TileBuilder::Iterate() const {
    constexpr int MaxSteps = 20;
    std::vector<Engine::SceneObject*> holders;
    if (cells.empty()) return holders;
    // Walks around the outside of the frame, with the cells to the left.
    CellPosition cursor = *std::ranges::min_element(cells, {}, &CellPosition::Y) + CellOffset{0, -1};
    CellOffset forward{1, 0};
    // Turns to the left use up steps as well: one cell takes eight for a full round, four sides
    // and four turns. The walk doesn't stop at its start, so small frames are passed more than
    // once.
    for (int step = 0; step < MaxSteps; ++step) {
        const CellOffset left{-forward.Y, forward.X};
        const CellPosition beside = cursor + left;
        if (!Has(beside)) {
            forward = left;
            cursor = beside;
            continue;
        }
        for (const Corner corner : GetCorners(beside, cursor)) {
            const auto block = std::ranges::find_if(
                blocks, [&](const Block& candidate) { return candidate.Cell == beside && candidate.At == corner; });
            Engine::SceneObject* holder = block->Holder.Get();
            // Leaves out holders from an earlier round and keeps the order of the first visit.
            if (std::ranges::find(holders, holder) == holders.end()) holders.push_back(holder);
        }
        if (Has(cursor + forward))
            forward = left * -1;
        else
            cursor = cursor + forward;
    }
    return holders;
}

void TileBuilder::Clear() {
    // Parts go first because they are children of the holders, which are destroyed below.
    for (const auto& part : std::exchange(parts, {}))
        if (part) DestroyWithPool(*part);
    for (const Block& block : std::exchange(blocks, {}))
        if (block.Holder) block.Holder->Destroy();
    cells.clear();
}

} // namespace Puzzle::Match3
