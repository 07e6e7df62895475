#include "puzzle/game/Arena.h"

#include <algorithm>

namespace Puzzle {

Arena::~Arena() {
    while (!objects.empty()) {
        const Object youngest = objects.back();
        objects.pop_back();
        youngest.destroy(youngest.address);
    }
}

void* Arena::Allocate(std::size_t size, std::size_t alignment) {
    constexpr std::size_t BlockSize = 64 * 1024;
    if (!std::align(alignment, size, free, left)) {
        left = std::max(BlockSize, size + alignment);
        blocks.push_back(std::make_unique_for_overwrite<std::byte[]>(left));
        free = blocks.back().get();
        std::align(alignment, size, free, left);
    }
    void* const place = free;
    free = static_cast<std::byte*>(free) + size;
    left -= size;
    return place;
}

} // namespace Puzzle
