#pragma once

#include "base/Function.h"
#include "base/Math.h"
#include "engine/motion/Ease.h"
#include "engine/scene/Ref.h"
#include "engine/time/Routine.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

class Clock;
class Component;
class SceneObject;
struct TweenState;

/// What a tween changes.
class Motion {
public:
    virtual ~Motion() = default;
    /// The first step: time to read where it starts from.
    virtual void Begin() {}
    /// 0 is the start and 1 the end; eases may go beyond both.
    virtual void Apply(float share) = 0;
    virtual bool IsTargetGone() const { return false; }
};

/// Names a group of tweens: an object, an id or a text.
struct TweenTag {
    std::int64_t id = 0;
    std::string text;

    TweenTag() = default;
    TweenTag(const Living& object) : id(object.Id()) {}
    TweenTag(std::int64_t id) : id(id) {}
    TweenTag(std::string text) : text(std::move(text)) {}
    TweenTag(const char* text) : text(text) {}
    friend bool operator==(const TweenTag&, const TweenTag&) = default;
};

enum class TweenEvent : unsigned char { Start, Step, Complete, End };
/// How it goes on: from the beginning, on the way back, or as far again from where it has come.
enum class Loop : unsigned char { Again, BackAndForth, Onward };

/// What becomes of a tween when the object it is tied to goes.
enum class WhenGone : unsigned char { Kill, KillWhenNotLive, CompleteWhenNotLive };

/// A movement over time. It starts by itself in the next frame; until then it can still be changed, be paused or become
/// a part of a sequence. This is a handle: calls on a tween that has ended do nothing.
///
///     ScaleTo(star, Vector3::One, 0.3f).SetEase(Ease::OutBack).SetDelay(0.1f).OnComplete([this] { Shine(); });
class Tween {
public:
    static constexpr int Endless = -1;

    Tween() = default;

    Tween& SetEase(Ease ease);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count, Loop loop = Loop::Again);
    /// Goes on while the game is frozen.
    Tween& SetUnscaled(bool unscaled = true);
    Tween& SetTimeScale(float scale);
    Tween& SetTag(TweenTag tag);
    Tween& TieTo(const SceneObject& object, WhenGone whenGone = WhenGone::Kill);

    /// `On` replaces what was to be called, `Also` adds to it.
    Tween& On(TweenEvent event, std::function<void()> call);
    Tween& Also(TweenEvent event, std::function<void()> call);
    Tween& OnStart(std::function<void()> call) { return On(TweenEvent::Start, std::move(call)); }
    Tween& OnStep(std::function<void()> call) { return On(TweenEvent::Step, std::move(call)); }
    /// When it has reached its end, also by Complete(); not when it is killed.
    Tween& OnComplete(std::function<void()> call) { return On(TweenEvent::Complete, std::move(call)); }
    /// Once, however it ends.
    Tween& OnEnd(std::function<void()> call) { return On(TweenEvent::End, std::move(call)); }

    void Play();
    void Pause();

    /// Ends it where it is.
    void Kill();
    /// Jumps to the end, without what a sequence would have called on the way.
    void Complete();
    /// Runs through everything up to the end at once.
    void CompleteAll();

    bool Exists() const;
    bool IsPlaying() const;
    bool IsComplete() const;
    /// Seconds since the start, without the delay, and in all without endless loops.
    double Position() const;
    double Duration() const;

    explicit operator bool() const { return Exists(); }

protected:
    friend class Sequence;
    friend class Tweens;
    explicit Tween(std::shared_ptr<TweenState> state) : state(std::move(state)) {}
    std::shared_ptr<TweenState> state;
};

/// Several tweens, pauses and calls on one time line. What stands at one time runs in the order in which it was added.
class Sequence : public Tween {
public:
    Sequence() = default;

    /// At the end of all so far.
    Sequence& Append(Tween tween);
    Sequence& Append(std::function<void()> call);
    Sequence& AppendPause(float seconds);
    /// Together with what was added last.
    Sequence& Join(Tween tween);
    Sequence& Join(std::function<void()> call);
    /// At a time; a negative one means that the tween is already so far along.
    Sequence& Insert(float at, Tween tween);
    Sequence& Insert(float at, std::function<void()> call);

private:
    friend class Tweens;
    using Tween::Tween;
    Sequence& Add(double at, const Tween& tween);
};

/// A routine goes on when the tween has ended, however it did.
inline auto operator co_await(Tween tween) {
    return Until([tween = std::move(tween)] { return !tween.Exists() || tween.IsComplete(); });
}

/// All tweens that are under way.
class Tweens {
public:
    explicit Tweens(const Clock& clock);
    ~Tweens();

    Tween Start(std::unique_ptr<Motion> motion, float seconds);
    Sequence NewSequence();

    void KillAll(const TweenTag& tag);
    void CompleteAll(const TweenTag& tag);

    /// Once a frame. What is made in a frame first moves in the next.
    void Run();
    std::size_t Count() const { return all.size(); }

private:
    std::shared_ptr<TweenState> Add(std::unique_ptr<Motion> motion, float seconds);

    const Clock& clock;
    std::vector<std::shared_ptr<TweenState>> all;
};

/// A call after so much time, in the tween step of a later frame at the earliest. It is dropped with its owner.
Tween CallAfter(float seconds, const Component& owner, std::function<void()> call);

/// A tween of the application's that runs `motion`.
Tween StartTween(std::unique_ptr<Motion> motion, float seconds);
Sequence NewSequence();

/// Any value, from what `read()` gives at the start to `to`, through `write(value)`.
template <class T, class Read, class Write>
Tween Animate(Read read, Write write, T to, float seconds) {
    struct ValueMotion final : Motion {
        ValueMotion(Read read, Write write, T to) : read(std::move(read)), write(std::move(write)), to(to) {}
        void Begin() override { from = read(); }
        void Apply(float share) override { write(Base::Mix(from, to, share)); }
        Read read;
        Write write;
        T from{}, to;
    };
    return StartTween(std::make_unique<ValueMotion>(std::move(read), std::move(write), to), seconds);
}

/// Tells how much of the time has passed, from 0 to 1.
template <class Write>
Tween Over(float seconds, Write write) {
    return Animate([] { return 0.0f; }, std::move(write), 1.0f, seconds);
}

/// As `Animate` above, for a value of an object or a component, with which it ends:
///
///     Animate(bar, &Image::FillAmount, &Image::SetFillAmount, 1.0f, 0.5f);
template <class T, class Target, class Read, class Write>
Tween Animate(Target& target, Read read, Write write, T to, float seconds) {
    struct TargetMotion final : Motion {
        TargetMotion(Target& target, Read read, Write write, T to)
            : target(&target), read(std::move(read)), write(std::move(write)), to(to) {}
        void Begin() override {
            if constexpr (std::is_member_function_pointer_v<Read>)
                from = ((*target).*read)();
            else
                from = read(*target);
        }
        void Apply(float share) override {
            const T value = Base::Mix(from, to, share);
            if constexpr (std::is_member_function_pointer_v<Write>)
                ((*target).*write)(value);
            else
                write(*target, value);
        }
        bool IsTargetGone() const override { return !target; }
        Ref<Target> target;
        Read read;
        Write write;
        T from{}, to;
    };
    return StartTween(std::make_unique<TargetMotion>(target, std::move(read), std::move(write), to), seconds);
}

} // namespace Engine
