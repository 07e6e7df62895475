#pragma once

#include <functional>
#include <string>
#include <typeinfo>
#include <vector>

namespace Puzzle {

/// For whoever keeps a library in order.
class AssemblyChecker {
public:
    using Type = std::reference_wrapper<const std::type_info>;

    /// The types whose namespaces match none of these regular expressions: "Puzzle$", "Puzzle::AbstractData$". One that
    /// lies in no namespace has an empty one. Those of the standard library may come from anywhere.
    static std::vector<std::string> CheckNamespaces(const std::vector<Type>& types,
                                                    const std::vector<std::string>& namespacePatterns);
};

} // namespace Puzzle
