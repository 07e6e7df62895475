#pragma once

#include "base/Curve.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

namespace Dodi {

/// Moving dots that fade in and out, while something is being loaded.
class ButtonWaiter final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { time = isDefaultAnimation ? 0 : delay * static_cast<float>(dots.size()); }
    void Update() override;

private:
    std::vector<Engine::Ref<Engine::Image>> dots;
    float delay = 1, animationTime = 3, width = 10; // seconds between two dots; seconds and length of a dot's path
    Base::Curve curve = Base::Curve::Linear();      // of the movement along the path
    float rotation = 0;                             // degrees, at the end of the path
    bool isDefaultAnimation = true;                 // otherwise all dots are moving from the beginning
    float time = 0;
};

/// Widens the gap between the currency and the number.
std::string SpacedPrice(std::string price);

/// Button with a price. `shop/Price` is a template with it.
class PriceButton final : public Engine::Component {
public:
    /// An empty price shows moving dots.
    void SetPrice(const std::string& price) const;
    /// Shows the price as soon as the function returns one. The function is also called when the button appears again.
    void Follow(std::function<std::string()> newPrice);
    Engine::Button& Button() const { return *button; }
    Engine::Text& Label() const { return *text; }

    void Describe(Base::Fields& f) override { FIELDS(f, button, text, waiter); }

protected:
    void Enabled() override;

private:
    Engine::Routine WaitForPrice() const;

    std::function<std::string()> price; // see Follow()
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::SceneObject> waiter;
};

} // namespace Dodi
