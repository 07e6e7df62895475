#include "match3/editor/ShapeTools.h"

#include "puzzle/board/Board.h"
#include "puzzle/game/EntityFeature.h"

namespace Puzzle::Match3 {

namespace {

template <class Place>
bool Switch(Place& place, bool isActive) {
    if (place.IsActive() == isActive) return false;
    place.SetActive(isActive);
    return true;
}

class CellActivator final : public ICellActions {
    bool Increment(Cell& cell) override { return Switch(cell, true); }
    bool Decrement(Cell& cell) override { return Switch(cell, false); }
};

class BorderActivator final : public IBorderActions {
    bool Increment(Border& border) override { return Switch(border, true); }
    bool Decrement(Border& border) override { return Switch(border, false); }
};

class CellCleaner final : public ICellActions {
    bool Increment(Cell& cell) override {
        if (!cell.IsActive()) return false;
        while (ICellObject* top = cell.FindTopObject()) top->Release();
        return true;
    }
    bool Decrement(Cell& cell) override { return Increment(cell); }
};

FeatureControlId IdOf(const char* name) { return {{FeatureType::Command, name}, 0}; }

} // namespace

std::vector<FeatureControl> MakeShapeTools() {
    FeatureControl borders;
    borders.Id = IdOf("BorderActivator");
    borders.UserHint = "Выключатель стенок";
    borders.BorderActions = std::make_shared<BorderActivator>();
    return {{IdOf("CellActivator"), "Выключатель ячеек", std::make_shared<CellActivator>()},
            std::move(borders),
            {IdOf("CellCleaner"), "Очиститель ячеек", std::make_shared<CellCleaner>()}};
}

} // namespace Puzzle::Match3
