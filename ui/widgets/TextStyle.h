#pragma once

#include "base/Fields.h"
#include "base/Math.h"

#include <string>

namespace Engine {
class Text;
}

namespace Dodi {

/// Gradient and material of a text.
struct TextStyle {
    Base::Color top, bottom;
    std::string material;

    void ApplyTo(Engine::Text& text) const;
    void Describe(Base::Fields& f) { FIELDS(f, top, bottom, material); }
};

} // namespace Dodi
