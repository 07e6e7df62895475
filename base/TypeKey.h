#pragma once

#include "base/TypeName.h"

#include <cstddef>
#include <typeindex>

namespace Base {

/// Identifies a type, for use as a key of maps.
class TypeKey {
public:
    TypeKey() = default;

    template <class T>
    static TypeKey Of() {
        return TypeKey(&name<T>);
    }

    /// Returns the name of the type with its namespaces; empty for a default key.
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

/// Returns a small number for each interface that is used with this function, as an index into arrays such as "first
/// component of type T". The numbers may change with each build: never sort by them.
template <class T>
int InterfaceNumber() {
    return Detail::interfaceNumber<T>;
}

/// Returns how many interfaces have a number. All numbers are assigned before `main` begins.
int InterfaceCount();

} // namespace Base

template <>
struct std::hash<Base::TypeKey> {
    std::size_t operator()(Base::TypeKey key) const { return reinterpret_cast<std::size_t>(key.address); }
};
