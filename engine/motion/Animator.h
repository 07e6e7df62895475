#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"
#include "engine/motion/Animations.h"

namespace Engine {

/// The plan that an animator follows: which clips there are and what leads from one to the next. Many animators share
/// one plan.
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
        float after = -1;                  // the share of the clip that must have played; below 0: any
        float duration = 0;                // seconds in which the next state takes over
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
        std::vector<State> states; // the first one is where it begins
        std::vector<Transition> fromAnywhere;
        float weight = 1;
        void Describe(Base::Fields& f) { FIELDS(f, name, states, fromAnywhere, weight); }
    };

    std::vector<Parameter> parameters;
    std::vector<Layer> layers;
    void Describe(Base::Fields& f) { FIELDS(f, parameters, layers); }
};

/// Moves an object by a state machine of clips. Without a plan it is a stand-in: it knows every state it is asked for,
/// plays it for half a second and reports its end.
class Animator : public Animated {
public:
    float speed = 1; // 0 is frozen
    bool unscaled = false;
    /// Goes on in its last state when it becomes live again, instead of beginning anew.
    bool keepsState = false;

    /// A plan that is not there makes it a stand-in again.
    void SetPlan(std::shared_ptr<const AnimatorPlan> newPlan);
    const AnimatorPlan* Plan() const { return plan.get(); }
    /// What a stand-in plays under a name: how long, and the action that is called at its end.
    void AddStandInClip(const std::string& name, float seconds, std::string action = {});

    // An unknown name, or another kind, is ignored.
    void SetBool(std::string_view name, bool value) { Set(name, AnimatorPlan::Kind::Truth, value); }
    void SetInteger(std::string_view name, int value) {
        Set(name, AnimatorPlan::Kind::Whole, static_cast<float>(value));
    }
    void SetFloat(std::string_view name, float value) { Set(name, AnimatorPlan::Kind::Real, value); }
    /// Stays set until a transition uses it.
    void SetTrigger(std::string_view name) { Set(name, AnimatorPlan::Kind::Trigger, 1); }
    void ResetTrigger(std::string_view name) { Set(name, AnimatorPlan::Kind::Trigger, 0); }
    float Parameter(std::string_view name) const;

    /// "State" or "Layer.State", from a share of its length. Answers whether there is such a state.
    bool Play(std::string_view state, float share = 0) { return FadeTo(state, 0, share); }
    /// The same, taking over from the present state in so many seconds.
    bool FadeTo(std::string_view state, float seconds, float share = 0);

    /// What the present states move goes back to how it was before them, for a clip that may be cut off anywhere.
    void GiveBack();

    /// Moves on by so much now, also by 0, so that the pose is right on the next line.
    void Advance(float seconds);
    /// Back to the first states and to the fields as they were.
    void Rebind();

    struct StateInfo {
        std::string name;
        float played = 0; // in lengths of the clip: grows past 1
        float length = 0;
        bool loops = false;
    };
    StateInfo Current(int layer = 0) const;
    bool IsFading(int layer = 0) const;

    void Describe(Base::Fields& f) override;
    void Animate(float seconds) override;

protected:
    void Enabled() override;
    void Destroyed() override; // or it goes back to a pool: clips find their fields anew
    void CopiedFrom(const Component& original) override;

private:
    struct Playing {
        int state = -1; // in its layer of the plan
        std::shared_ptr<BoundClip> clip;
        float time = 0; // seconds of the clip, loops included
        bool isFresh = true;
    };
    struct Layer {
        Playing now, before; // the one before fades out
        float fade = 0, fadeLength = 0;
    };

    const AnimatorPlan::State& StateOf(int layer, const Playing& playing) const;
    void Set(std::string_view name, AnimatorPlan::Kind kind, float value);
    bool Enter(int layer, std::string_view state, float seconds, float share);
    void Step(int layer, float seconds);
    void Move(int layer, Playing& playing, float seconds, float weight);
    const AnimatorPlan::Transition* FindTransition(int layer) const;
    bool Holds(const AnimatorPlan::Transition& transition, const Layer& layer) const;
    void UseTriggers(const AnimatorPlan::Transition& transition);
    int ParameterIndex(std::string_view name) const;
    void BindAll();
    std::shared_ptr<BoundClip> Bind(const std::shared_ptr<Clip>& clip);

    std::shared_ptr<const AnimatorPlan> plan;
    std::shared_ptr<AnimatorPlan> standIn; // the same plan where it grows with the names it is asked for
    std::vector<float> parameters;
    std::vector<Layer> layers;
    std::map<const Clip*, std::shared_ptr<BoundClip>> bound;
};

} // namespace Engine

template <>
struct Base::Detail::FieldTypeFor<std::shared_ptr<const Engine::AnimatorPlan>>
    : Engine::AssetField<const Engine::AnimatorPlan> {};
