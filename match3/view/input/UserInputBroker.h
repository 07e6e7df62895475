#pragma once

#include "base/Function.h"
#include "base/Math.h"
#include "engine/input/Keys.h"
#include "puzzle/geometry/CellPosition.h"

#include <algorithm>
#include <vector>

namespace Puzzle::Match3 {

/// Keys and mouse buttons that are pressed now.
using HeldKeys = std::vector<Engine::Key>;

/// Passes touches on the board and pressed keys to handlers, in order of their priority, the highest first. A handler
/// returns true to let the next one have the input, too.
class UserInputBroker {
public:
    template <class... Args>
    class Handlers {
    public:
        using Handler = std::function<bool(Args...)>;

        void Register(int priority, Handler handler) {
            const auto position = std::ranges::find_if(handlers, [&](auto& entry) { return entry.first < priority; });
            handlers.insert(position, {priority, std::move(handler)});
        }
        void Offer(Args... args) const {
            const auto copy = handlers; // because a handler may destroy the session and this broker
            for (auto& [priority, handler] : copy)
                if (!handler(args...)) return;
        }

    private:
        std::vector<std::pair<int, Handler>> handlers;
    };

    /// Touch: a finger or mouse button goes down. Tap: it goes up again on the same cell. LongTap replaces Tap if it
    /// was down for long. Drag: it moves while it is down. Cells are CellPosition::Invalid outside the board.
    Handlers<CellPosition, const HeldKeys&> Tap, Touch, LongTap, Drag;
    Handlers<CellPosition /*from*/, CellPosition /*to*/, Base::Vector2 /*startOffset*/, const HeldKeys&> Swipe;
    Handlers<const HeldKeys&> KeyPressed;
};

} // namespace Puzzle::Match3
