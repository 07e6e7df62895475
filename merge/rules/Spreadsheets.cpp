/*
 * Turns the tables and item names of designers into numbers, items and bundles. Files are
 * converted to UTF-8 and cut into lines, which ParseQuestsFromFile splits into columns and appends
 * to SmallBundles. There are two ways to read a name: FromVisualToEnum wants an exact name and
 * throws, while GetObjectInfo looks for a keyword in free text, logs what it can't read and
 * returns false.
 */
#include "merge/rules/Spreadsheets.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/files/Files.h"
#include "merge/rules/BankConfig.h"

#include <map>
#include <stdexcept>

namespace MergeGame::Utils {

static int ToNumber(const std::string& text) {
    const auto number = Base::ParseNumber<int>(Base::Trim(text));
    return number ? *number : throw std::invalid_argument("'" + text + "' is no number");
}

std::vector<std::string> CSVParseUtility::Parse(const std::string& text, const char* separator, SplitOptions options) {
    auto parts = Base::Split(text, separator);
    // Without this option, "1//2" gives three parts, and the empty one in the middle reaches the
    // caller.
    if (options == SplitOptions::RemoveEmptyEntries) std::erase(parts, "");
    return parts;
}

std::vector<int> CSVParseUtility::ParseToIntArray(const std::string& row, SplitOptions options) {
    std::vector<int> numbers;
    // An empty field is an empty list, and must not reach ToNumber, which throws for text without
    // a number.
    if (row.empty()) return numbers;
    for (const std::string& part : ParseToArray(row, options)) numbers.push_back(ToNumber(part));
    return numbers;
}

/// Converts a table to UTF-8. Tables come from different programs; a mark at the beginning tells the encoding.
static std::string ToUtf8(std::string text) {
    if (text.starts_with("\xEF\xBB\xBF")) return text.substr(3);
    const bool isLittle = text.starts_with("\xFF\xFE");
    if (!isLittle && !text.starts_with("\xFE\xFF")) return text;
    std::u16string units;
    // Starts behind the mark of two bytes. A single byte left over at the end is dropped.
    for (std::size_t i = 2; i + 1 < text.size(); i += 2) {
        // The flag serves as an offset: in little-endian text the low byte comes first, otherwise
        // the high one. The bytes 41 04 after a little-endian mark give 0x0441. Without the casts,
        // bytes from 0x80 on could become negative and spoil the upper half.
        const auto low = static_cast<unsigned char>(text[i + !isLittle]),
                   high = static_cast<unsigned char>(text[i + isLittle]);
        units += static_cast<char16_t>(high << 8 | low);
    }
    return Base::ToUtf8(units);
}

void FileUtility::ReadFileByLines(const std::function<void(const std::string&)>& onLineRead, const std::string& path,
                                  int skipLines) {
    const auto read = Engine::Files::Read(path);
    if (!read) throw std::runtime_error(path + " cannot be read");
    const std::string text = ToUtf8(*read);
    // A view into text, which must stay unchanged until the loop ends. Each line is copied before
    // it is passed on.
    std::string_view rest = text;
    while (!rest.empty()) {
        const auto end = rest.find_first_of("\r\n");
        const std::string line(rest.substr(0, end));
        // Takes "\r\n" as one line break, so that it doesn't yield an additional empty line. Blank
        // lines are still passed on, but a break at the very end of the file adds none.
        rest.remove_prefix(end == rest.npos ? rest.size() : end + (rest.substr(end).starts_with("\r\n") ? 2 : 1));
        // Blank lines count as skipped ones too. With skipLines = 1, the first line sees 1 and is
        // dropped, the second sees 0 and is passed on.
        if (skipLines-- <= 0 && onLineRead) onLineRead(line);
    }
    Engine::Log::Message("Done import common data from file: " + path);
}

ObjectType QuestsObjectTypeUtility::FromVisualToEnum(const std::string& visualString, MergeSkinType skinType) {
    using enum ObjectType;
    // Names must match exactly, including case and underscores. This is why several spellings and
    // plurals lead to the same type.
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

// --- the bank

/// Converts Latin and Russian letters to lower case.
static std::u16string LowerLetters(const std::string& text) {
    // In UTF-16 each of these letters is a single unit, so it can be changed in place and the
    // length stays the same.
    std::u16string lower = Base::ToUtf16(text);
    for (char16_t& letter : lower) {
        // In both alphabets the small letters lie 0x20 after the capitals. Ё lies outside the
        // range from А to Я and has another distance, so it is handled on its own.
        const bool isCapital = (letter >= u'A' && letter <= u'Z') || (letter >= u'А' && letter <= u'Я');
        letter = isCapital ? static_cast<char16_t>(letter + 0x20) : letter == u'Ё' ? u'ё' : letter;
    }
    return lower;
}

bool BankConfigParser::IsEnergy(const std::string& str) {
    return LowerLetters(str).find(u"энергия") != std::u16string::npos;
}

bool BankConfigParser::GetObjectInfo(const std::string& str, ObjectType& objectType, int& stage) {
    using enum ObjectType;
    static constexpr std::pair<std::u16string_view, ObjectType> keywords[] = {
        {u"посылка", DefaultObject1Mail},
        {u"жаба", DefaultObject2Talismans},
        {u"пинтьята", DefaultObject3Sweets},
        {u"подарки", DefaultObject4Gifts},
        {u"мебель", DefaultObject5Furniture},
        {u"сундук", DefaultObject6Caskets},
        {u"бустер времени", DefaultObject7Accelerators},
        {u"растение", DefaultObject8Plants},
        {u"ключ", DefaultObject9Keys},
        {u"зеленая свинка", DefaultObject10PigGreen},
        {u"монета", DefaultObject11Coins},
        {u"украшение", DefaultObject13Jewellery},
        {u"синяя свинка", DefaultObject14PigBlue},
        {u"розовая свинка", DefaultObject15PigPink},
        {u"почтовый ящик", DefaultObject16Mails},
        {u"фотоальбом", DefaultObject17PhotoSets},
        {u"фонарь", DefaultObject18Lamp},
        {u"камера", DefaultObject19Cameras},
        {u"сейф", DefaultObject20Safe},
        {u"гем", DefaultObject21Gem},
    };
    // Set before the first return, so that the caller never sees old values. If only the stage
    // can't be read, the type stays set and the stage is -1.
    objectType = None;
    stage = -1;
    if (str.empty()) return false;
    const std::u16string name = LowerLetters(str);
    std::size_t length = 0;
    // The loop doesn't stop at a match: if a text contains several keywords, the last one in the
    // table wins.
    for (const auto& [keyword, type] : keywords)
        if (name.find(keyword) != name.npos) {
            objectType = type;
            length = keyword.size();
        }
    if (objectType == None) {
        Engine::Log::Error("can not find  |" + str);
        return false;
    }
    // Cuts by the length of the keyword, not by its position, so the keyword has to stand at the
    // beginning. "ключ Т1" becomes "ключ т1", loses 4 letters, and leaves "т1" after trimming.
    const std::u16string label = Base::ToUtf16(Base::Trim(Base::ToUtf8(name.substr(length))));   // such as "т1"
    // The limit keeps substr within an empty label. The rest is then empty too.
    const std::string rest = Base::ToUtf8(label.substr(std::min<std::size_t>(1, label.size()))); // without "т"
    const auto number = Base::ParseNumber<int>(rest);
    if (!number) {
        Engine::Log::Error("can not stage [" + rest + "] |" + str);
        return false;
    }
    // Designers count stages from 1, the game from 0: "т1" is stage 0. Accelerators are kept
    // between 0 and 2, so their "т5" becomes 2.
    stage = objectType == DefaultObject7Accelerators ? std::clamp(*number - 1, 0, 2) : *number - 1;
    return true;
}

} // namespace MergeGame::Utils

namespace MergeGame {

void BankConfig::ParseQuestsFromFile(const std::string& path, int pricesProgressionCount) {
    using namespace Utils;
    // The ids below are numbered by the size of this list, so they start at bank_item_1 only if it
    // is empty. If a row throws, the bundles of the rows before it remain.
    SmallBundles.clear();
    const auto add = [&](const std::string& line) {
        // Columns are name, stage and price. "Носок,Т3,50" becomes stage 2 of
        // DefaultObject2Talismans, with the price 50 repeated pricesProgressionCount times. A row
        // with fewer columns makes at() throw.
        const auto columns = CSVParseUtility::ParseRowsToArray(line, SplitOptions::None);
        std::string stage = columns.at(1);
        // Views rather than characters, because the Russian letter takes two bytes in UTF-8 and
        // both must be erased.
        for (const std::string_view letter : {"T", "Т"}) // the second one is Russian
            for (auto at = stage.find(letter); at != stage.npos; at = stage.find(letter))
                stage.erase(at, letter.size());
        SmallBundles.push_back(
            {.id = "bank_item_" + std::to_string(SmallBundles.size() + 1),
             .objectBundleItems = {QuestsObjectTypeUtility::FromVisualToEnum(columns.at(0), MergeSkinType::Christmas),
                                   ToNumber(stage) - 1},
             .pricesProgression =
                 std::vector<int>(std::size_t(std::max(0, pricesProgressionCount)), ToNumber(columns.at(2)))});
    };
    FileUtility::ReadFileByLines(add, path, 1);
}

} // namespace MergeGame
