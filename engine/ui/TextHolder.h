#pragma once

#include <string>

namespace Engine {

/// Interface of components that show a text, as buttons, text fields and drop-downs need it.
struct TextHolder {
    virtual const std::string& GetText() const = 0;
    virtual void SetText(std::string value) = 0;

protected:
    ~TextHolder() = default;
};

} // namespace Engine
