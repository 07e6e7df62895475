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

/// A box comes up from below the screen with the pieces of the streak. They fly to their cells, and it goes.
class WinStreakView final : public BoardComponentView<IWinStreakBoardComponent> {
public:
    /// For designers: the box with its first look comes, again and again.
    void PlayAnimation();

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    void Prepare(const IWinStreakBoardComponent::Pieces& pieces, int level);
    void ComeIn();
    /// Those that are on the box: it comes and goes without them.
    void HidePieces() const;
    Animation BoxComing() const;
    void MoveBox(Animation by);
    void Send(const Cell& cell, int index, DeltaTime duration);
    CellFlights::Steps WayOf(Base::Vector3 from, float size, const Cell& cell) const;
    void Land(const ICellObject& piece) const;
    void GoOut();
    void Clear();
    /// Of the middle of the screen's lower edge.
    Base::Vector3 ScreenBottom() const;

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> box;
    Engine::Ref<Engine::Text> levelText; // on the box
    Engine::Ref<Engine::SpriteRenderer> front;
    std::vector<std::shared_ptr<Engine::Sprite>> looks; // of its front, by level of the streak
    Engine::Ref<Engine::SpriteRenderer> piece;
    Engine::Ref<Engine::SceneObject> arrival;               // an effect
    float staysSeconds = 1.1f;                              // after the last piece has set off
    Base::Vector3 flyToPositionOffset{0, 2, 0};             // from its cell, to where a piece flies before it drops
    int delaySpawnVfxMs = 100, delayEnableBoostersMs = 500; // from when it begins to come
    Base::Vector3 place{0, 1.7f, 0};                        // of the box, from the edge of the screen
    Base::Vector3 pieceOffset{0, 0.9f, 0};                  // of the middle piece, from the box
    float bonusXShift = 0.4f;                               // from one place to the next
    int bonusXMaxCount = 3; // one in the middle, the next left of it, then right; more stand before one of these

    std::vector<Engine::Ref<Engine::SceneObject>> pieces; // on the box, by index
    CellFlights flights;
    Animation boxMove; // null: it stands
    Time boxTime;
};

} // namespace Puzzle::Match3
