#pragma once

#include "base/EnumNames.h"
#include "engine/ui/RectTransform.h"

namespace Dodi {

/// Reaches on into what a notch or a bar of the system covers, above or below a part that keeps clear of it.
class SafeAreaExtrapolation final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::RectTransform>;
    enum class Direction : std::uint8_t { Up, Down };
    friend ENUM_NAMES(Direction, Up, Down);

    /// As it was before it reached on, until the screen changes.
    void Reset();

    void Describe(Base::Fields& f) override { FIELDS(f, position); }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Apply();
    /// So much more of its height than at first.
    void Extend(float height);

    Direction position = Direction::Down;
    float added = 0; // to its height
    Base::Connection changes;
};

} // namespace Dodi
