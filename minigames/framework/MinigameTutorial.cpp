/*
 * Shows the hints of a tutorial one after another. Start() makes a stage `current` once the one
 * before it is complete, and CompleteStage() or EndStage() finishes it. UpdateSelf() must get the
 * passed time regularly, as it drives delays and durations. Completing the last stage, or calling
 * Complete(), makes the tutorial inactive.
 */
#include "minigames/framework/MinigameTutorial.h"

#include "engine/scene/SceneObject.h"
#include "minigames/framework/Minigame.h"

#include <algorithm>

namespace QuonMinigames {

void TutorialStage::Describe(Base::Fields& f) {
    FIELDS(f, id, widget, text, needFade, delayAfterPreviousStage, duration, minLifetime);
}

MinigameTutorial::MinigameTutorial(Minigame& minigame, std::vector<TutorialStage> stages)
    : panel(minigame.Panel()), isActive(minigame.Params().TutorialEnabled && !stages.empty()) {
    for (TutorialStage& stage : stages) entries.push_back({std::move(stage)});
    // Needs the targets that Minigame::Init() creates.
    if (isActive) minigame.Targets().DisableAndCompleteAll();
}

MinigameTutorial::Entry* MinigameTutorial::Find(const std::string& id) {
    const auto found = std::ranges::find(entries, id, [](const Entry& entry) { return entry.stage.id; });
    return found == entries.end() ? nullptr : &*found;
}

bool MinigameTutorial::IsStageComplete(const std::string& id) const {
    const Entry* entry = Find(id);
    // An unknown id counts as complete, so nobody waits for a hint that the config has left out.
    return !entry || entry->isComplete;
}

bool MinigameTutorial::Start(const std::string& id) {
    Entry* entry = Find(id);
    if (!isActive || !entry || entry == current || entry->isComplete) return false;
    if (entry != &entries.front() && !(entry - 1)->isComplete) return false;
    // With a delay of 2 and 1.5 seconds since the last hint this returns false; the caller has to
    // try again later.
    if (!entry->isSkipped && entry->stage.delayAfterPreviousStage > secondsSinceHint) return false;
    Begin(*entry, true);
    // False for a skipped stage, which Begin() has completed at once.
    return entry == current;
}

void MinigameTutorial::Begin(Entry& entry, bool withText) {
    if (current) panel.HideTutorialWidget(current->stage.widget);
    // Must be set before SetComplete(), which only restarts the delay and ends the tutorial for
    // the current stage.
    current = &entry;
    if (entry.isSkipped) return SetComplete(entry);
    secondsShown = idleSeconds = 0;
    panel.ShowTutorialWidget(entry.stage.widget, withText ? entry.stage.text : "", entry.stage.needFade);
}

bool MinigameTutorial::CompleteStage(const std::string& id) {
    const Entry* entry = Find(id);
    // A hint with a minLifetime of 1 can't be completed after 0.4 seconds, unless it is skipped.
    if (!entry || (!entry->isSkipped && (entry->isComplete || secondsShown < entry->stage.minLifetime))) return false;
    EndStage(id);
    return true;
}

// Ends the stage whatever its minLifetime, even if it was never shown.
void MinigameTutorial::EndStage(const std::string& id) {
    Entry* entry = Find(id);
    if (!entry) return;
    SetComplete(*entry);
    panel.HideTutorialWidget(entry->stage.widget);
}

void MinigameTutorial::SetComplete(Entry& entry) {
    entry.isComplete = true;
    if (&entry != current) return;
    current = nullptr;
    secondsSinceHint = 0;
    isActive = &entry != &entries.back();
}

bool MinigameTutorial::Remind(const std::string& id, float seconds, bool withText) {
    Entry* entry = Find(id);
    if (!isActive || !entry || !entry->isComplete || entry->isSkipped) return false;
    if ((idleSeconds += seconds) < RepeatTime) return false;
    // Without this, CompleteStage() would refuse to finish the repeated hint.
    InCompleteStage(id);
    Begin(*entry, withText);
    return true;
}

// Hides the hint while the player does what it says, and shows it again after more than RepeatTime
// without it. The stage stays current all the while.
void MinigameTutorial::Follow(const std::string& id, bool isDoingIt, float seconds) {
    if (!IsStageActive(id)) return;
    const TutorialStage& stage = current->stage;
    if (isDoingIt) {
        idleSeconds = 0;
        panel.HideTutorialWidget(stage.widget);
    } else if (!panel.IsTutorialWidgetShown(stage.widget) && (idleSeconds += seconds) > RepeatTime) {
        panel.ShowTutorialWidget(stage.widget, stage.text, stage.needFade);
    }
}

void MinigameTutorial::PointAt(Base::Vector2 screenPoint) {
    if (current) panel.PlaceTutorialWidget(current->stage.widget, screenPoint);
}

void MinigameTutorial::Lead(Base::Vector2 screenFrom, Base::Vector2 screenTo) {
    if (current) panel.LeadTutorialWidget(current->stage.widget, screenFrom, screenTo);
}

// Only sets a mark: a hint that is showing stays until it is completed.
void MinigameTutorial::SetSkipped(const std::string& id) {
    if (Entry* entry = Find(id)) entry->isSkipped = true;
}

void MinigameTutorial::UnskipAll() {
    for (Entry& entry : entries) entry.isSkipped = false;
}

void MinigameTutorial::InCompleteStage(const std::string& id) {
    if (Entry* entry = Find(id)) entry->isComplete = false;
}

// Stages that were not complete stay so, and IsStageComplete() still returns false for them.
void MinigameTutorial::Complete() {
    isActive = false;
    if (const Entry* shown = std::exchange(current, nullptr)) panel.HideTutorialWidget(shown->stage.widget);
}

void MinigameTutorial::UpdateSelf(float seconds) {
    if (!isActive) return;
    if (!current) {
        secondsSinceHint += seconds;
        return;
    }
    secondsShown += seconds;
    // A duration of 0 means no time limit. CompleteStage() still checks minLifetime, so a duration
    // of 2 with a minLifetime of 3 ends after 3 seconds.
    if (current->stage.duration > 0 && secondsShown >= current->stage.duration) CompleteStage(current->stage.id);
}

} // namespace QuonMinigames
