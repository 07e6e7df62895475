#include "merge/rules/Spreadsheets.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/files/Files.h"

#include <map>
#include <stdexcept>

namespace MergeGame::Utils {

std::vector<std::string> CSVParseUtility::Parse(const std::string& text, const char* separator, SplitOptions options) {
    auto parts = Base::Split(text, separator);
    if (options == SplitOptions::RemoveEmptyEntries) std::erase(parts, "");
    return parts;
}

std::vector<int> CSVParseUtility::ParseToIntArray(const std::string& row, SplitOptions options) {
    std::vector<int> numbers;
    if (row.empty()) return numbers;
    for (const std::string& part : ParseToArray(row, options)) {
        const auto number = Base::ParseNumber<int>(Base::Trim(part));
        numbers.push_back(number ? *number : throw std::invalid_argument("'" + part + "' is no number"));
    }
    return numbers;
}

void FileUtility::ReadFileByLines(const std::function<void(const std::string&)>& onLineRead, const std::string& path,
                                  int skipLines) {
    const auto text = Engine::Files::Read(path);
    if (!text) throw std::runtime_error(path + " cannot be read");
    std::string_view rest = *text;
    if (rest.starts_with("\xEF\xBB\xBF")) rest.remove_prefix(3);
    while (!rest.empty()) {
        const auto end = rest.find_first_of("\r\n");
        const std::string line(rest.substr(0, end));
        rest.remove_prefix(end == rest.npos ? rest.size() : end + (rest.substr(end).starts_with("\r\n") ? 2 : 1));
        if (skipLines-- <= 0 && onLineRead) onLineRead(line);
    }
    Engine::Log::Message("Done import common data from file: " + path);
}

ObjectType QuestsObjectTypeUtility::FromVisualToEnum(const std::string& visualString, MergeSkinType skinType) {
    using enum ObjectType;
    static const std::map<std::string, ObjectType> names{
        {"Носок", DefaultObject2Talismans},
        {"Мишка", DefaultObject3Sweets},
        {"Медведь", DefaultObject3Sweets},
        {"Печенье", DefaultObject4Gifts},
        {"Игрушка", DefaultObject5Furniture},
        {"Игрушки", DefaultObject5Furniture},
        {"Сладости", DefaultObject8Plants},
        {"Конфета", DefaultObject8Plants},
        {"Снеговик", DefaultObject9Keys},
        {"Подарок", DefaultObject11Coins},
        {"Елочные Игрушки", DefaultObject13Jewellery},
        {"Елочные_Игрушки", DefaultObject13Jewellery},
        {"Елочные_Игрушка", DefaultObject13Jewellery},
        {"Венки", DefaultObject17PhotoSets},
        {"Колокольчик", DefaultObject18Lamp},
        {"Колокольчики", DefaultObject18Lamp},
        {"Елка", DefaultObject19Cameras},
        {"Гем", DefaultObject21Gem},
        {"Кристалл", DefaultObject21Gem},
        {"Кристаллы", DefaultObject21Gem},
    };
    if (skinType != MergeSkinType::Christmas)
        throw std::logic_error(Base::Format("skinType={0}", Base::NameOf(skinType)));
    const auto found = names.find(visualString);
    return found == names.end() ? throw std::logic_error("visualString=" + visualString) : found->second;
}

} // namespace MergeGame::Utils
