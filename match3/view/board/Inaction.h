#pragma once

#include "base/Random.h"
#include "base/TypeKey.h"
#include "engine/scene/Component.h"
#include "puzzle/values/Time.h"

#include <unordered_map>
#include <vector>

namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

/// View that can play an idle animation when the player does nothing.
class IInactionListener {
public:
    virtual bool CanSelect() const = 0;
    virtual void Activate() = 0;

protected:
    ~IInactionListener() = default;
};

/// Selects views in random order, and none of them twice before all have had their turn.
class RandomSelector {
public:
    void AddObject(IInactionListener& item);
    void RemoveObject(const IInactionListener& item);
    /// Returns null if no view can be selected now.
    IInactionListener* GetNext(Base::Random& random);

private:
    std::vector<IInactionListener*> ready, used;
};

/// Plays the idle animation of one view of each kind at the start of a level, and then each time HoldTimeout has passed
/// since the last one and since the board last began to move. Does nothing in the level editor.
class Inaction final : public Engine::Component {
public:
    static constexpr DeltaTime HoldTimeout{5000};

    /// Must be called with each new board. Forgets all views, so they have to be added after it.
    void Begin(const Board& board);

    void AddObject(Base::TypeKey kind, IInactionListener& view) { selectors[kind].AddObject(view); }
    void RemoveObject(Base::TypeKey kind, const IInactionListener& view) { selectors[kind].RemoveObject(view); }

private:
    void DoUpdate(DeltaTime dTime);

    DeltaTime untilNext; // time until the next idle animations
    std::unordered_map<Base::TypeKey, RandomSelector> selectors;
    Base::Random random{static_cast<std::uint64_t>(Id())};
    Base::Connections boardEvents;
};

} // namespace Puzzle::Match3
