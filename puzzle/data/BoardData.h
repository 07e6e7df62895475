#pragma once

#include "puzzle/data/EntityData.h"
#include "puzzle/geometry/BorderPosition.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Puzzle {

/// Stored data of one cell of a level.
class CellData final : public OrderedSerializer::DataClass<CellData> {
public:
    static constexpr std::string_view Guid = "633E2D75-EF22-49B8-A5AB-81FC7DA90BA0";

    bool IsActive = true;
    std::vector<std::shared_ptr<ICellComponentData>> Components;
    std::vector<std::shared_ptr<ICellObjectData>> Objects;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Stored data of one border of a level.
class BorderData final : public OrderedSerializer::DataClass<BorderData> {
public:
    static constexpr std::string_view Guid = "79B7897D-B991-4642-8F37-8CAE45F21973";

    std::vector<std::shared_ptr<IBorderComponentData>> Components;
    std::vector<std::shared_ptr<IBorderObjectData>> Objects;
    bool IsActive = true;

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Stored data of the board of a level.
class BoardData final : public OrderedSerializer::DataClass<BoardData> {
public:
    static constexpr std::string_view Guid = "FD90A9B2-024E-4A03-85C4-F617DF77FACF";
    static constexpr int MaxSide = 64;

    std::vector<std::shared_ptr<IBoardComponentData>> BoardComponents;

    explicit BoardData(int width = 0, int height = 0) { Init(width, height); }

    /// Replaces all cells and borders by empty ones. Throws if a side is negative or above MaxSide.
    void Init(int width, int height);

    int Width() const { return width; }
    int Height() const { return height; }

    CellData& GetCellDataAt(int x, int y) { return *cells[CellIndex(x, y)]; }
    const CellData& GetCellDataAt(int x, int y) const { return *cells[CellIndex(x, y)]; }
    BorderData& GetBorderDataAt(int x, int y) { return *borders[BorderIndex(x, y)]; }
    const BorderData& GetBorderDataAt(int x, int y) const { return *borders[BorderIndex(x, y)]; }

    /// These functions insert or remove the row or column with the index `number`. New cells are empty; the contents of
    /// the others move with their cells, and so do the borders around them.
    void AddCellsRow(int number) { Resize({0, 1}, number); }
    void AddCellsColl(int number) { Resize({1, 0}, number); }
    void RemoveCellsRow(int number) { Resize({0, -1}, number); }
    void RemoveCellsColl(int number) { Resize({-1, 0}, number); }

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

private:
    std::size_t CellIndex(int x, int y) const { return static_cast<std::size_t>(x * height + y); }
    std::size_t BorderIndex(int x, int y) const { return static_cast<std::size_t>(x * BorderRows() + y); }
    int BorderRows() const { return 2 * height + 1; }
    void Resize(CellOffset growth, int number);

    std::int32_t width = 0, height = 0;
    std::vector<std::shared_ptr<CellData>> cells;     // column by column
    std::vector<std::shared_ptr<BorderData>> borders; // one column more than the cells
};

} // namespace Puzzle
