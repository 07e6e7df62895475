#pragma once

#include "base/OrderedMap.h"
#include "engine/files/Files.h"

#include <string>
#include <vector>

/// Tables as text, in a simple dialect: a comma that follows a quote belongs to its field, and quotes stay.
namespace Modules::General::CSVReader {

/// The lines, without those that hold "[@comment]".
std::vector<std::string> SplitCsvGridByRows(std::string_view csvText);
/// The fields of a line. A comma at its end belongs to the last one.
std::vector<std::string> SplitCsvLine(std::string_view line);
/// The fields of all lines.
std::vector<std::vector<std::string>> SplitCsvGrid(std::string_view csvText);
void DebugOutputGrid(const std::vector<std::vector<std::string>>& grid);

/// Lets a JSON text stand in one field.
std::string GetJsonStringWithCsvFormat(std::string_view json);

/// One "key,value" a line, as they are.
Engine::FileResult SaveCSV(const Base::OrderedMap<std::string, std::string>& keysData, const std::string& path);
/// Adds a line to a table of texts, while the game is being developed.
Engine::FileResult SaveLineToCSV(const std::string& key, const std::string& value, const std::string& fileName);

} // namespace Modules::General::CSVReader
