#pragma once

#include <exception>
#include <string>

namespace Base {

/// What the error says that is being caught.
inline std::string ErrorText() {
    try {
        throw;
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "an error without a text";
    }
}

} // namespace Base
