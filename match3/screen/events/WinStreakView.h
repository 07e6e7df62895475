#pragma once

#include "match3/rules/events/WinStreak.h"
#include "match3/screen/finish/CellFlights.h"
#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/board/BoardComponentView.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

/// Box with the special pieces of the win streak. The box appears from below the screen, the pieces fly to their
/// cells, and the box disappears again.
class WinStreakView final : public BoardComponentView<IWinStreakBoardComponent> {
public:
    /// For designers: repeats the animation with which the box appears, with the first picture of `looks`.
    void PlayAnimation();

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    void Prepare(const IWinStreakBoardComponent::Pieces& bonusPieces, int level);
    void ShowBox();
    /// Hides the pieces on the box, for the time in which the box moves.
    void HidePieces() const;
    Animation MakeAppearance() const;
    void MoveBox(Animation animation);
    void SendPiece(const Cell& cell, int index, DeltaTime duration);
    CellFlights::Steps MakeFlightSteps(Base::Vector3 from, float size, const Cell& cell) const;
    void PlayLanding(const ICellObject& piece) const;
    void HideBox();
    void Clear();
    /// Returns the middle of the screen's lower edge, in the space of this object.
    Base::Vector3 ScreenBottom() const;

    // --- set by designers
    Engine::Ref<Engine::SceneObject> box;
    Engine::Ref<Engine::Text> levelText; // level of the streak, on the box
    Engine::Ref<Engine::SpriteRenderer> front;
    std::vector<std::shared_ptr<Engine::Sprite>> looks; // pictures of `front`, by level of the streak
    Engine::Ref<Engine::SpriteRenderer> piece;
    Engine::Ref<Engine::SceneObject> arrival;               // effect of the appearing box
    float staysSeconds = 1.1f;                              // seconds from SpawnEnd of the rules until the box leaves
    Base::Vector3 flyToPositionOffset{0, 2, 0};             // from its cell to the point where a piece drops
    int delaySpawnVfxMs = 100, delayEnableBoostersMs = 500; // since the box began to appear
    Base::Vector3 place{0, 1.7f, 0};                        // of the box, from the lower edge of the screen
    Base::Vector3 pieceOffset{0, 0.9f, 0};                  // of the middle piece, from the box
    float bonusXShift = 0.4f;                               // distance between two pieces
    int bonusXMaxCount = 3; // places for pieces: middle, left, right; further ones stand behind one of these

    std::vector<Engine::Ref<Engine::SceneObject>> pieces; // on the box; null once a piece has left
    CellFlights flights;
    Animation boxMove; // null while the box stands still
    Time boxTime;
};

} // namespace Puzzle::Match3
