/*
 * Builds the board from the data of a level, runs it frame by frame, and can write its current
 * state back as such data. The constructor creates cells, then borders, then board components;
 * `PreInit` and `Init` later pass over them in the same order. `Tick` visits only the cells and
 * components in the awake sets, which `Wake` and `SetAwake` fill. Changes of objects arrive in the
 * `OnObject...` and `OnOwnerChange` methods, which raise the signals for rules and views.
 */
#include "puzzle/board/Board.h"

#include "puzzle/board/BuildComponents.h"
#include "puzzle/data/BoardData.h"
#include "puzzle/diagnostics/Guard.h"
#include "puzzle/game/Game.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <climits>
#include <stdexcept>
#include <utility>

namespace Puzzle {

// The bounds start inverted, so that the first active cell sets all four; without active cells
// they stay so. A board of 3 by 2 cells has 2 * 4 vertical and 3 * 3 horizontal borders, 17 in
// all.
Board::Board(Puzzle::Game& game, const BoardData& data)
    : game(game), width(data.Width()), height(data.Height()), bounds{INT_MAX, INT_MIN, INT_MAX, INT_MIN},
      cells(static_cast<std::size_t>(width * height)),
      borders(static_cast<std::size_t>(height * (width + 1) + width * (height + 1))) {
    awakeCells.Resize(cells.size());
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y) {
            Cell& cell = cells[IndexOf({x, y})];
            cell.Build(*this, {x, y}, data.GetCellDataAt(x, y));
            if (!cell.IsActive()) continue;
            bounds = {std::min(bounds.MinX, x), std::max(bounds.MaxX, x), std::min(bounds.MinY, y),
                      std::max(bounds.MaxY, y)};
        }

    for (int x = 0; x <= width; ++x)
        for (int y = 0; y <= 2 * height; ++y)
            if (Border* border = GetBorder(BorderPosition{x, y}))
                border->Build(*this, {x, y}, data.GetBorderDataAt(x, y));

    // Must have its size before the components are built, as each is set awake at once.
    awakeComponents.Resize(game.Rules().BoardComponentFeatures.size());
    BuildComponents(game.Rules().BoardComponentFeatures, data.BoardComponents, game, [&](IBoardComponent* component) {
        const int index = static_cast<int>(components.size());
        // The component must be in the list before `SetAwake`, which looks it up by its index.
        components.push_back(component);
        componentCache.Clear(); // an earlier look-up may have missed this component
        SetAwake(index, true);
        component->SetOwner(this, index);
    });
}

Board::~Board() = default;

// Each column of cells has `2 * height + 1` borders, with horizontal ones at even y and vertical
// ones at odd y. On a board of 3 by 2 cells, {1, 3} has index 1 * 5 + 3 = 8. The last column holds
// vertical borders only, so y is halved there: {3, 3} has index 15 + 1 = 16, the last of 17.
Border* Board::GetBorder(BorderPosition position) {
    const auto [x, y] = position;
    const int rows = 2 * height + 1;
    if (x < 0 || y < 0 || x > width || y >= rows) return nullptr;
    if (x < width) return &borders[static_cast<std::size_t>(x * rows + y)];
    // To the right of the last column there are only vertical borders.
    return position.Align() == BorderAlign::Vertical ? &borders[static_cast<std::size_t>(x * rows + y / 2)] : nullptr;
}

// Up and Down suit horizontal borders, with even y, and Left and Right vertical ones, with odd y.
// The border {1, 2} lies between the cells {1, 1} above and {1, 0} below; {1, 3} lies between {0,
// 1} and {1, 1}. At the edge the result is off the board, such as y = -1 below the border at y =
// 0.
CellPosition Board::GetCellPosition(BorderPosition border, BorderDirection side) {
    const auto [x, y] = border;
    switch (side) {
    case BorderDirection::Up: return {x, y / 2};
    case BorderDirection::Down: return {x, (y - 2) / 2};
    case BorderDirection::Left: return {x - 1, (y - 1) / 2};
    case BorderDirection::Right: return {x, (y - 1) / 2};
    }
    throw std::logic_error("No such side of a border");
}

Border* Board::GetBorder(CellPosition cell, BorderDirection side) {
    if (cell.X < 0 || cell.X > width || cell.Y < 0 || cell.Y > 2 * height)
        throw std::logic_error("No cell " + cell.ToString());
    const auto position = BorderPosition::Of(cell, side);
    if (position.X > width || position.Y > 2 * height) throw std::out_of_range("No border of cell " + cell.ToString());
    return GetBorder(position);
}

void Board::StartGameplay() {
    // Set before the signal, so that its receivers already see the game as started.
    isGameplayStarted = true;
    GameplayStarted.Raise();
}

void Board::PreInit() {
    // The list is emptied before the objects are released, so that none is released twice.
    for (IObject* object : std::exchange(rejectedObjects, {})) object->Release();
    for (Cell& cell : cells) cell.PreInit();
    for (Border& border : borders) border.PreInit();
    for (IBoardComponent* component : components) component->PreInit();
}

void Board::Init() {
    for (Cell& cell : cells) cell.Init();
    for (Border& border : borders) border.Init();
    for (IBoardComponent* component : components) component->Init();
}

void Board::Tick(DeltaTime dt) {
    awakeCells.Visit([&](int i) {
        Cell& cell = cells[static_cast<std::size_t>(i)];
        cell.Tick(dt);
        // Checked after the tick, which may have ended the cell's work. A cell that leaves the set
        // is not ticked again until `Wake`.
        if (!cell.IsBusy()) awakeCells.Set(i, false);
    });
    // Runs between cells and components, so that components see the effects of these functions in
    // the same frame.
    game.RunInternalActions();
    game.RunInternalActions(); // functions that the first call has queued
    awakeComponents.Visit([&](int i) { Guard([&] { components[static_cast<std::size_t>(i)]->Tick(dt); }); });
}

void Board::SetAwake(int componentIndex, bool isAwake) {
    const IBoardComponent& component = *components[static_cast<std::size_t>(componentIndex)];
    // A component without a tick of its own stays out of the set, even when it is set awake.
    awakeComponents.Set(componentIndex, isAwake && component.Overrides().Ticks);
}

void Board::OnObjectAdded(ICellObject& object) {
    CellObjectAdded.Raise(object);
    CellObjectObserverAdded.Raise(object);
}

void Board::OnObjectAdded(IBorderObject& object) {
    BorderObjectAdded.Raise(object);
    BorderObjectObserverAdded.Raise(object);
}

void Board::OnObjectDestroy(ICellObject& object) {
    CellObjectDestroyed.Raise(object);
    CellObjectObserverDestroyed.Raise(object);
}

void Board::OnObjectDestroy(IBorderObject& object) {
    BorderObjectDestroyed.Raise(object);
    BorderObjectObserverDestroyed.Raise(object);
}

void Board::OnOwnerChange(ICellObject& object, Cell* previous) { CellObjectOwnerChange.Raise(object, previous); }

void Board::OnOwnerChange(IBorderObject& object, Border* previous) { BorderObjectOwnerChange.Raise(object, previous); }

namespace {

// Slave objects are left out when the board is saved. Borders have no such objects; the second
// overload lets `Save` serve both.
bool IsPart(const ICellObject& object) { return object.BehaviourType() == CellObjectBehaviour::Slave; }
bool IsPart(const IBorderObject&) { return false; }

/// Adds a copy of the entity's record, as the running game goes on changing the original.
template <class Record, class Entity>
void AddRecord(std::vector<std::shared_ptr<Record>>& records, const Entity& entity) {
    records.push_back(OrderedSerializer::CopyClass(static_cast<const Record&>(entity.GetData())));
}

template <class Place, class Data>
void Save(const Place& place, Data& data) {
    data.IsActive = place.IsActive();
    for (const auto* component : place.Components()) AddRecord(data.Components, *component);

    std::vector<decltype(*place.Objects().begin())> fromBelow;
    for (const auto* object : place.Objects())
        if (!IsPart(*object)) fromBelow.push_back(object);
    // Lowest priority first. Objects of equal priority keep their order: A, B and C with
    // priorities 2, 1 and 2 are stored as B, A, C.
    std::ranges::stable_sort(fromBelow, {}, [](auto* object) { return object->Priority(); });
    for (const auto* object : fromBelow) AddRecord(data.Objects, *object);
}

} // namespace

std::shared_ptr<BoardData> Board::SaveData() const {
    auto data = std::make_shared<BoardData>(width, height);
    for (const IBoardComponent* component : Components()) AddRecord(data->BoardComponents, *component);
    for (const Cell& cell : cells) Save(cell, data->GetCellDataAt(cell.Position().X, cell.Position().Y));
    // Goes through the existing borders only, so positions without a border keep what the new
    // `BoardData` holds there.
    for (const Border& border : borders) Save(border, data->GetBorderDataAt(border.Position().X, border.Position().Y));
    return data;
}

// The order of the entries is fixed, so that equal boards add equal sequences. Components add
// their record as well as their own state.
void Board::AddState(StateDigest& digest) const {
    digest.Add(isGameplayStarted);
    for (const Cell& cell : cells) cell.AddState(digest);
    for (const Border& border : borders) border.AddState(digest);
    for (const IBoardComponent* component : Components()) {
        digest.Add(component->GetData());
        component->AddState(digest);
    }
}

} // namespace Puzzle
