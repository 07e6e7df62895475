#include "ui/widgets/LiveText.h"

#include "engine/app/Application.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"

namespace Dodi {

void LiveText::Describe(Base::Fields& f) { f("text", text, {.child = "Text"}); }

void LiveText::Show(std::function<std::string()> newText) {
    current = std::move(newText);
    untilUpdate = 1;
    text->SetText(current());
}

void LiveText::Update() {
    untilUpdate -= Engine::App().clock.Delta();
    if (!current || untilUpdate > 0) return;
    untilUpdate = 1;
    text->SetText(current());
}

} // namespace Dodi
