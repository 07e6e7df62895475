/*
 * Shows the player a possible move after a time without action, or a given move at once. OnUpdate
 * waits for a stable board, then for the timeout, then keeps a hint active until hintEnd; an
 * unstable board sends it back to the first wait. PlayRandomHint and TryPlayHint choose
 * differently, but both go through Play, which collects the hinted views. StopHint ends a hint and
 * sets the next state, so cleaning up happens in one place.
 */
#include "match3/view/board/MoveHintView.h"

#include "base/Find.h"
#include "engine/app/Log.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/GameState.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/TileBuilder.h"
#include "puzzle/game/Game.h"

#include <algorithm>

namespace Puzzle::Match3 {

void MoveHintBoardComponentView::Describe(Base::Fields& f) { FIELDS(f, hintTimeout, countHint, frame); }

// The listed types reverse newAllowBonuses: false with a list allows just those bonuses, true with
// a list allows the others. Random hints obey this filter; TryPlayHint ignores it.
void MoveHintBoardComponentView::SetFilter(bool newAllowEmpty, bool newAllowBonuses,
                                           std::vector<EntityTypeId> newExcept) {
    allowEmpty = newAllowEmpty;
    allowBonuses = newAllowBonuses;
    except = std::move(newExcept);
}

void MoveHintBoardComponentView::OnInit() {
    state = State::WaitForStability;
    SetFilter(true, true, {});
    if (frame) frame->SetViewContext(Context());
}

void MoveHintBoardComponentView::OnBeforeDestroy() {
    StopHint(State::WaitForStability);
    BoardComponentView::OnBeforeDestroy();
}

Time MoveHintBoardComponentView::Now() const { return GetBoard().Game().CurrentTime(); }

void MoveHintBoardComponentView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (!GetBoard().GetComponent<IGameStateBoardComponent>()->IsPlaying()) {
        if (state == State::Active) StopHint(State::WaitForStability);
        return;
    }
    const bool isStable = GetBoard().GetComponent<IStabilityBoardComponent>()->IsStable();
    switch (state) {
    case State::WaitForStability:
        if (!isStable || Rule().IsBlock()) break;
        state = State::WaitForTimeout;
        waitStart = Now();
        break;
    case State::WaitForTimeout:
        // A block holds the hint back but doesn't restart the wait, so a hint can follow as soon
        // as the block ends.
        if (Rule().IsBlock()) break;
        if (!isStable)
            state = State::WaitForStability;
        else if ((Now() - waitStart).FloatSeconds() > hintTimeout)
            PlayRandomHint();
        break;
    case State::Active:
        // A block ends a random hint, but not one chosen through TryPlayHint.
        if (!isStable || (Rule().IsBlock() && !isChosen))
            StopHint(State::WaitForStability);
        else if (Now() >= hintEnd)
            StopHint(State::WaitForTimeout);
        break;
    }
}

bool MoveHintBoardComponentView::MayShow(const MatchHint& hint) const {
    if (hint.IsSimpleSwap) {
        // A simple swap is shown only if the piece to move is of a bonus type; the filter has no
        // say here.
        const ICellObject* piece = hint.FromCell ? hint.FromCell->FindTopObject() : nullptr;
        return piece && Base::Contains(Rule().BonusTypes(), piece->TypeId());
    }
    if (hint.Bonus) {
        return Base::Contains(except, *hint.Bonus) ? !allowBonuses : allowBonuses;
    }
    return allowEmpty || hint.FromCell;
}

void MoveHintBoardComponentView::PlayRandomHint() {
    state = State::Active;
    // If no hint is found, this makes the next update leave the Active state, and StopHint starts
    // a new wait.
    hintEnd = Now();
    auto hints = GetBoard().GetComponent<MatchBoardComponent>()->GetMoveHints(
        MatchHintHalt::Priority, [this](const MatchHint& hint) { return MayShow(hint); });
    if (hints.empty()) { // tries again after the next timeout
        if (Context().IsEditor()) Engine::Log::Error("There aren't any possible moves. Hint can't be played");
        return;
    }
    // The lowest number wins: of the priorities 2, 1 and 1, both hints with 1 stay and one of them
    // is drawn.
    const int best = std::ranges::min(hints, {}, &MatchHint::Priority).Priority;
    std::erase_if(hints, [&](const MatchHint& hint) { return hint.Priority > best; });
    Play(hints[static_cast<std::size_t>(random.Integer(0, static_cast<int>(hints.size())))]);
}

void MoveHintBoardComponentView::TryPlayHint(CellPosition from, CellPosition to,
                                             const std::vector<CellPosition>& preferredPatternCells) {
    auto hints = GetBoard().GetComponent<MatchBoardComponent>()->GetAllMoveHints();
    std::erase_if(hints, [&](const MatchHint& hint) {
        return !(hint.From == from && hint.To == to) && !(hint.From == to && hint.To == from);
    });
    if (hints.empty())
        return Engine::Log::Warning("There isn't possible move " + from.ToString() + " -> " + to.ToString());
    // Takes the hint whose pattern covers the most preferred cells, say 3 rather than 2. On a tie,
    // as with an empty list, the first one wins.
    const MatchHint& best = *std::ranges::max_element(hints, {}, [&](const MatchHint& hint) {
        return std::ranges::count_if(hint.Pattern, [&](CellOffset offset) {
            return Base::Contains(preferredPatternCells, hint.PatternPosition + offset);
        });
    });
    Play(best);
    // Set after Play, which clears it through StopHint.
    isChosen = true;
}

void MoveHintBoardComponentView::Play(const MatchHint& hint) {
    StopHint(State::Active); // ends the previous hint
    // Keeps this value if no cell has a view to play on, so such a hint ends at the next update.
    hintEnd = Now();
    PlayAt(hint.From, hint);
    for (const CellOffset offset : hint.Pattern) PlayAt(hint.PatternPosition + offset, hint);
    if (hint.Pattern.empty()) PlayAt(hint.To, hint);
    // During an active tutorial step the pieces still play the hint, but no frame appears.
    const auto* guide = GetBoard().GetComponent<IGuideBoardComponent>();
    if (!guide || !guide->HasActiveTutorialStep()) ShowFrame(hint);
}

void MoveHintBoardComponentView::PlayAt(CellPosition cell, const MatchHint& hint) {
    const Cell* boardCell = GetBoard().GetCell(cell);
    const auto* mass = boardCell ? boardCell->FindObjectComponent<IMassCellObjectComponent>() : nullptr;
    CellObjectViewBinding* view = mass ? Owner().FindCellObject(*mass->Owner()) : nullptr;
    if (!view) return;
    hintEnd = Now() + view->PlayHint(hint) * countHint;
    hintedViews.push_back(view);
}

void MoveHintBoardComponentView::ShowFrame(const MatchHint& hint) {
    constexpr std::size_t PlainMatch = 3;
    // A pattern of three cells gets no frame. A smaller one frames the two cells of the move, a
    // larger one the whole pattern.
    if (!frame || hint.Pattern.size() == PlainMatch) return;
    std::vector<CellPosition> cells;
    if (hint.Pattern.size() < PlainMatch)
        cells = {hint.From, hint.To};
    else
        for (const CellOffset offset : hint.Pattern) cells.push_back(hint.PatternPosition + offset);
    frame->SetPositions(cells);
    float count = 0;
    for (const Engine::SceneObject* corner : frame->Iterate()) {
        Engine::SceneObject* object = corner->FindDescendant("_glare");
        auto* glare = object ? object->Get<Engine::ParticleEffect>() : nullptr;
        if (!glare) continue;
        // The glares play one after another: with durations of 0.5 the delays are 0, 0.5, 1 and so
        // on. A corner without a glare takes no turn.
        glare->delay = count++ * glare->duration;
        glare->Play();
    }
}

void MoveHintBoardComponentView::StopHint(State next) {
    state = next;
    isChosen = false;
    waitStart = Now();
    // The member is emptied before the views stop, so a nested call would find nothing to stop
    // twice.
    for (const auto& view : std::exchange(hintedViews, {}))
        if (view) view->StopHint();
    if (frame) frame->Clear();
}

} // namespace Puzzle::Match3
