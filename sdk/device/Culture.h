#pragma once

#include "base/Text.h"

namespace Dodi {

/// The language and the country that the device is set to.
class CountryCodeRegister {
public:
    /// "en-US", or "Def" when the device does not say.
    static std::string CountryCode();
    /// "en"
    static std::string CountryId();
};

/// How players are used to see numbers.
class NumbersExtensions {
public:
    /// As in America where nobody knows it.
    static const Base::NumberStyle& Culture();
    /// "1 234", "1 234,50": with a blank between the groups wherever the player lives.
    static std::string ToStringSeparateThousands(std::integral auto number) {
        return WithBlanks(static_cast<std::int64_t>(number), "F0");
    }
    static std::string ToStringSeparateThousands(double number) { return WithBlanks(number, "F2"); }

private:
    static std::string WithBlanks(const Base::TextArgument& number, std::string_view form);
};

} // namespace Dodi
