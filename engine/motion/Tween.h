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

/// Movement that a tween runs.
class Motion {
public:
    virtual ~Motion() = default;
    /// Called before the first Apply(), to read the start value.
    virtual void Begin() {}
    /// `progress` is 0 at the start and 1 at the end; some eases go beyond both.
    virtual void Apply(float progress) = 0;
    /// If true, the tween ends.
    virtual bool IsTargetGone() const { return false; }
};

/// Tag for a group of tweens: an object, an id or a text.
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
/// How a tween goes on after each loop: from the start, backwards, or onwards from where it is.
enum class Loop : unsigned char { Again, BackAndForth, Onward };

/// What happens to a tween when the object it is tied to is destroyed, or is no longer live.
enum class WhenGone : unsigned char { Kill, KillWhenNotLive, CompleteWhenNotLive };

/// Handle of a movement over time. The movement starts by itself in the next frame; until then it can be changed,
/// paused, or added to a sequence. Without a call of SetEase(), its ease is OutQuad, and that of a Sequence is Linear.
/// Calls on a tween that has ended do nothing.
///
///     ScaleTo(star, Vector3::One, 0.3f).SetEase(Ease::OutBack).SetDelay(0.1f).OnComplete([this] { Shine(); });
class Tween {
public:
    static constexpr int Endless = -1;

    Tween() = default;

    Tween& SetEase(Ease ease);
    Tween& SetDelay(float seconds);
    Tween& SetLoops(int count, Loop loop = Loop::Again);
    /// Lets the tween go on while the game is frozen.
    Tween& SetUnscaled(bool unscaled = true);
    Tween& SetTimeScale(float scale);
    Tween& SetTag(TweenTag tag);
    Tween& TieTo(const SceneObject& object, WhenGone whenGone = WhenGone::Kill);

    /// Adds a callback for an event. It is called after those that were added before.
    Tween& On(TweenEvent event, std::function<void()> call);
    Tween& OnStart(std::function<void()> call) { return On(TweenEvent::Start, std::move(call)); }
    /// Called in each frame in which the tween has moved.
    Tween& OnStep(std::function<void()> call) { return On(TweenEvent::Step, std::move(call)); }
    /// Called at the end, also after Complete(), but not after Kill().
    Tween& OnComplete(std::function<void()> call) { return On(TweenEvent::Complete, std::move(call)); }
    /// Called once, however the tween ends.
    Tween& OnEnd(std::function<void()> call) { return On(TweenEvent::End, std::move(call)); }

    void Play();
    void Pause();

    /// Ends the tween where it is.
    void Kill();
    /// Jumps to the end. What a sequence calls on the way is left out. Ignored by endless tweens.
    void Complete();
    /// Like Complete(), but calls all callbacks on the way.
    void CompleteAll();

    bool Exists() const;
    bool IsPlaying() const;
    bool IsComplete() const;
    /// Seconds, without the delay; for an endless tween, those of one loop.
    double Duration() const;

    explicit operator bool() const { return Exists(); }

protected:
    friend class Sequence;
    friend class Tweens;
    explicit Tween(std::shared_ptr<TweenState> state) : state(std::move(state)) {}
    std::shared_ptr<TweenState> state;
};

/// Several tweens, pauses and callbacks on one time line. Those that start at the same time run in the order in which
/// they were added. Pause, kill or complete only the sequence, not its parts. These ignore their own time scale.
class Sequence : public Tween {
public:
    Sequence() = default;

    /// Adds something at the end of the time line.
    Sequence& Append(Tween tween);
    Sequence& Append(std::function<void()> call);
    Sequence& AppendPause(float seconds);
    /// Adds something at the start time of what was added last.
    Sequence& Join(Tween tween);
    Sequence& Join(std::function<void()> call);
    /// Adds something at a time in seconds. With a negative time, a part of the tween has already passed when the
    /// sequence starts.
    Sequence& Insert(float at, Tween tween);
    Sequence& Insert(float at, std::function<void()> call);

private:
    friend class Tweens;
    using Tween::Tween;
    Sequence& Add(double at, const Tween& tween);
};

/// Lets a routine wait until the tween has ended in any way.
inline auto operator co_await(Tween tween) {
    return Until([tween = std::move(tween)] { return !tween.Exists() || tween.IsComplete(); });
}

/// Lets a routine wait for the end of a tween. If the routine is stopped before, the tween is killed.
class TiedToRoutine final : public RoutineWait {
public:
    explicit TiedToRoutine(Tween tween) : tween(std::move(tween)) {}
    ~TiedToRoutine() { tween.Kill(); }
    bool IsOver(const Clock&) override { return !tween.Exists() || tween.IsComplete(); }

private:
    Tween tween;
};

/// All running tweens.
class Tweens {
public:
    explicit Tweens(const Clock& clock);
    ~Tweens();

    Tween Start(std::unique_ptr<Motion> motion, float seconds);
    Sequence NewSequence();

    /// Spares the tweens that callbacks start meanwhile.
    void KillAll(const TweenTag& tag);
    /// Also completes the tweens with this tag that callbacks start meanwhile, so that a chain of animations ends as a
    /// whole. The chain must have an end.
    void CompleteAll(const TweenTag& tag);

    /// Called once a frame. A tween does not move in the frame in which it was made.
    void Run();
    std::size_t Count() const { return tweens.size(); }

private:
    std::shared_ptr<TweenState> Add(std::unique_ptr<Motion> motion, float seconds);

    const Clock& clock;
    std::vector<std::shared_ptr<TweenState>> tweens;
};

/// Calls `call` after some seconds of scaled time, in the next frame at the earliest. Does not call it if the owner has
/// been destroyed by then.
Tween CallAfter(float seconds, const Component& owner, std::function<void()> call);

/// StartTween() and NewSequence() add to the tweens of the application; see Tweens.
Tween StartTween(std::unique_ptr<Motion> motion, float seconds);
Sequence NewSequence();

/// Changes any value from what `read()` returns at the start to `to`, by calls of `write(value)`.
template <class T, class Read, class Write>
Tween Animate(Read read, Write write, T to, float seconds) {
    struct ValueMotion final : Motion {
        ValueMotion(Read read, Write write, T to) : read(std::move(read)), write(std::move(write)), to(to) {}
        void Begin() override { from = read(); }
        void Apply(float progress) override { write(Base::Mix(from, to, progress)); }
        Read read;
        Write write;
        T from{}, to;
    };
    return StartTween(std::make_unique<ValueMotion>(std::move(read), std::move(write), to), seconds);
}

/// Calls `write(progress)`, which goes from 0 to 1 by the tween's ease.
template <class Write>
Tween Over(float seconds, Write write) {
    return Animate([] { return 0.0f; }, std::move(write), 1.0f, seconds);
}

/// Like Animate() above, for a value of an object or a component. The tween ends when that is destroyed:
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
        void Apply(float progress) override {
            const T value = Base::Mix(from, to, progress);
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
