#pragma once

#include "engine/scene/Component.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Animator;
}

/// For code that waits until an animation has come to a point, whatever the designer calls his states.
namespace Puzzle::Match3 {

/// A state of an animator that others ask for by a name of its own.
struct StateMachineSignal {
    std::string signalId, state;
    int layer = 0;
    bool IsActive = false; // when it was last told

    void Describe(Base::Fields& f) { FIELDS(f, signalId, state, layer); }
};

/// Knows in which of its states the animator is.
class StateMachineSignalCatcher final : public Engine::Component {
public:
    mutable Base::Signal<const std::string& /*signalId*/, bool /*isActive*/> SignalActivated;

    bool IsSignalActive(std::string_view signalId) const;

    void Describe(Base::Fields& f) override;

protected:
    void LateUpdate() override;

private:
    bool IsActive(const StateMachineSignal& signal) const;

    Engine::Ref<Engine::Animator> animator;
    std::vector<StateMachineSignal> signals;
};

} // namespace Puzzle::Match3
