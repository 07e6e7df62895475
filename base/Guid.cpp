#include "base/Guid.h"

#include "base/Text.h"

#include <random>

namespace Base {

std::string NewGuid() {
    std::random_device random;
    std::string bytes;
    for (int i = 0; i < 16; ++i) bytes += static_cast<char>(random());
    bytes[6] = static_cast<char>((bytes[6] & 0x0f) | 0x40); // made at random
    bytes[8] = static_cast<char>((bytes[8] & 0x3f) | 0x80);
    std::string guid = BytesToHex(bytes);
    for (const std::size_t place : {20u, 16u, 12u, 8u}) guid.insert(place, 1, '-');
    return guid;
}

} // namespace Base
