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
    if (isActive) minigame.Targets().DisableAndCompleteAll();
}

MinigameTutorial::Entry* MinigameTutorial::Find(const std::string& id) {
    const auto found = std::ranges::find(entries, id, [](const Entry& entry) { return entry.stage.id; });
    return found == entries.end() ? nullptr : &*found;
}

bool MinigameTutorial::IsStageComplete(const std::string& id) const {
    const Entry* entry = Find(id);
    return !entry || entry->isComplete;
}

bool MinigameTutorial::Start(const std::string& id) {
    Entry* entry = Find(id);
    if (!isActive || !entry || entry == active || entry->isComplete) return false;
    if (entry != &entries.front() && !(entry - 1)->isComplete) return false;
    if (!entry->isSkipped && entry->stage.delayAfterPreviousStage > restedFor) return false;
    Begin(*entry, true);
    return entry == active;
}

void MinigameTutorial::Begin(Entry& entry, bool withText) {
    if (active) panel.HideTutorialWidget(active->stage.widget);
    active = &entry;
    if (entry.isSkipped) return SetComplete(entry);
    activeFor = idleFor = 0;
    panel.ShowTutorialWidget(entry.stage.widget, withText ? entry.stage.text : "", entry.stage.needFade);
}

bool MinigameTutorial::CompleteStage(const std::string& id) {
    const Entry* entry = Find(id);
    if (!entry || (!entry->isSkipped && (entry->isComplete || activeFor < entry->stage.minLifetime))) return false;
    EndStage(id);
    return true;
}

void MinigameTutorial::EndStage(const std::string& id) {
    Entry* entry = Find(id);
    if (!entry) return;
    SetComplete(*entry);
    panel.HideTutorialWidget(entry->stage.widget);
}

void MinigameTutorial::SetComplete(Entry& entry) {
    entry.isComplete = true;
    if (&entry != active) return;
    active = nullptr;
    restedFor = 0;
    isActive = &entry != &entries.back();
}

bool MinigameTutorial::Remind(const std::string& id, float seconds, bool withText) {
    Entry* entry = Find(id);
    if (!isActive || !entry || !entry->isComplete || entry->isSkipped) return false;
    if ((idleFor += seconds) < RepeatTime) return false;
    InCompleteStage(id);
    Begin(*entry, withText);
    return true;
}

void MinigameTutorial::Follow(const std::string& id, bool isDoingIt, float seconds) {
    if (!IsStageActive(id)) return;
    const TutorialStage& stage = active->stage;
    if (isDoingIt) {
        idleFor = 0;
        panel.HideTutorialWidget(stage.widget);
    } else if (!panel.IsTutorialWidgetShown(stage.widget) && (idleFor += seconds) > RepeatTime) {
        panel.ShowTutorialWidget(stage.widget, stage.text, stage.needFade);
    }
}

void MinigameTutorial::PointAt(Base::Vector2 screenPoint) {
    if (active) panel.PlaceTutorialWidget(active->stage.widget, screenPoint);
}

void MinigameTutorial::Lead(Base::Vector2 screenFrom, Base::Vector2 screenTo) {
    if (active) panel.LeadTutorialWidget(active->stage.widget, screenFrom, screenTo);
}

void MinigameTutorial::SetSkipped(const std::string& id) {
    if (Entry* entry = Find(id)) entry->isSkipped = true;
}

void MinigameTutorial::UnskipAll() {
    for (Entry& entry : entries) entry.isSkipped = false;
}

void MinigameTutorial::InCompleteStage(const std::string& id) {
    if (Entry* entry = Find(id)) entry->isComplete = false;
}

void MinigameTutorial::Complete() {
    isActive = false;
    if (const Entry* last = std::exchange(active, nullptr)) panel.HideTutorialWidget(last->stage.widget);
}

void MinigameTutorial::UpdateSelf(float seconds) {
    if (!isActive) return;
    if (!active) {
        restedFor += seconds;
        return;
    }
    activeFor += seconds;
    if (active->stage.duration > 0 && activeFor >= active->stage.duration) CompleteStage(active->stage.id);
}

} // namespace QuonMinigames
