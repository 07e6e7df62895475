/*
 * Connects the events of the merge board to sounds. PlaySounds() subscribes to the controls, the
 * board, its view, the bank and the quests, and the helpers above it choose a name from the state
 * of the item. An empty name means silence. Most sounds go through the feedback object, but the
 * hover loop uses the SoundManager directly because it has to be stopped again.
 */
#include "merge/board/BoardSounds.h"

#include "engine/app/Application.h"
#include "match3/view/feedback/Feedback.h"
#include "merge/board/MergeController.h"
#include "merge/rules/Generators.h"
#include "sdk/sound/RandomSoundList.h"
#include "sdk/sound/SoundManager.h"

#include <algorithm>
#include <map>

namespace MergeGame {

using Modules::Sound::RandomSoundList;
using Modules::Sound::SoundManager;

namespace {

/// Returns the sound of the merge that has created `item`.
std::string SoundOfMerge(const ObjectLogic& item) {
    const auto& grades = item.Board.Config.Sounds.objectsMergeByGrades;
    // Stages 0 and 1 both use the first grade and stage 3 uses index 2. The final stage, or one
    // beyond the list, uses the last grade.
    const std::size_t merged = std::size_t(std::max(item.Stage(), 1)) - 1;
    return grades.empty() ? "" : item.IsFinalStage() || merged >= grades.size() ? grades.back() : grades[merged];
}

// The order decides when several states apply: a blocked item in a bubble sounds blocked.
const char* SoundOf(const ObjectLogic& tapped) {
    if (tapped.Cell->ChildBlocker) return "blocked_object_tap";
    if (tapped.IsBubbled()) return "bubble_object_tap";
    return tapped.FindRecharging() ? "timer_object_tap" : "generic_object_tap";
}

/// Returns the sound of feeding a piggy, which gets higher with each item.
std::string SoundOfFeeding(const ObjectLogic& item) {
    const auto& piggy = *item.Get<MultiMergeAddon>();
    const auto& grades = item.Board.Config.Sounds.objectsMergeByGrades;
    std::size_t eaten = 0, needed = 0;
    for (const auto& target : piggy.MergeTargetsStatus()) {
        eaten += std::size_t(target.MergedCount);
        needed += std::size_t(target.TargetCount);
    }
    // The last grade is kept for the item that completes all targets. Before that the index wraps
    // around: with 3 grades and 5 items needed, the counts 1, 2, 3, 4 give the indices 1, 2, 0, 1.
    return grades.empty() ? "" : eaten >= needed ? grades.back() : grades[eaten % grades.size()];
}

std::string SoundOf(const ObjectLogic& item, ItemChange change) {
    switch (change) {
    case ItemChange::Merged: return SoundOfMerge(item);
    case ItemChange::Transformed: return item.Stage() == 0 ? "spawn_piggy" : "piggy_complete";
    case ItemChange::Fed: return SoundOfFeeding(item);
    case ItemChange::CooldownStarted: return "spawner_become_locked_by_timer";
    case ItemChange::Boosted: return "accelerate_activate";
    case ItemChange::BubbleAppeared: return "bubble_object_create";
    case ItemChange::BubbleBought: return "bubble_object_unlock";
    case ItemChange::Recharged: return "timer_object_speedup";
    // Has no sound here, so the empty name below is returned.
    case ItemChange::Spawning: break;
    }
    return "";
}

/// Plays a loop while the dragged item would merge. It starts a bit later, so that nothing is heard while the item only
/// passes over others.
class HoverSound {
public:
    explicit HoverSound(const Engine::Component& board) : board(board) {}
    HoverSound(const HoverSound&) = delete;
    // Also cancels a pending start, whose callback would otherwise use the destroyed object.
    ~HoverSound() { End(); }

    void Begin() {
        // The target can change from one item to another without End() in between; a pending or
        // running loop then simply goes on.
        if (delayedStart || sound) return;
        delayedStart = Engine::CallAfter(0.25f, board, [this] {
            if (auto* const sounds = SoundManager::Current())
                sound = sounds->PlayWithFade("hover_sparkle_loop", 1, FadeSeconds);
        });
    }
    void End() {
        delayedStart.Kill();
        auto* const sounds = SoundManager::Current();
        // The handle is emptied as well, so that the next Begin() can start the loop again.
        if (sounds && sound) sounds->StopWithFade(std::exchange(sound, {}), FadeSeconds);
    }

private:
    static constexpr float FadeSeconds = 0.2f;
    const Engine::Component& board;
    Engine::Tween delayedStart;
    Modules::Sound::SoundHandle sound;
};

} // namespace

// The handlers keep references to `game` and `feedback`, so both must live as long as the returned
// connections.
Base::Connections PlaySounds(const MergeController& game, Puzzle::Match3::IFeedback& feedback) {
    const auto play = [&feedback](std::string_view moment) {
        if (!moment.empty()) feedback.Play(moment);
    };
    BoardLogic& board = game.Board();
    MergeControlLogic& control = game.Control();
    Base::Connections connections;
    connections += control.PickedUp.Subscribe([=](auto&) { play("object_pick_up"); });
    connections += control.Dropped.Subscribe([=](auto&) { play("object_place_on_field"); });
    connections += control.Tapped.Subscribe([=](const ObjectLogic& item) { play(SoundOf(item)); });
    connections +=
        control.TargetChanged.Subscribe([hover = std::make_shared<HoverSound>(game)](const ObjectLogic* target) {
            if (target)
                hover->Begin();
            else
                hover->End();
        });
    const auto spawnSounds = std::make_shared<RandomSoundList>(board.Config.Sounds.objectsSpawnRandomList);
    const auto playSpawn = [=](const ObjectLogic& item) {
        play(item.Get<MultiMergeAddon>() ? "spawn_piggy" : spawnSounds->Get());
    };
    connections += board.Spawned.Subscribe([=](const ObjectLogic& item, const Arrival& arrival) {
        // Items that come with a loaded board are silent; otherwise they would all sound at once.
        if (arrival.kind == Arrival::Kind::Loaded) return;
        // These two come before the check for merges, so a merge that creates such an item plays
        // them in addition to its own sound.
        if (item.Get<DelayedSpawnerAddon>()) play("timer_object_create");
        if (item.Type == ObjectType::DefaultObject11Coins) play("timer_object_create_coin");
        if (arrival.kind == Arrival::Kind::OfMerge) return; // the merge has a sound of its own
        if (arrival.kind == Arrival::Kind::FromStack) return play("object_fly_to_field");
        // There is no return here, so the usual spawn sound follows.
        if (arrival.kind == Arrival::Kind::Appeared) play("object_undo_delete");
        playSpawn(item);
    });
    connections += game.View().Unpacked.Subscribe(playSpawn);
    connections += board.Changed.Subscribe([=](const ObjectLogic& item, ItemChange change) {
        play(SoundOf(item, change));
        // An item that becomes a delayed spawner by a merge or a transformation gets this sound on
        // top of that of the change.
        const bool isNewStage = change == ItemChange::Merged || change == ItemChange::Transformed;
        if (isNewStage && item.Get<DelayedSpawnerAddon>()) play("timer_object_create");
    });
    connections += board.Removed.Subscribe([=](const ObjectLogic&, const Departure& departure) {
        if (departure.kind == Departure::Kind::Deleted) play("object_delete");
    });
    connections += game.View().Broken.Subscribe(
        [=, soundLists = std::map<std::vector<std::string>, RandomSoundList>()](const auto& layer) mutable {
            // One RandomSoundList is kept for each distinct list of names and is created when a
            // layer with that list first breaks. The handler is mutable because it adds to this
            // map.
            const auto& sounds = layer.soundsAndHapticConfig.OnDestroyConfigs;
            if (!sounds.empty()) play(soundLists.try_emplace(sounds, sounds).first->second.Get());
        });
    connections += game.Bank().Delivered.Subscribe([=](const Purchase& purchase) {
        if (!*purchase.Source && !purchase.Items.empty()) play("ui_gifts_appear");
    });
    connections += game.Quests().BecameReady.Subscribe([=](auto&) { play("goal_complete"); });
    connections += game.Quests().QuestFinished.Subscribe([=](auto&) { play("goal_done_press_button"); });
    // Starts right away, during the call, and doesn't wait for an event.
    play("main_music");
    return connections;
}

} // namespace MergeGame
