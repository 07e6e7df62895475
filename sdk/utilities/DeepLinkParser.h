#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Modules::General {

/// Parses deep links: addresses that open the game, such as "game://home?open=shop&x=1".
class DeepLinkParser {
public:
    /// Returns the path: "a/b" of "game://host/a/b?open=shop".
    static std::string GetPathChunk(std::string_view deepLink);
    static std::string GetFullPath(std::string_view deepLink) { return GetPathChunk(deepLink); }
    static std::vector<std::string> GetSplittedPath(std::string_view deepLink);
    /// Returns everything after the question mark.
    static std::string GetParametersChunk(std::string_view deepLink);
    /// Returns all "name=value" pairs, without decoding them. If a name occurs twice, the first value is used.
    static std::map<std::string, std::string> GetAllParameters(std::string_view deepLink);
    /// Returns the text between the first "name=" and the next "&", without decoding it. Also finds longer names that
    /// end in `parameterName`.
    static std::string GetParameterValue(std::string_view deepLink, const std::string& parameterName);
};

} // namespace Modules::General
