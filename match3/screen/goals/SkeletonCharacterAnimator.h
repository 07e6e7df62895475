/*
 * Maps moods to named skeleton animations and skins to clothes, so that callers work with enum
 * values instead of animation names or scene objects.
 */
#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Engine {
class Skeleton;
}

namespace Puzzle::Match3 {

enum class CharacterAnimationState : std::int32_t { Neutral, Sad, Fail, Victory, Cool, VictoryIdle, SadIdle };
ENUM_NAMES(CharacterAnimationState, Neutral, Sad, Fail, Victory, Cool, VictoryIdle, SadIdle);

enum class CharacterSkin : std::uint8_t { Common, Thief };
ENUM_NAMES(CharacterSkin, Common, Thief);

/// Character with an animation for each mood, and clothes for each skin.
class SkeletonCharacterAnimator final : public Engine::Component {
public:
    // Carries the state of the last SetAnimation() call, not the name of the animation that ended.
    Base::Signal<CharacterAnimationState> AnimationCompleted;

    void SetSkin(CharacterSkin skin) const;
    /// Replaces the running animation.
    void SetAnimation(CharacterAnimationState newState, bool isLoop);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    struct SkinEntry {
        CharacterSkin skin = CharacterSkin::Common;
        Engine::Ref<Engine::SceneObject> clothes; // visible only with this skin
        void Describe(Base::Fields& f) { FIELDS(f, skin, clothes); }
    };

    Engine::Ref<Engine::Skeleton> skeleton;
    std::map<CharacterAnimationState, std::string> animations;
    // Several entries may share a skin; their clothes are then shown together. Choosing a skin
    // without an entry hides the clothes of all entries.
    std::vector<SkinEntry> skins;

    // Neutral until the first SetAnimation().
    CharacterAnimationState state = CharacterAnimationState::Neutral;
};

} // namespace Puzzle::Match3
