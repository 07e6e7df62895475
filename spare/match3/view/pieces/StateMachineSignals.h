#pragma once

#include "engine/scene/Component.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Animator;
}

// Lets code wait until an animation has reached a point, without knowing the names of its states.
namespace Puzzle::Match3 {

/// State of an animator, with the name under which code knows it.
struct StateMachineSignal {
    std::string signalId, state;
    int layer = 0;
    bool IsActive = false; // value at the last SignalActivated

    void Describe(Base::Fields& f) { FIELDS(f, signalId, state, layer); }
};

/// Raises a signal when the animator enters or leaves one of the listed states.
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
