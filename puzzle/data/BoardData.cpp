/*
 * Keeps the cells and borders of a level in two flat lists, and reads, writes and resizes them.
 * Init() sizes both lists and fills them with empty records; reading and resizing call it first,
 * then put the real records in. Indices depend on the current height, so the sides and the lists
 * must change together.
 */
#include "puzzle/data/BoardData.h"

#include <stdexcept>
#include <string>

namespace Puzzle {

namespace {

// Each slot gets its own record, since the accessors dereference the pointers without a check.
template <class T>
void Fill(std::vector<std::shared_ptr<T>>& records, int count) {
    records.clear();
    records.reserve(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) records.push_back(std::make_shared<T>());
}

/// Serializes several lists. An empty list is written as a null one (count -1).
template <class... T>
void AddLists(OrderedSerializer::IOrderedSerializer& s, std::vector<T>&... lists) {
    const auto add = [&s](auto& list) {
        if (s.IsWriter() && list.empty())
            s.AddCount(-1);
        else
            s.AddAny(list);
    };
    (add(lists), ...);
}

} // namespace

void CellData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(IsActive);
    AddLists(s, Components, Objects);
}

void BorderData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // Version 0 has the objects alone, so reading it leaves Components and IsActive as they were.
    if (s.Version() == 0) return AddLists(s, Objects);
    AddLists(s, Components, Objects);
    s.AddAny(IsActive);
}

void BoardData::Init(int newWidth, int newHeight) {
    // Checked before any assignment, so a refused size leaves the board unchanged.
    if (newWidth < 0 || newHeight < 0 || newWidth > MaxSide || newHeight > MaxSide)
        throw std::out_of_range("A board of " + std::to_string(newWidth) + " x " + std::to_string(newHeight) +
                                " cells");
    width = newWidth;
    height = newHeight;
    Fill(cells, width * height);
    // For 3 x 2 cells, this makes (3 + 1) * (2 * 2 + 1) = 20 borders.
    Fill(borders, (width + 1) * BorderRows());
}

void BoardData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    auto storedWidth = width, storedHeight = height; // if reading throws, width and height must still fit the lists
    s.AddAny(storedWidth, storedHeight, BoardComponents);
    if (!s.IsWriter()) Init(storedWidth, storedHeight);

    for (auto& cell : cells) s.AddRequired(cell);
    // Version 0 has fewer borders per column: with height 2, rows 0 to 2 of 5. The rest stay
    // empty, as Init() made them.
    const int storedRows = s.Version() == 0 ? height + 1 : BorderRows();
    for (int x = 0; x <= width; ++x)
        for (int y = 0; y < storedRows; ++y) s.AddRequired(borders[BorderIndex(x, y)]);
}

void BoardData::Resize(CellOffset growth, int number) {
    const int change = growth.X + growth.Y; // 1: a row or column is inserted; -1: it is removed
    // Inserting accepts one index more than removing, which appends a line at the end.
    const int lineCount = (growth.X ? width : height) + (change > 0 ? 1 : 0);
    if (number < 0 || number >= lineCount)
        throw std::out_of_range("No line " + std::to_string(number) + " on the board");

    // Copies the pointers only, which keeps the records alive while Init() replaces the lists.
    const BoardData old = *this;
    Init(old.width + growth.X, old.height + growth.Y);
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y) {
            // Finds the old position of the cell. Only the lines from `number` on have moved.
            CellPosition from{x, y};
            int& line = growth.X ? from.X : from.Y;
            if (change > 0 && line == number) continue; // the new line
            if (line >= number) line -= change;

            cells[CellIndex(x, y)] = old.cells[old.CellIndex(from.X, from.Y)];
            for (const auto side :
                 {BorderDirection::Up, BorderDirection::Down, BorderDirection::Left, BorderDirection::Right}) {
                const auto to = BorderPosition::Of({x, y}, side), source = BorderPosition::Of(from, side);
                borders[BorderIndex(to.X, to.Y)] = old.borders[old.BorderIndex(source.X, source.Y)];
            }
        }
}

} // namespace Puzzle
