/*
 * Runs a step in which the piece is shaped, by the player or by itself. While `target` is set,
 * UpdateSelf() moves the shape from the cached one towards it, so the start must be cached before
 * the change begins. The buttons "revert", "apply" and "skip" are handled here, and other events
 * go to OnShaping() of the derived step. Reaching the outline leads through SnapToContour() and
 * CompleteSculpting() to the next step, and `isDone` ensures that this happens once. OnClose()
 * completes a change that is still running.
 */
#include "minigames/pottery/states/BlankChangingGameplayState.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "widgets/Vibrations.h"

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

// The pointer refers to the contour in the environment; an empty contour means that there is no
// wanted shape.
const Contour* BlankChangingGameplayState::WantedContour() const {
    const Contour& contour = Environment().Sculpting.Contour;
    return contour.IsEmpty() ? nullptr : &contour;
}

bool BlankChangingGameplayState::IsContourAvailable() const {
    return WantedContour() && Environment().Sculpting.IsSculptingCountourAvailable;
}

void BlankChangingGameplayState::PrepareBlank() {
    ThePiece().ShowClay();
    // On false the piece keeps its shape and no change begins.
    if (!ThePiece().MarkAsBegun()) return;
    TurningObjectParameters& shape = ThePot().Shape();
    // Must be read before the shape is overwritten below, as the current shape is the blank to
    // grow into.
    target = TargetFor({shape.Contour(), shape.Height()});
    if (!GrowsAtFirst()) {
        // Applies the whole change at once. ShowChange() reads `target`, so the reset has to
        // follow it.
        ShowChange(1);
        return target.reset();
    }
    // A growing blank begins as a rough piece of default height. Caching it makes it the start
    // from which UpdateSelf() moves to `target`.
    const TurningObjectParameters plain(Controller().Settings(), Environment().Sculpting.PotDefaultHeight);
    shape.Reset(1, plain.Contour(), plain.Height(), 1);
    shape.CacheCurrentValues();
}

void BlankChangingGameplayState::ShowChange(float progress) {
    ThePot().Shape().Reset(progress, target->radiuses, target->height, target->unevenness,
                           Environment().TypeOfMesh() == MeshType::Plafond, target->forcedUnevenness);
}

void BlankChangingGameplayState::OnEntered() {
    PrepareBlank();
    // A growing blank is measured by its final radii, not by the plain shape it starts from. This
    // value is the zero point of the progress in CheckContourReached().
    initialDifference = DifferenceFromContour(target ? target->radiuses : ThePot().Shape().Contour());
    ShowContour();
    // The callback supplies the measured value for each source: "Contour" gives 1 or 0, an unknown
    // source 0. It uses this step, and OnClose() deactivates the targets.
    TheMinigame().Targets().ActivateTargets(TargetID::First, [this](const std::string& source) {
        const TurningObjectParameters& shape = ThePot().Shape();
        return source == "Height"     ? shape.Height()
               : source == "MinWidth" ? shape.GetMinRadius()
               : source == "MaxWidth" ? shape.GetMaxRadius()
               : source == "Contour"  ? float(CheckContourReached())
                                      : 0;
    });
    wheelSound = TheMinigame().Services().Play(Environment().Sculpting.rotateLoopSound, true);
    if (Settings().OnEnterStateUiPreset == MainPanel::Preset::None) Panel().ApplyPreset(MainPanel::Preset::Close);
}

void BlankChangingGameplayState::ShowContour() {
    // An outline that already exists is kept, so repeated calls don't add a second one.
    if (!IsContourAvailable() || outline) return;
    outline = &Controller().turntable->AddChild("Outline").Add<ContourTemplate>();
    outline->Show(*WantedContour(), Controller().Config().outline, Controller().Settings(), Environment().TypeOfMesh());
}

void BlankChangingGameplayState::CloseContour() {
    if (outline) outline->Close();
    outline = nullptr;
}

void BlankChangingGameplayState::ShowContourAgain() {
    // While the shape is still near enough to the wanted one, the outline stays away; otherwise
    // HasReachedOutline() would be true again at once.
    if (!outline && !IsDone() && !IsResetting() && !CheckContourReached()) ShowContour();
}

void BlankChangingGameplayState::OnClose() {
    EndShaping();
    // A step can close in the middle of a change; the next one must get the final shape.
    if (target) ShowChange(1); // completes the change of shape
    // Makes up for the vibration that UpdateSelf() gives when the snapping ends. After a finished
    // snap `target` is empty, so it doesn't come twice.
    if (target && target->type == ResettingType::ToReachedContour) Dodi::MakeVibro("Light");
    CloseContour();
    TheMinigame().Services().Stop(wheelSound);
    TheMinigame().Targets().DeactivateTargets();
}

// The roughness of each row is restored from the earlier shape, which overrides the `unevenness`
// of 0. The type lets UpdateSelf() snap on the way back.
void BlankChangingGameplayState::ResetTo(const TurningObjectParameters& earlierShape) {
    ThePot().Shape().CacheCurrentValues();
    target = Target{.radiuses = earlierShape.Contour(),
                    .height = earlierShape.Height(),
                    .unevenness = 0,
                    .type = ResettingType::ToCached,
                    .forcedUnevenness = earlierShape.Unevenness()};
}

BlankChangingGameplayState::Target BlankChangingGameplayState::TargetFor(Contour blank) {
    return {std::move(blank.radiuses), blank.height, 1};
}

void BlankChangingGameplayState::CompleteSculpting(float time) {
    if (isDone) return;
    TheMinigame().Targets().Refresh(); // includes the last touch
    // Set before the calls below, so that input arriving from now on is ignored and a second
    // completion returns early. UpdateSelf() also stops refreshing the targets.
    isDone = true;
    EndShaping();
    OnDone();
    Controller().StepCompleted();
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Panel().UnpressAllButtons(); // a finger that still shapes the piece must not act in the next step
    Panel().ShowHint("");
    CloseContour();
    DelayedStateChange(time);
}

void BlankChangingGameplayState::SnapToContour() {
    if (!IsContourAvailable()) return;
    const Contour* wanted = WantedContour();
    TurningObjectParameters& shape = ThePot().Shape();
    shape.CacheCurrentValues();
    // The wanted contour is sampled with as many rows as the piece has, because Reset() mixes row
    // by row.
    target = Target{.radiuses = wanted->Rows(shape.Rows()),
                    .height = wanted->height,
                    .unevenness = 0,
                    .type = ResettingType::ToReachedContour};
    // Without an outline HasReachedOutline() is false, so the same contour isn't reached twice.
    CloseContour();
}

void BlankChangingGameplayState::CompleteContour(float time) {
    if (isDone) return;
    // Does nothing without an available contour, but the step still ends. If `time` is shorter
    // than the snapping, OnClose() completes the rest.
    SnapToContour();
    if (!Environment().isTournament) CompleteSculpting(time); // in a tournament the player ends the step
}

void BlankChangingGameplayState::DelayedStateChange(float time) {
    Engine::CallAfter(time, *this, [this] { GoToNextState(); });
}

void BlankChangingGameplayState::UpdateSelf() {
    if (!target && !isDone) {
        TheMinigame().Targets().Refresh();
        Panel().buttonApply->SetPulsating(CheckContourReached());
    }
    // There is no check of `isDone` here: the piece goes on snapping while the step waits for its
    // end.
    if (!target) return;
    const auto& curve = Environment().Sculpting.resetAnimationCurve;
    target->time += Engine::App().clock.Delta() * target->speed;
    ShowChange(curve.At(target->time));
    // Kept as a copy, as SnapToContour() and reset() replace or clear the target.
    const ResettingType type = target->type;
    // Checked in each frame, so the piece may snap before it is back at the earlier shape. The
    // return is needed because the new target starts at time 0.
    if (type == ResettingType::ToCached && CheckContourReached()) return SnapToContour();
    if (target->time < curve.Duration()) return;
    if (type == ResettingType::ToReachedContour) Dodi::MakeVibro("Light");
    // After "revert" an outline that was closed by snapping appears only when the new blank is
    // complete.
    if (type == ResettingType::ToDefaults) ShowContour();
    target.reset();
}

void BlankChangingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (isDone) return;
    switch (event.EventType) {
    case Type::ButtonRevert_Click:
        ThePot().Shape().CacheCurrentValues();
        target = TargetFor(ThePiece().NextBlank());
        // From now on, the player has to reach the wanted shape or press "skip". If that isn't possible, the apply
        // button returns.
        if (IsContourAvailable() && !Environment().isTournament && !TheMinigame().Params().DisableSkipButton)
            Panel().ShowSkip(true);
        else
            isApplyHidden |= Panel().buttonApply->IsShown();
        // Has to follow the IsShown() check above. On a second "revert" the button is already
        // hidden, and the `|=` keeps the flag from the first one.
        Panel().ShowApply(false);
        Dodi::MakeVibro("Light");
        break;
    // Accepts the shape as it is, without snapping.
    case Type::ButtonApply_Click: CompleteSculpting(0); break;
    case Type::ButtonSkip_Click: {
        constexpr float onSkipPressedTransitionTime = 1, onSkipMultiplier = 0.25f;
        CompleteContour(onSkipPressedTransitionTime);
        // Set afterwards because snapping creates a new target with speed 1. At 0.25 the change
        // takes four times as long; what is left when the step closes is applied at once.
        if (target && target->type == ResettingType::ToReachedContour) target->speed = onSkipMultiplier;
        break;
    }
    default:
        if (event.EventType == Type::TouchDown || event.EventType == Type::TouchMove)
            if (std::exchange(isApplyHidden, false)) Panel().ShowApply(true);
        OnShaping(event);
        break;
    }
}

// Adds up the distances of all rows without regard to sign; 0 if there is no wanted shape.
float BlankChangingGameplayState::DifferenceFromContour(const std::vector<float>& rows) const {
    if (!WantedContour()) return 0;
    const auto wanted = WantedContour()->Rows(static_cast<int>(rows.size()) - 1);
    float difference = 0;
    for (std::size_t i = 1; i < rows.size(); ++i) difference += std::abs(rows[i] - wanted[i]);
    return difference;
}

bool BlankChangingGameplayState::CheckContourReached() const {
    if (!IsContourAvailable()) return false;
    const MinigameGameplaySettings& settings = Controller().Settings();
    const TurningObjectParameters& shape = ThePot().Shape();
    // Height and each single row must be within their thresholds, so one row that is too far off
    // fails the test however good the others are.
    if (std::abs(shape.Height() - WantedContour()->height) > settings.targetContourHeightThreshold) return false;
    const auto wanted = WantedContour()->Rows(shape.Rows());
    for (std::size_t i = 1; i < wanted.size(); ++i)
        if (std::abs(shape.Contour()[i] - wanted[i]) > settings.targetContourRadiusThreshold) return false;
    // With an initial difference of 2 and 0.3 left, the progress is 0.85 and counts as 85 percent.
    // It is negative if the piece is further off than the blank was. A blank that already fits
    // counts as complete.
    const float progress = initialDifference > 0 ? 1 - DifferenceFromContour(shape.Contour()) / initialDifference : 1;
    return progress * 100 >= settings.percentsForComplete;
}

} // namespace QuonMinigames::Potter
