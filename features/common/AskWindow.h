#pragma once

#include "engine/time/Ask.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

/// Shows a window and waits for what the player chooses there; none when it has gone without. `fill` says what the
/// window answers to.
template <class Window, class Choice>
Engine::Ask<Choice> AskWindow(const std::string& name,
                              std::function<Base::Connections(Window&, std::function<void(Choice)>)> fill) {
    return Engine::Ask<Choice>([name, fill = std::move(fill)](auto answer) {
        const auto events = std::make_shared<Base::Connections>();
        const auto show = [=](Window* window) {
            if (window) *events = fill(*window, answer);
        };
        UiManager::Instance()->Windows->Show<Window>(name, ShowingQueueType::ReplaceServed, show,
                                                     [events] { events->Clear(); });
    });
}

} // namespace Dodi
