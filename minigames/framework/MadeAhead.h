#pragma once

#include "base/Beside.h"

#include <atomic>

namespace QuonMinigames {

/// How many things are being made ahead.
inline std::atomic<int> thingsUnderWay = 0;

/// Something that takes a while to make. Whoever will want it begins early: it is made beside the game, on all cores,
/// of things that have to stay as they are until then.
template <class T>
class MadeAhead {
public:
    bool HasBegun() const { return made.HasBegun(); }
    void Begin(std::function<T()> make) {
        ++thingsUnderWay;
        made = Base::Beside<T>([make = std::move(make)] {
            const struct Seen {
                ~Seen() { --thingsUnderWay; }
            } seen;
            return make();
        });
    }
    /// Waits where it has to.
    const T& Get() const { return made.Get(); }

private:
    Base::Beside<T> made;
};

} // namespace QuonMinigames
