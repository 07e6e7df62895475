/*
 * Shuffles the board in the player's favour once the player has confirmed. Selecting the booster
 * raises Selected; the answer comes back as a command, and ActivateBooster checks the colours and
 * schedules Reshuffle. Reshuffle builds one plan in stages: patterns first, then special pieces,
 * then the rest in pairs. The stages share `pieces`, the pieces that have no new place yet, so
 * their order decides which stage gets first choice. PieceShuffle then carries out the plan over
 * several ticks, while a second delayed action finishes the booster.
 */
#include "match3/rules/boosters/JesterCap.h"

#include "base/Find.h"
#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <unordered_map>

namespace Puzzle::Match3 {

namespace {

/// Pattern for the first use after a step of the guide: two colours, each with a match of five.
const IntPattern TutorialPattern({{1, 2}, {2, 1}, {2, 1}, {2, 1}, {2, 1}, {2, 1}, {1, 2}});

} // namespace

void IJesterCapBoosterBoardComponent::OnInit() {
    Booster::OnInit();
    Board& board = game.Board();
    connections += game.EventBus().Subscribe<BoosterSelectedEvent>([this](const BoosterSelectedEvent& event) {
        if (event.Type == InGameBoosterType::Shuffle) Selected.Raise();
    });
    match = board.GetComponent<MatchBoardComponent>();
    // The predicates read the current state whenever they are asked, so the locks need no release.
    // Hints are also blocked while pieces fly, because the flight can outlast isActivated: by
    // default it takes 1000 against an ActivationTime of 500.
    board.GetComponent<IUserInputLockBoardComponent>()->AddLock(
        std::make_shared<PredicateLock>([this] { return isActivated; }));
    if (const auto* hints = board.GetComponent<IMoveHintBoardComponent>())
        hints->BlockHints(std::make_shared<PredicateLock>([this] { return isActivated || shuffle.IsRunning(); }));
    stability = board.GetComponent<IStabilityBoardComponent>();
    hintPatterns = match->GetAllHintPatterns();
    for (const MatchInfo* shape : match->GetMatchesForCategory(PatternCategory::InsertableOnReshuffle))
        insertableMatches.push_back({.Pattern = shape->Pattern, .Bits = shape->Bits});
    // The pointers are taken in a second loop, after insertableMatches is complete, because
    // push_back may move its elements. The vector must not change afterwards.
    for (const MatchHintInfo& shape : insertableMatches) autoMatchPatterns.push_back(&shape);
    guide = board.GetComponent<IGuideBoardComponent>();
    if (guide) connections += guide->ActivateGuideStep.Subscribe([this](auto&) { isTutorialInProcess = true; });
}

// A repeated confirmation is ignored while the first one is being carried out. The shuffle needs
// at least three pieces of one colour, or no match could be built: counts of 2, 2 and 2 end the
// booster as unsuccessful, while a single colour with 3 is enough. A board without coloured pieces
// is refused as well.
void IJesterCapBoosterBoardComponent::ActivateBooster() {
    if (isActivated) return;
    std::unordered_map<Color, int> counts; // includes covered chips
    for (Cell& cell : game.Board().AllCells()) {
        const auto* modifiers = cell.GetComponent<ICellModifierCellComponent>();
        const auto* color = cell.FindObjectComponent<IColorCellObjectComponent>();
        if (color && !(modifiers && modifiers->Has(CellModifier::NoReshuffle))) ++counts[color->Color()];
    }
    if (std::ranges::none_of(counts, [](const auto& color) { return color.second >= 3; })) return Finish(false);
    isActivated = true;
    Activated.Raise();
    After(DeltaTime(feature.PreShuffleAnimationTime.Value().ToInt()), [this] { Reshuffle(); });
}

// Booster::Tick comes first, since it may run Reshuffle and start the flight. It may also put the
// component to rest when no action is left, so Wake has to follow it for as long as the shuffle
// runs.
void IJesterCapBoosterBoardComponent::Tick(DeltaTime dt) {
    Booster::Tick(dt);
    if (!shuffle.IsRunning()) return;
    Wake();
    if (shuffle.Tick(game.CurrentTime())) stability->Disturb();
}

// --- the new order

void IJesterCapBoosterBoardComponent::Reshuffle() {
    // Both lists are reordered in place, so a later use starts from the order that this one leaves
    // behind.
    game.RandomShuffle(hintPatterns);
    game.RandomShuffle(autoMatchPatterns);
    ReshuffleUtils::Pieces pieces = ReshuffleUtils::GetSuitableObjects(game.Board(), feature.BonusTypes);
    PieceShuffle::Plan plan;
    if (isTutorialInProcess)
        InsertTutorialPatterns(pieces, plan);
    else
        InsertPatterns(pieces, plan);
    MoveBonuses(pieces, plan);
    // The flag is set only by a subscription to the guide, so `guide` can't be null when the right
    // side is evaluated. While a guide step is still active, the next use gets the tutorial
    // pattern again.
    isTutorialInProcess = isTutorialInProcess && guide->HasActiveTutorialStep();
    ReshuffleUtils::ExchangeInPairs(game, pieces, plan);
    // Raised before CellObjectTo is cleared and the plan is moved away, so that listeners see the
    // complete plan.
    Shuffled.Raise(plan, feature.AnimationDelay.Value());
    for (ShuffleObjectData& move : plan) move.CellObjectTo = nullptr; // hits may put other pieces there
    shuffle.Begin(std::move(plan), game.CurrentTime(), feature.AnimationDelay.Value());
    game.EventBus().FireEvent(BoosterSelectedEvent()); // no booster is selected any more
    After(DeltaTime(feature.ActivationTime.Value().ToInt()), [this] {
        // Cleared before Finish, so that this input lock is already open when BoosterApplyEvent is
        // fired.
        isActivated = false;
        Finish(true);
    });
}

// Matches take their share of the coloured pieces first, and moves are counted from what is left.
// With the default settings, 81 pieces give min(8, 3) = 3 matches, then 51 / 8 = 6 moves, limited
// to 4. With 25 pieces there are 2 matches, and the 5 left over give 0, raised to 1 move. A
// setting of 0 chips counts as 0 instead of dividing by zero.
void IJesterCapBoosterBoardComponent::InsertPatterns(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan) {
    const auto divide = [](int count, int chips) { return chips ? count / chips : 0; };
    auto colored = ReshuffleUtils::FindColorCells(pieces);
    const int count = static_cast<int>(colored.Cells.size());
    const int matches = std::min(divide(count, feature.ChipsForAutoMatch), feature.AutoMatchesMax);
    const int moves = std::min(std::max(1, divide(count - matches * feature.ChipsForAutoMatch, feature.ChipsForHint)),
                               feature.HintsMax);
    const auto insert = [&](int patternCount, std::span<const MatchHintInfo* const> patterns) {
        for (int i = 0; i < patternCount; ++i) {
            // A single match or move may complete further matches by accident.
            const auto pattern = ReshuffleUtils::InsertPattern(colored.Cells, colored.Colors, patterns, game.Board(),
                                                               *match, /*withoutSafeColorsCheck*/ patternCount == 1);
            ReshuffleUtils::CompletePattern(pattern, pieces, plan);
            // The next pattern must be chosen from the pieces that still have no place.
            colored = ReshuffleUtils::FindColorCells(pieces);
        }
    };
    insert(matches, autoMatchPatterns);
    insert(moves, hintPatterns);
}

/// Inserts TutorialPattern, with pieces from the whole board. All other pieces are distributed at random over the
/// remaining cells.
void IJesterCapBoosterBoardComponent::InsertTutorialPatterns(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan) {
    const auto [colors, colored] = ReshuffleUtils::FindColorCells(pieces);
    const auto groups = TutorialPattern.GetValues();
    ReshuffleUtils::Positions freeCells = colored;
    // With fewer colours than groups, no group is inserted and the pieces are only distributed at
    // random.
    for (std::size_t i = 0; colors.size() >= groups.size() && i < groups.size(); ++i) {
        const auto cells =
            ReshuffleUtils::InsertPattern(freeCells, TutorialPattern.GetBitPatternWithIndex(groups[i]), game.Board());
        if (cells.empty()) break;
        // Keeps the next group from overlapping this one.
        std::erase_if(freeCells, [&](CellPosition cell) { return Base::Contains(cells, cell); });
        ReshuffleUtils::CompletePattern({cells, colors[i]}, pieces, plan, ReshuffleUtils::Replaced::Left);
    }

    ReshuffleUtils::Positions vacatedCells; // cells that special pieces have left, for pieces without a place
    const auto move = [&](CellPosition from, ReshuffleUtils::Positions& targets, std::size_t index) {
        plan.push_back({.From = from, .To = targets[index], .CellObjectFrom = pieces.at(from)});
        targets.erase(targets.begin() + static_cast<std::ptrdiff_t>(index));
        pieces.erase(from);
    };
    // The cells are copied first because `move` erases from `pieces`, which would disturb a loop
    // over it.
    ReshuffleUtils::Positions remainingCells;
    for (auto& [cell, piece] : pieces) remainingCells.push_back(cell);
    // Free cells are drawn at random, and a piece may draw its own cell. Example: special piece S
    // and coloured pieces A and B share the free cells of A and B. S takes B's cell and vacates
    // its own, A takes A's cell, and B, with no free cell left, goes to the cell of S. A piece
    // that finds no place stays in `pieces` for the later stages.
    for (const CellPosition cell : remainingCells) {
        const bool isColored = Base::Contains(colored, cell);
        if (!freeCells.empty()) {
            move(cell, freeCells, static_cast<std::size_t>(game.GetRandom()) % freeCells.size());
            if (!isColored) vacatedCells.push_back(cell);
        } else if (isColored && !vacatedCells.empty()) {
            move(cell, vacatedCells, 0);
        }
    }
}

/// Swaps special pieces with the pieces in the most valuable cells.
void IJesterCapBoosterBoardComponent::MoveBonuses(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan) {
    const auto isBonus = [this](const ICellObject& piece) {
        return Base::Contains(feature.BonusTypes, piece.TypeId());
    };
    std::vector<CellPosition> bonuses, excluded;
    for (auto& [cell, piece] : pieces)
        if (isBonus(*piece)) bonuses.push_back(cell);
    // Excludes cells whose piece is already planned or can't be shuffled, and cells that hold a
    // special piece. The targets are thus meant to be ordinary pieces still in `pieces`, as the
    // lookups with `at` below require.
    for (const Cell& cell : game.Board().AllCells()) {
        const auto found = pieces.find(cell.Position());
        if (found == pieces.end() || isBonus(*found->second)) excluded.push_back(cell.Position());
    }
    // Each special piece needs an ordinary partner: 3 special pieces among 10 give min(3, 7) = 3
    // swaps, but 4 among 5 give only 1. The subtraction can't wrap, as the special pieces are part
    // of `pieces`.
    const std::size_t count = std::min(bonuses.size(), pieces.size() - bonuses.size());
    const auto targets = game.Board().GetComponent<ITargetsManagerBoardComponent>()->GetPrioritizedTargetsList(
        static_cast<int>(count), excluded, false);
    for (std::size_t i = 0; i < std::min(count, targets.size()); ++i) {
        plan.push_back({.From = bonuses[i],
                        .To = targets[i],
                        .CellObjectFrom = pieces.at(bonuses[i]),
                        .CellObjectTo = pieces.at(targets[i])});
        // Both partners now have their place, so ExchangeInPairs must not get them again.
        pieces.erase(bonuses[i]);
        pieces.erase(targets[i]);
    }
}

void IJesterCapBoosterBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(isActivated);
    digest.Add(isTutorialInProcess);
    shuffle.AddState(digest);
}

void ActivateJesterCapBoosterCommand::Execute(Game& game) const {
    if (auto* booster = game.Board().GetComponent<IJesterCapBoosterBoardComponent>()) {
        if (IsSuccess)
            booster->ActivateBooster();
        else
            booster->CancelBooster();
    }
}

} // namespace Puzzle::Match3
