#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"
#include "engine/motion/Animations.h"

namespace Engine {

/// State machine that an Animator follows: its states are clips, its transitions lead from one to the next. Many
/// animators share one plan.
struct AnimatorPlan {
    enum class Kind { Truth, Whole, Real, Trigger };
    friend ENUM_NAMES(Kind, Truth, Whole, Real, Trigger);
    struct Parameter {
        std::string name;
        Kind kind = Kind::Truth;
        float start = 0;
        void Describe(Base::Fields& f) { FIELDS(f, name, kind, start); }
    };

    enum class Test { IsTrue, IsFalse, Greater, Less, Equal, NotEqual };
    friend ENUM_NAMES(Test, IsTrue, IsFalse, Greater, Less, Equal, NotEqual);
    struct Condition {
        std::string parameter;
        Test test = Test::IsTrue;
        float value = 0;
        void Describe(Base::Fields& f) { FIELDS(f, parameter, test, value); }
    };

    struct Transition {
        std::string to;
        std::vector<Condition> conditions; // all must hold
        float after = -1;                  // part of the clip that must have played, 1 = all of it; below 0 = any
        float duration = 0;                // seconds in which the present state fades into the next
        void Describe(Base::Fields& f) { FIELDS(f, to, conditions, after, duration); }
    };

    struct State {
        std::string name;
        std::shared_ptr<Clip> clip;
        float speed = 1;
        std::vector<Transition> transitions;
        void Describe(Base::Fields& f) { f("name", name)("clip", clip)("speed", speed)("transitions", transitions); }
    };

    struct Layer {
        std::string name = "Base Layer";
        std::vector<State> states; // the layer begins with the first one
        std::vector<Transition> fromAnywhere;
        float weight = 1;
        void Describe(Base::Fields& f) { FIELDS(f, name, states, fromAnywhere, weight); }
    };

    std::vector<Parameter> parameters;
    std::vector<Layer> layers;
    void Describe(Base::Fields& f) { FIELDS(f, parameters, layers); }
};

/// Moves an object by a state machine of clips. Without a plan it is a stand-in: it accepts the name of any state, and
/// takes half a second for each.
class Animator : public Animated {
public:
    float speed = 1; // 0 = frozen
    /// If true, the animator goes on while the game is frozen.
    bool unscaled = false;
    /// If true, the animator goes on in its last state when it becomes live again, instead of starting anew.
    bool keepsState = false;

    /// Null makes the animator a stand-in again.
    void SetPlan(std::shared_ptr<const AnimatorPlan> newPlan);
    const AnimatorPlan* Plan() const { return plan.get(); }
    /// Adds a state to a stand-in: its length, and an action that is called at its end. Does nothing if there is a
    /// plan, or such a state already.
    void AddStandInClip(const std::string& name, float seconds, std::string action = {});

    // Unknown names, and parameters of another kind, are ignored.
    void SetBool(std::string_view name, bool value) { Set(name, AnimatorPlan::Kind::Truth, value); }
    void SetInteger(std::string_view name, int value) {
        Set(name, AnimatorPlan::Kind::Whole, static_cast<float>(value));
    }
    void SetFloat(std::string_view name, float value) { Set(name, AnimatorPlan::Kind::Real, value); }
    /// The trigger stays set until a transition uses it.
    void SetTrigger(std::string_view name) { Set(name, AnimatorPlan::Kind::Trigger, 1); }
    void ResetTrigger(std::string_view name) { Set(name, AnimatorPlan::Kind::Trigger, 0); }
    float Parameter(std::string_view name) const;

    /// Plays "State" or "Layer.State" from `fraction` of its length, 0 to 1. Returns false if there is no such state.
    bool Play(std::string_view state, float fraction = 0) { return FadeTo(state, 0, fraction); }
    /// Like Play(), but the present state fades into the new one.
    bool FadeTo(std::string_view state, float seconds, float fraction = 0);

    /// Restores the original values of all fields that the clips of the present states change. For clips that may be
    /// interrupted at any time.
    void RestoreFields();

    /// Moves on by some time, which may be 0, and shows the pose at once.
    void Advance(float seconds);
    /// Resets the parameters, goes back to the first states, and gives all fields their original values.
    void Rebind();

    struct StateInfo {
        std::string name;
        float played = 0; // 1 = once to the end; keeps growing after that
        float length = 0;
        bool loops = false;
    };
    StateInfo Current(int layer = 0) const;

    void Describe(Base::Fields& f) override;
    void Animate(float seconds) override;

protected:
    void Enabled() override;
    void Destroyed() override; // also called if the object returns to a pool: then clips must find their fields again
    void CopiedFrom(const Component& original) override;

private:
    struct Playing {
        int state = -1; // index in its layer of the plan; -1 = none
        std::shared_ptr<BoundClip> clip;
        float time = 0;      // since the start of the clip, loops included
        bool isFresh = true; // the events at time 0 are still to be called
    };
    struct Layer {
        Playing current, previous; // `previous` fades out
        float fade = 0, fadeLength = 0;
    };

    // These take the index of a layer.
    const AnimatorPlan::State& StateOf(std::size_t index, const Playing& playing) const;
    bool Enter(std::size_t index, std::string_view state, float seconds, float fraction);
    void Step(std::size_t index, float seconds);
    void Move(std::size_t index, Playing& playing, float seconds, float weight);
    const AnimatorPlan::Transition* FindTransition(std::size_t index) const;

    void Set(std::string_view name, AnimatorPlan::Kind kind, float value);
    bool ConditionsHold(const AnimatorPlan::Transition& transition, const Layer& layer) const;
    void UseTriggers(const AnimatorPlan::Transition& transition);
    int ParameterIndex(std::string_view name) const;
    void BindAll();
    std::shared_ptr<BoundClip> Bind(const std::shared_ptr<Clip>& clip);

    std::shared_ptr<const AnimatorPlan> plan;
    // In a stand-in, the object in `plan`, which grows with the names that are played.
    std::shared_ptr<AnimatorPlan> standIn;
    std::vector<float> parameters;
    std::vector<Layer> layers;
    std::map<const Clip*, std::shared_ptr<BoundClip>> boundClips;
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<const Engine::AnimatorPlan>>
    : Engine::AssetField<const Engine::AnimatorPlan> {};
