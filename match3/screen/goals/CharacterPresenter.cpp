/*
 * Chooses the animation of a character from what happens on the board. Follow subscribes to the
 * moves, the pieces, the tutorial and the end of the level, and each of these sets a mood
 * directly. When an animation ends, PlayNextMood picks the one that follows, using `isWin` and
 * `movesLeft` as they are at that time. The curtain is moved independently of the moods.
 */
#include "match3/screen/goals/CharacterPresenter.h"

#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Combos.h"
#include "puzzle/board/Board.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

using enum CharacterAnimationState;

void CharacterPresenter::Describe(Base::Fields& f) { FIELDS(f, character, frame, numbersMovesFromSad, curtain); }

void CharacterPresenter::Created() {
    // This connection belongs to the character and is kept for all levels, unlike those in
    // `events`, which Follow replaces.
    connections +=
        character->AnimationCompleted.Subscribe([this](CharacterAnimationState completed) { PlayNextMood(completed); });
}

// Drops the connections to the former board before anything else, so that its events cannot change
// the state of the new level. The board must have a component for the objectives; the guide and
// the finish sequence are optional.
void CharacterPresenter::Follow(const Board& board, std::shared_ptr<Engine::Sprite> frameSprite) {
    if (frameSprite) frame->SetSprite(std::move(frameSprite));
    events.Clear();
    isWin = false;
    bombsAfterVictory = 0;
    SetMood(Neutral);

    const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (const ILevelObjective* moves = objectives->UserActionObjective()) {
        movesLeft = moves->Progress();
        events += moves->Updated.Subscribe(
            [this](const ILevelObjective& objective, auto*) { FollowMoves(objective.Progress()); });
    }
    events += board.CellObjectObserverAdded.Subscribe([this](const ICellObject& piece) {
        constexpr std::string_view greatCombinations[] = {DoubleColorlessBombCellObjectData::Name,
                                                          BombRocketCellObjectData::Name,
                                                          ColorlessSeekerCargoBombCellObjectData::Name};
        if (std::ranges::find(greatCombinations, piece.TypeId().Id) != std::end(greatCombinations)) SetMood(Cool);
        // Whether the lightning comes from a fusion is asked only just before it starts, not when
        // the piece is added.
        if (const auto* lightning = dynamic_cast<const IColorLightningCellObject*>(&piece))
            events += lightning->BeforeStart.Subscribe([this, lightning] {
                if (lightning->IsFusionBonus()) SetMood(Cool);
            });
    });
    events += board.CellObjectObserverDestroyed.Subscribe([this](const ICellObject& piece) {
        constexpr int BombsToCelebrate = 4;
        const bool isBomb = piece.TypeId().Id == ColorlessBombCellObjectData::Name;
        // Counts only bombs destroyed after the win. The comparison with == lets the fourth one
        // trigger the mood, and the fifth and later ones do nothing.
        if (isWin && isBomb && ++bombsAfterVictory == BombsToCelebrate) SetMood(Cool);
    });
    const auto* guide = board.GetComponent<IGuideBoardComponent>();
    // A duration of 0 applies the state even if the curtain is already recorded as being there, so
    // a new level starts with the right picture.
    MoveCurtain(guide && guide->HasActiveTutorialStep(), 0);
    if (guide) {
        events += guide->ActivateGuideStep.Subscribe([this](auto&) { MoveCurtain(true); });
        events += guide->TutorialFinished.Subscribe([this] { MoveCurtain(false); });
    }
    const auto* finish = board.GetComponent<ILevelFinishSequenceBoardComponent>();
    if (!finish) return;
    events += finish->RewardPredicted.Subscribe([this](auto&) {
        isWin = true;
        SetMood(Victory);
    });
    events += finish->SequenceFinished.Subscribe([this] { SetMood(Neutral); });
    events += finish->ShowOutOfMovesPanel.Subscribe([this] { SetMood(Fail); });
    events += finish->ShowLoseWithoutContinuePanel.Subscribe([this] { SetMood(Fail); });
    events += finish->PlayContinues.Subscribe([this](int) { SetMood(Neutral); });
}

void CharacterPresenter::MoveCurtain(bool isDown, float seconds) {
    // Repeated steps of a tutorial ask for a curtain that is already down; without this check, it
    // would fall again at each step.
    if (std::exchange(isCurtainDown, isDown) == isDown && seconds > 0) return;
    // A movement still under way in the other direction would work against the new one.
    Engine::App().tweens.KillAll(*curtain);
    const Engine::Ease ease = isDown ? Engine::Ease::OutBounce : Engine::Ease::InOutQuad;
    // The curtain covers the character only when it is fully down, so the character has to be
    // visible during the movement both ways.
    character->Object().SetActive(true);
    Engine::ScaleAxisTo(*curtain, 1, isDown ? 1.0f : 0.0f, seconds)
        .SetEase(ease)
        .SetTag(*curtain)
        .OnComplete([this, isDown] { character->Object().SetActive(!isDown); }); // no animation behind the curtain
}

// The mood changes only when the number falls to the limit. With a limit of 4, going from 5 to 4
// makes the character sad, while 4 to 3 does not repeat it, and neither does a rise from 2 to 4
// through extra moves.
void CharacterPresenter::FollowMoves(int newMovesLeft) {
    const bool isLess = newMovesLeft < std::exchange(movesLeft, newMovesLeft);
    if (isLess && movesLeft == numbersMovesFromSad && !isWin) SetMood(Sad);
}

void CharacterPresenter::PlayNextMood(CharacterAnimationState completed) const {
    switch (completed) {
    case Neutral: return SetMood(Neutral);
    // Failure has no successor; the next mood comes from an event, such as the continuation of
    // play.
    case Fail: return;
    // Pride interrupts another mood, so the way back depends on the level: after a win to the
    // victory loop, with 5 moves and a limit of 4 to neutral, with 4 or fewer to the sad loop.
    case Cool: return SetMood(isWin ? VictoryIdle : movesLeft > numbersMovesFromSad ? Neutral : SadIdle);
    case Victory:
    case VictoryIdle: return SetMood(VictoryIdle);
    case Sad:
    case SadIdle: return SetMood(SadIdle);
    }
}

} // namespace Puzzle::Match3
