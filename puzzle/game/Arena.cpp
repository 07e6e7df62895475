#include "puzzle/game/Arena.h"

#include <algorithm>

namespace Puzzle {

#if __has_feature(address_sanitizer)
static constexpr bool isReused = false; // lets the sanitizer find uses of a game that has ended
#else
static constexpr bool isReused = true;
#endif

auto Arena::Spare() -> Blocks& {
    static thread_local Blocks spare;
    return spare;
}

Arena::~Arena() {
    while (!objects.empty()) {
        const Object youngest = objects.back();
        objects.pop_back();
        youngest.destroy(youngest.address);
    }
    if (isReused) Spare() = std::move(blocks);
}

void* Arena::Allocate(std::size_t size, std::size_t alignment) {
    if (!std::align(alignment, size, free, left)) {
        left = BlockSize;
        if (Spare().empty()) Spare().push_back(std::make_unique_for_overwrite<std::byte[]>(BlockSize));
        blocks.push_back(std::move(Spare().back()));
        Spare().pop_back();
        free = blocks.back().get();
        std::align(alignment, size, free, left);
    }
    void* const place = free;
    free = static_cast<std::byte*>(free) + size;
    left -= size;
    return place;
}

} // namespace Puzzle
