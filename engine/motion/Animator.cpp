/*
 * Plays an AnimatorPlan: each layer has a current state and, during a fade, the previous one. A
 * step first takes the transitions whose conditions hold, then moves the previous and the current
 * clip, which sets fields and calls events. Layers refer to states by index, so they must be
 * dropped whenever the plan is replaced; Rebind() builds them again. Events can change the
 * animator in the middle of a step, so nothing read from a layer before them may be relied on
 * afterwards. Without a plan, states can be made up under the names that are asked for.
 */
#include "engine/motion/Animator.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine {

namespace {

// Seconds that a state lasts if FadeTo() has to make it up.
constexpr float StandInLength = 0.5f;
// More transitions than this in one step are taken for a circle.
constexpr int MaxTransitions = 8;

template <class List>
int IndexOf(const List& list, std::string_view name) {
    const auto found = std::find_if(list.begin(), list.end(), [&](auto& entry) { return entry.name == name; });
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

} // namespace

void Animator::Describe(Base::Fields& f) { FIELDS(f, plan, speed, unscaled, keepsState); }

void Animator::CopiedFrom(const Component& original) {
    const auto& source = static_cast<const Animator&>(original);
    // Not among the described fields, so it is taken over here. Without it, AddStandInClip() would
    // treat the copy's plan as a real one and add nothing.
    standIn = source.standIn;
}

void Animator::SetPlan(std::shared_ptr<const AnimatorPlan> newPlan) {
    plan = std::move(newPlan);
    standIn.reset();
    // The indexes and bindings belong to the old plan. If the component is not live now, the empty
    // layers make Enabled() rebind later, even with keepsState.
    layers.clear();
    boundClips.clear();
    if (IsLive()) Rebind();
}

void Animator::AddStandInClip(const std::string& name, float seconds, std::string action) {
    if (!plan) {
        standIn = std::make_shared<AnimatorPlan>();
        standIn->layers.emplace_back();
        plan = standIn;
    }
    // A real plan is never extended.
    if (!standIn) return;
    auto& states = standIn->layers[0].states;
    // The first clip of a name stays, with its length and action.
    if (IndexOf(states, name) >= 0) return;
    auto clip = std::make_shared<Clip>();
    clip->name = name;
    clip->length = seconds;
    // The action sits at the very end of the clip.
    if (!action.empty()) clip->events.push_back({seconds, std::move(action)});
    states.push_back({name, std::move(clip)});
}

// --- parameters

int Animator::ParameterIndex(std::string_view name) const { return plan ? IndexOf(plan->parameters, name) : -1; }

void Animator::Set(std::string_view name, AnimatorPlan::Kind kind, float value) {
    const int index = ParameterIndex(name);
    // Unknown names and parameters of another kind are ignored.
    if (index < 0 || plan->parameters[static_cast<std::size_t>(index)].kind != kind) return;
    // The list stays empty until the first change, and Parameter() reads the plan's start values
    // meanwhile. It is filled as a whole, so that its indexes match the plan's.
    if (parameters.empty())
        for (auto& parameter : plan->parameters) parameters.push_back(parameter.start);
    parameters[static_cast<std::size_t>(index)] = value;
}

float Animator::Parameter(std::string_view name) const {
    const int index = ParameterIndex(name);
    if (index < 0) return 0;
    const auto i = static_cast<std::size_t>(index);
    return parameters.empty() ? plan->parameters[i].start : parameters[i];
}

// --- states

void Animator::Enabled() {
    Animated::Enabled();
    if (!keepsState || layers.empty()) Rebind();
}

void Animator::Destroyed() {
    layers.clear();
    boundClips.clear();
}

void Animator::Rebind() {
    // Undoes what the clips have changed before the first states are entered again. The bindings
    // themselves are kept, and Bind() reuses them.
    for (auto& [clip, binding] : boundClips) binding->Restore();
    parameters.clear();
    layers.clear();
    if (!plan) return;
    BindAll();
    layers.resize(plan->layers.size());
    for (std::size_t i = 0; i < layers.size(); ++i)
        if (auto& states = plan->layers[i].states; !states.empty()) Enter(i, states.front().name, 0, 0);
}

void Animator::RestoreFields() {
    for (const Layer& layer : layers)
        if (layer.current.clip) layer.current.clip->Restore();
}

const AnimatorPlan::State& Animator::StateOf(std::size_t index, const Playing& playing) const {
    return plan->layers[index].states[static_cast<std::size_t>(playing.state)];
}

void Animator::BindAll() {
    // Before anything moves, so that each clip knows the original values.
    for (auto& layer : plan->layers)
        for (auto& state : layer.states) Bind(state.clip);
}

std::shared_ptr<BoundClip> Animator::Bind(const std::shared_ptr<Clip>& clip) {
    if (!clip) return nullptr;
    // Keyed by the clip, so states that share a clip also share its binding.
    auto& binding = boundClips[clip.get()];
    if (!binding) binding = std::make_shared<BoundClip>(clip, Object());
    return binding;
}

bool Animator::FadeTo(std::string_view state, float seconds, float fraction) {
    // With a made-up plan, an unknown state is added first, so the search below finds it.
    if (!plan || standIn) AddStandInClip(std::string(state), StandInLength);
    if (layers.size() != plan->layers.size()) layers.resize(plan->layers.size());
    // "Base.Run" means state "Run" in layer "Base". If no layer has that name, the whole text is
    // taken for the name of a state, and the first layer that has it plays it.
    if (const auto dot = state.find('.'); dot != state.npos)
        if (const int layer = IndexOf(plan->layers, state.substr(0, dot)); layer >= 0)
            return Enter(static_cast<std::size_t>(layer), state.substr(dot + 1), seconds, fraction);
    for (std::size_t i = 0; i < layers.size(); ++i)
        if (Enter(i, state, seconds, fraction)) return true;
    return false;
}

bool Animator::Enter(std::size_t index, std::string_view name, float seconds, float fraction) {
    const int state = IndexOf(plan->layers[index].states, name);
    if (state < 0) return false;
    Layer& layer = layers[index];
    // Only one state can fade out: if a fade is still under way, its older state is dropped at
    // once. Without a fade, nothing remains of the old state.
    layer.previous = seconds > 0 ? std::move(layer.current) : Playing();
    layer.current = {state};
    layer.current.clip = Bind(StateOf(index, layer.current).clip);
    // A fraction of 0.25 starts a clip of 2 seconds at 0.5.
    if (layer.current.clip) layer.current.time = fraction * layer.current.clip->GetClip().length;
    layer.fade = 0;
    layer.fadeLength = seconds;
    return true;
}

// --- steps

void Animator::Animate(float seconds) { Advance(unscaled ? App().clock.UnscaledDelta() : seconds); }

void Animator::Advance(float seconds) {
    if (!plan) return;
    if (layers.empty()) Rebind();
    for (std::size_t i = 0; i < layers.size(); ++i) Step(i, seconds * speed);
}

void Animator::Step(std::size_t index, float seconds) {
    // One step can pass through several states if their conditions already hold, so short-lived
    // states cost no extra frames.
    for (int i = 0; i < MaxTransitions; ++i) {
        const AnimatorPlan::Transition* transition = FindTransition(index);
        if (!transition) break;
        // Comes before the next search, so that a trigger which has been used does not lead
        // further in the same step.
        UseTriggers(*transition);
        if (!Enter(index, transition->to, transition->duration, 0)) break;
    }
    if (layers[index].current.state < 0) return;

    if (Layer& layer = layers[index]; layer.previous.state >= 0) {
        layer.fade += seconds;
        // The old state goes on at the layer's full weight, and the new one is laid over it below.
        // The old one must therefore be moved first.
        if (layer.fade < layer.fadeLength)
            Move(index, layer.previous, seconds, plan->layers[index].weight);
        else
            layer.previous = {};
    }
    if (index >= layers.size()) return; // an event has replaced the plan

    // An event may also have begun another state, with or without a fade.
    Layer& layer = layers[index];
    // With 0.1 of 0.4 seconds passed, the new state has a quarter of the layer's weight.
    const float fadedIn = layer.previous.state >= 0 ? layer.fade / layer.fadeLength : 1;
    Move(index, layer.current, seconds, plan->layers[index].weight * fadedIn);
}

void Animator::Move(std::size_t index, Playing& playing, float seconds, float weight) {
    if (playing.state < 0) return;
    // Keeps the binding alive if an event clears the layers and bindings.
    const auto clip = playing.clip;
    // A state that starts at time 0 counts from -1, so that events at time 0 are called. One that
    // was entered further on counts from there.
    const float from = std::exchange(playing.isFresh, false) && playing.time == 0 ? -1 : playing.time;
    // Stored before the events are called, because `playing` may no longer exist after them.
    const float to = playing.time += seconds * StateOf(index, playing).speed;
    if (!clip) return;
    clip->ApplyFields(to, weight);
    clip->CallEvents(from, to); // events may change this animator
}

bool Animator::ConditionsHold(const AnimatorPlan::Transition& transition, const Layer& layer) const {
    // `after` is a share of the clip's length: 0.75 of 2 seconds holds from 1.5 on. A negative
    // one, a state without a clip and a clip of length 0 do not wait.
    if (transition.after >= 0 && layer.current.clip) {
        const float length = layer.current.clip->GetClip().length;
        if (length > 0 && layer.current.time < transition.after * length) return false;
    }
    // An empty list holds at once. An unknown parameter reads as 0, so IsTrue fails and IsFalse
    // holds for it.
    return std::all_of(transition.conditions.begin(), transition.conditions.end(), [&](auto& condition) {
        const float value = Parameter(condition.parameter);
        switch (condition.test) {
        case AnimatorPlan::Test::IsTrue: return value != 0;
        case AnimatorPlan::Test::IsFalse: return value == 0;
        case AnimatorPlan::Test::Greater: return value > condition.value;
        case AnimatorPlan::Test::Less: return value < condition.value;
        case AnimatorPlan::Test::Equal: return value == condition.value;
        default: return value != condition.value;
        }
    });
}

const AnimatorPlan::Transition* Animator::FindTransition(std::size_t index) const {
    const Layer& layer = layers[index];
    const auto& planned = plan->layers[index];
    const auto usesTrigger = [&](const AnimatorPlan::Transition& transition) {
        return std::any_of(transition.conditions.begin(), transition.conditions.end(), [&](auto& condition) {
            const int parameter = ParameterIndex(condition.parameter);
            return parameter >= 0 &&
                   plan->parameters[static_cast<std::size_t>(parameter)].kind == AnimatorPlan::Kind::Trigger;
        });
    };
    // These go before the state's own transitions, and within each list the first that holds wins.
    for (auto& transition : planned.fromAnywhere) {
        // A transition into the present state needs a trigger, or the state would start anew in every frame.
        const bool intoItself = layer.current.state >= 0 && StateOf(index, layer.current).name == transition.to;
        if (ConditionsHold(transition, layer) && (!intoItself || usesTrigger(transition))) return &transition;
    }
    if (layer.current.state >= 0)
        for (auto& transition : StateOf(index, layer.current).transitions)
            if (ConditionsHold(transition, layer)) return &transition;
    return nullptr;
}

void Animator::UseTriggers(const AnimatorPlan::Transition& transition) {
    for (auto& condition : transition.conditions) ResetTrigger(condition.parameter);
}

// --- questions

Animator::StateInfo Animator::Current(int layer) const {
    const auto index = static_cast<std::size_t>(layer); // a negative one becomes too large
    // Also covers an animator that has no layers yet.
    if (index >= layers.size()) return {};
    const Playing& current = layers[index].current;
    if (current.state < 0) return {};
    StateInfo info{StateOf(index, current).name};
    if (current.clip) {
        info.length = current.clip->GetClip().length;
        info.loops = current.clip->GetClip().loop;
    }
    // Time is not wrapped here, so a looping clip goes beyond 1: 3 seconds of a clip of 2 give
    // 1.5. A clip of length 0 counts as played to its end.
    info.played = info.length > 0 ? current.time / info.length : 1;
    return info;
}

} // namespace Engine
