/*
 * Watches the board's signals and counts seconds per frame to decide when to prompt the player.
 * The first class searches for a possible merge in FindMove, from which GetPairs picks the two
 * items that Tick sends out through HintShown; when the same search comes up empty, Tick remembers
 * a generator instead. The second class keeps a timed speech for each piggy: signals and Tick open
 * speeches, Tick counts them down, and SpeechOf reports their state. Both keep ids rather than
 * pointers between frames, as items may disappear meanwhile.
 */
#include "merge/rules/Hints.h"

#include "merge/rules/Generators.h"

#include <limits>

namespace MergeGame {

TutorialHighlightLogic::TutorialHighlightLogic(BoardLogic& board, const MergeControlLogic& control)
    : board(board), control(control), idleFor(board.Config.AfkTimerDuration) {
    connections += board.Happened.Subscribe([this](EventType event, const ObjectLogic*) {
        if (event == EventType::Tap) EndIdling();
    });
    connections += board.Spawned.Subscribe(
        [this](ObjectLogic&, const Arrival& arrival) { hasNewItem |= arrival.kind != Arrival::Kind::Loaded; });
}

// Clearing isIdle lets Tick look for a generator again once the player has paused anew. A tap
// reported by the board ends up here without restarting sinceHint; SetPressed does that.
void TutorialHighlightLogic::EndIdling() {
    idleFor = 0;
    isIdle = false;
    generatorToTap = -1;
}

void TutorialHighlightLogic::SetPressed(bool isDown) {
    EndIdling();
    sinceHint = 0;
    isPressed = isDown;
}

/// True for items whose description calls them generators: not for chests, which create items, too.
static bool IsGenerator(const ObjectLogic* item) {
    return item->Skin().itemDefaultDescriptionKey == "merge_game_generator_description";
}

TutorialHighlightLogic::Move TutorialHighlightLogic::FindMove() const {
    std::vector<ObjectLogic*> sources, targets;
    for (auto& item : board.ObjectsList()) {
        if (item->Busy || item.get() == control.MovingObject() || IsQuestTarget(item->Type, item->Stage())) continue;
        const CellLogic& cell = *item->Cell;
        const bool canMove = !cell.ChildBlocker && !item->IsBubbled() && item->Get<MergeAddon>();
        if (canMove && board.Restriction.IsObjectFreeForOut(*item)) sources.push_back(item.get());
        // Unlike a source, a target may still be covered by a blocker, provided that this is at
        // stage 0.
        if ((!cell.ChildBlocker || cell.ChildBlocker->Stage() == 0) && board.Restriction.IsObjectFreeForIn(cell))
            targets.push_back(item.get());
    }
    std::ranges::stable_sort(sources, {}, [](const ObjectLogic* item) { return std::pair(item->Type, item->Stage()); });
    const auto first = std::ranges::find_if(sources, IsGenerator);
    // Moves only the first generator to the front and keeps the order of the others: A, B, G, C
    // becomes G, A, B, C. If it has no partner, the loop below goes on with A.
    if (first != sources.end()) std::rotate(sources.begin(), first, first + 1);
    for (ObjectLogic* source : sources) {
        Move move{source, {}};
        for (ObjectLogic* target : targets)
            if (target->CanMergeIn(*source) && source->CanMergeOut(*target)) move.partners.push_back(target);
        if (!move.partners.empty()) return move;
    }
    return {};
}

TutorialHighlightLogic::Pair TutorialHighlightLogic::GetPairs() {
    const Move move = FindMove();
    if (move.partners.empty()) return {};
    // The list may have shrunk since the last call, hence the modulo before the access. With 3
    // partners and index 2, the last one is returned and the index wraps to 0.
    const Pair pair{move.item, move.partners[partnerIndex % move.partners.size()]};
    if (!IsGenerator(pair.first) && !IsGenerator(pair.second)) ++partnerIndex;
    partnerIndex %= move.partners.size();
    return pair;
}

// With the default HintWaitingTime of 5, a new item sets sinceHint to 4, so that one more second
// without a touch is enough for a hint.
void TutorialHighlightLogic::Tick(float seconds) {
    // A new item is soon used for a hint, even if the player has just tapped for it.
    if (std::exchange(hasNewItem, false)) sinceHint = std::max(0.0f, board.Config.HintWaitingTime - 1);
    if (isPressed || control.MovingObject() || !board.IsMainTutorialCompleted) return;
    constexpr float IdleSeconds = 3;
    idleFor += seconds;
    // True in a single frame of each idle period, which keeps the search of the whole board below
    // from running every frame.
    const bool isJustIdle = idleFor >= IdleSeconds && !std::exchange(isIdle, true);
    if (isJustIdle && !board.HasActiveTutorial && FindMove().partners.empty())
        if (const ObjectLogic* generator = FindGenerator()) generatorToTap = generator->RuntimeId;
    sinceHint += seconds;
    if (sinceHint < board.Config.HintWaitingTime) return;
    // Reset before the checks below, so a hint that is suppressed now is not made up for as soon
    // as the board is bright again, but after another full wait.
    sinceHint = 0;
    if (IsDarkened() || !board.Host.IsHintEnabled()) return;
    if (const Pair pair = GetPairs()) HintShown.Raise(*pair.first, *pair.second);
}

const ObjectLogic* TutorialHighlightLogic::FindGenerator() const {
    for (auto& item : board.ObjectsList()) {
        const bool isGenerator = item->Type == ObjectType::DefaultObject1Mail && item->Get<GeneratorAddon>();
        if (isGenerator && item->CanMove() && !item->IsBubbled()) return item.get();
    }
    return nullptr;
}

// --- piggies

PigsBubbleLogic::PigsBubbleLogic(BoardLogic& board, MergeControlLogic& control) : board(board) {
    connections += control.SelectionChanged.Subscribe([this](const ObjectLogic* item) { OnSelected(item); });
    connections += control.PickedUp.Subscribe([this](const ObjectLogic& item) { OnSelected(&item); });
    connections += board.Spawned.Subscribe([this](const ObjectLogic& item, const Arrival& arrival) {
        if (arrival.kind != Arrival::Kind::Loaded) OnObjectCreate(item);
    });
    // The result of a merge or transformation may be food for a piggy just like a new item.
    connections += board.Changed.Subscribe([this](const ObjectLogic& item, ItemChange change) {
        if (change == ItemChange::Merged || change == ItemChange::Transformed) OnObjectCreate(item);
    });
}

// Null means that nothing is selected any more. lastSelected then keeps its value, so Tick still
// passes over that piggy when it picks one at random.
void PigsBubbleLogic::OnSelected(const ObjectLogic* item) {
    if (!item || item->RuntimeId != lastSelected) speeches.erase(lastSelected);
    if (!item) return;
    lastSelected = item->RuntimeId;
    if (item->Cell->ChildBlocker) return;
    // Subtracting frame times from infinity leaves infinity, so Tick never closes this speech; it
    // stays until it is erased here.
    if (item->Get<MultiMergeAddon>()) OpenSpeech(*item, std::numeric_limits<float>::infinity());
    const CellLogic* const below = board.GetCell(item->Cell->X, item->Cell->Y - 1); // its bubble would cover the item
    if (below && below->ChildObject) speeches.erase(below->ChildObject->RuntimeId);
}

static constexpr float SpeechSeconds = 4;

void PigsBubbleLogic::OnObjectCreate(const ObjectLogic& food) {
    const auto wantsIt = [&food](auto& item) {
        return item->template Get<MultiMergeAddon>() && item->CanMergeIn(food) && food.CanMergeOut(*item);
    };
    const auto piggy = std::ranges::find_if(board.ObjectsList(), wantsIt);
    if (piggy == board.ObjectsList().end()) return;
    // Restarts the wait for a random speech, but only if some piggy wants the item.
    sinceLastSpeech = 0;
    OpenSpeech(**piggy, SpeechSeconds);
}

void PigsBubbleLogic::OpenSpeech(const ObjectLogic& piggy, float seconds) {
    // A new entry starts with 0 seconds remaining, so the maximum below yields `seconds`. The
    // count is raised before use, which keeps 0 free for "no bubble".
    Speech& speech = speeches[piggy.RuntimeId];
    speech = {++speechCount, std::max(speech.remaining, seconds)}; // the bubble of a selected piggy stays
}

PiggySpeech PigsBubbleLogic::SpeechOf(const ObjectLogic& piggy) const {
    const auto speech = speeches.find(piggy.RuntimeId);
    if (speech == speeches.end() || !piggy.Get<MultiMergeAddon>()) return {};
    return {speech->second.showing, speech->second.remaining <= 0};
}

void PigsBubbleLogic::Tick(float seconds) {
    constexpr float Interval = 30;
    for (auto& [id, speech] : speeches) speech.remaining -= seconds;
    // Speeches outlive their time by the closing animation: one of 4 seconds is reported as ending
    // from 4 to 4.2 seconds, then removed.
    std::erase_if(speeches, [](auto& speech) { return speech.second.remaining <= -PiggySpeech::EndingSeconds; });
    sinceLastSpeech += seconds;
    if (sinceLastSpeech < Interval) return;
    // Reset even if no piggy qualifies below; the next attempt then follows a whole interval
    // later.
    sinceLastSpeech = 0;
    std::vector<const ObjectLogic*> piggies;
    for (auto& item : board.ObjectsList())
        if (item->Get<MultiMergeAddon>() && item->RuntimeId != lastSelected && !item->Cell->ChildBlocker)
            piggies.push_back(item.get());
    if (!piggies.empty()) OpenSpeech(*piggies[std::size_t(board.Chance.Choose(int(piggies.size())))], SpeechSeconds);
}

} // namespace MergeGame
