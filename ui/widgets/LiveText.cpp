/*
 * Writes a text anew at intervals from a stored function; one countdown, restarted by each write
 * and cleared on enabling, decides when.
 */
#include "ui/widgets/LiveText.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"

namespace Dodi {

/// An empty text hides its background, too.
static void Write(const LiveText& live, Engine::Text& text, const std::string& newText) {
    text.SetText(newText);
    if (auto* background = live.Object().Get<Engine::Image>()) background->SetEnabled(!newText.empty());
}

void LiveText::Describe(Base::Fields& f) { f("text", text, {.child = "Text"})("updateDelay", updateDelay); }

void LiveText::Show(std::function<std::string()> newText) {
    current = std::move(newText);
    untilUpdate = updateDelay;
    // The first text is written at once, so `newText` must hold a function.
    Write(*this, *text, current());
}

void LiveText::Update() {
    untilUpdate -= Engine::App().clock.Delta();
    // Until Show has been called there is no function to ask.
    if (!current || untilUpdate > 0) return;
    untilUpdate = updateDelay;
    Write(*this, *text, current());
}

} // namespace Dodi
