#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Modules::General::HelperClasses {

/// Tables in texts, with a comma between fields. Quotes stay in their fields: one before a comma says that the field
/// goes on.
class CSVReader {
public:
    static constexpr std::string_view COMMENT_KEY = "[@comment]"; // a line with it is none

    /// `grid[column][row]`; a place without a field is empty, as are the last column and the last row.
    using Grid = std::vector<std::vector<std::string>>;

    static std::vector<std::string> SplitCsvGridByRows(std::string_view csvText);
    static std::vector<std::string> SplitCsvLine(std::string_view line);
    static Grid SplitCsvGrid(std::string_view csvText);
    static void DebugOutputGrid(const Grid& grid);

    /// Any text as one field, which SplitCsvLine() reads back.
    static std::string GetJsonStringWithCsvFormat(std::string_view json);
    /// A line for each pair, as it is. These two answer whether it could be written.
    static bool SaveCSV(const std::map<std::string, std::string>& keysData, const std::string& path);
    /// At the end of a table of texts that belongs to the content.
    static bool SaveLineToCSV(const std::string& key, const std::string& value, const std::string& fileName);
};

} // namespace Modules::General::HelperClasses
