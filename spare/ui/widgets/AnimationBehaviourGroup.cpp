/*
 * Starts each element at once or after its delay, and counts completions until all have finished.
 * Playing, stopping and rewinding first kill the pending starts, which would otherwise set off
 * elements later on.
 */
#include "spare/ui/widgets/AnimationBehaviourGroup.h"

namespace Dodi {

void AnimationBehaviourGroup::PlayInternal() {
    CancelDelayedStarts();
    completedCount = 0;
    if (elements.empty()) return CallOnComplete();
    for (const Element& element : elements) {
        const auto play = [this, behaviour = element.animationBehaviour] {
            behaviour->Play([this] {
                // Compared with all elements, not just the started ones: if the first of three
                // finishes at once, the count is 1 and the group goes on.
                if (++completedCount == elements.size()) CallOnComplete();
            });
        };
        if (element.delay > 0)
            delayedStarts.push_back(Engine::CallAfter(element.delay, *this, play));
        else
            play();
    }
}

void AnimationBehaviourGroup::CancelDelayedStarts() {
    for (Engine::Tween& start : delayedStarts) start.Kill();
    delayedStarts.clear();
}

void AnimationBehaviourGroup::StopInternal() {
    CancelDelayedStarts();
    for (const Element& element : elements) element.animationBehaviour->Stop();
}

void AnimationBehaviourGroup::RewindInternal(bool callOnComplete) {
    CancelDelayedStarts();
    for (const Element& element : elements) element.animationBehaviour->Rewind(callOnComplete);
}

} // namespace Dodi
