#pragma once

#include "base/EnumNames.h"
#include "engine/ui/RectTransform.h"

namespace Dodi {

/// Extends its object into the part of the screen that notches or system bars cover. For backgrounds above or below an
/// object with a SafeArea.
class SafeAreaExtrapolation final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    enum class Direction : std::uint8_t { Up, Down };
    friend ENUM_NAMES(Direction, Up, Down);

    /// Removes the extension until the screen changes, or until this component is enabled again.
    void Reset();

    void Describe(Base::Fields& f) override { FIELDS(f, position); }

protected:
    void Enabled() override;
    void Disabled() override;
    void CopiedFrom(const Component& original) override {
        extension = static_cast<const SafeAreaExtrapolation&>(original).extension;
    }

private:
    void Apply();
    /// Sets the extension, in canvas units.
    void Extend(float height);

    Direction position = Direction::Down;
    float extension = 0; // canvas units
    Base::Connection changes;
};

} // namespace Dodi
