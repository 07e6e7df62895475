#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Modules::General::HelperClasses {

/// Reads and writes tables with commas between the fields. This is not standard CSV: quotes around a field are kept,
/// and a comma directly after a quote does not end the field.
class CSVReader {
public:
    static constexpr std::string_view COMMENT_KEY = "[@comment]"; // lines that contain this are ignored

    /// `grid[column][row]`. Missing fields are empty. There is one additional, empty column and row at the end.
    using Grid = std::vector<std::vector<std::string>>;

    static std::vector<std::string> SplitCsvGridByRows(std::string_view csvText);
    /// A comma at the end of the line is kept in the last field.
    static std::vector<std::string> SplitCsvLine(std::string_view line);
    static Grid SplitCsvGrid(std::string_view csvText);
    static void DebugOutputGrid(const Grid& grid);

    /// Escapes a text so that SplitCsvLine() reads it as one field.
    static std::string GetJsonStringWithCsvFormat(std::string_view json);
    /// Writes a line for each pair, without escaping. This function and the next return whether the file could be
    /// written.
    static bool SaveCSV(const std::map<std::string, std::string>& keysData, const std::string& path);
    /// Appends a line to a table in the content's folder "texts".
    static bool SaveLineToCSV(const std::string& key, const std::string& value, const std::string& fileName);
};

} // namespace Modules::General::HelperClasses
