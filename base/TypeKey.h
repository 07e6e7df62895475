#pragma once

#include <cstddef>
#include <typeindex>

namespace Base {

/// Names a type, exactly, as a key of maps.
class TypeKey {
public:
    TypeKey() = default;

    template <class T>
    static TypeKey Of() {
        return TypeKey(&mark<T>);
    }

    explicit operator bool() const { return address != nullptr; }
    friend bool operator==(TypeKey, TypeKey) = default;

private:
    friend std::hash<TypeKey>;
    template <class T>
    static inline char mark = 0;

    explicit TypeKey(const void* address) : address(address) {}
    const void* address = nullptr;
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
