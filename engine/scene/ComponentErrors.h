#pragma once

#include <stdexcept>
#include <string_view>

namespace Engine {

class Component;

/// Thrown when a Ref is used that refers to nothing.
class EmptyReference : public std::logic_error {
public:
    EmptyReference() : logic_error("A reference was used that refers to nothing") {}
};

/// Logs the exception that is being handled; must be called inside a catch block. `function` is the function of the
/// component that has thrown it. If it is an EmptyReference, the message lists the described fields that are empty:
/// their parts are probably missing in the template.
void LogException(Component& component, std::string_view function);

} // namespace Engine
