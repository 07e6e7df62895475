#pragma once

#include <string>
#include <typeinfo>

namespace Base {

/// Returns the name of a class that is known only at run time, with its namespaces: "Engine::Button".
std::string ClassName(const std::type_info& type);

} // namespace Base
