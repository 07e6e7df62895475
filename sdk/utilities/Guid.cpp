/*
 * Builds a random UUID of version 4, byte by byte, as hexadecimal text in groups of 8-4-4-4-12
 * digits.
 */
#include "sdk/utilities/Guid.h"

#include "base/Text.h"

#include <random>

namespace Modules::General {

std::string NewGuid() {
    std::random_device random;
    std::string guid;
    for (int byte = 0; byte < 16; ++byte) {
        unsigned value = random() & 0xff;
        if (byte == 6) value = (value & 0x0f) | 0x40; // made at random
        // Sets the top two bits to 10, the variant, so this byte's first digit is 8, 9, a or b.
        if (byte == 8) value = (value & 0x3f) | 0x80;
        if (byte == 4 || byte == 6 || byte == 8 || byte == 10) guid += '-';
        guid += Base::ToText(value, "x2");
    }
    return guid;
}

} // namespace Modules::General
