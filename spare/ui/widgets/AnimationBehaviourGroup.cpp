#include "spare/ui/widgets/AnimationBehaviourGroup.h"

namespace Dodi {

void AnimationBehaviourGroup::PlayInternal() {
    StopWaiting();
    completedCount = 0;
    if (elements.empty()) return CallOnComplete();
    for (const Element& element : elements) {
        const auto play = [this, behaviour = element.animationBehaviour] {
            behaviour->Play([this] {
                if (++completedCount == elements.size()) CallOnComplete();
            });
        };
        if (element.delay > 0)
            waiting.push_back(Engine::CallAfter(element.delay, *this, play));
        else
            play();
    }
}

void AnimationBehaviourGroup::StopWaiting() {
    for (Engine::Tween& each : waiting) each.Kill();
    waiting.clear();
}

void AnimationBehaviourGroup::StopInternal() {
    StopWaiting();
    for (const Element& element : elements) element.animationBehaviour->Stop();
}

void AnimationBehaviourGroup::RewindInternal(bool callOnComplete) {
    StopWaiting();
    for (const Element& element : elements) element.animationBehaviour->Rewind(callOnComplete);
}

} // namespace Dodi
