#pragma once

#include "match3/rules/events/Announcements.h"
#include "match3/rules/finish/PreGame.h"
#include "match3/rules/spawning/Issuance.h"
#include "match3/view/board/BoardComponentView.h"

namespace Engine {
class Text;
}

/// What the player sees between the goals and his first move.
namespace Puzzle::Match3 {

class IUIElementHideable;

/// The board and the panels around it come onto the screen.
class PreGameAnimationView final : public BoardComponentView<IPreGameAnimationBoardComponent> {
public:
    void Describe(Base::Fields& f) override { f("offset", offset)("seconds", seconds); }

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    void OnBoardPlaced();
    void ComeIn();
    void Finish();

    Base::Vector3 offset{0, -16, 0}; // of the board before, in cells
    float seconds = 0.55f;

    Base::Vector3 home;
    bool isAway = false;
    std::vector<Engine::Ref<IUIElementHideable>> panels;
};

/// Announces a duel.
class PvpEventView final : public BoardComponentView<IPvpEventBoardComponent> {
protected:
    void OnInit() override;
};

/// Lets the moves that the player gets fly to their counter.
class PersonalRewardView final : public BoardComponentView<IPersonalRewardBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    void ShowMoves(int count);

    Engine::Ref<Engine::Text> moves, shown;
};

/// Pieces that no spawner has made appear in a flash, or fly to their place from where they were made.
class CellObjectIssuanceView final : public BoardComponentView<ICellObjectIssuanceBoardComponent> {
protected:
    void OnInit() override;
};

} // namespace Puzzle::Match3
