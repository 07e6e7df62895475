#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"

#include <memory>
#include <optional>

namespace Engine {
class Sprite;
}

namespace Dodi {

/// Whether snow lies around the house. There is one: `App().The<Season>()`.
class Season final {
public:
    bool IsWinter() const { return isWinter; }
    void SetWinter(bool value);
    Base::Signal<> Changed;

private:
    bool isWinter = false;
};

/// The picture on its object has another sprite in winter, or another colour.
class WinterLook final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override { change.Disconnect(); }

private:
    void Refresh();

    std::shared_ptr<Engine::Sprite> sprite;
    std::optional<Base::Color> color;
    Base::Connection change;
    bool isShown = false;
};

} // namespace Dodi
