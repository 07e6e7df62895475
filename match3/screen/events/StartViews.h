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

/// What the player sees between the goals and his first move.
namespace Puzzle::Match3 {

class IUIElementTransparent;

/// How something comes onto the screen: curves over seconds.
struct PreGameAnimationData {
    Base::Curve opacityCurve = Base::Curve::Constant(1);
    Base::Curve moveCurve;   // the share of the offset that is left
    Base::Vector3 maxOffset; // where it begins, in the units of what it stands in

    void Describe(Base::Fields& f) { FIELDS(f, opacityCurve, moveCurve, maxOffset); }
};

/// The board and the panels around it come onto the screen. A bank and its guards stand there from the beginning. No
/// move is shown before the player can make one.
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
        Engine::Ref<IUIElementTransparent> panel; // none for the board
        const PreGameAnimationData* data;
        Base::Vector3 home;
    };
    void Place();
    void Finish();
    void LetHintsCome();
    void LiftOut(Engine::SceneObject& object);
    void PutBack();

    Data common, bank;

    std::vector<Entry> entries; // until they are there
    /// Holds what does not move with the board, at the place to which that comes; with where each belongs.
    Engine::Ref<Engine::SceneObject> still;
    std::vector<std::pair<Engine::Ref<Engine::SceneObject>, Engine::Ref<Engine::SceneObject>>> lifted;
    std::optional<float> seconds; // since they have set off
    std::shared_ptr<ReleasableLock> holdsHints;
};

/// Announces a duel.
class PvpEventView final : public BoardComponentView<IPvpEventBoardComponent> {
protected:
    void OnInit() override;
};

/// Lets the moves that the player gets fly to their counter, adds them there, and then lets the level begin.
class PersonalRewardView final : public BoardComponentView<IPersonalRewardBoardComponent> {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;

private:
    void ShowMoves(int count);
    void SendAfter(float seconds, std::shared_ptr<const ICommand> command);

    // --- what the designer sets
    Engine::Ref<Engine::Text> moves;
    /// Until the moves are there, and until play or a guide begins.
    float additionalMovesDelaySeconds = 1.4f, additionalMovesAnimationDurationSeconds = 2,
          additionalMovesAnimationDurationSecondsBeforeGuide = 1.25f;

    Engine::Ref<Engine::Text> shown;
    std::vector<Engine::Tween> answers; // to the rules, which wait for them
};

/// Pieces that no spawner has made appear in a flash, or fly to their place from where they were made.
class CellObjectIssuanceView final : public BoardComponentView<ICellObjectIssuanceBoardComponent> {
protected:
    void OnInit() override;
};

} // namespace Puzzle::Match3
