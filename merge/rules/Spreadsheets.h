#pragma once

#include "merge/rules/SaveData.h"

#include <functional>
#include <string>
#include <vector>

/// For tools that bring the tables of designers into the configs of this mode. Of the game only the panel of its
/// developers reads one.
namespace MergeGame::Utils {

enum class SplitOptions : bool { None, RemoveEmptyEntries };

/// Nothing is quoted: a comma always ends a field.
class CSVParseUtility {
public:
    static constexpr const char *Separator = ",", *ArraySeparator = "/";

    static std::vector<std::string> ParseRowsToArray(const std::string& line, SplitOptions options) {
        return Parse(line, Separator, options);
    }
    /// A list in one field.
    static std::vector<std::string> ParseToArray(const std::string& row, SplitOptions options) {
        return Parse(row, ArraySeparator, options);
    }
    /// Throws for what is no number.
    static std::vector<int> ParseToIntArray(const std::string& row, SplitOptions options);

private:
    static std::vector<std::string> Parse(const std::string& text, const char* separator, SplitOptions options);
};

class FileUtility {
public:
    /// Throws when there is no such file.
    static void ReadFileByLines(const std::function<void(const std::string& line)>& onLineRead, const std::string& path,
                                int skipLines);
};

class QuestsObjectTypeUtility {
public:
    /// The chain that designers call so in the festive skin; throws for others, and for names that they don't use.
    static ObjectType FromVisualToEnum(const std::string& visualString, MergeSkinType skinType);
};

/// Goods as designers call them in lists: "ключ Т1".
class BankConfigParser {
public:
    static bool IsEnergy(const std::string& str);
    /// False, with a complaint, for what is no item of a known stage.
    static bool GetObjectInfo(const std::string& str, ObjectType& objectType, int& stage);
};

} // namespace MergeGame::Utils
