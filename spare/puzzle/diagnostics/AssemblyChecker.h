#pragma once

#include <string>
#include <vector>

namespace Puzzle {

/// Checks for developers that types are in the right namespaces.
class AssemblyChecker {
public:
    /// Returns the types of a library of this build whose namespace matches none of the patterns. Patterns are regular
    /// expressions for parts of the name, such as "Puzzle$" or "Puzzle::AbstractData$"; the global namespace has an
    /// empty name. Only types with virtual functions are found. Namespaces of the compiler are ignored. If the library
    /// can't be read, returns an error message as the only entry.
    static std::vector<std::string> CheckNamespaces(const std::string& library,
                                                    const std::vector<std::string>& namespacePatterns);
};

} // namespace Puzzle
