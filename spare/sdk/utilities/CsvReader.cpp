/*
 * Turns text into a table stored by columns, and writes key and value lines. Reading splits the
 * text into rows, drops comment rows, splits each row into fields and copies these into the grid.
 * Quotes and commas are escaped by plain text replacement, so the order of the replacements
 * matters.
 */
#include "spare/sdk/utilities/CsvReader.h"

#include "base/Text.h"
#include "engine/files/Files.h"
#include "sdk/log/CustomDebug.h"
#include "spare/sdk/utilities/PathUtils.h"

#include <algorithm>

namespace Modules::General::HelperClasses {
namespace {

std::string Replaced(std::string_view text, std::string_view pattern, std::string_view replacement) {
    return Base::Join(Base::Split(text, pattern), replacement);
}

std::string Line(const std::string& key, const std::string& value) { return key + "," + value + "\n"; }

} // namespace

std::vector<std::string> CSVReader::SplitCsvGridByRows(std::string_view csvText) {
    auto rows = Base::Split(csvText, "\n");
    std::erase_if(rows, [](const std::string& row) { return row.find(COMMENT_KEY) != row.npos; });
    return rows;
}

std::vector<std::string> CSVReader::SplitCsvLine(std::string_view line) {
    const std::string text = Replaced(line, "\"\"", "\"");
    std::vector<std::string> fields;
    std::size_t start = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A comma after a quote belongs to the field: a","b is one field and becomes a,b below.
        // The last character closes the final field and is included in it, hence the added isLast.
        // An empty line gives no fields.
        const bool isLast = i + 1 == text.size(), isSeparator = text[i] == ',' && (i == 0 || text[i - 1] != '"');
        if (!isLast && !isSeparator) continue;
        fields.push_back(Replaced(std::string_view(text).substr(start, i - start + isLast), "\",\"", ","));
        start = i + 1;
    }
    return fields;
}

CSVReader::Grid CSVReader::SplitCsvGrid(std::string_view csvText) {
    const auto rows = SplitCsvGridByRows(csvText);
    const std::vector<std::string> emptyColumn(rows.size() + 1);
    Grid grid{emptyColumn};
    for (std::size_t row = 0; row < rows.size(); ++row) {
        auto fields = SplitCsvLine(rows[row]);
        // Grows the grid to one column more than the longest row so far, which keeps the last
        // column empty. New columns have their full height, so shorter rows simply leave empty
        // cells.
        if (grid.size() <= fields.size()) grid.resize(fields.size() + 1, emptyColumn);
        for (std::size_t column = 0; column < fields.size(); ++column) grid[column][row] = std::move(fields[column]);
    }
    return grid;
}

void CSVReader::DebugOutputGrid(const Grid& grid) {
    // Leaves out the additional row and column at the end, and also rows whose first field is
    // empty.
    for (std::size_t row = 0; !grid.empty() && row + 1 < grid[0].size(); ++row) {
        if (grid[0][row].empty()) continue;
        std::string line;
        for (std::size_t column = 0; column + 1 < grid.size(); ++column) line += grid[column][row] + ", ";
        CustomDebug::Log(line);
    }
}

std::string CSVReader::GetJsonStringWithCsvFormat(std::string_view json) {
    // Quotes are doubled first; otherwise the quotes put around the commas would be doubled too.
    return Replaced(Replaced(json, "\"", "\"\""), ",", "\",\"");
}

bool CSVReader::SaveCSV(const std::map<std::string, std::string>& keysData, const std::string& path) {
    std::string text;
    for (auto& [key, value] : keysData) text += Line(key, value);
    return Engine::Files::Write(path, text) == Engine::FileResult::Done;
}

bool CSVReader::SaveLineToCSV(const std::string& key, const std::string& value, const std::string& fileName) {
    const auto path = Engine::Files::Inside(PathUtils::GetDataRoot() + "/texts", fileName + ".csv");
    // Without a path from Inside(), nothing is written and the result is false.
    return path && Engine::Files::Append(*path, Line(key, value)) == Engine::FileResult::Done;
}

} // namespace Modules::General::HelperClasses
