#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <typeinfo>

namespace Base {

/// A `dynamic_cast` for what is asked of the same few kinds of objects again and again: it remembers its last answers.
/// `From` must occur only once in each kind.
template <class To, class From>
    requires std::is_polymorphic_v<From>
To* As(From* object) {
    if constexpr (std::is_convertible_v<From*, To*>) return object;
    if (!object) return nullptr;
    struct Answer {
        const std::type_info* kind = nullptr;
        std::ptrdiff_t distance = 0; // from the one to the other
        bool isOne = false;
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
    return answer.isOne ? reinterpret_cast<To*>(reinterpret_cast<Bytes>(object) + answer.distance) : nullptr;
}

} // namespace Base
