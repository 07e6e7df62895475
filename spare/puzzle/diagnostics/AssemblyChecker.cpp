#include "spare/puzzle/diagnostics/AssemblyChecker.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cxxabi.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <regex>
#include <string_view>

namespace Puzzle {

std::vector<std::string> AssemblyChecker::CheckNamespaces(const std::string& library,
                                                          const std::vector<std::string>& namespacePatterns) {
    std::vector<std::regex> patterns(namespacePatterns.begin(), namespacePatterns.end());
    patterns.emplace_back("^(std|__gnu_cxx|__cxxabiv1)(::|$)");
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    std::ifstream file(folder / ("lib" + library + ".a"), std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});

    // An archive begins with "!<arch>\n". Each entry has a header, which contains the entry's size as a decimal text.
    // The first entry is the table of symbols: their number, their positions, and their names.
    constexpr std::size_t archiveStart = 8, headerLength = 60, sizeOffset = 48, sizeDigits = 10;
    constexpr std::size_t tableStart = archiveStart + headerLength;
    std::vector<std::string> found;
    if (!bytes.starts_with("!<arch>\n/ ") || bytes.size() < tableStart + 4) return {"There is no library " + library};
    const std::size_t tableLength = std::stoul(bytes.substr(archiveStart + sizeOffset, sizeDigits));
    std::size_t count = 0;
    for (std::size_t i = 0; i < 4; ++i) count = count * 256 + static_cast<unsigned char>(bytes[tableStart + i]);
    const std::string_view names =
        std::string_view(bytes).substr(tableStart + 4 + 4 * count, tableLength - 4 - 4 * count);

    constexpr std::string_view mangledPrefix = "_ZTS", demangledPrefix = "typeinfo name for ";
    for (std::size_t position = 0; position < names.size(); position = names.find('\0', position) + 1) {
        const char* symbol = names.data() + position;
        if (!std::string_view(symbol).starts_with(mangledPrefix)) continue;
        const char kind = symbol[mangledPrefix.size()];
        // not a named type, for example a pointer
        if (kind != 'N' && !std::isdigit(static_cast<unsigned char>(kind))) continue;
        const std::unique_ptr<char, decltype(&std::free)> text(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr),
                                                               std::free);
        std::string type = text ? text.get() + demangledPrefix.size() : symbol;
        type = type.substr(0, type.find_first_of("<("));
        const std::size_t end = type.rfind("::");
        const std::string namespaceName = type.substr(0, end == type.npos ? 0 : end);
        const bool isExpected = std::ranges::any_of(
            patterns, [&](const std::regex& pattern) { return std::regex_search(namespaceName, pattern); });
        if (!isExpected && !std::ranges::count(found, type)) found.push_back(type);
    }
    return found;
}

} // namespace Puzzle
