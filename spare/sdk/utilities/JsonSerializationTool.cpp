/*
 * Supplies the class names for JSON with types, converts dates to seconds, and picks single fields
 * out of JSON files without parsing them. The search has two steps: SourceOf reads a file and
 * strips the escape characters, then ValuesOf scans that text for a quoted field name with a
 * quoted value behind it. GetTypes passes what it finds through the same table of renamed classes
 * that serialization uses.
 */
#include "spare/sdk/utilities/JsonSerializationTool.h"

#include "base/Text.h"
#include "engine/files/Files.h"

#include <set>
#include <stdexcept>

namespace Dodi {

const Engine::JsonTypes& JsonSerializationTool::Types() {
    // Built on the first call and kept until the program ends, so the pointer that TypesOf hands
    // out stays valid.
    static const auto types = [] {
        Engine::JsonTypes jsonTypes;
        jsonTypes.Rename("Dodi.ServerSaveManager", "Dodi.Save.ServerSaveManager")
            .Rename("Dodi.LocalStatisticsManager+RoomSaveData", "Dodi.Save.SaveData+RoomSaveData")
            .Rename("Dodi.LocalStatisticsManager", "Dodi.Save.SaveData")
            .NameAll();
        jsonTypes.assembly = "Dodi";
        return jsonTypes;
    }();
    return types;
}

Engine::Json SecondEpochConverter::WriteJson(Base::DateTime date) {
    const double seconds = date.UnixSeconds();
    // The cast drops the fraction, so converting back shows whether there was one: 12.5 becomes
    // 12, which differs, and is written as 12.5.
    const auto wholeSeconds = static_cast<std::int64_t>(seconds);
    return static_cast<double>(wholeSeconds) == seconds ? Engine::Json(wholeSeconds) : Engine::Json(seconds);
}

std::optional<Base::DateTime> SecondEpochConverter::ReadJson(const Engine::Json& json) {
    return json.IsNumber() ? std::optional(Base::DateTime::FromUnixSeconds(json.Real())) : std::nullopt;
}

namespace {

/// Returns the text of a file without the escape characters of JSON that is stored inside of a string.
std::string SourceOf(const std::string& path) {
    const auto text = Engine::Files::Read(path);
    if (!text) throw std::runtime_error(path + " cannot be read");
    std::string source;
    // An escaped quote becomes a plain one, so nested fields look like outer ones. Of an escaped
    // line break the letter goes too: an "n" left between a colon and its value would keep
    // ValuesOf from matching.
    for (std::size_t i = 0; i < text->size(); ++i)
        if ((*text)[i] != '\\')
            source += (*text)[i];
        else if (i + 1 < text->size() && (*text)[i + 1] == 'n')
            ++i;
    return source;
}

std::vector<std::string> ValuesOf(std::string_view source, std::string_view field) {
    const std::string quoted = '"' + std::string(field) + '"';
    std::vector<std::string> values;
    // Skips blanks and the character behind them. Returns whether that was the expected one.
    const auto skip = [&](std::size_t& position, char character) {
        position = std::min(source.find_first_not_of(' ', position), source.size());
        return position < source.size() && source[position++] == character;
    };
    for (auto position = source.find(quoted); position != source.npos; position = source.find(quoted, position)) {
        position += quoted.size();
        // A match without a colon behind it is itself a value, not a field name, and is passed
        // over. So are fields whose value has no quotes, such as numbers.
        if (!skip(position, ':') || !skip(position, '"')) continue;
        const auto end = source.find('"', position);
        if (end == source.npos) break;
        values.push_back(Base::Trim(source.substr(position, end - position)));
        position = end + 1;
    }
    return values;
}

} // namespace

std::vector<std::string> FieldsValuesCollector::GetTypes(const std::string& pathToFile, bool isAdditionalCheckNeeded) {
    const std::string source = SourceOf(pathToFile);
    const std::vector<std::string> values = ValuesOf(source, "$type");
    // Each "$type" cuts the text once, so two of them make three pieces. More pieces than that
    // mean that one had no readable value.
    if (isAdditionalCheckNeeded && Base::Split(source, "$type\"").size() != values.size() + 1)
        throw std::runtime_error("Parsing error");
    // Sorts the names and drops duplicates, also those that arise when an old and a present name
    // turn into the same one.
    std::set<std::string> types;
    for (const std::string& value : values) // replaces the class name, and keeps the assembly behind it
        types.insert(JsonSerializationTool::Types().ClassName(value) +
                     value.substr(Engine::JsonTypes::LengthOfName(value)));
    return {types.begin(), types.end()};
}

std::string FieldsValuesCollector::GetFirstValue(const std::string& pathToFile, std::string_view fieldName) {
    const auto values = ValuesOf(SourceOf(pathToFile), fieldName);
    return values.empty() ? "" : values.front();
}

} // namespace Dodi
