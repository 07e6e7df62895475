#pragma once

#include "engine/time/Ask.h"
#include "ui/frames/UiManager.h"

#include <type_traits>

namespace Dodi {

/// Subscriptions to the signals of a window: one, or several.
struct WindowEvents : Base::Connections {
    WindowEvents(Base::Connection connection) { *this += std::move(connection); }
    WindowEvents(Base::Connections connections) : Base::Connections(std::move(connections)) {}
};

/// Shows a window. `fill` sets the window up and returns its subscriptions, which end when the window closes.
template <class Window>
void ShowWindow(const std::string& name, ShowingQueueType queueType, std::function<WindowEvents(Window&)> fill) {
    const auto events = std::make_shared<Base::Connections>();
    const auto show = [events, fill = std::move(fill)](Window* window) {
        if (window) *events = fill(*window);
    };
    UiManager::Instance()->Windows->Show<Window>(name, queueType, show, [events] { events->Clear(); });
}

/// Shows a window and waits for the player's choice. The result is empty if the window closes without one. If there is
/// nothing to choose but to accept, leave out `Choice`: the result then says whether the player has accepted.
/// `std::type_identity_t` lets a lambda be passed for `fill`.
template <class Window, class... Choice>
Engine::Ask<Choice...>
AskWindow(const std::string& name,
          std::type_identity_t<std::function<WindowEvents(Window&, std::function<void(Choice...)>)>> fill,
          ShowingQueueType queueType = ShowingQueueType::ReplaceServed) {
    return Engine::Ask<Choice...>([name, fill = std::move(fill), queueType](auto respond) {
        ShowWindow<Window>(name, queueType, [fill, respond](Window& window) { return fill(window, respond); });
    });
}

} // namespace Dodi
