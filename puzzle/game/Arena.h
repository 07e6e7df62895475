#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

namespace Puzzle {

/// Holds everything that belongs to one game until that game ends. No address is used twice, so a pointer to something
/// that has left the board can always be followed, and never means its successor.
class Arena {
public:
    Arena() = default;
    Arena(const Arena&) = delete;
    ~Arena();

    template <class T, class... Args>
    T* Make(Args&&... args) {
        T* object = new (Allocate(sizeof(T), alignof(T))) T(std::forward<Args>(args)...);
        if constexpr (!std::is_trivially_destructible_v<T>)
            objects.push_back({object, [](void* ended) { static_cast<T*>(ended)->~T(); }});
        return object;
    }

private:
    struct Object {
        void* address;
        void (*destroy)(void*);
    };

    void* Allocate(std::size_t size, std::size_t alignment);

    std::vector<std::unique_ptr<std::byte[]>> blocks;
    void* free = nullptr;
    std::size_t left = 0;
    std::vector<Object> objects;
};

} // namespace Puzzle
