/*
 * Fades a line of text by one timer: SetVisible sets the time left, and Update moves the alpha to
 * match.
 */
#include "ui/widgets/MetaScreenTextControl.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Dodi {

void MetaScreenTextControl::Describe(Base::Fields& f) {
    f("text", text, {.child = "."});
    FIELDS(f, appearTime, duration);
}

void MetaScreenTextControl::SetVisible(bool isVisible, bool instantly) {
    // Showing it again restarts the full duration instead of adding to it.
    remainingTime = isVisible ? duration : 0;
    if (instantly) text->SetAlpha(isVisible ? 1 : 0);
}

bool MetaScreenTextControl::IsVisible() const {
    return Object().IsLive() && text && (remainingTime > 0 || text->Alpha() > 0);
}

void MetaScreenTextControl::SetText(int level) const {
    text->SetText(Base::Format(Engine::Translate("eventsannouncer.info"), level));
}

void MetaScreenTextControl::Update() {
    const float seconds = Engine::App().clock.Delta(), alpha = text->Alpha();
    // With an appearTime of 0.25, a frame of 0.05 seconds changes the alpha by 0.2. The clamp
    // makes it end at exactly 1 or 0, on which the countdown and the end of the fade rely.
    if (remainingTime > 0 && alpha >= 1)
        remainingTime -= seconds;
    else if (const float target = remainingTime > 0 ? 1 : 0; alpha != target)
        text->SetAlpha(std::clamp(alpha + (target > alpha ? 1 : -1) * seconds / appearTime, 0.0f, 1.0f));
}

} // namespace Dodi
