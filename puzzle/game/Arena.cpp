/*
 * Hands out memory by moving a pointer through 64 KiB blocks, and on destruction runs the recorded
 * destructors and leaves the blocks to the next arena of the thread.
 */
#include "puzzle/game/Arena.h"

namespace Puzzle {

#if __has_feature(address_sanitizer)
static constexpr bool reusesBlocks = false; // lets the sanitizer find uses of a game that has ended
#else
static constexpr bool reusesBlocks = true;
#endif

auto Arena::SpareBlocks() -> Blocks& {
    static thread_local Blocks spare;
    return spare;
}

Arena::~Arena() {
    while (!objects.empty()) {
        // Newest first, so a destructor can still use objects that were made earlier.
        const Object newest = objects.back();
        objects.pop_back();
        newest.destroy(newest.address);
    }
    if (reusesBlocks) SpareBlocks() = std::move(blocks);
}

void* Arena::Allocate(std::size_t size, std::size_t alignment) {
    // On success this has already skipped the padding: at offset 13, an object of 24 bytes aligned
    // to 8 starts at 16, and the next free byte is 40. The initial null pointer with 0 bytes
    // fails, so the first call fetches a block.
    if (!std::align(alignment, size, nextFree, remainingBytes)) {
        remainingBytes = BlockSize;
        if (SpareBlocks().empty()) SpareBlocks().push_back(std::make_unique_for_overwrite<std::byte[]>(BlockSize));
        blocks.push_back(std::move(SpareBlocks().back()));
        SpareBlocks().pop_back();
        nextFree = blocks.back().get();
        std::align(alignment, size, nextFree, remainingBytes);
    }
    void* const address = nextFree;
    nextFree = static_cast<std::byte*>(nextFree) + size;
    remainingBytes -= size;
    return address;
}

} // namespace Puzzle
