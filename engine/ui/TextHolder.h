#pragma once

#include <string>

namespace Engine {

/// Interface of components that show a text. A TextField uses one to show what the player types.
struct TextHolder {
    virtual const std::string& GetText() const = 0;
    virtual void SetText(std::string value) = 0;
    /// Marks the whole text as selected: what the player types next replaces it.
    virtual void SetSelected(bool isSelected) = 0;

protected:
    ~TextHolder() = default;
};

} // namespace Engine
