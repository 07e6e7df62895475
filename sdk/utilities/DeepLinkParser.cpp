/*
 * Cuts deep links apart by searching for their separators, without decoding or checking them; a
 * part that is not found gives an empty result. The split path and the parameter map build on the
 * two chunk methods, while GetParameterValue() searches the whole link itself.
 */
#include "sdk/utilities/DeepLinkParser.h"

#include "base/Text.h"

#include <cctype>

namespace Modules::General {

std::string DeepLinkParser::GetPathChunk(std::string_view deepLink) {
    // The path begins after the first slash that follows a word: those of "://" follow other characters.
    const auto isWordCharacter = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
    for (std::size_t i = 1; i < deepLink.size(); ++i) {
        if (deepLink[i] != '/' || !isWordCharacter(deepLink[i - 1])) continue;
        const std::string_view rest = deepLink.substr(i + 1);
        // Without a question mark, find() returns npos and substr() takes everything to the end.
        return std::string(rest.substr(0, rest.find('?')));
    }
    return {};
}

std::vector<std::string> DeepLinkParser::GetSplittedPath(std::string_view deepLink) {
    const std::string path = GetPathChunk(deepLink);
    return path.empty() ? std::vector<std::string>() : Base::Split(path, "/");
}

std::string DeepLinkParser::GetParametersChunk(std::string_view deepLink) {
    const auto mark = deepLink.find('?');
    return std::string(mark == deepLink.npos ? "" : deepLink.substr(mark + 1));
}

std::map<std::string, std::string> DeepLinkParser::GetAllParameters(std::string_view deepLink) {
    std::map<std::string, std::string> parameters;
    // Pieces without "=" are left out, and emplace() does not overwrite: "x=1&x=2&flag" gives just
    // x = 1.
    for (auto& piece : Base::Split(GetParametersChunk(deepLink), "&"))
        if (const auto parts = Base::Split(piece, "="); parts.size() > 1) parameters.emplace(parts[0], parts[1]);
    return parameters;
}

std::string DeepLinkParser::GetParameterValue(std::string_view deepLink, const std::string& parameterName) {
    const std::string start = parameterName + "=";
    const auto at = deepLink.find(start);
    if (at == deepLink.npos) return {};
    const std::string_view rest = deepLink.substr(at + start.size());
    return std::string(rest.substr(0, rest.find('&')));
}

} // namespace Modules::General
