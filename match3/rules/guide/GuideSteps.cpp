/*
 * Turns the stored steps of a guide into running ones and decides for each kind what the player
 * may touch and what ends it. The table `Kinds` links a kind's id to a factory, which checks the
 * class of the record and builds the step with its cells. `Prepare` subscribes to events and
 * selects a booster where needed, `ActivateStep` sets the filters, and `Dispose` drops the
 * subscriptions before it undoes the rest. Steps about special pieces differ: they search the
 * board when it comes to rest, fill in their own cells, and then report to the guide.
 */
#include "match3/rules/guide/GuideSteps.h"

#include "base/Find.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/GameState.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

using enum GuideStepFinishEventType;
using enum InGameBoosterType;

FixedVector2 PointAt(CellPosition cell) { return {cell.X, cell.Y}; }

/// Asks for a move, or only for a click.
class Match3GuideStepProcessor final : public GuideStepProcessor {
public:
    using GuideStepProcessor::GuideStepProcessor;

    // The cells decide: without swap and tap cells, a click ends the step. With one of the two
    // lists filled, its own event does, and with both, the two flags are joined.
    GuideStepFinishEventType FinishCondition() const override {
        if (cells.SwapPositions.empty() && cells.TapPositions.empty()) return Click;
        return (cells.SwapPositions.empty() ? Undefined : Swap) | (cells.TapPositions.empty() ? Undefined : DoubleTap);
    }
    void ActivateStep() override {
        if (cells.IsUseSpecialTarget) AimAtSpecialTargets();
        guide.SetSelectionFilters(AllowedCells(cells.SwapPositions), AllowedCells(cells.TapPositions));
    }
    bool CanBeDone() override {
        // While pieces move, possible moves are not known yet.
        if (FinishCondition() == Click || !GetBoard().GetComponent<IStabilityBoardComponent>()->IsStable()) return true;
        // A hint that starts and ends in the same cell is a tap. For example, a hint from (2,3) to
        // (2,3) is compared with the tap cells, one from (2,3) to (3,3) with the swap cells.
        const auto isAskedFor = [this](const MatchHint& move) {
            const auto& asked = move.From == move.To ? cells.TapPositions : cells.SwapPositions;
            const auto& allowed = AllowedCells(asked);
            // `asked` has to be checked besides `allowed`: in a free tutorial `allowed` holds the
            // highlighted cells, so a possible tap would otherwise satisfy a step that shows just
            // a swap.
            return !asked.empty() && Base::Contains(allowed, PointAt(move.From)) &&
                   Base::Contains(allowed, PointAt(move.To));
        };
        return std::ranges::any_of(GetBoard().GetComponent<MatchBoardComponent>()->GetAllMoveHints(), isAskedFor);
    }

private:
    /// Returns the cells that the player can use. `moveCells` are the cells of the move that is shown.
    const std::vector<FixedVector2>& AllowedCells(const std::vector<FixedVector2>& moveCells) const {
        // A free tutorial opens the highlighted cells for swaps and taps alike, while a hard one
        // opens just the cells of the shown move. `CanBeDone` uses the same rule as the filters,
        // so it judges a move by the cells that the player will get.
        return cells.IsHardTutorial ? moveCells : cells.SelectionPositions;
    }
    void AimAtSpecialTargets() const {
        constexpr int candidateCount = 20;
        constexpr std::size_t maxCount = 5;
        auto* targets = GetBoard().GetComponent<ITargetsManagerBoardComponent>();
        // Without this component there is nothing to aim, and the step goes on as usual.
        if (!targets) return;
        auto chosenCells = targets->GetPrioritizedTargetsList(candidateCount, {}, false);
        std::erase_if(chosenCells, [&](CellPosition cell) {
            const auto* chip = GetBoard().GetCell(cell)->GetFirstObject<IChipCellObject>();
            return !chip || chip->Color() != Color(ColorEnum::Violet);
        });
        // The list is cut before it is shuffled, so the first five violet candidates stay and just
        // their order becomes random. Of 7 violet chips, the last two are dropped; of 3, none is.
        chosenCells.resize(std::min(chosenCells.size(), maxCount));
        GetBoard().Game().RandomShuffle(chosenCells);
        targets->CustomPriorityList = std::move(chosenCells);
        targets->UseCustomPriorityList = true;
    }
};

// --- boosters

/// Asks the player to select a booster, which is free for them. If the player deselects one instead, the next step
/// selects the right one.
class BoosterGuideStepProcessor : public GuideStepProcessor {
public:
    using GuideStepProcessor::GuideStepProcessor;

    // The handler ignores which booster was chosen, so a deselection ends the step too. It passes
    // true, so the next step starts without waiting for the board to rest.
    void Prepare() override {
        connections += boosters.BoosterSelected.Subscribe([this](auto) { StepFinished.Raise(true); });
    }
    void ActivateStep() override { boosters.SetInfinityBooster({BoosterType()}); }

protected:
    // Initialised through `guide`, which the base class has set by then. The board must have this
    // component when the step is built, as the pointer is dereferenced at once.
    IInGameBoostersBoardComponent& boosters = *GetBoard().GetComponent<IInGameBoostersBoardComponent>();
};

/// Asks the player to use the booster. It can't be deselected before.
class BoosterApplyGuideStepProcessor : public BoosterGuideStepProcessor {
public:
    using BoosterGuideStepProcessor::BoosterGuideStepProcessor;

    // One usable cell is enough. Positions without a cell and inactive cells don't count, and the
    // step can't be done if no others are left.
    bool CanBeDone() override {
        return std::ranges::any_of(cells.SelectionPositions, [this](FixedVector2 position) {
            const Cell* cell = GetBoard().GetCell(ToCell(position));
            return cell && cell->IsActive();
        });
    }
    // Doesn't call the base version, because its handler would end the step on the selection
    // below. Here the step ends when the booster is activated.
    void Prepare() override {
        connections += boosters.BoosterActivated.Subscribe([this](auto) { Finish(); });
        boosters.SelectBooster({BoosterType()});
        if (BoosterType() == Single) boosters.SetDisabledBoosterView(Single);
        boosters.DisableResetBooster();
    }
    // These boosters are used with a tap, so the cells go into the second filter. The glove's step
    // passes its cells as the first one, for swaps.
    void ActivateStep() override { guide.SetSelectionFilters({}, cells.SelectionPositions); }
    // The subscriptions go first, so that the deselection below can't reach this step's handlers.
    // The ban on deselecting is lifted here as well, in case the step ends without `Finish`.
    void Dispose() override {
        GuideStepProcessor::Dispose();
        boosters.EnableResetBooster();
        boosters.SelectBooster({});
    }

protected:
    // Passes false if another booster step follows, so that it waits for the board to rest. With
    // "BoosterAoe" next, `forceFinish` is false; with "Goal" next, it is true.
    void Finish() {
        boosters.EnableResetBooster();
        StepFinished.Raise(!IsBeforeBoosterStep());
    }
    /// Whether the next step is about a booster, too. That step can't begin before the present booster is finished.
    bool IsBeforeBoosterStep() const { return guide.NextGuideId().starts_with("Booster"); }
};

/// Asks the player to use the booster that shuffles, which they have to confirm.
class BoosterShuffleApplyGuideStepProcessor final : public BoosterApplyGuideStepProcessor {
public:
    using BoosterApplyGuideStepProcessor::BoosterApplyGuideStepProcessor;

    bool CanBeDone() override { return true; }
    // The step has two ways to end. If no booster step follows, it ends when the booster is
    // activated. Otherwise it waits until the booster is deselected, as the present one must be
    // finished first. A player who declines also ends it through the deselection.
    void Prepare() override {
        connections += GetBoard().GetComponent<IJesterCapBoosterBoardComponent>()->Activated.Subscribe([this] {
            if (!IsBeforeBoosterStep()) Finish();
        });
        // The screen deselects the booster at its end, also if the player has declined.
        connections +=
            GetBoard().Game().EventBus().Subscribe<BoosterApplyEvent>([this](auto&) { boosters.EnableResetBooster(); });
        // The check for an empty choice keeps the selection of the shuffle booster below from
        // ending the step.
        connections += boosters.BoosterSelected.Subscribe([this](BoosterChoice booster) {
            if (!booster.HasSelected()) Finish();
        });
        boosters.SelectBooster({Shuffle});
        boosters.DisableResetBooster();
    }
    void ActivateStep() override { boosters.SetInteractable(false); }
    // Skips the version of the direct base class, which would deselect the booster; here the
    // screen does that. Interaction was turned off by `ActivateStep` and has to be turned on
    // again, or the boosters would stay blocked after the step.
    void Dispose() override {
        GuideStepProcessor::Dispose();
        boosters.EnableResetBooster();
        boosters.SetInteractable(true);
    }
};

/// Asks the player to use the glove, which needs two cells. It can be deselected.
class BoosterMoveApplyGuideStepProcessor final : public BoosterGuideStepProcessor {
public:
    using BoosterGuideStepProcessor::BoosterGuideStepProcessor;

    // Using the glove ends the step with false, so the next one waits for the board to rest.
    // Deselecting it ends the step with true. Resetting the booster is not disabled here, unlike
    // in the other apply steps.
    void Prepare() override {
        connections += boosters.BoosterActivated.Subscribe([this](auto) { StepFinished.Raise(false); });
        connections += boosters.BoosterSelected.Subscribe([this](BoosterChoice booster) {
            if (!booster.HasSelected()) StepFinished.Raise(true);
        });
        boosters.SelectBooster({Move});
    }
    void ActivateStep() override { guide.SetSelectionFilters(cells.SelectionPositions, {}); }
    // The handlers must be gone before the booster is deselected, since the second one would raise
    // `StepFinished` for a step that is already being closed.
    void Dispose() override {
        GuideStepProcessor::Dispose();
        boosters.SelectBooster({});
    }
};

// --- special pieces

/// Base of steps about special pieces. They wait until the board offers such a move. Special pieces that appear after
/// the level is won don't count.
class BonusGuideStepProcessor : public GuideStepProcessor {
public:
    // The cells from the record are ignored, because the move is found on the board later.
    // `IsHardTutorial` has to be cleared explicitly, as its default is true.
    BonusGuideStepProcessor(IGuideBoardComponent& guide, std::shared_ptr<const GuideStepData> data, const Kind& kind,
                            const GuideStepCells&)
        : GuideStepProcessor(guide, std::move(data), kind, {.IsFingerEnabled = true, .IsHardTutorial = false}) {}

    /// Returns true if the board offers a move for this step, and chooses the one to show.
    bool CanBeDone() override { return ChooseMove(); }
    void WaitForBoard() override {
        // Just the first call subscribes, so repeated calls don't lead to several searches per
        // rest of the board.
        if (std::exchange(isSearchStarted, true)) return;
        const auto& stability = *GetBoard().GetComponent<IStabilityBoardComponent>();
        connections += stability.BoardStabilityChanged.Subscribe([this](bool isStable) {
            if (isStable) Search();
        });
        // If the board is at rest already, the next event comes only after it has moved, hence the
        // direct search.
        if (stability.IsStable() && SearchesAtOnce()) Search();
    }
    // `ChooseMove` must have filled `cells` before. The highlighted cells serve as both filters,
    // because this base is shared by steps that show a swap and steps that show a tap.
    void ActivateStep() override {
        isPrepared = false;
        guide.SetSelectionFilters(cells.SelectionPositions, cells.SelectionPositions);
    }

protected:
    /// Looks for a move with the step's special pieces, and fills `cells` with it. Returns false if there is none.
    virtual bool ChooseMove() = 0;
    /// False = the first search waits until the board comes to rest again.
    virtual bool SearchesAtOnce() const { return true; }

    // A cell can hold several objects, so one of a listed type among them is enough.
    bool HasBonus(const Cell& cell) const {
        for (const ICellObject* object : cell.Objects())
            if (Base::Contains(guide.BonusTypes(), object->TypeId())) return true;
        return false;
    }
    const MatchBoardComponent& Match() const { return *GetBoard().GetComponent<MatchBoardComponent>(); }

private:
    bool isSearchStarted = false;

    // A failed search keeps the subscription, so it is repeated at the next rest. After a success
    // the subscription is dropped, and later rests start no second search.
    void Search() {
        if (!GetBoard().GetComponent<IGameStateBoardComponent>()->IsPlaying() || !ChooseMove()) return;
        connections.Clear();
        // Set before the guide is told, because `ActivateStep` clears the flag. If the guide shows
        // the step within that call, setting it afterwards would mark a visible step as still
        // waiting.
        isPrepared = true;
        guide.ActivateAdditionalStep(*this);
    }
};

// Asks for a tap on a special piece that lies on the board.
class BonusActivateGuideStepProcessor final : public BonusGuideStepProcessor {
public:
    using BonusGuideStepProcessor::BonusGuideStepProcessor;

protected:
    // Takes the first cell with a special piece, in the order of `AllCells`. The same cell is
    // highlighted and tapped.
    bool ChooseMove() override {
        for (const Cell& cell : GetBoard().AllCells())
            if (HasBonus(cell)) {
                cells.SelectionPositions = cells.TapPositions = {PointAt(cell.Position())};
                return true;
            }
        return false;
    }
    // A board that is at rest when the waiting begins isn't searched, so the step reacts to a
    // later rest.
    bool SearchesAtOnce() const override { return false; }
};

// Asks for a swap of two special pieces.
class BonusComboGuideStepProcessor final : public BonusGuideStepProcessor {
public:
    using BonusGuideStepProcessor::BonusGuideStepProcessor;

protected:
    bool ChooseMove() override {
        // Both ends must hold a special piece, so a swap of a special piece with an ordinary chip
        // is passed over.
        for (const auto& [from, to] : Match().GetSwaps())
            if (HasBonus(*GetBoard().GetCell(from)) && HasBonus(*GetBoard().GetCell(to))) {
                cells.SelectionPositions = cells.SwapPositions = {PointAt(from), PointAt(to)};
                return true;
            }
        return false;
    }
};

// Asks for a swap that creates a special piece.
class BonusCreateGuideStepProcessor final : public BonusGuideStepProcessor {
public:
    using BonusGuideStepProcessor::BonusGuideStepProcessor;

protected:
    bool ChooseMove() override {
        const auto hints = Match().GetMoveHints(MatchHintHalt::None);
        const auto hint = std::ranges::find_if(hints, [](const MatchHint& found) { return found.Bonus != nullptr; });
        if (hint == hints.end()) return false;
        // The target goes first, because the finger of the view moves towards the first cell. A
        // hint from (2,3) to (3,3) gives (3,3), (2,3). The assignment also drops the cells of an
        // earlier search.
        cells.SelectionPositions = cells.SwapPositions = {PointAt(hint->To), PointAt(hint->From)};
        // The pattern is stored as offsets: (1,0) at the pattern position (4,2) highlights (5,2).
        // These cells are highlighted, but are not part of the swap.
        for (const CellOffset offset : hint->Pattern)
            cells.SelectionPositions.push_back(PointAt(hint->PatternPosition + offset));
        return true;
    }
};

// --- list of all kinds

GuideStepCells CellsOf(const Match3GuideStepData& data) { return data; }
// The other fields keep their defaults, so the finger is off and `IsHardTutorial` is true.
GuideStepCells CellsOf(const CustomM3GuideStepData& data) { return {.SelectionPositions = data.SelectionPositions}; }
GuideStepCells CellsOf(const CustomGuideStepData&) { return {}; }

// Builds a `TStep` from a record of class `TData`. The cast gives null for a record of another
// class, and then no step is made.
template <class TStep, class TData>
GuideStepProcessor* Make(IGuideBoardComponent& guide, std::shared_ptr<const GuideStepData> data,
                         const GuideStepProcessor::Kind& kind) {
    const auto* typedData = dynamic_cast<const TData*>(data.get());
    // `CellsOf` returns a copy, so a step can change its cells without touching the shared record.
    return typedData ? guide.Owner()->Game().Make<TStep>(guide, std::move(data), kind, CellsOf(*typedData)) : nullptr;
}

// These constants also classify the kinds: `AsksToSelectBooster` and `NamesCells` compare a kind's
// factory with them. A new kind needs a factory that gives the right answers there, too.
constexpr auto MakeMove = Make<Match3GuideStepProcessor, Match3GuideStepData>;
constexpr auto MakeSimple = Make<GuideStepProcessor, CustomGuideStepData>;
// Builds the same plain step as `MakeSimple`, but from a record with cells. As a different
// function it compares unequal, so `NamesCells` gives true for "BankRobbery".
constexpr auto MakeBank = Make<GuideStepProcessor, CustomM3GuideStepData>;
constexpr auto MakeBooster = Make<BoosterGuideStepProcessor, CustomGuideStepData>;
constexpr auto MakeApply = Make<BoosterApplyGuideStepProcessor, CustomM3GuideStepData>;
constexpr auto MakeMoveApply = Make<BoosterMoveApplyGuideStepProcessor, CustomM3GuideStepData>;
constexpr auto MakeShuffleApply = Make<BoosterShuffleApplyGuideStepProcessor, CustomM3GuideStepData>;

// Entries are found by id, so their order is free, but ids must be unique, as the first match
// wins. Running steps keep a reference to their entry, which works because the table lives as long
// as the program. Where the finish condition is `Undefined`, the step's class takes over: a move
// computes it from its cells, and booster steps end through booster events.
constexpr GuideStepProcessor::Kind Kinds[] = {
    {GuideStepDataIds::Match3, MakeMove},
    {GuideStepDataIds::Goal, MakeSimple, Click},
    {GuideStepDataIds::Moves, MakeSimple, Click},
    {GuideStepDataIds::Generator, MakeSimple, Click},
    {GuideStepDataIds::Portal, MakeSimple, Click},
    {GuideStepDataIds::Borders, MakeSimple, Click},
    {GuideStepDataIds::BankRobbery, MakeBank, DoubleTap | Click},
    {GuideStepDataIds::BoosterSingle, MakeBooster, Undefined, Single},
    {GuideStepDataIds::BoosterAoe, MakeBooster, Undefined, Aoe},
    {GuideStepDataIds::BoosterMove, MakeBooster, Undefined, Move},
    {GuideStepDataIds::BoosterShuffle, MakeBooster, Undefined, Shuffle},
    {GuideStepDataIds::BoosterVertical, MakeBooster, Undefined, Vertical},
    {GuideStepDataIds::BoosterHorizontal, MakeBooster, Undefined, Horizontal},
    {GuideStepDataIds::BoosterSingleApply, MakeApply, Undefined, Single},
    {GuideStepDataIds::BoosterAoeApply, MakeApply, Undefined, Aoe},
    {GuideStepDataIds::BoosterVerticalApply, MakeApply, Undefined, Vertical},
    {GuideStepDataIds::BoosterHorizontalApply, MakeApply, Undefined, Horizontal},
    {GuideStepDataIds::BoosterMoveApply, MakeMoveApply, Swap | DoubleTap | ClickOutside, Move},
    {GuideStepDataIds::BoosterShuffleApply, MakeShuffleApply, Undefined, Shuffle},
    {GuideStepDataIds::BonusActivate, Make<BonusActivateGuideStepProcessor, CustomM3GuideStepData>, DoubleTap},
    {GuideStepDataIds::BonusCombo, Make<BonusComboGuideStepProcessor, CustomM3GuideStepData>, Swap},
    {GuideStepDataIds::BonusCreate, Make<BonusCreateGuideStepProcessor, CustomM3GuideStepData>, Swap},
};

} // namespace

GuideStepProcessor::GuideStepProcessor(IGuideBoardComponent& guide, std::shared_ptr<const GuideStepData> data,
                                       const Kind& kind, GuideStepCells cells)
    : guide(guide), cells(std::move(cells)), data(std::move(data)), kind(kind) {}

// "BoosterAoe" gives true, but "BoosterAoeApply" gives false, as it uses another factory. Unknown
// ids give false.
bool AsksToSelectBooster(std::string_view guideId) {
    return std::ranges::any_of(
        Kinds, [&](const GuideStepProcessor::Kind& kind) { return kind.Id == guideId && kind.Make == MakeBooster; });
}

// "Goal" gives false and "BonusCombo" true. "Match3" is in the table, but gives an empty result
// like an unknown id.
std::optional<bool> NamesCells(std::string_view guideId) {
    const auto* kind = std::ranges::find(Kinds, guideId, &GuideStepProcessor::Kind::Id);
    if (kind == std::end(Kinds) || kind->Make == MakeMove) return std::nullopt; // texts call a move "Move"
    return kind->Make != MakeSimple && kind->Make != MakeBooster;
}

// A null record gives null without a lookup. The result is also null if the record's class doesn't
// fit its kind.
GuideStepProcessor* ConstructGuideStepProcessor(IGuideBoardComponent& guide,
                                                const std::shared_ptr<const GuideStepData>& data) {
    const auto* kind =
        data ? std::ranges::find(Kinds, data->GuideId(), &GuideStepProcessor::Kind::Id) : std::end(Kinds);
    return kind == std::end(Kinds) ? nullptr : kind->Make(guide, data, *kind);
}

} // namespace Puzzle::Match3
