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

/// A view that can draw attention to itself.
class IInactionListener {
public:
    virtual bool CanSelect() const = 0;
    virtual void Activate() = 0;

protected:
    ~IInactionListener() = default;
};

/// Picks one after the other in random order, and nobody twice before all have had their turn.
class RandomSelector {
public:
    void AddObject(IInactionListener& item);
    void RemoveObject(const IInactionListener& item);
    /// Null when nobody can be selected now.
    IInactionListener* GetNext(Base::Random& random);

private:
    std::vector<IInactionListener*> ready, used;
};

/// Lets one thing of each kind on the board stir when the player has done nothing for a while, and again after that
/// time. In the level editor nothing stirs.
class Inaction final : public Engine::Component {
public:
    static constexpr DeltaTime HoldTimeout{5000};

    /// With a new board. Views that come with it add themselves later.
    void Begin(const Board& board);

    void AddObject(Base::TypeKey kind, IInactionListener& view) { selectors[kind].AddObject(view); }
    void RemoveObject(Base::TypeKey kind, const IInactionListener& view) { selectors[kind].RemoveObject(view); }

private:
    void DoUpdate(DeltaTime dTime);

    DeltaTime timer;
    std::unordered_map<Base::TypeKey, RandomSelector> selectors;
    Base::Random random{static_cast<std::uint64_t>(Id())};
    Base::Connections boardEvents;
};

} // namespace Puzzle::Match3
