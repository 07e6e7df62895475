#include "match3/rules/boosters/JesterCap.h"

#include "base/Find.h"
#include "match3/rules/board/CellModifiers.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <map>

namespace Puzzle::Match3 {

namespace {

/// What the player gets when a guide has shown him the booster: two colours, each with a match of five.
const IntPattern TutorialPattern({{1, 2}, {2, 1}, {2, 1}, {2, 1}, {2, 1}, {2, 1}, {1, 2}});

} // namespace

void IJesterCapBoosterBoardComponent::OnInit() {
    Booster::OnInit();
    Board& board = game.Board();
    connections += game.EventBus().Subscribe<BoosterSelectedEvent>([this](const BoosterSelectedEvent& event) {
        if (event.Type == InGameBoosterType::Shuffle) Selected.Raise();
    });
    match = board.GetComponent<MatchBoardComponent>();
    board.GetComponent<IUserInputLockBoardComponent>()->AddLock(
        std::make_shared<PredicateLock>([this] { return IsBusy(); }));
    stabilityLock = board.GetComponent<IStabilityBoardComponent>()->CreateLock(this);
    hintPatterns = match->GetAllHintPatterns();
    for (const MatchInfo* shape : match->GetMatchesForCategory(PatternCategory::InsertableOnReshuffle))
        wholeMatches.push_back({.Pattern = shape->Pattern, .Bits = shape->Bits});
    for (const MatchHintInfo& shape : wholeMatches) autoMatchPatterns.push_back(&shape);
    guide = board.GetComponent<IGuideBoardComponent>();
    if (guide) connections += guide->ActivateGuideStep.Subscribe([this](auto&) { isTutorialInProcess = true; });
}

void IJesterCapBoosterBoardComponent::OnRelease() {
    stabilityLock->Release();
    Booster::OnRelease();
}

void IJesterCapBoosterBoardComponent::ActivateBooster() {
    if (isActivated) return;
    std::map<Color, int> counts; // also of chips under a cover
    for (Cell& cell : game.Board().AllCells()) {
        const auto* modifiers = cell.GetComponent<ICellModifierCellComponent>();
        const auto* color = cell.FindObjectComponent<IColorCellObjectComponent>();
        if (color && !(modifiers && modifiers->Has(CellModifier::NoReshuffle))) ++counts[color->Color()];
    }
    if (std::ranges::none_of(counts, [](const auto& color) { return color.second >= 3; })) return Finish(false);
    isActivated = true;
    stabilityLock->Lock();
    Activated.Raise();
    After(DeltaTime(feature.PreShuffleAnimationTime.Value().ToInt()), [this] { Reshuffle(); });
}

void IJesterCapBoosterBoardComponent::Tick(DeltaTime dt) {
    Booster::Tick(dt);
    if (!shuffle.IsRunning()) return;
    Wake();
    if (shuffle.Tick(game.CurrentTime())) stabilityLock->Unlock(); // now there may be matches
}

// --- the new order

void IJesterCapBoosterBoardComponent::Reshuffle() {
    game.RandomShuffle(hintPatterns);
    game.RandomShuffle(autoMatchPatterns);
    ReshuffleUtils::Pieces pieces = ReshuffleUtils::GetSuitableObjects(game.Board(), feature.BonusTypes);
    PieceShuffle::Plan plan;
    if (isTutorialInProcess) {
        InsertTutorialPatterns(pieces, plan);
    } else {
        InsertPatterns(pieces, plan);
        MoveBonuses(pieces, plan);
    }
    isTutorialInProcess = isTutorialInProcess && guide->HasActiveTutorialStep();
    ReshuffleUtils::ExchangeInPairs(game, pieces, plan);
    Shuffled.Raise(plan);
    shuffle.Begin(std::move(plan), game.CurrentTime());
    game.EventBus().FireEvent(BoosterSelectedEvent());
    After(DeltaTime(feature.ActivationTime.Value().ToInt()), [this] {
        isActivated = false;
        Finish(true);
    });
}

void IJesterCapBoosterBoardComponent::InsertPatterns(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan) {
    const auto share = [](int count, int chips) { return chips ? count / chips : 0; };
    auto colored = ReshuffleUtils::FindColorCells(pieces);
    const int count = static_cast<int>(colored.Cells.size());
    const int matches = std::min(share(count, feature.ChipsForAutoMatch), feature.AutoMatchesMax);
    const int moves = std::min(std::max(1, share(count - matches * feature.ChipsForAutoMatch, feature.ChipsForHint)),
                               feature.HintsMax);
    for (int i = 0; i < matches + moves; ++i) {
        // A single match, or a last move, may come with others that complete themselves.
        const bool isMatch = i < matches, isAlone = isMatch ? matches == 1 : moves == 1;
        const auto pattern = ReshuffleUtils::InsertPattern(
            colored.Cells, colored.Colors, isMatch ? autoMatchPatterns : hintPatterns, game.Board(), *match, isAlone);
        ReshuffleUtils::CompletePattern(pattern, pieces, plan);
        colored = ReshuffleUtils::FindColorCells(pieces);
    }
}

void IJesterCapBoosterBoardComponent::InsertTutorialPatterns(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan) {
    const auto colors = ReshuffleUtils::FindColorCells(pieces).Colors;
    const auto groups = TutorialPattern.GetValues();
    if (colors.size() < groups.size()) return;
    for (std::size_t i = 0; i < groups.size(); ++i) {
        const auto cells =
            ReshuffleUtils::InsertPattern(ReshuffleUtils::FindColorCells(pieces).Cells,
                                          TutorialPattern.GetBitPatternWithIndex(groups[i]), game.Board());
        if (cells.empty()) return;
        ReshuffleUtils::CompletePattern({cells, colors[i]}, pieces, plan);
    }
}

/// To where they hit most. What lies there takes their places.
void IJesterCapBoosterBoardComponent::MoveBonuses(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan) {
    const auto isBonus = [this](const ICellObject& piece) {
        return Base::Contains(feature.BonusTypes, piece.TypeId());
    };
    std::vector<CellPosition> bonuses, fixed;
    for (auto& [cell, piece] : pieces)
        if (isBonus(*piece)) bonuses.push_back(cell);
    for (const Cell& cell : game.Board().AllCells()) {
        const auto found = pieces.find(cell.Position());
        if (found == pieces.end() || isBonus(*found->second)) fixed.push_back(cell.Position());
    }
    const std::size_t count = std::min(bonuses.size(), pieces.size() - bonuses.size());
    const auto targets = game.Board().GetComponent<ITargetsManagerBoardComponent>()->GetPrioritizedTargetsList(
        static_cast<int>(count), fixed, false);
    for (std::size_t i = 0; i < std::min(count, targets.size()); ++i) {
        plan.push_back({bonuses[i], targets[i], pieces.at(bonuses[i]), pieces.at(targets[i]), Color()});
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
    if (auto* booster = game.Board().GetComponent<IJesterCapBoosterBoardComponent>())
        IsSuccess ? booster->ActivateBooster() : booster->CancelBooster();
}

} // namespace Puzzle::Match3
