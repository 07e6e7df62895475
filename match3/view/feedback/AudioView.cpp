/*
 * Turns signals of the rules into named moments that the feedback object plays. All the wiring is
 * done once in OnInit(): first the components of the board, then the events of the game, and
 * finally the sound of the start. A component that the board lacks is skipped, and its moments
 * stay silent. The handlers hold a plain pointer to the feedback object, so it has to live as long
 * as the subscriptions in `modelEvents`.
 */
#include "match3/view/feedback/AudioView.h"

#include "match3/rules/boosters/Hammers.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/events/WinStreak.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/MatchDamage.h"
#include "match3/rules/matching/Reshuffle.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/spawning/Issuance.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/feedback/Feedback.h"

#include <map>
#include <utility>

namespace Puzzle::Match3 {

void AudioView::OnInit() {
    auto* const feedback = Context().GetCustomObject<IFeedback>();
    // Without feedback nothing is subscribed, so the handlers needn't check the pointer.
    if (!feedback) return;
    // The handler accepts and ignores any arguments, so one helper fits signals of different
    // types. It copies both pointers, because it outlives this function; `moment` must therefore
    // be a string literal or live equally long.
    const auto playOn = [&](auto& signal, const char* moment) {
        modelEvents += signal.Subscribe([=](auto&&...) { feedback->Play(moment); });
    };
    const Board& board = GetBoard();
    if (const auto* match = board.GetComponent<MatchBoardComponent>()) {
        playOn(match->Matched, "Matched");
        // The type of the new bonus is passed too, so each kind can have its own sound.
        modelEvents += match->BonusCreated.Subscribe([feedback](const MatchDamageCustomData& bonusMatch) {
            feedback->Play(bonusMatch.BonusObserver()->TypeId(), "Merge");
        });
    }
    if (const auto* issuance = board.GetComponent<ICellObjectIssuanceBoardComponent>())
        modelEvents += issuance->CellObjectSpawnedObserver.Subscribe(
            [feedback](const ICellObject& piece) { feedback->Play(piece.TypeId(), "Merge given"); });
    if (const auto* hammer = board.GetComponent<IHammerBoosterBoardComponent>())
        playOn(hammer->BoosterActivated, "HammerUsed");
    if (const auto* row = board.GetComponent<IHorizontalBoosterBoardComponent>())
        playOn(row->Activated, "HorizontalBoosterUsed");
    if (const auto* column = board.GetComponent<IVerticalBoosterBoardComponent>())
        playOn(column->Activated, "VerticalBoosterUsed");
    if (const auto* jesterCap = board.GetComponent<IJesterCapBoosterBoardComponent>())
        playOn(jesterCap->Activated, "JesterCapUsed");
    if (const auto* stock = board.GetComponent<IMetaGameBoardComponent>())
        modelEvents += stock->BoosterCountChanged.Subscribe(
            [feedback, counts = std::map<InGameBoosterType, int>()](InGameBoosterType type, int count) mutable {
                // The map lives in the handler and remembers the last count of each type. A first
                // count of 3 is only stored, another 3 changes nothing, and a 2 then plays the
                // sound.
                const auto [last, isFirst] = counts.try_emplace(type, count); // all counts are set as the level begins
                if (!isFirst && std::exchange(last->second, count) != count) feedback->Play("BoosterCounterUpdated");
            });
    if (const auto* streak = board.GetComponent<IWinStreakBoardComponent>()) {
        playOn(streak->BeforeFly, "WinStreakTrailSpawned");
        playOn(streak->AfterFly, "BoosterPlaced");
    }
    if (const auto* reshuffle = board.GetComponent<PatternBasedReshuffle>())
        playOn(reshuffle->Shuffled, "AutoReshuffle");
    if (const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>())
        for (const ILevelObjective* objective : objectives->ObjectivesToWin())
            modelEvents += objective->Updated.Subscribe([feedback](const ILevelObjective& updated, auto*) {
                // Updates that leave the objective unfinished are silent.
                if (updated.State() == ObjectiveState::Completed) feedback->Play("ObjectiveComplete");
            });
    // These events come from the game rather than from a component, so there is nothing to look up
    // or skip.
    const EventBus& events = board.Game().EventBus();
    modelEvents += events.Subscribe<SwipeEvent>([feedback](const SwipeEvent& swipe) {
        // An ordinary swipe makes no sound here, only the one that swaps the pieces back.
        if (swipe.IsReverse) feedback->Play("SwapUndone");
    });
    modelEvents += events.Subscribe<BoosterSelectedEvent>([feedback](const BoosterSelectedEvent& selected) {
        // The event also arrives with nothing selected, which stays silent.
        if (selected.HasSelected()) feedback->Play("BoosterInHand");
    });
    modelEvents += events.Subscribe<BoosterApplyEvent>([feedback](const BoosterApplyEvent& tried) {
        // Separate from the `Activated` signals above, which have moments of their own. Other
        // boosters are ignored here.
        if (tried.GameBoosterType == InGameBoosterType::Horizontal) feedback->Play("HorizontalBoosterTried");
        if (tried.GameBoosterType == InGameBoosterType::Vertical) feedback->Play("VerticalBoosterTried");
    });
    // Played directly, not in answer to a signal, each time the view is initialised with feedback.
    feedback->Play("LevelStart");
}

} // namespace Puzzle::Match3
