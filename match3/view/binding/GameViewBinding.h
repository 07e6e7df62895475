#pragma once

#include "match3/view/binding/ViewBinding.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

class BoardViewBinding;

/// View of a level's game, and its clock: divides each frame into a few steps of whole milliseconds. Each step first
/// updates the game, then all views.
class GameViewBinding : public ViewOf<Game> {
public:
    BoardViewBinding& Board() const { return *boardView; }
    bool Updatable() const override { return true; }

    /// Advances the game by the time of a frame. Time that is left after the last step is added to the next frame, and
    /// subtracted again from the frame after that: the game doesn't catch up after a hitch.
    void Advance(double seconds);

protected:
    /// Creates the view of the board below this object. Called once.
    virtual BoardViewBinding& ConstructBoardView() = 0;

    void OnFirstInit() override { boardView = &ConstructBoardView(); }
    void OnInit() override;
    void OnAfterInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    void Update() override;

private:
    Engine::Ref<BoardViewBinding> boardView;
    double timeTotal = 0, lastUpdateTime = 0; // in milliseconds: sum of all frames, and the part already used
    int carried = 0;                          // milliseconds left over from the last frame; may be below 0
};

} // namespace Puzzle::Match3
