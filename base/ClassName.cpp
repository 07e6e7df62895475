/*
 * Turns the run-time name of a type into readable form, or returns it unchanged if it cannot be
 * demangled.
 */
#include "base/ClassName.h"

#include <cstdlib>
#include <cxxabi.h>
#include <memory>

namespace Base {

std::string ClassName(const std::type_info& type) {
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           std::free);
    return name ? name.get() : type.name();
}

} // namespace Base
