#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"

#include <functional>

// Shows an amount and a button, for testing a merge board without the game's status bars.
namespace MergeGame {

class CurrencyPanel final : public Engine::Component {
public:
    void SetText(const std::string& value) const { text->SetText(value); }
    /// Sets label and action of the button. Replaces the previous action.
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
