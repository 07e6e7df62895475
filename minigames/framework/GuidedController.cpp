/*
 * Adds tutorial hints to the steps of a craft on a table, with the state name of a step as the key
 * of its hint. Begin() creates the tutorial that the other methods use without a check, so it has
 * to come first. Hints start and return only while a step is in its Working stage.
 */
#include "minigames/framework/GuidedController.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"

namespace QuonMinigames {

void GuidedController::Begin(const TableSettings& settings) {
    TableController::Begin(settings);
    Minigame& craft = GetMinigame();
    tutorial.emplace(craft, craft.Config().FindTutorial(craft.Result().EnvironmentID, settings.tutorialStages));
}

void GuidedController::CompleteHint() {
    tutorial->PutOffReminder();
    if (CurrentState()) tutorial->CompleteStage(CurrentState()->StateName());
}

void GuidedController::SkipHint() {
    if (CurrentState()) tutorial->SetSkipped(CurrentState()->StateName());
    CompleteHint();
}

void GuidedController::OnStepEntered(const std::string& from) {
    TableController::OnStepEntered(from);
    if (!from.empty()) tutorial->EndStage(from);
    // Also ends the hints of steps that were jumped over: entering index 3 ends those of 0, 1 and
    // 2.
    for (int i = 0; i < CurrentIndex(); ++i) tutorial->EndStage(Steps()[std::size_t(i)].state);
}

void GuidedController::Update() {
    TableController::Update();
    if (!CurrentState() || CurrentState()->CurrentStage() != GameplayStateBase::Stage::Working) return;
    const float seconds = Engine::App().clock.Delta();
    tutorial->UpdateSelf(seconds);
    const std::string state = CurrentState()->StateName();
    // Remind() is asked only if Start() returns false, so OnHintStarted() runs at most once a
    // frame.
    if (tutorial->Start(state) || tutorial->Remind(state, seconds)) OnHintStarted();
}

} // namespace QuonMinigames
