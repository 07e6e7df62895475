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
    /// "1 234,50": with a blank between thousands wherever the player lives. Whole numbers are written by Base.
    static std::string ToStringSeparateThousands(double number);
};

} // namespace Dodi
