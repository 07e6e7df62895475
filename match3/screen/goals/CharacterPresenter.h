#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

#include <memory>
#include <vector>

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
    /// For another level, whose difficulty has a frame of its own.
    void Follow(const Board& board, std::shared_ptr<Engine::Sprite> frameSprite);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    enum class Mood : std::uint8_t { Neutral, Sad, Fail, Victory, Cool };

    void Feel(Mood newMood);
    void FollowMoves(int newMovesLeft);
    void DrawCurtain(bool isDown, float seconds);

    // --- what the designer sets
    Engine::Ref<Engine::Image> face, frame;
    Engine::Ref<Engine::SceneObject> curtain;
    std::vector<std::shared_ptr<Engine::Sprite>> faces; // by mood
    int numbersMovesFromSad = 4;
    float coolSeconds = 2, curtainSeconds = 0.35f;

    Mood mood = Mood::Neutral;
    float time = 0; // since it has changed
    int movesLeft = 0, bombsAfterVictory = 0;
    bool isWin = false, isCurtainDown = false;
    Base::Connections events;
};

} // namespace Puzzle::Match3
