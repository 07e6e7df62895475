/*
 * Turns the mangled name in a type_info into a readable one with the demangler of the C++ ABI.
 */
#include "base/TypeName.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace Base {

std::string FullTypeNameOf(const std::type_info& type) {
    int status = 0;
    // The demangler allocates its result with malloc, so free() has to release it. On failure it
    // returns null, and the mangled name is returned instead.
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                      std::free);
    return name ? name.get() : type.name();
}

} // namespace Base
