/*
 * Plays named animations on numbered layers and blends those of one layer into a single pose.
 * AddAnimation() puts an entry into a layer's list, Update() moves its time on and erases it once
 * it is over, and TryGetTransform() sums what remains. The lists are held through a shared
 * pointer, so an attached animator reads and changes the other's own lists.
 */
#include "match3/view/animation/TransformAnimator.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Vector3;

// Once cancelled, only the fade-out counts: an endless animation ends too, and a finite one may
// run past its Duration() to finish its fade.
bool TransformAnimator::Entry::IsOver() const {
    if (isCancelled) return time >= cancelTime + animation->ExitDuration();
    return !endless && time >= Time::Zero + animation->Duration();
}

// A cancelled entry fades linearly: with weight 1 and an exit of 200 ms, strength is 0.75 at 50 ms
// after the cancel, and a scale of 1.2 counts as 1.15. Strength is limited to 0..1 for scale only,
// so a weight of 2 doubles a move but not a scale.
void TransformAnimator::Entry::AddTo(TransformPose& pose) const {
    const TransformPose current = animation->GetTransform(time);
    float strength = weight;
    if (const int exit = animation->ExitDuration().Milliseconds(); isCancelled && exit > 0)
        strength *= 1 - std::clamp(static_cast<float>((time - cancelTime).Milliseconds()) / static_cast<float>(exit),
                                   0.0f, 1.0f);
    pose.translate += current.translate * strength;
    pose.rotate += current.rotate * strength;
    pose.scale = pose.scale * (Vector3::One + (current.scale - Vector3::One) * std::clamp(strength, 0.0f, 1.0f));
}

TransformAnimator::Entry* TransformAnimator::Find(std::string_view name, int layer) const {
    if (layer >= static_cast<int>(layers->size())) return nullptr;
    for (auto& entry : (*layers)[static_cast<std::size_t>(layer)])
        if (entry->name == name) return entry.get();
    return nullptr;
}

void TransformAnimator::AddAnimation(std::string_view name, int layer, Animation animation, AnimationOptions options) {
    const Time firstMoment = options.startTime + DeltaTime::Eps;
    if (Entry* entry = Find(name, layer)) {
        // CopyFrom() shares entries, so a restart here shows in the other animator, too.
        entry->isCancelled = false;
        entry->animation = std::move(animation);
        entry->time = firstMoment;
        return;
    }
    const auto index = static_cast<std::size_t>(layer);
    if (layers->size() <= index) layers->resize(index + 1);
    (*layers)[index].push_back(std::make_shared<Entry>(
        Entry{std::string(name), std::move(animation), firstMoment, {}, options.weight, options.endless}));
}

void TransformAnimator::CancelAnimation(std::string_view name, int layer) {
    Entry* entry = Find(name, layer);
    // A second cancel must not move cancelTime, or the fade would start again.
    if (!entry || entry->isCancelled) return;
    entry->isCancelled = true;
    entry->cancelTime = entry->time;
}

void TransformAnimator::CancelAllAnimations() {
    for (auto& layer : *layers) layer.clear();
}

bool TransformAnimator::IsPlayingAnimation(std::string_view name, int layer) const {
    const Entry* entry = Find(name, layer);
    return entry && !entry->isCancelled;
}

void TransformAnimator::Update(DeltaTime dTime) {
    // The other animator advances the shared lists; doing it here as well would advance them
    // twice.
    if (isAttached) return;
    for (auto& layer : *layers)
        std::erase_if(layer, [&](auto& entry) {
            entry->time += dTime;
            return entry->IsOver();
        });
}

bool TransformAnimator::TryGetTransform(TransformPose& pose, int layer) const {
    pose = {};
    // An entry shared through CopyFrom() may have ended in the other animator's Update() and still
    // be listed here, hence the IsOver() test below.
    if (layer >= static_cast<int>(layers->size()) || (*layers)[static_cast<std::size_t>(layer)].empty()) return false;
    for (auto& entry : (*layers)[static_cast<std::size_t>(layer)])
        if (!entry->IsOver()) entry->AddTo(pose);
    return true;
}

bool TransformAnimator::HasActiveLayers() const {
    return std::ranges::any_of(*layers, [](auto& layer) { return !layer.empty(); });
}

std::vector<int> TransformAnimator::GetActiveLayers() const {
    std::vector<int> active;
    for (std::size_t layer = 0; layer < layers->size(); ++layer)
        if (!(*layers)[layer].empty()) active.push_back(static_cast<int>(layer));
    return active;
}

void TransformAnimator::Attach(TransformAnimator& other) {
    layers = other.layers;
    isAttached = true;
}

void TransformAnimator::Detach() {
    layers = std::make_shared<Layers>();
    isAttached = false;
}

void TransformAnimator::CopyFrom(const TransformAnimator& other) {
    if (layers->size() < other.layers->size()) layers->resize(other.layers->size());
    for (std::size_t layer = 0; layer < other.layers->size(); ++layer) {
        const auto copied = (*other.layers)[layer]; // a copy, because `other` may share this list
        (*layers)[layer].insert((*layers)[layer].end(), copied.begin(), copied.end());
    }
}

} // namespace Puzzle::Match3
