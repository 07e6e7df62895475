#pragma once

#include "base/TypeName.h"

#include <cstddef>
#include <typeindex>

namespace Base {

/// Names a type, exactly, as a key of maps.
class TypeKey {
public:
    TypeKey() = default;

    template <class T>
    static TypeKey Of() {
        return TypeKey(&name<T>);
    }

    /// The full name of the type.
    std::string_view Name() const { return address ? *address : std::string_view(); }
    explicit operator bool() const { return address != nullptr; }
    friend bool operator==(TypeKey, TypeKey) = default;

private:
    friend std::hash<TypeKey>;
    template <class T>
    static inline constexpr std::string_view name = FullTypeName<T>();

    explicit TypeKey(const std::string_view* address) : address(address) {}
    const std::string_view* address = nullptr;
};

namespace Detail {
int NextInterfaceNumber();
template <class T>
inline const int interfaceNumber = NextInterfaceNumber();
} // namespace Detail

/// A small number for each interface that is ever looked up, so that "the first component that is a T" can be kept in
/// an array. The numbers differ from run to run of the linker: they are for look-ups, never for order.
template <class T>
int InterfaceNumber() {
    return Detail::interfaceNumber<T>;
}

/// All of them have their numbers before `main` begins.
int InterfaceCount();

} // namespace Base

template <>
struct std::hash<Base::TypeKey> {
    std::size_t operator()(Base::TypeKey key) const { return reinterpret_cast<std::size_t>(key.address); }
};
