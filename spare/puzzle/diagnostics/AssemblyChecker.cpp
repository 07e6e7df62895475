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

    // The first entry of the archive is the table of its symbols: their number, their places, and their names.
    constexpr std::size_t entry = 8 + 60;
    std::vector<std::string> found;
    if (!bytes.starts_with("!<arch>\n/ ") || bytes.size() < entry + 4) return {"There is no library " + library};
    const std::size_t length = std::stoul(bytes.substr(8 + 48, 10));
    std::size_t count = 0;
    for (std::size_t i = 0; i < 4; ++i) count = count * 256 + static_cast<unsigned char>(bytes[entry + i]);
    const std::string_view names = std::string_view(bytes).substr(entry + 4 + 4 * count, length - 4 - 4 * count);

    constexpr std::string_view typeName = "_ZTS", meaning = "typeinfo name for ";
    for (std::size_t at = 0; at < names.size(); at = names.find('\0', at) + 1) {
        const char* symbol = names.data() + at;
        if (!std::string_view(symbol).starts_with(typeName)) continue;
        const char kind = symbol[typeName.size()];
        // not a named type, for example a pointer
        if (kind != 'N' && !std::isdigit(static_cast<unsigned char>(kind))) continue;
        const std::unique_ptr<char, decltype(&std::free)> text(abi::__cxa_demangle(symbol, nullptr, nullptr, nullptr),
                                                               std::free);
        std::string type = text ? text.get() + meaning.size() : symbol;
        type = type.substr(0, type.find_first_of("<("));
        const std::size_t end = type.rfind("::");
        const std::string space = type.substr(0, end == type.npos ? 0 : end);
        const bool isMeant =
            std::ranges::any_of(patterns, [&](const std::regex& pattern) { return std::regex_search(space, pattern); });
        if (!isMeant && !std::ranges::count(found, type)) found.push_back(type);
    }
    return found;
}

} // namespace Puzzle
