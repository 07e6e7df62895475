#include "sdk/values/Version.h"

#include "base/Text.h"

namespace Modules::General {

std::optional<std::vector<std::int32_t>> ParseVersion(std::string_view text) {
    std::vector<std::int32_t> numbers;
    for (const std::string& part : Base::Split(text, ".")) {
        const auto number = Base::ParseNumber<std::int32_t>(part);
        if (!number || *number < 0) return {};
        numbers.push_back(*number);
    }
    return numbers.size() >= 2 && numbers.size() <= 4 ? std::optional(numbers) : std::nullopt;
}

} // namespace Modules::General
