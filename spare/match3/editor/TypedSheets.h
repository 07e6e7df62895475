#pragma once

#include "base/Text.h"
#include "match3/editor/LevelSheet.h"
#include "puzzle/diagnostics/Debug.h"

// Reads numbers from online spreadsheets, for tools of developers. The sheet of the levels is read as text elsewhere.
namespace Puzzle::Match3 {

/// Reads rows of numbers. `done` gets nothing if the table is empty or can't be read, or if a cell is not a T, which is
/// logged as an error.
template <class T>
void TryGet(ISheetsProvider& sheets, const std::string& range,
            std::function<void(std::optional<std::vector<std::vector<T>>>)> done) {
    sheets.TryGet(range, [range, done = std::move(done)](const std::optional<ISheetsProvider::Rows>& texts) {
        if (!texts || texts->empty()) return done(std::nullopt);
        std::vector<std::vector<T>> rows;
        for (const auto& row : *texts) {
            auto& numbers = rows.emplace_back();
            for (const std::string& cell : row) {
                const auto number = Base::ParseNumber<T>(cell);
                if (!number) {
                    Debug::Error([&] { return "\"" + cell + "\" in " + range + " is not of the wanted type"; });
                    return done(std::nullopt);
                }
                numbers.push_back(*number);
            }
        }
        done(std::move(rows));
    });
}

} // namespace Puzzle::Match3
