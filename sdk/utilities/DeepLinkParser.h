#pragma once

#include <string>
#include <string_view>

namespace Modules::General {

/// Reads the address by which the game was opened: "game://home?open=shop&x=1".
class DeepLinkParser {
public:
    /// What follows the first "name=" up to the next "&", as it stands there. A longer name that ends like this one
    /// counts as well.
    static std::string GetParameterValue(std::string_view deepLink, const std::string& parameterName);
};

} // namespace Modules::General
