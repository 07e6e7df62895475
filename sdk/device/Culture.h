#pragma once

#include "base/Text.h"

namespace Dodi {

/// Language and country of the device.
class CountryCodeRegister {
public:
    /// Returns "en-US", for example, or "Def" if the device does not tell.
    static std::string CountryCode();
    /// Returns the language only: "en".
    static std::string CountryId();
};

/// Formats numbers for the player's country.
class NumbersExtensions {
public:
    /// Returns the decimal point and the separator of thousands. Unknown languages use those of English.
    static const Base::NumberStyle& Culture();
    /// Returns "1 234" or "1 234,50": groups are always separated by a blank.
    static std::string ToStringSeparateThousands(std::integral auto number) {
        return WithBlanks(static_cast<std::int64_t>(number), "F0");
    }
    static std::string ToStringSeparateThousands(double number) { return WithBlanks(number, "F2"); }

private:
    static std::string WithBlanks(const Base::TextArgument& number, std::string_view format);
};

} // namespace Dodi
