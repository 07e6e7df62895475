#pragma once

#include "base/Function.h"
#include "base/Math.h"
#include "engine/input/Keys.h"
#include "puzzle/geometry/CellPosition.h"

#include <algorithm>
#include <vector>

namespace Puzzle::Match3 {

/// The keys and mouse buttons that are held.
using HeldKeys = std::vector<Engine::Key>;

/// Offers what the player does on the board to those who wait for it: first to those of the highest priority, and on to
/// the next for as long as they answer true.
class UserInputBroker {
public:
    template <class... Args>
    class Handlers {
    public:
        using Handler = std::function<bool(Args...)>;

        void Register(int priority, Handler handler) {
            const auto place = std::ranges::find_if(all, [&](auto& entry) { return entry.first < priority; });
            all.insert(place, {priority, std::move(handler)});
        }
        void Offer(Args... args) const {
            const auto present = all; // a handler may end the session, and this with it
            for (auto& [priority, handler] : present)
                if (!handler(args...)) return;
        }

    private:
        std::vector<std::pair<int, Handler>> all;
    };

    Handlers<CellPosition, const HeldKeys&> Tap, Touch, LongTap, Drag;
    Handlers<CellPosition /*from*/, CellPosition /*to*/, Base::Vector2 /*startOffset*/, const HeldKeys&> Swipe;
    Handlers<const HeldKeys&> KeyPressed;
};

} // namespace Puzzle::Match3
