#pragma once

#include "base/Curve.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

namespace Dodi {

/// Dots that run along, fading in and out, while something is on its way.
class ButtonWaiter final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { time = isDefaultAnimation ? 0 : delay * static_cast<float>(dots.size()); }
    void Update() override;

private:
    std::vector<Engine::Ref<Engine::Image>> dots;
    float delay = 1, animationTime = 3, width = 10; // between two dots; for the way; of the way
    Base::Curve curve = Base::Curve::Linear();      // of the way
    float rotation = 0;                             // degrees, at the end of the way
    bool isDefaultAnimation = true;                 // else all dots are under way from the beginning
    float time = 0;
};

/// A button that says what a thing costs. `shop/Price` is one.
class PriceButton final : public Engine::Component {
public:
    /// Until it is known, there are dots.
    void SetPrice(const std::string& price) const;
    /// It comes as soon as the store has told it.
    void Follow(std::function<std::string()> price);
    Engine::Button& Button() const { return *button; }
    Engine::Text& Label() const { return *text; }

    void Describe(Base::Fields& f) override { FIELDS(f, button, text, waiter); }

private:
    Engine::Routine WaitFor(std::function<std::string()> price) const;

    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::SceneObject> waiter;
};

} // namespace Dodi
