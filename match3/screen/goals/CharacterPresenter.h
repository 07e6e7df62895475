#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "match3/screen/goals/SkeletonCharacterAnimator.h"

#include <memory>

namespace Engine {
class Image;
class Sprite;
} // namespace Engine

namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

/// Character beside the goals who reacts to the level: worries when few moves are left, is proud of great combinations,
/// and cheers or weeps at the end. During tutorials a curtain hides this character, who is also the one that speaks in
/// the tutorial.
class CharacterPresenter final : public Engine::Component {
public:
    /// Starts following a level. If `frameSprite` is null, the frame keeps its picture.
    void Follow(const Board& board, std::shared_ptr<Engine::Sprite> frameSprite);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void SetMood(CharacterAnimationState mood) const { character->SetAnimation(mood, false); }
    /// Plays what follows when the animation of a mood has ended.
    void PlayNextMood(CharacterAnimationState completed) const;
    void FollowMoves(int newMovesLeft);
    void MoveCurtain(bool isDown, float seconds = 0.35f);

    // --- set by designers
    Engine::Ref<SkeletonCharacterAnimator> character;
    Engine::Ref<Engine::Image> frame;
    Engine::Ref<Engine::SceneObject> curtain;
    int numbersMovesFromSad = 4;

    int movesLeft = 0, bombsAfterVictory = 0;
    bool isWin = false, isCurtainDown = false;
    Base::Connections events;
};

} // namespace Puzzle::Match3
