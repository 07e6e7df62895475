#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

namespace Puzzle {

/// Memory for all objects of one game. They are destroyed together when the game ends. No address is used twice, so a
/// pointer to an object that has left the board stays valid and never refers to a later object.
class Arena {
public:
    Arena() = default;
    Arena(const Arena&) = delete;
    ~Arena();

    template <class T, class... Args>
    T* Make(Args&&... args) {
        static_assert(sizeof(T) + alignof(T) <= BlockSize);
        T* object = new (Allocate(sizeof(T), alignof(T))) T(std::forward<Args>(args)...);
        if constexpr (!std::is_trivially_destructible_v<T>)
            objects.push_back({object, [](void* ended) { static_cast<T*>(ended)->~T(); }});
        return object;
    }

private:
    static constexpr std::size_t BlockSize = 64 * 1024;
    struct Object {
        void* address;
        void (*destroy)(void*);
    };

    using Blocks = std::vector<std::unique_ptr<std::byte[]>>;

    void* Allocate(std::size_t size, std::size_t alignment);
    /// Blocks that the last game of this thread has left for the next one. Allocating them again would take a quarter
    /// of the time in which a game is simulated.
    static Blocks& SpareBlocks();

    Blocks blocks;
    void* nextFree = nullptr;
    std::size_t remainingBytes = 0;
    std::vector<Object> objects;
};

} // namespace Puzzle
