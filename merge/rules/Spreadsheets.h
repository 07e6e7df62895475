#pragma once

#include "merge/rules/SaveData.h"

#include <functional>
#include <string>
#include <vector>

// Reads tables and names as designers write them. The developers' panel uses this to convert a table of the bank to a
// config, and to find items by their names.
namespace MergeGame::Utils {

enum class SplitOptions : bool { None, RemoveEmptyEntries };

/// Splits lines of comma-separated values. Quotes have no meaning: a comma always ends a field.
class CSVParseUtility {
public:
    static constexpr const char *Separator = ",", *ArraySeparator = "/";

    static std::vector<std::string> ParseRowsToArray(const std::string& line, SplitOptions options) {
        return Parse(line, Separator, options);
    }
    /// Splits a field that contains a list.
    static std::vector<std::string> ParseToArray(const std::string& row, SplitOptions options) {
        return Parse(row, ArraySeparator, options);
    }
    /// Throws if an entry is not a number.
    static std::vector<int> ParseToIntArray(const std::string& row, SplitOptions options);

private:
    static std::vector<std::string> Parse(const std::string& text, const char* separator, SplitOptions options);
};

class FileUtility {
public:
    /// Throws if the file can't be read.
    static void ReadFileByLines(const std::function<void(const std::string& line)>& onLineRead, const std::string& path,
                                int skipLines);
};

class QuestsObjectTypeUtility {
public:
    /// Returns the chain with this name in the Christmas skin. Throws for other skins and unknown names.
    static ObjectType FromVisualToEnum(const std::string& visualString, MergeSkinType skinType);
};

/// Reads items as designers write them in lists: "ключ Т1".
class BankConfigParser {
public:
    static bool IsEnergy(const std::string& str);
    /// Returns false if the text is not an item with a stage.
    static bool GetObjectInfo(const std::string& str, ObjectType& objectType, int& stage);
};

} // namespace MergeGame::Utils
