#include "sdk/utilities/DeepLinkParser.h"

namespace Modules::General {

std::string DeepLinkParser::GetParameterValue(std::string_view deepLink, const std::string& parameterName) {
    const std::string start = parameterName + "=";
    const auto at = deepLink.find(start);
    if (at == deepLink.npos) return {};
    const std::string_view rest = deepLink.substr(at + start.size());
    return std::string(rest.substr(0, rest.find('&')));
}

} // namespace Modules::General
