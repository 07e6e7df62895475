#include "spare/puzzle/diagnostics/AssemblyChecker.h"

#include "base/ClassName.h"

#include <algorithm>
#include <regex>

namespace Puzzle {

std::vector<std::string> AssemblyChecker::CheckNamespaces(const std::vector<Type>& types,
                                                          const std::vector<std::string>& namespacePatterns) {
    const std::vector<std::regex> patterns(namespacePatterns.begin(), namespacePatterns.end());
    std::vector<std::string> strangers;
    for (const std::type_info& type : types) {
        const std::string name = Base::ClassName(type);
        const std::size_t end = name.rfind("::", name.find('<')); // not one of what a template is made of
        const std::string own = end == name.npos ? "" : name.substr(0, end);
        const auto matches = [&](const std::regex& pattern) { return std::regex_search(own, pattern); };
        if (own != "std" && !own.starts_with("std::") && std::ranges::none_of(patterns, matches))
            strangers.push_back(name);
    }
    return strangers;
}

} // namespace Puzzle
