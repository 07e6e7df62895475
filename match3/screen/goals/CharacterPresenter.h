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

/// Somebody beside the goals who shares the player's luck: worries when few moves are left, is proud of great
/// combinations, and cheers or weeps in the end. While a guide is on the screen a curtain hides her window: it is she
/// who speaks there.
class CharacterPresenter final : public Engine::Component {
public:
    /// For another level. Without a picture the frame stays as it is.
    void Follow(const Board& board, std::shared_ptr<Engine::Sprite> frameSprite);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Feel(CharacterAnimationState mood) const { character->SetAnimation(mood, false); }
    /// What follows when she has shown a mood.
    void GoOn(CharacterAnimationState shown) const;
    void FollowMoves(int newMovesLeft);
    void DrawCurtain(bool isDown, float seconds = 0.35f);

    // --- what the designer sets
    Engine::Ref<SkeletonCharacterAnimator> character;
    Engine::Ref<Engine::Image> frame;
    Engine::Ref<Engine::SceneObject> curtain;
    int numbersMovesFromSad = 4;

    int movesLeft = 0, bombsAfterVictory = 0;
    bool isWin = false, isCurtainDown = false;
    Base::Connections events;
};

} // namespace Puzzle::Match3
