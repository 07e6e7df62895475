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
        bool begun = false, over = false;

        double End() const { return start + (tween ? tween->delay + tween->Total() : 0); }
    };

    std::unique_ptr<Motion> motion;
    std::vector<Element> elements;
    bool isSequence = false;
    double lastStart = 0; // of the element added last

    double duration = 0, delay = 0, waited = 0, timeScale = 1, position = 0;
    int loops = 1;
    Loop loop = Loop::Again;
    Ease ease;
    TweenTag tag;
    Ref<SceneObject> tie;
    bool isTied = false;
    WhenGone whenGone = WhenGone::Kill;
    std::function<void()> calls[4];
    std::int64_t born = 0;
    bool unscaled = false, playing = true;
    bool isPart = false, begun = false, complete = false, ended = false;

    double Total() const {
        return loops == Tween::Endless ? std::numeric_limits<double>::infinity() : duration * loops;
    }

    void Call(TweenEvent event) const {
        const auto call = calls[static_cast<int>(event)]; // may replace itself
        if (call) Guarded("a tween's callback", call);
    }

    // --- movement

    /// Moves to a point of the time line.
    void MoveTo(double target, bool withCallbacks) {
        if (!begun) {
            begun = true;
            if (motion) motion->Begin();
            if (withCallbacks) Call(TweenEvent::Start);
            if (ended) return;
        }
        if (isSequence)
            MoveLine(target, withCallbacks);
        else if (motion && !motion->IsTargetGone())
            motion->Apply(ShareAt(target));
        if (ended) return;
        position = target;
        if (withCallbacks) Call(TweenEvent::Step);
    }

    float ShareAt(double at) const {
        if (duration <= 0 && loop == Loop::Onward) return static_cast<float>(loops);
        if (duration <= 0) return loop == Loop::BackAndForth && loops % 2 == 0 ? 0 : 1;
        double passed = std::floor(at / duration);
        if (at > 0 && at >= Total()) passed = loops - 1;
        const auto share = static_cast<float>(at / duration - passed);
        const bool onTheWayBack = loop == Loop::BackAndForth && std::fmod(passed, 2) == 1;
        return ease.At(onTheWayBack ? 1 - share : share) + (loop == Loop::Onward ? static_cast<float>(passed) : 0);
    }

    /// Time on the line after the sequence's own ease.
    double LineTime(double inLoop) const {
        return duration > 0 ? duration * ease.At(static_cast<float>(inLoop / duration)) : 0;
    }

    void MoveLine(double target, bool withCallbacks) {
        do {
            const double first = duration > 0 ? std::floor(position / duration) * duration : 0;
            if (first > 0 && position == first) BeginAgain();
            const double next = std::min(target, first + duration);
            RunLine(LineTime(position - first), LineTime(next - first), withCallbacks);
            position = next;
        } while (!ended && position != target);
    }

    void BeginAgain() {
        for (Element& element : elements) {
            element.begun = element.over = false;
            if (element.tween) element.tween->position = 0;
            if (element.tween && element.tween->isSequence) element.tween->BeginAgain();
        }
    }

    /// Runs the elements between two times. Stops at each start and end, so that everything happens in its order.
    void RunLine(double from, double to, bool withCallbacks) {
        double at = from;
        do {
            double next = to;
            for (const Element& element : elements) {
                if (!element.begun && element.start >= at) next = std::min(next, element.start);
                if (element.begun && !element.over && element.End() > at) next = std::min(next, element.End());
            }
            at = next;
            for (std::size_t i = 0; i < elements.size() && !ended; ++i)
                if (!elements[i].over && elements[i].start <= at) RunElement(elements[i], at, withCallbacks);
        } while (!ended && (at < to || StartsAt(at)));
    }

    bool StartsAt(double at) const {
        return std::any_of(elements.begin(), elements.end(), [&](auto& e) { return !e.begun && e.start == at; });
    }

    void RunElement(Element& element, double at, bool withCallbacks) {
        element.begun = true;
        const bool isOver = element.over = at >= element.End();
        if (!element.tween) {
            if (withCallbacks) Guarded("a call in a sequence", element.call);
            return;
        }
        TweenState& tween = *element.tween;
        const double local = (at - element.start - tween.delay) * tween.timeScale;
        if (local < 0 && !isOver) return;
        tween.MoveTo(std::min(local, tween.Total()), withCallbacks);
        if (!isOver) return;
        tween.complete = true;
        if (withCallbacks) tween.Call(TweenEvent::Complete);
    }

    // --- life

    void Advance(double seconds) {
        seconds *= timeScale;
        if (waited < delay) {
            waited += seconds;
            if (waited < delay) return;
            seconds = waited - delay;
        }
        MoveTo(std::min(position + seconds, Total()), true);
        if (!ended && playing && position >= Total()) ReachEnd();
    }

    void ReachEnd() {
        complete = true;
        playing = false;
        Call(TweenEvent::Complete);
        End();
    }

    void End() {
        if (ended) return;
        ended = true;
        playing = false;
        for (std::size_t i = 0; i < elements.size(); ++i)
            if (elements[i].tween) elements[i].tween->End();
        Call(TweenEvent::End);
    }

    void RunToEnd(bool withCallbacks) {
        if (ended || complete || isPart || loops == Tween::Endless) return;
        MoveTo(Total(), withCallbacks);
        if (!ended) ReachEnd();
    }

    /// Releases what the callbacks have captured, which may be a handle of this tween.
    void Release() {
        for (auto& call : calls) call = nullptr;
        for (auto& element : elements)
            if (element.tween) element.tween->Release();
        elements.clear();
        motion.reset();
    }
};

// --- Tween

Tween& Tween::SetEase(Ease ease) {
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
    if (state) state->calls[static_cast<int>(event)] = std::move(call);
    return *this;
}

Tween& Tween::Also(TweenEvent event, std::function<void()> call) {
    if (!state) return *this;
    auto& present = state->calls[static_cast<int>(event)];
    if (!present) return On(event, std::move(call));
    return On(event, [first = std::move(present), then = std::move(call)] {
        first();
        then();
    });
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
double Tween::Position() const { return state ? state->position : 0; }

double Tween::Duration() const { return !state ? 0 : state->loops == Endless ? state->duration : state->Total(); }

// --- Sequence

Sequence& Sequence::Add(double at, const Tween& tween) {
    const auto& part = tween.state;
    if (!state || !part || part->isPart || part->ended || part == state) return *this;
    part->isPart = true;
    if (part->loops == Endless) part->loops = 1;
    state->elements.push_back({at, part, {}});
    state->lastStart = at;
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

Sequence& Sequence::Append(Tween tween) { return state ? Add(state->duration, tween) : *this; }

Sequence& Sequence::Append(std::function<void()> call) {
    return state ? Insert(static_cast<float>(state->duration), std::move(call)) : *this;
}

Sequence& Sequence::AppendPause(float seconds) {
    if (!state) return *this;
    state->lastStart = state->duration;
    state->duration += seconds;
    return *this;
}

Sequence& Sequence::Join(Tween tween) { return state ? Add(state->lastStart, tween) : *this; }

Sequence& Sequence::Join(std::function<void()> call) {
    return state ? Insert(static_cast<float>(state->lastStart), std::move(call)) : *this;
}

// --- Tweens

Tweens::Tweens(const Clock& clock) : clock(clock) {}

Tweens::~Tweens() {
    for (auto& tween : all) tween->Release();
}

std::shared_ptr<TweenState> Tweens::Add(std::unique_ptr<Motion> motion, float seconds) {
    auto state = std::make_shared<TweenState>();
    state->motion = std::move(motion);
    state->duration = std::max(0.0f, seconds);
    state->born = clock.FrameNumber();
    all.push_back(state);
    return state;
}

Tween Tweens::Start(std::unique_ptr<Motion> motion, float seconds) { return Tween(Add(std::move(motion), seconds)); }

Sequence Tweens::NewSequence() {
    auto state = Add(nullptr, 0);
    state->isSequence = true;
    state->ease = Ease::Linear;
    return Sequence(std::move(state));
}

void Tweens::KillAll(const TweenTag& tag) {
    for (std::size_t i = 0; i < all.size(); ++i)
        if (all[i]->tag == tag && !all[i]->isPart) Tween(all[i]).Kill();
}

void Tweens::CompleteAll(const TweenTag& tag) {
    for (std::size_t i = 0; i < all.size(); ++i)
        if (all[i]->tag == tag) Tween(all[i]).Complete();
}

void Tweens::Run() {
    const auto frame = clock.FrameNumber();
    for (std::size_t i = 0, count = all.size(); i < count; ++i) {
        const auto tween = all[i];
        if (tween->ended || tween->isPart) continue;
        if ((tween->isTied && !tween->tie) || (tween->motion && tween->motion->IsTargetGone())) {
            tween->End();
        } else if (tween->isTied && tween->whenGone != WhenGone::Kill && !tween->tie->IsLive()) {
            if (tween->whenGone == WhenGone::CompleteWhenNotLive) tween->RunToEnd(false);
            tween->End();
        } else if (tween->playing && tween->born != frame) {
            try {
                tween->Advance(tween->unscaled ? clock.UnscaledDelta() : clock.Delta());
            } catch (...) {
                Log::Exception("a tween");
                tween->End();
            }
        }
    }
    // Parts are kept by their sequences.
    std::vector<std::shared_ptr<TweenState>> ended;
    std::erase_if(all, [&](std::shared_ptr<TweenState>& tween) {
        if (tween->ended && !tween->isPart) ended.push_back(tween);
        return tween->ended || tween->isPart;
    });
    for (auto& tween : ended) tween->Release();
}

Tween StartTween(std::unique_ptr<Motion> motion, float seconds) {
    return App().tweens.Start(std::move(motion), seconds);
}

Sequence NewSequence() { return App().tweens.NewSequence(); }

Tween CallAfter(float seconds, const Component& owner, std::function<void()> call) {
    // `owner` may be destroyed before its object.
    return StartTween(nullptr, seconds)
        .OnComplete([owner = Ref<Component>(const_cast<Component*>(&owner)), call = std::move(call)] {
            if (owner) call();
        })
        .TieTo(owner.Object());
}

} // namespace Engine
