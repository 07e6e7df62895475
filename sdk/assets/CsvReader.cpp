/*
 * Splits tables into rows and fields, and writes lines of keys and values. Reading drops comment
 * rows first, then cuts each row at its commas and undoes the quoting of
 * GetJsonStringWithCsvFormat(). Writing adds no quoting, so a value with commas must go through
 * that method first to come back as one field.
 */
#include "sdk/assets/CsvReader.h"

#include "base/Text.h"
#include "engine/app/Log.h"

namespace Modules::General {
namespace {

constexpr auto CommentKey = "[@comment]";

std::string Replaced(std::string_view text, std::string_view part, std::string_view by) {
    return Base::Join(Base::Split(text, part), by);
}

std::string Line(const std::string& key, const std::string& value) { return key + "," + value + "\n"; }

} // namespace

std::vector<std::string> CSVReader::SplitCsvGridByRows(std::string_view csvText) {
    auto rows = Base::Split(csvText, "\n");
    std::erase_if(rows, [](const std::string& row) { return row.find(CommentKey) != row.npos; });
    return rows;
}

std::vector<std::string> CSVReader::SplitCsvLine(std::string_view line) {
    // Doubled quotes shrink first, so the comma test below sees the final text.
    const std::string text = Replaced(line, "\"\"", "\"");
    std::vector<std::string> fields;
    std::size_t start = 0;
    const auto add = [&](std::size_t end) {
        fields.push_back(Replaced(text.substr(start, end - start), "\",\"", ","));
    };
    // Leaves out the last character, so "a,b," gives "a" and "b,". Adding 1 to i, rather than
    // subtracting from the size, keeps an empty text from wrapping around.
    for (std::size_t i = 0; i + 1 < text.size(); ++i) {
        // A comma in first place has nothing before it and closes an empty field.
        if (text[i] != ',' || (i > 0 && text[i - 1] == '"')) continue;
        add(i);
        start = i + 1;
    }
    // An empty line gives no fields at all, not one empty field.
    if (!text.empty()) add(text.size());
    return fields;
}

std::vector<std::vector<std::string>> CSVReader::SplitCsvGrid(std::string_view csvText) {
    std::vector<std::vector<std::string>> grid;
    for (const std::string& row : SplitCsvGridByRows(csvText)) grid.push_back(SplitCsvLine(row));
    return grid;
}

void CSVReader::DebugOutputGrid(const std::vector<std::vector<std::string>>& grid) {
    // Rows with an empty first field are left out; testing the row first keeps row[0] valid.
    for (auto& row : grid)
        if (!row.empty() && !row[0].empty()) Engine::Log::Message(Base::Join(row, ", "));
}

std::string CSVReader::GetJsonStringWithCsvFormat(std::string_view json) {
    // Quotes are doubled before commas get theirs, so the added ones stay single: [1,2] becomes
    // [1","2], which SplitCsvLine() keeps as one field and turns back into [1,2].
    return Replaced(Replaced(json, "\"", "\"\""), ",", "\",\"");
}

Engine::FileResult CSVReader::SaveCSV(const Base::OrderedMap<std::string, std::string>& keysData,
                                      const std::string& path) {
    std::string text;
    for (auto& [key, value] : keysData) text += Line(key, value);
    return Engine::Files::Write(path, text);
}

Engine::FileResult CSVReader::SaveLineToCSV(const std::string& key, const std::string& value,
                                            const std::string& fileName) {
    return Engine::Files::Append("Assets/Resources/Texts/" + fileName + ".csv", Line(key, value));
}

} // namespace Modules::General
