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
    struct Answer {
        const std::type_info* kind = nullptr;
        std::ptrdiff_t distance = 0; // bytes from the `From` part of the object to its `To` part
        bool isTo = false;
    };
    constinit static thread_local std::array<Answer, 8> answers{};
    const std::type_info& kind = typeid(*object);
    Answer& answer = answers[reinterpret_cast<std::uintptr_t>(&kind) / 16 % answers.size()];
    using Bytes = std::conditional_t<std::is_const_v<From>, const char*, char*>;
    if (answer.kind != &kind) {
        To* const found = dynamic_cast<To*>(object);
        answer = {&kind, found ? reinterpret_cast<Bytes>(found) - reinterpret_cast<Bytes>(object) : 0,
                  found != nullptr};
    }
    return answer.isTo ? reinterpret_cast<To*>(reinterpret_cast<Bytes>(object) + answer.distance) : nullptr;
}

} // namespace Base
