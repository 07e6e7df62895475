#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

class BoardViewBinding;

/// The view of a level's game, and its clock: each frame becomes a few steps of whole milliseconds. In each of them the
/// game moves on first, and then all views by the same time.
class GameViewBinding : public ViewOf<Game> {
public:
    BoardViewBinding& Board() const { return *boardView; }
    bool Updatable() const override { return true; }

    /// Takes the time of a frame. What it has no room for is carried on, up to a limit: after a hitch the game is late
    /// for good.
    void Advance(double seconds);

protected:
    /// Makes the view of the board, somewhere below this object. Asked once.
    virtual BoardViewBinding& ConstructBoardView() = 0;

    void OnFirstInit() override { boardView = &ConstructBoardView(); }
    void OnInit() override;
    void OnAfterInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    void Update() override;

private:
    Engine::Ref<BoardViewBinding> boardView;
    double timeTotal = 0, lastUpdateTime = 0; // milliseconds of frames that came in, and that were handed out
    int carried = 0;                          // from the last frame, in milliseconds; may be below 0
};

} // namespace Puzzle::Match3
