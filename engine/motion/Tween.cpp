/*
 * Runs tweens and sequences: Tween and Sequence are handles that share a TweenState with the list
 * in Tweens. Once per frame Run() calls Advance(), which uses up the delay and then lets MoveTo()
 * apply the motion or, for a sequence, run its parts in the order of their starts and ends. Parts
 * are moved by their sequence alone, so Run() skips them and drops them from the list. A tween
 * that completes, is killed or loses its object goes through End(); Run() then removes it and
 * releases its callbacks, which may hold handles to it.
 */
#include "engine/motion/Tween.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {

/// One tween or sequence. Its time line runs from 0 to Total(), loops included and the delay left out.
struct TweenState {
    /// A part of a sequence: a tween, or a call.
    struct Element {
        double start;
        std::shared_ptr<TweenState> tween;
        std::function<void()> call;
        bool hasStarted = false, isFinished = false;

        // A part's delay counts as part of its length: start 1, delay 0.5 and total 2 give 3.5. A
        // call ends where it starts.
        double End() const { return start + (tween ? tween->delay + tween->Total() : 0); }
    };

    std::unique_ptr<Motion> motion;
    std::vector<Element> elements;
    bool isSequence = false;
    double lastStart = 0; // of the element added last

    // `duration` is the length of one loop. `position` lies on the time line without the delay,
    // whose progress is counted in `waited`.
    double duration = 0, delay = 0, waited = 0, timeScale = 1, position = 0;
    int loops = 1;
    Loop loop = Loop::Again;
    Ease ease;
    TweenTag tag;
    Ref<SceneObject> tie;
    // Tells a tween that was never tied from one whose object is gone, since `tie` is empty in
    // both cases.
    bool isTied = false;
    WhenGone whenGone = WhenGone::Kill;
    std::function<void()> callbacks[4];
    std::int64_t createdInFrame = 0;
    bool unscaled = false, playing = true;
    // `complete` means that the end was reached; `ended` means that nothing moves any more, which
    // a kill brings about too. A part of a sequence can be complete without having ended, since
    // the next loop moves it again.
    bool isInSequence = false, hasStarted = false, complete = false, ended = false;

    double Total() const {
        return loops == Tween::Endless ? std::numeric_limits<double>::infinity() : duration * loops;
    }

    void Call(TweenEvent event) const {
        // The copy keeps the function alive while it runs, because On() moves the stored one into
        // a new function.
        const auto call = callbacks[static_cast<int>(event)]; // may add another one
        if (call) Guarded("a tween's callback", call);
    }

    // --- movement

    /// Moves to a point of the time line.
    void MoveTo(double target, bool withCallbacks) {
        // The motion begins here and not at creation, so a tween with a delay, or late in a
        // sequence, starts from what earlier ones have left.
        if (!hasStarted) {
            hasStarted = true;
            if (motion && !motion->IsTargetGone()) motion->Begin();
            if (withCallbacks) Call(TweenEvent::Start);
            if (ended) return;
        }
        if (isSequence)
            MoveSequence(target, withCallbacks);
        else if (motion && !motion->IsTargetGone())
            motion->Apply(ProgressAt(target));
        // A callback of a part may have killed the sequence.
        if (ended) return;
        position = target;
        if (withCallbacks) Call(TweenEvent::Step);
    }

    // Returns the eased progress within the loop; Loop::Onward adds the finished loops. With
    // duration 2, time 5 of three loops gives ease(0.5) + 2. With Loop::BackAndForth, time 3.5
    // lies in the second loop at 0.75, which runs backwards and gives ease(0.25).
    float ProgressAt(double time) const {
        if (duration <= 0 && loop == Loop::Onward) return static_cast<float>(loops);
        // Without a length the tween jumps to its final value, which is the start value after an
        // even number of loops back and forth.
        if (duration <= 0) return loop == Loop::BackAndForth && loops % 2 == 0 ? 0 : 1;
        double finishedLoops = std::floor(time / duration);
        // The very end belongs to the last loop. At time 6 of three loops of 2, the division gives
        // 3 finished loops and progress 0, which would show the start again; with 2 the progress
        // is 1.
        if (time > 0 && time >= Total()) finishedLoops = loops - 1;
        const auto progress = static_cast<float>(time / duration - finishedLoops);
        const bool isBackwards = loop == Loop::BackAndForth && std::fmod(finishedLoops, 2) == 1;
        return ease.At(isBackwards ? 1 - progress : progress) +
               (loop == Loop::Onward ? static_cast<float>(finishedLoops) : 0);
    }

    /// Applies the sequence's own ease to a time within one loop.
    double EasedTime(double inLoop) const {
        return duration > 0 ? duration * ease.At(static_cast<float>(inLoop / duration)) : 0;
    }

    /// Returns the number of the loop that contains `position`. Rounding of the division must not choose a neighbour:
    /// the sequence would repeat the end of a loop forever, or leave a loop out.
    double CurrentLoop() const {
        const double loop = std::floor(position / duration);
        // Checks with the same products that MoveSequence() uses for the bounds of a loop, so that
        // both agree on where a loop begins.
        if ((loop + 1) * duration <= position) return loop + 1;
        return loop * duration > position ? loop - 1 : loop;
    }

    // Each pass covers at most one loop. With duration 2, going from 1.5 to 4.5 takes three
    // passes: 1.5 to 2, 2 to 4 and 4 to 4.5, with a restart at 2 and at 4.
    void MoveSequence(double target, bool withCallbacks) {
        // Without a length, or with a negative one from a negative pause, even an endless sequence runs only once.
        do {
            const double currentLoop = duration > 0 ? CurrentLoop() : 0;
            const double loopStart = currentLoop * duration;
            // The restart waits for the move that leaves the boundary, so the last loop keeps its
            // final state. The exact comparison works because `position` was set to the same
            // product as `loopEnd`.
            if (loopStart > 0 && position == loopStart) RestartElements();
            const double loopEnd = (currentLoop + 1) * duration;
            const double end = std::min(target, loopEnd);
            // At the end of a loop the full duration is passed, since the difference may be
            // rounded to slightly less and leave out the last elements.
            RunElements(EasedTime(position - loopStart), EasedTime(end == loopEnd ? duration : end - loopStart),
                        withCallbacks);
            position = end;
        } while (!ended && position != target && duration > 0);
    }

    void RestartElements() {
        for (Element& element : elements) {
            // The parts' own `hasStarted` stays set: they do not begin again, and keep the start
            // values read in the first loop.
            element.hasStarted = element.isFinished = false;
            if (element.tween) element.tween->position = 0;
            // A nested sequence does not restart its elements at position 0 by itself, so this has
            // to be done here.
            if (element.tween && element.tween->isSequence) element.tween->RestartElements();
        }
    }

    /// Runs the elements between two times. Stops at each start and end, so that everything happens in its order.
    void RunElements(double from, double to, bool withCallbacks) {
        // Example: one tween runs from 0 to 1, the next from 1 to 3, and the step goes from 0.5 to
        // 1.5. The first stop is at 1, where the first tween completes before the second one
        // starts; only then does the time move on to 1.5.
        double time = from;
        do {
            double next = to;
            for (const Element& element : elements) {
                if (!element.hasStarted && element.start >= time) next = std::min(next, element.start);
                if (element.hasStarted && !element.isFinished && element.End() > time)
                    next = std::min(next, element.End());
            }
            time = next;
            for (std::size_t i = 0; i < elements.size() && !ended; ++i)
                if (!elements[i].isFinished && elements[i].start <= time) RunElement(elements[i], time, withCallbacks);
        } while (!ended && (time < to || HasStartAt(time)));
    }

    bool HasStartAt(double time) const {
        return std::any_of(elements.begin(), elements.end(), [&](auto& e) { return !e.hasStarted && e.start == time; });
    }

    void RunElement(Element& element, double time, bool withCallbacks) {
        element.hasStarted = true;
        // Set before anything is called. For a call this is true at once, as its end is its start.
        const bool isAtEnd = element.isFinished = time >= element.End();
        if (!element.tween) {
            if (withCallbacks) Guarded("a call in a sequence", element.call);
            return;
        }
        TweenState& tween = *element.tween;
        const double localTime = time - element.start - tween.delay;
        // The part's delay is still running. At the end, rounding may bring the time just below 0
        // for a part without length, which must complete all the same.
        if (localTime < 0 && !isAtEnd) return;
        tween.MoveTo(std::min(localTime, tween.Total()), withCallbacks);
        if (!isAtEnd) return;
        tween.complete = true;
        if (withCallbacks) tween.Call(TweenEvent::Complete);
    }

    // --- life

    void Advance(double seconds) {
        // The scale applies to the delay too. What a step has left after the delay is used for
        // moving: with delay 0.5, 0.4 waited and a step of 0.3, the tween moves by 0.2.
        seconds *= timeScale;
        if (waited < delay) {
            waited += seconds;
            if (waited < delay) return;
            seconds = waited - delay;
        }
        MoveTo(std::min(position + seconds, Total()), true);
        // A callback may have paused the tween in its last step. It then completes only after
        // Play().
        if (!ended && playing && position >= Total()) ReachEnd();
    }

    void ReachEnd() {
        // Set before the callback, so that Play() called from it does not set the tween going
        // again.
        complete = true;
        playing = false;
        Call(TweenEvent::Complete);
        End();
    }

    void End() {
        if (ended) return;
        // Set before the callbacks, so that a Kill() from one of them does nothing. Parts report
        // their end before the sequence does.
        ended = true;
        playing = false;
        for (std::size_t i = 0; i < elements.size(); ++i)
            if (elements[i].tween) elements[i].tween->End();
        Call(TweenEvent::End);
    }

    void RunToEnd(bool withCallbacks) {
        // An endless tween has no end to go to, and a part is left to its sequence.
        if (ended || complete || isInSequence || loops == Tween::Endless) return;
        MoveTo(Total(), withCallbacks);
        // `withCallbacks` covers the move alone; ReachEnd() calls the tween's own Complete and End
        // callbacks in both cases.
        if (!ended) ReachEnd();
    }

    /// Releases what the callbacks have captured, which may be a handle of this tween.
    void Release() {
        for (auto& call : callbacks) call = nullptr;
        for (auto& element : elements)
            if (element.tween) element.tween->Release();
        // Durations and flags stay, so handles that are still held can go on asking for them.
        elements.clear();
        motion.reset();
    }
};

// --- Tween

Tween& Tween::SetEase(Ease ease) {
    // An empty handle ignores its setters and can still be chained.
    if (state) state->ease = std::move(ease);
    return *this;
}

Tween& Tween::SetDelay(float seconds) {
    if (state) state->delay = seconds;
    return *this;
}

Tween& Tween::SetLoops(int count, Loop loop) {
    if (state) {
        state->loops = count;
        state->loop = loop;
    }
    return *this;
}

Tween& Tween::SetUnscaled(bool unscaled) {
    if (state) state->unscaled = unscaled;
    return *this;
}

Tween& Tween::SetTimeScale(float scale) {
    if (state) state->timeScale = scale;
    return *this;
}

Tween& Tween::SetTag(TweenTag tag) {
    if (state) state->tag = std::move(tag);
    return *this;
}

Tween& Tween::TieTo(const SceneObject& object, WhenGone whenGone) {
    if (state) {
        state->tie = const_cast<SceneObject*>(&object);
        state->isTied = true;
        state->whenGone = whenGone;
    }
    return *this;
}

Tween& Tween::On(TweenEvent event, std::function<void()> call) {
    if (!state || !call) return *this;
    // A further callback is added to the earlier one, and runs after it.
    auto& calls = state->callbacks[static_cast<int>(event)];
    if (!calls)
        calls = std::move(call);
    else
        calls = [first = std::move(calls), then = std::move(call)] {
            first();
            then();
        };
    return *this;
}

void Tween::Play() {
    if (!Exists()) return;
    state->playing = !state->complete;
}

void Tween::Pause() {
    if (state) state->playing = false;
}

void Tween::Kill() {
    if (state) state->End();
}

void Tween::Complete() {
    if (state) state->RunToEnd(false);
}

void Tween::CompleteAll() {
    if (state) state->RunToEnd(true);
}

bool Tween::Exists() const { return state && !state->ended; }
bool Tween::IsPlaying() const { return Exists() && state->playing; }
bool Tween::IsComplete() const { return state && state->complete; }

// The total of an endless tween is infinite, so the length of one loop stands for it.
double Tween::Duration() const { return !state ? 0 : state->loops == Endless ? state->duration : state->Total(); }

// --- Sequence

Sequence& Sequence::Add(double at, const Tween& tween) {
    const auto& part = tween.state;
    // A tween can be part of one sequence at most, and not of itself.
    if (!state || !part || part->isInSequence || part->ended || part == state) return *this;
    part->isInSequence = true;
    // With an infinite part the sequence would have no end to append to.
    if (part->loops == Endless) part->loops = 1;
    state->elements.push_back({at, part, {}});
    state->lastStart = at;
    // Read once, here: set the delay and the loops of a tween before it is added, or the
    // sequence's duration does not include them.
    state->duration = std::max(state->duration, state->elements.back().End());
    return *this;
}

Sequence& Sequence::Insert(float at, Tween tween) { return Add(at, tween); }

Sequence& Sequence::Insert(float at, std::function<void()> call) {
    if (!state || !call) return *this;
    state->elements.push_back({at, nullptr, std::move(call)});
    state->lastStart = at;
    state->duration = std::max<double>(state->duration, at);
    return *this;
}

// Appends after the part that ends last, which need not be the one added last.
Sequence& Sequence::Append(Tween tween) { return state ? Add(state->duration, tween) : *this; }

Sequence& Sequence::Append(std::function<void()> call) {
    return state ? Insert(static_cast<float>(state->duration), std::move(call)) : *this;
}

Sequence& Sequence::AppendPause(float seconds) {
    if (!state) return *this;
    // A Join() after this starts together with the pause.
    state->lastStart = state->duration;
    state->duration += seconds;
    return *this;
}

// Starts together with the part added last. Append(1 s), Append(2 s), Join(1 s) start at 0, 1 and
// 1, and last 3 seconds.
Sequence& Sequence::Join(Tween tween) { return state ? Add(state->lastStart, tween) : *this; }

Sequence& Sequence::Join(std::function<void()> call) {
    return state ? Insert(static_cast<float>(state->lastStart), std::move(call)) : *this;
}

// --- Tweens

Tweens::Tweens(const Clock& clock) : clock(clock) {}

Tweens::~Tweens() {
    // A callback that holds a handle to its own tween would otherwise keep both alive for good.
    for (auto& tween : tweens) tween->Release();
}

std::shared_ptr<TweenState> Tweens::Add(std::unique_ptr<Motion> motion, float seconds) {
    auto state = std::make_shared<TweenState>();
    state->motion = std::move(motion);
    state->duration = std::max(0.0f, seconds);
    // Run() leaves a tween alone in the frame of its creation, so its first step comes in a later
    // frame.
    state->createdInFrame = clock.FrameNumber();
    tweens.push_back(state);
    return state;
}

Tween Tweens::Start(std::unique_ptr<Motion> motion, float seconds) { return Tween(Add(std::move(motion), seconds)); }

Sequence Tweens::NewSequence() {
    auto state = Add(nullptr, 0);
    state->isSequence = true;
    // The ease of a sequence bends the time of all its parts, on top of their own eases.
    state->ease = Ease::Linear;
    return Sequence(std::move(state));
}

void Tweens::KillAll(const TweenTag& tag) {
    // The count is taken first, so tweens that the End callbacks start are spared. The list may
    // grow meanwhile, hence the index.
    for (std::size_t i = 0, count = tweens.size(); i < count; ++i)
        if (tweens[i]->tag == tag && !tweens[i]->isInSequence) Tween(tweens[i]).Kill();
}

void Tweens::CompleteAll(const TweenTag& tag) {
    for (std::size_t i = 0; i < tweens.size(); ++i)
        if (tweens[i]->tag == tag) Tween(tweens[i]).Complete();
}

void Tweens::Run() {
    const auto frame = clock.FrameNumber();
    // Tweens started by callbacks during this loop wait for the next frame.
    for (std::size_t i = 0, count = tweens.size(); i < count; ++i) {
        // A copy, since a new tween may move the list's storage while this one runs.
        const auto tween = tweens[i];
        if (tween->ended || tween->isInSequence) continue;
        if ((tween->isTied && !tween->tie) || (tween->motion && tween->motion->IsTargetGone())) {
            tween->End();
        } else if (tween->isTied && tween->whenGone != WhenGone::Kill && !tween->tie->IsLive()) {
            if (tween->whenGone == WhenGone::CompleteWhenNotLive) tween->RunToEnd(false);
            // Does nothing after a completion, but is needed for endless tweens, which RunToEnd()
            // leaves as they are.
            tween->End();
        } else if (tween->playing && tween->createdInFrame != frame) {
            try {
                tween->Advance(tween->unscaled ? clock.SteadyDelta() : clock.Delta());
            } catch (...) {
                Log::Exception("a tween");
                // Ended, so that the same exception does not come back each frame.
                tween->End();
            }
        }
    }
    // Parts are kept by their sequences.
    std::vector<std::shared_ptr<TweenState>> ended;
    std::erase_if(tweens, [&](std::shared_ptr<TweenState>& tween) {
        if (tween->ended && !tween->isInSequence) ended.push_back(tween);
        return tween->ended || tween->isInSequence;
    });
    // Comes after the erasing, because destroying what callbacks have captured can run code that
    // starts tweens and changes the list.
    for (auto& tween : ended) tween->Release();
}

Tween StartTween(std::unique_ptr<Motion> motion, float seconds) {
    return App().tweens.Start(std::move(motion), seconds);
}

Sequence NewSequence() { return App().tweens.NewSequence(); }

// Uses a tween without a motion as a timer. If the object goes first, the tween ends without
// completing, and `call` does not run.
Tween CallAfter(float seconds, const Component& owner, std::function<void()> call) {
    // `owner` may be destroyed before its object.
    return StartTween(nullptr, seconds)
        .OnComplete([owner = Ref<Component>(const_cast<Component*>(&owner)), call = std::move(call)] {
            if (owner) call();
        })
        .TieTo(owner.Object());
}

} // namespace Engine
