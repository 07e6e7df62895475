#pragma once

#include <string>

namespace Engine {

/// What buttons, text fields and drop-downs know of the text that they show.
struct TextHolder {
    virtual const std::string& GetText() const = 0;
    virtual void SetText(std::string value) = 0;

protected:
    ~TextHolder() = default;
};

} // namespace Engine
