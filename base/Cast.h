#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <typeinfo>

namespace Base {

/// Faster `dynamic_cast` for repeated casts of few different classes: caches its latest results per thread. `From` must
/// occur only once among the base classes of an object.
template <class To, class From>
    requires std::is_polymorphic_v<From>
To* As(From* object) {
    if constexpr (std::is_convertible_v<From*, To*>) return object;
    if (!object) return nullptr;
    struct CachedCast {
        const std::type_info* type = nullptr;
        std::ptrdiff_t offset = 0; // bytes from the `From` part of the object to its `To` part
        bool isConvertible = false;
    };
    constinit static thread_local std::array<CachedCast, 8> cache{};
    const std::type_info& type = typeid(*object);
    CachedCast& cached = cache[reinterpret_cast<std::uintptr_t>(&type) / 16 % cache.size()];
    using Bytes = std::conditional_t<std::is_const_v<From>, const char*, char*>;
    if (cached.type != &type) {
        To* const found = dynamic_cast<To*>(object);
        cached = {&type, found ? reinterpret_cast<Bytes>(found) - reinterpret_cast<Bytes>(object) : 0,
                  found != nullptr};
    }
    return cached.isConvertible ? reinterpret_cast<To*>(reinterpret_cast<Bytes>(object) + cached.offset) : nullptr;
}

} // namespace Base
