/*
 * Leads the player through the steps of a guide: picks the next step that can be done, limits the
 * cells that can be swapped or tapped, and moves on when the awaited action arrives. Player input
 * only sets trigger flags, which Tick compares with the finish condition of the current step. The
 * next step normally starts once the board is stable. After the last one, Finish lets the level
 * start continue and has the postponed steps wait for their chance. OnInit must run first, because
 * it fetches the components that the rest uses.
 */
#include "match3/rules/guide/Guide.h"

#include "match3/rules/composition/Registration.h"
#include "match3/rules/guide/GuideSteps.h"
#include "match3/rules/matching/Reshuffle.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/Selection.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/StateDigest.h"
#include "serializer/DataClasses.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

DeltaTime ToDeltaTime(const ValueRef<Fixed>& milliseconds) { return DeltaTime(milliseconds.Value().ToInt()); }

// An empty list gives a filter without cells, which differs from the null that
// ResetSelectionFilters sets to lift the restriction.
std::shared_ptr<const SelectionFilter> FilterOf(const std::vector<FixedVector2>& positions) {
    std::vector<CellPosition> cells;
    for (const FixedVector2& position : positions) cells.push_back(ToCell(position));
    return std::make_shared<SelectionFilter>(std::move(cells));
}

/// Whether a step is about special pieces. Such steps can wait until the board offers what they are about.
bool IsAboutSpecialPiece(const GuideStepData* data) {
    using namespace GuideStepDataIds;
    return data &&
           (data->GuideId() == BonusActivate || data->GuideId() == BonusCombo || data->GuideId() == BonusCreate);
}

// The cast of a null pointer gives null, so a missing step counts as not additional.
bool IsAdditional(const GuideStepData* data) {
    const auto* step = dynamic_cast<const CustomM3GuideStepData*>(data);
    return step && step->IsAdditional;
}

} // namespace

IGuideBoardComponent::IGuideBoardComponent(const Origin& origin, const GuideBoardComponentFeature& feature)
    : BoardComponent(origin), feature(feature) {}

void IGuideBoardComponent::OnInit() {
    BoardComponent::OnInit();
    // In the editor, selection and stability stay null. Tick checks for the same mode before it
    // does any work.
    if (game.IsEditorMode()) return;
    stability = Owner()->GetComponent<IStabilityBoardComponent>();
    connections += stability->BoardStabilityChanged.Subscribe([this](bool isStable) {
        // The board also comes to rest in the middle of a step. The flag keeps that from skipping
        // ahead.
        if (isStable && needActivateNextStep) TryActivateNextStep();
    });
    selection = Owner()->GetComponent<ISelectionBoardComponent>();
    connections += selection->Swap.Subscribe([this](auto&) { AddTrigger(GuideStepFinishEventType::Swap); });
    connections += selection->DoubleTapped.Subscribe([this](auto) { AddTrigger(GuideStepFinishEventType::DoubleTap); });
    // Held until EndTutorial, so that no reshuffle moves the chips that the steps refer to.
    // Selection is off as well, until StartTutorial.
    Owner()->GetComponent<ReshuffleBoardComponent>()->Lock(shuffleLock);
    selection->SetSelectionActivity(false, true);
}

// --- start and end

void IGuideBoardComponent::ProcessOnGameStart(std::function<void()> newOnProcessEnd) {
    onProcessEnd = std::move(newOnProcessEnd);
    StartTutorial();
}

void IGuideBoardComponent::StartTutorial() {
    selection->SetSelectionActivity(true, true);
    // Also reached when the guide was disabled before the start: DisableTutorial then finds no
    // active step and leaves it to this line to let the level continue.
    if (!isEnabled || !HasTutorial()) return EndTutorial();
    TryActivateNextStep();
    // Must follow TryActivateNextStep, which has just set the longer delay. With the default
    // values, clicks are ignored for 500 ms here instead of 1000.
    ignoresClicksUntil = game.CurrentTime() + ToDeltaTime(feature.SkipDelay);
}

void IGuideBoardComponent::EndTutorial() {
    TutorialFinished.Raise();
    // Emptied before the call, so the level start continues only once, although EndTutorial runs
    // again after each additional step.
    if (const auto continueGameStart = std::exchange(onProcessEnd, nullptr)) continueGameStart();
    shuffleLock->Release();
}

void IGuideBoardComponent::DisableTutorial() {
    isEnabled = false;
    if (!HasActiveTutorialStep()) return;
    ResetSelectionFilters();
    DisposeCurrentStep();
    EndTutorial();
}

// --- steps

void IGuideBoardComponent::TryActivateNextStep() {
    ignoresClicksUntil =
        game.CurrentTime() + std::max(ToDeltaTime(feature.NextStepDelay), ToDeltaTime(feature.SkipDelay));
    if (!isEnabled) return;
    // Also clears needActivateNextStep, so it has to come before the loop, which may set it again.
    DisposeCurrentStep();
    while (HasNextStep()) {
        const auto& data = Data().StepDatas[nextStepIndex];
        // Returns before the index advances, so the same step is tried again when the board
        // becomes stable.
        if (IsAboutSpecialPiece(data.get()) && !IsAdditional(data.get()) && !stability->IsStable()) {
            SetSelectionFilters({}, {}); // until the board is at rest
            needActivateNextStep = true;
            return;
        }
        // From here on, nextStepIndex is the one-based number of the step being tried. For the
        // step at index 2, the warning below says 3 and StepPassedOver carries 2.
        ++nextStepIndex;
        auto* step = IsAdditional(data.get()) ? nullptr : ConstructGuideStepProcessor(*this, data);
        if (step && step->CanBeDone()) {
            step->Prepare();
            return Activate(*step);
        }
        // Steps about special pieces are postponed instead of reported, since play may still bring
        // the pieces. Additional ones were not constructed above, so that happens here.
        if (IsAboutSpecialPiece(data.get())) {
            if (!step) step = ConstructGuideStepProcessor(*this, data);
            if (step) additionalSteps.push_back(step); // shown after all others
        } else if (step) {
            Debug::Warning(
                [&] { return "The guide skips step " + std::to_string(nextStepIndex) + ": its move is not possible"; });
            StepPassedOver.Raise(nextStepIndex - 1);
        }
        if (HasNextStep()) CloseStep();
    }
    Finish();
}

void IGuideBoardComponent::Activate(GuideStepProcessor& step) {
    current = &step;
    // Cancels a pending opening of the board, or Tick would lift the filters of an additional step
    // that begins during the fade-out.
    opensBoardAfter.reset();
    stepFinished = step.StepFinished.Subscribe([this](bool forceFinish) {
        NextStepOrFinish();
        // A forced finish does not wait for a stable board. The flag is still set only if
        // NextStepOrFinish has not already moved on.
        if (forceFinish && needActivateNextStep) TryActivateNextStep();
    });
    // Comes after the subscription, so that a step which finishes during its own activation is
    // heard.
    step.ActivateStep();
    ActivateGuideStep.Raise(step);
}

void IGuideBoardComponent::NextStepOrFinish() {
    if (!HasNextStep()) return Finish();
    CloseStep();
    needActivateNextStep = true;
    // A board already at rest may give no further signal, so the next step is tried at once.
    if (stability->IsStable()) TryActivateNextStep();
}

std::string_view IGuideBoardComponent::NextGuideId() const {
    for (std::size_t i = nextStepIndex; i < Data().StepDatas.size(); ++i)
        if (const GuideStepData* next = Data().StepDatas[i].get(); next && !IsAdditional(next)) return next->GuideId();
    return {};
}

void IGuideBoardComponent::CloseStep() {
    TutorialStepFinished.Raise();
    SetSelectionFilters({}, {});
}

void IGuideBoardComponent::Finish() {
    DisposeCurrentStep();
    // The filters of the last step stay until this time has passed. With the default of 100, a
    // guide finished at 5000 ms opens the board in the first Tick after 5100.
    opensBoardAfter = game.CurrentTime() + ToDeltaTime(feature.FadeOutTime);
    EndTutorial();
    // Loops over a copy, so that changes to additionalSteps during the calls can't break the
    // iteration.
    for (GuideStepProcessor* step : std::vector(additionalSteps)) step->WaitForBoard();
}

void IGuideBoardComponent::ActivateAdditionalStep(GuideStepProcessor& step) {
    if (!isEnabled || !stability->IsStable()) return;
    // Drops earlier actions, which would otherwise finish the step in the next Tick.
    triggers = GuideStepFinishEventType::Undefined;
    Activate(step);
}

void IGuideBoardComponent::DisposeCurrentStep() {
    // Disconnects first, so that the step can't report its end while it is being disposed of.
    stepFinished = {};
    needActivateNextStep = false;
    if (auto* step = std::exchange(current, nullptr)) step->Dispose();
}

void IGuideBoardComponent::Tick(DeltaTime) {
    if (game.IsEditorMode() || !HasTutorial()) return Rest();
    if (isEnabled && current)
        if (Overlap(std::exchange(triggers, GuideStepFinishEventType::Undefined), current->FinishCondition()))
            NextStepOrFinish();
    if (opensBoardAfter && *opensBoardAfter < game.CurrentTime()) ResetSelectionFilters();
    for (GuideStepProcessor* step : additionalSteps)
        if (!current && step->IsPrepared()) ActivateAdditionalStep(*step);
}

// --- input

void IGuideBoardComponent::SetSelectionFilters(const std::vector<FixedVector2>& swap,
                                               const std::vector<FixedVector2>& tap) {
    selection->SetSwapFilter(FilterOf(swap));
    selection->SetTapFilter(FilterOf(tap));
}

void IGuideBoardComponent::ResetSelectionFilters() {
    opensBoardAfter.reset();
    selection->SetSwapFilter(nullptr);
    selection->SetTapFilter(nullptr);
}

void IGuideBoardComponent::ClickTutorial(bool isInterrupted) {
    if (game.CurrentTime() > ignoresClicksUntil)
        AddTrigger(isInterrupted ? GuideStepFinishEventType::ClickOutside : GuideStepFinishEventType::ClickInside);
}

void IGuideBoardComponent::AddTrigger(GuideStepFinishEventType trigger) {
    if (isEnabled) triggers = triggers | trigger;
}

bool IGuideBoardComponent::IsGloveBoosterTutorialActive() const {
    // The finished step stays in current while the next one waits, so the flag has to be tested
    // too.
    return current && !needActivateNextStep && current->GuideId() == GuideStepDataIds::BoosterMoveApply;
}

const std::vector<EntityTypeId>& IGuideBoardComponent::BonusTypes() const { return feature.BonusEntityTypeIdArray; }

void IGuideBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(nextStepIndex);
    digest.Add(current != nullptr);
    digest.Add(static_cast<int>(triggers));
    digest.Add(ignoresClicksUntil.Milliseconds);
    // -1 keeps "no deadline" apart from a deadline at time 0.
    digest.Add(opensBoardAfter ? opensBoardAfter->Milliseconds : -1);
    digest.Add(isEnabled);
    digest.Add(needActivateNextStep);
}

void GuideBoardComponentFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    BoardComponentFeature::Serialize(s);
    s.AddAny(FadeOutTime);
    // Older data lacks these fields and keeps the defaults. A new field needs a higher Version()
    // and its own check at the end.
    if (s.Version() >= 1) s.AddAny(NextStepDelay);
    if (s.Version() >= 2) s.AddAny(SkipDelay);
}

void AddGuideClasses(OrderedSerializer::DataClasses& classes) {
    AddCommands<ClickTutorialCommand, DisableTutorialCommand>(classes);
    AddFeatures<GuideBoardComponentFeature>(classes);
    classes.Add<CustomGuideStepData, CustomM3GuideStepData, Match3GuideStepData>();
}

// --- commands

void ClickTutorialCommand::Execute(Game& game) const {
    if (auto* guide = game.Board().GetComponent<IGuideBoardComponent>()) guide->ClickTutorial(IsInterrupted);
}

void DisableTutorialCommand::Execute(Game& game) const {
    if (auto* guide = game.Board().GetComponent<IGuideBoardComponent>()) guide->DisableTutorial();
}

} // namespace Puzzle::Match3
