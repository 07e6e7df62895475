#pragma once

#include "engine/scene/Component.h"

#include <functional>
#include <string>

namespace Engine {
class Text;
}

namespace Dodi {

/// Text that changes with the time. Its function is called every `updateDelay` seconds.
class LiveText final : public Engine::Component {
public:
    void Show(std::function<std::string()> newText);
    void Show(std::string newText) {
        Show([newText = std::move(newText)] { return newText; });
    }
    void Describe(Base::Fields& f) override;

protected:
    /// The text may have changed while it was not shown.
    void Enabled() override { untilUpdate = 0; }
    void Update() override;

private:
    Engine::Ref<Engine::Text> text;
    std::function<std::string()> current;
    float updateDelay = 1, untilUpdate = 0; // seconds
};

} // namespace Dodi
