#pragma once

#include <exception>
#include <string>

namespace Base {

/// Returns the message of the exception that is being handled. Must be called inside of a catch block.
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
