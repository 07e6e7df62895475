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
    connections += character->AnimationCompleted.Subscribe([this](CharacterAnimationState shown) { GoOn(shown); });
}

void CharacterPresenter::Follow(const Board& board, std::shared_ptr<Engine::Sprite> frameSprite) {
    if (frameSprite) frame->SetSprite(std::move(frameSprite));
    events.Clear();
    isWin = false;
    bombsAfterVictory = 0;
    Feel(Neutral);

    const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (const ILevelObjective* moves = objectives->UserActionObjective()) {
        movesLeft = moves->Progress();
        events +=
            moves->Updated.Subscribe([this](const ILevelObjective& left, auto*) { FollowMoves(left.Progress()); });
    }
    events += board.CellObjectObserverAdded.Subscribe([this](const ICellObject& piece) {
        constexpr std::string_view great[] = {DoubleColorlessBombCellObjectData::Name, BombRocketCellObjectData::Name,
                                              ColorlessSeekerCargoBombCellObjectData::Name};
        if (std::ranges::find(great, piece.TypeId().Id) != std::end(great)) Feel(Cool);
        if (const auto* lightning = dynamic_cast<const IColorLightningCellObject*>(&piece))
            events += lightning->BeforeStart.Subscribe([this, lightning] {
                if (lightning->IsFusionBonus()) Feel(Cool);
            });
    });
    events += board.CellObjectObserverDestroyed.Subscribe([this](const ICellObject& piece) {
        constexpr int Many = 4;
        const bool isBomb = piece.TypeId().Id == ColorlessBombCellObjectData::Name;
        if (isWin && isBomb && ++bombsAfterVictory == Many) Feel(Cool);
    });
    const auto* guide = board.GetComponent<IGuideBoardComponent>();
    DrawCurtain(guide && guide->HasActiveTutorialStep(), 0);
    if (guide) {
        events += guide->ActivateGuideStep.Subscribe([this](auto&) { DrawCurtain(true); });
        events += guide->TutorialFinished.Subscribe([this] { DrawCurtain(false); });
    }
    const auto* finish = board.GetComponent<ILevelFinishSequenceBoardComponent>();
    if (!finish) return;
    events += finish->RewardPredicted.Subscribe([this](auto&) {
        isWin = true;
        Feel(Victory);
    });
    events += finish->SequenceFinished.Subscribe([this] { Feel(Neutral); });
    events += finish->ShowOutOfMovesPanel.Subscribe([this] { Feel(Fail); });
    events += finish->ShowLoseWithoutContinuePanel.Subscribe([this] { Feel(Fail); });
    events += finish->PlayContinues.Subscribe([this](int) { Feel(Neutral); });
}

void CharacterPresenter::DrawCurtain(bool isDown, float seconds) {
    if (std::exchange(isCurtainDown, isDown) == isDown && seconds > 0) return;
    Engine::App().tweens.KillAll(*curtain);
    const Engine::Ease ease = isDown ? Engine::Ease::OutBounce : Engine::Ease::InOutQuad;
    character->Object().SetActive(true);
    Engine::ScaleAxisTo(*curtain, 1, isDown ? 1.0f : 0.0f, seconds)
        .SetEase(ease)
        .SetTag(*curtain)
        .OnComplete([this, isDown] { character->Object().SetActive(!isDown); }); // no animation behind the curtain
}

void CharacterPresenter::FollowMoves(int newMovesLeft) {
    const bool isLess = newMovesLeft < std::exchange(movesLeft, newMovesLeft);
    if (isLess && movesLeft == numbersMovesFromSad && !isWin) Feel(Sad);
}

void CharacterPresenter::GoOn(CharacterAnimationState shown) const {
    switch (shown) {
    case Neutral: return Feel(Neutral);
    case Fail: return;
    case Cool: return Feel(isWin ? VictoryIdle : movesLeft > numbersMovesFromSad ? Neutral : SadIdle);
    case Victory:
    case VictoryIdle: return Feel(VictoryIdle);
    case Sad:
    case SadIdle: return Feel(SadIdle);
    }
}

} // namespace Puzzle::Match3
