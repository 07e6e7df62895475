#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

#include <functional>

/// For merge windows that have no bars: an amount and a button, for a board that is tried out without the rest.
namespace MergeGame {

class CurrencyPanel final : public Engine::Component {
public:
    void SetText(const std::string& value) const { text->SetText(value); }
    /// The button does this from now on, and nothing else.
    void SetupPayButton(const std::string& label, std::function<void()> action) {
        buttonText->SetText(label);
        click = button->Clicked.Subscribe(std::move(action));
    }

    void Describe(Base::Fields& f) override { FIELDS(f, text, button, buttonText); }

private:
    Engine::Ref<Engine::Text> text, buttonText;
    Engine::Ref<Engine::Button> button;
    Base::Connection click;
};

} // namespace MergeGame
