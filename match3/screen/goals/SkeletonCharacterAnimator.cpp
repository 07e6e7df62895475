/*
 * Plays the skeleton animation that is mapped to a state, and passes the skeleton's completion
 * signal on with the state that was set last.
 */
#include "match3/screen/goals/SkeletonCharacterAnimator.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/SceneObject.h"

namespace Puzzle::Match3 {

void SkeletonCharacterAnimator::Describe(Base::Fields& f) { FIELDS(f, skeleton, animations, skins); }

void SkeletonCharacterAnimator::Created() {
    connections += skeleton->AnimationCompleted.Subscribe([this](auto&) { AnimationCompleted.Raise(state); });
}

void SkeletonCharacterAnimator::SetSkin(CharacterSkin skin) const {
    for (const SkinEntry& entry : skins) entry.clothes->SetActive(entry.skin == skin);
}

void SkeletonCharacterAnimator::SetAnimation(CharacterAnimationState newState, bool isLoop) {
    // Stored before the lookup, so AnimationCompleted reports the requested state even if no
    // animation is found for it and nothing new is played.
    state = newState;
    const auto animation = animations.find(state);
    if (animation == animations.end() || !skeleton->Has(animation->second))
        return Engine::Log::Warning(Base::Format("There is no animation for id: {0}", Base::NameOf(state)));
    skeleton->Play(animation->second, 0, isLoop);
}

} // namespace Puzzle::Match3
