#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"
#include "match3/rules/events/Announcements.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/rules/spawning/Issuance.h"
#include "match3/view/board/BoardComponentView.h"

#include <memory>
#include <optional>
#include <vector>

namespace Engine {
class Text;
}

namespace Puzzle {
class ReleasableLock;
}

// Views of what happens between the preview of the goals and the player's first move.
namespace Puzzle::Match3 {

class IUIElementTransparent;

/// Animation with which the board or a panel moves onto the screen. The x-axes of the curves are seconds.
struct PreGameAnimationData {
    Base::Curve opacityCurve = Base::Curve::Constant(1);
    Base::Curve moveCurve;   // fraction of maxOffset that remains
    Base::Vector3 maxOffset; // start, relative to the final position

    void Describe(Base::Fields& f) { FIELDS(f, opacityCurve, moveCurve, maxOffset); }
};

/// Moves the board and the panels around it onto the screen. A bank and its guards stay in their places. Hints for
/// moves are blocked until the player can make one.
class PreGameAnimationView final : public BoardComponentView<IPreGameAnimationBoardComponent> {
public:
    struct Data {
        PreGameAnimationData board, goals, boosters;
        void Describe(Base::Fields& f) { FIELDS(f, board, goals, boosters); }
    };

    void Describe(Base::Fields& f) override { FIELDS(f, common, bank); }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    struct Entry {
        Engine::Ref<Engine::SceneObject> object;
        Engine::Ref<IUIElementTransparent> panel; // null for the board
        const PreGameAnimationData* data;
        Base::Vector3 finalPosition;
    };
    void ApplyAnimation();
    void Finish();
    void UnblockHints();
    void DetachFromBoard(Engine::SceneObject& object);
    void ReattachToBoard();

    Data common, bank;

    std::vector<Entry> entries; // empty once everything has arrived
    /// Holds the objects that do not move with the board, and stands at the board's final position. `detachedObjects`
    /// lists them with their usual parents.
    Engine::Ref<Engine::SceneObject> fixedRoot;
    std::vector<std::pair<Engine::Ref<Engine::SceneObject>, Engine::Ref<Engine::SceneObject>>> detachedObjects;
    std::optional<float> seconds; // since the movement began; none before
    std::shared_ptr<ReleasableLock> hintsBlocker;
};

/// Announces a duel before play begins.
class PvpEventView final : public BoardComponentView<IPvpEventBoardComponent> {
protected:
    void OnInit() override;
};

/// Shows extra moves at the start of a level: they fly to the counter, and are added there before play begins.
class PersonalRewardView final : public BoardComponentView<IPersonalRewardBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    void ShowMoves(int count);
    void SendAfter(float seconds, std::shared_ptr<const ICommand> command);

    // --- set by designers
    Engine::Ref<Engine::Text> moves; // template of flyingText
    /// Seconds until the moves are added, until play begins, and until a tutorial begins.
    float additionalMovesDelaySeconds = 1.4f, additionalMovesAnimationDurationSeconds = 2,
          additionalMovesAnimationDurationSecondsBeforeGuide = 1.25f;

    Engine::Ref<Engine::Text> flyingText;
    std::vector<Engine::Tween> pendingCommands; // the rules wait for them
};

/// Shows how pieces appear that come from no generator: in a flash, or flying to their cell from where they were made.
class CellObjectIssuanceView final : public BoardComponentView<ICellObjectIssuanceBoardComponent> {
protected:
    void OnInit() override;
};

} // namespace Puzzle::Match3
