/*
 * Fills the pattern of a version 4 GUID with random hex digits; the 4 stays, and y becomes 8, 9, a
 * or b.
 */
#include "puzzle/values/Guid.h"

#include <random>

namespace Puzzle {

std::string NewGuid() {
    std::random_device device;
    std::string guid = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx";
    for (char& c : guid) {
        const unsigned digit = device() % 16;
        if (c == 'x') c = "0123456789abcdef"[digit];
        if (c == 'y') c = "89ab"[digit % 4];
    }
    return guid;
}

} // namespace Puzzle
