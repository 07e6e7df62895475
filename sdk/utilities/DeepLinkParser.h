#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Modules::General {

/// Reads the address by which the game was opened: "game://home?open=shop&x=1".
class DeepLinkParser {
public:
    /// "a/b" of "game://host/a/b?open=shop".
    static std::string GetPathChunk(std::string_view deepLink);
    static std::string GetFullPath(std::string_view deepLink) { return GetPathChunk(deepLink); }
    static std::vector<std::string> GetSplittedPath(std::string_view deepLink);
    /// All that follows the question mark.
    static std::string GetParametersChunk(std::string_view deepLink);
    /// As they stand there. What is no "name=value" is left out, and the first one of a name counts.
    static std::map<std::string, std::string> GetAllParameters(std::string_view deepLink);
    /// What follows the first "name=" up to the next "&", as it stands there. A longer name that ends like this one
    /// counts as well.
    static std::string GetParameterValue(std::string_view deepLink, const std::string& parameterName);
};

} // namespace Modules::General
