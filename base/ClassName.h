#pragma once

#include <string>
#include <typeinfo>

namespace Base {

/// "Engine::Button", of a type that is known only while the program runs.
std::string ClassName(const std::type_info& type);

} // namespace Base
