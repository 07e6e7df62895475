/*
 * Joins error texts with their places, outer place first, and turns reading a missing value into a
 * std::runtime_error.
 */
#include "base/Result.h"

#include <stdexcept>

namespace Base {

std::string Error::ToText() const { return place.empty() ? text : place + ": " + text; }

Error Error::Within(const std::string& outerPlace) const {
    return {text, place.empty() ? outerPlace : outerPlace + ": " + place};
}

void Detail::ThrowForMissingValue(const Error& error) { throw std::runtime_error(error.ToText()); }

} // namespace Base
