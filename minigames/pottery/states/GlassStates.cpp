/*
 * Heats a gob of glass into a bubble, then lets a flame narrow it. While heating, touches and the
 * skip button only set flags; the update turns the elapsed time into one progress value that
 * drives radii, glow and progress bar, and at 1 plans the next state. While shaping, touches set
 * or clear `flame`, and the update melts the glass as long as it is set. Once the outline is
 * reached, cooling lowers `heat`, which fades the glow and ends the step at 0. Rows count from 1
 * throughout, so index 0 of a list of radii is no row.
 */
#include "minigames/pottery/states/GlassStates.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

namespace {

/// Lets the glass glow. The hotter it is, the more the glow replaces its own colour.
void SetGlassGlow(Pot& glass, Base::Color color, float heat) {
    constexpr float maxAlpha = 0.58f;
    glass.SetGlow(color.WithAlpha(maxAlpha * heat));
}

/// Lets the glass glow outside of the furnace, in the same colours.
void SetGlassGlow(const MinigameController& controller, float heat) {
    // Maps heat from 0..1 to -1..1 for the colour, so a heat of 0.5 asks for `GlowAt(0)`; the
    // alpha still follows the plain heat.
    SetGlassGlow(*controller.workshop.pot, controller.Config().glassFurnace.GlowAt(2 * heat - 1), heat);
}

/// Returns the radii of a thin gob of this height.
std::vector<float> Gob(int rows, float height) {
    constexpr float widthFactor = 0.2f;
    const float width = widthFactor * height / 2;
    std::vector<float> radiuses(std::size_t(rows) + 1);
    for (int row = 1; row <= rows; ++row) {
        // Runs from -1 at the lowest row to 1 at the highest, which makes the outline half an
        // ellipse. With 5 rows and a height of 10, row 3 has q = 0 and the full radius of 1, while
        // rows 1 and 5 get the minimum of 0.02. Needs at least two rows.
        const float q = 2 * float(row - 1) / float(rows - 1) - 1;
        radiuses[std::size_t(row)] = std::max(width * std::sqrt(std::max(1 - q * q, 0.0f)), 0.02f);
    }
    return radiuses;
}

/// Returns the radii of a bubble that is everywhere a little wider than the wanted shape.
std::vector<float> Bubble(const std::vector<float>& wanted, float roundness) {
    std::vector<float> radiuses(wanted.size());
    const float low = wanted[1], high = wanted.back();
    float widening = 1;
    for (std::size_t row = 1; row < wanted.size(); ++row) {
        // Solves the curve's height for its parameter; both differ, because the curve is upright at its ends.
        const float fraction = float(row - 1) / float(wanted.size() - 2);
        // Inverts 3t² - 2t³ = fraction. For 0.25, asin(0.5) is 30 degrees, a third of it is 10
        // degrees with a sine of 0.174, so t = 0.326; fractions of 0 and 1 give exactly those
        // values.
        const float parameter = 0.5f - std::sin(std::asin(std::clamp(1 - 2 * fraction, -1.0f, 1.0f)) / 3);
        radiuses[row] = Base::Bezier(low, low + roundness, high + roundness, high, parameter);
        // Finds the one factor that lifts even the tightest row to 1.1 times its wanted radius. A
        // wanted 2 on a curve of 1.8 needs 2.2 / 1.8 = 1.22. Scaling all rows alike keeps the
        // bubble's form, and starting at 1 means that it never shrinks.
        widening = std::max(widening, 1.1f * wanted[row] / std::max(radiuses[row], 0.01f));
    }
    for (float& radius : radiuses) radius *= widening;
    return radiuses;
}

} // namespace

// --- heating

void GlassHeatingGameplayState::OnEntered() {
    const auto& sculpting = Environment().Sculpting;
    // The gob is closed below, whatever the piece will be.
    ThePot().Init(Controller().Settings(), MeshType::Cap,
                  TurningObjectParameters(Controller().Settings(), sculpting.PotDefaultHeight));
    const auto& hot = Environment().GlassBlowing.HeatingMaterial;
    ThePot().SetMaterial(hot ? *hot : Environment().sculptMaterial);
    const int rows = ThePot().Shape().Rows();
    coldRadiuses = Gob(rows, sculpting.PotDefaultHeight);
    // Without a wanted contour, the bubble is derived from the gob itself.
    hotRadiuses = Bubble(sculpting.Contour.IsEmpty() ? coldRadiuses : sculpting.Contour.Rows(rows),
                         Environment().GlassBlowing.RoundRadius);
    for (int row = 1; row <= rows; ++row) ThePot().Shape().SetRadius(row, coldRadiuses[std::size_t(row)]);
    furnace.emplace(Controller(), Controller().Config().glassFurnace);
    TheWorkshop().blowpipe->SetActive(true);
    Panel().SetProgress(0);
    Panel().ApplyPreset(MainPanel::Preset::ProgressBarAndSkip);
    Panel().SetSkipButtonToCenter();
}

void GlassHeatingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    // After a skip or at full heat, touches no longer count, so nothing can interrupt the rest of
    // the step.
    if (wasSkipped || isHot) return;
    switch (event.EventType) {
    case Type::ButtonSkip_Click:
        wasSkipped = true;
        Panel().ShowSkip(false);
        Panel().progressBar->Hide();
        Controller().StepCompleted();
        break;
    case Type::TouchDown: isHeating = true; break;
    case Type::TouchUp: isHeating = false; break;
    default: return;
    }
    // A skip also gets here and keeps the feedback on without a finger. Events that don't concern
    // heating have returned above.
    SetHeatingFeedback(isHeating || wasSkipped);
}

void GlassHeatingGameplayState::SetHeatingFeedback(bool value) {
    // Acts on changes only, so repeated calls neither restart the sound nor stop it twice.
    if (std::exchange(hasFeedback, value) == value) return;
    Dodi::SetPermanentVibration(value);
    TheMinigame().Services().Stop(sound);
    if (value) sound = TheMinigame().Services().Play(Environment().GlassBlowing.heatingSoundKey, true);
}

void GlassHeatingGameplayState::UpdateSelf() {
    const GlassBlowingGameplaySettings& settings = Environment().GlassBlowing;
    const float seconds = Engine::App().clock.Delta();
    if (isHeating || wasSkipped) heatedFor += seconds * (wasSkipped ? settings.skipTimeMultiplier : 1);
    // The bonus grows under the finger and shrinks without it, unlike `heatedFor`, which never
    // falls. Progress therefore slips back a little on release. With a `HeatingTime` of 4, 2
    // seconds of heat and a bonus of 0.5 give 0.625.
    if (!isHot)
        pressBonus = std::clamp(pressBonus + seconds * (isHeating ? settings.pressedProgressUpMultiplier
                                                                  : -settings.pressedProgressDownMultiplier),
                                0.0f, settings.pressedProgressMax);
    const float progress = isHot ? 1 : Base::Clamp01((heatedFor + pressBonus) / std::max(settings.HeatingTime, 0.01f));
    furnace->Update(seconds);
    TurningObjectParameters& shape = ThePot().Shape();
    TheWorkshop().MoveBlowpipeToGlass();
    Panel().SetProgress(progress);
    // Keeps the present colour of the glow and changes only its alpha.
    SetGlassGlow(ThePot(), ThePot().Glow(), progress);
    for (int row = 1; row <= shape.Rows(); ++row)
        shape.SetRadius(row, Base::Mix(coldRadiuses[std::size_t(row)], hotRadiuses[std::size_t(row)], progress));
    if (isHot || progress < 1 || CurrentStage() != Stage::Working) return;
    isHot = true;
    // Needed here, because `OnUIEvent` ignores the lifting of the finger from now on.
    SetHeatingFeedback(false);
    Panel().UnpressAllButtons(); // a finger that is still down must not act in the next step
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Engine::CallAfter(settings.closeDelay, *this, [this] { Controller().EnterNextState(); });
}

void GlassHeatingGameplayState::OnClose() {
    // Covers a close in the middle of heating; does nothing if the feedback is already off.
    SetHeatingFeedback(false);
    furnace.reset();
}

// --- shaping with the flame

void GlassBlowingGameplayState::PrepareBlank() {
    // A copy carries the heated radii over `Init`, which exchanges the closed mesh of the gob for
    // the piece's own type.
    TurningObjectParameters hot = ThePot().Shape();
    for (int row = 1; row <= hot.Rows(); ++row) hot.SetUnevenness(row, 0);
    ThePot().Init(Controller().Settings(), Environment().TypeOfMesh(), std::move(hot));
    ThePiece().ShowClay(); // replaces `HeatingMaterial`
    TheWorkshop().ShowBlowpipe();
}

void GlassBlowingGameplayState::OnEntered() {
    BlankChangingGameplayState::OnEntered();
    Controller().AllowUserRotation = false;
    TheWorkshop().torch->ShowAtRest(TheWorkshop().burnerStartPos);
    Panel().SetSkipButtonTiRight();
    Panel().ShowSkip(true);
    SetGlassGlow(Controller(), 1);
}

void GlassBlowingGameplayState::OnDone() {
    const float cooling = Environment().GlassBlowing.CoolingTime;
    TheWorkshop().StopWheel();
    TheWorkshop().torch->MoveTo(TheWorkshop().burnerStartPos);
    if (auto* steam = TheWorkshop().coolingVfx.Get()) {
        steam->Object().SetPosition(ThePot().Object().Position() + Base::Vector3::Up * (ThePot().Shape().Height() / 2));
        steam->Play();
    }
    // The blowpipe leaves within the first half of the cooling. `UpdateSelf` stops placing it at
    // the glass once the step is done, otherwise the two would compete for its position.
    Engine::MoveTo(*TheWorkshop().blowpipe, TheWorkshop().suspensionOutPos, cooling / 2).SetEase(Engine::Ease::InQuad);
}

void GlassBlowingGameplayState::OnShaping(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::TouchDown:
        flame = event.TouchPoint;
        TheWorkshop().torch->Grab(Controller().camera->ScreenRay(*flame));
        TheWorkshop().torch->SetUnderPressure(true);
        sound = TheMinigame().Services().Play(TheWorkshop().torch->SoundKey(), true);
        if (TheWorkshop().burner) TheWorkshop().burner->Play();
        Dodi::SetPermanentVibration(true);
        break;
    case Type::TouchMove:
        // A move without a preceding touch down, or after `EndShaping`, must not light the flame
        // again.
        if (flame) flame = event.TouchPoint;
        break;
    case Type::TouchUp: EndShaping(); break;
    default: break;
    }
}

void GlassBlowingGameplayState::EndShaping() {
    flame.reset();
    TheWorkshop().torch->Release();
    if (TheWorkshop().burner) TheWorkshop().burner->Stop();
    Dodi::SetPermanentVibration(false);
    TheMinigame().Services().Stop(sound);
}

void GlassBlowingGameplayState::Melt(float seconds) {
    constexpr float angle = -75; // degrees; the handle points down
    const Base::Vector3 foot = ThePot().Object().Position();
    // Relative to the foot of the piece, so x is the distance from the axis and y can be compared
    // with the heights of rows.
    const Base::Vector3 tip = TheWorkshop().torch->TipFor(ScreenToWorld(*flame), angle) - foot;
    const float flameRadius = std::max(tip.x, 0.0f); // distance of the flame from the axis
    TurningObjectParameters& shape = ThePot().Shape();
    const auto wanted =
        WantedContour() ? WantedContour()->Rows(shape.Rows()) : std::vector<float>(shape.Contour().size(), 0.1f);
    const MinigameGameplaySettings& settings = Controller().Settings();
    for (int row = 1; row <= shape.Rows(); ++row) {
        const float strength =
            Environment().Sculpting.handMask.At((shape.HeightOfRow(row) - tip.y) / settings.handLength);
        if (strength <= 0) continue;
        const float current = shape.Contour()[std::size_t(row)];
        // The flame pushes a row inwards, but not past the wanted radius. With a wanted 1 and a
        // current 1.5, a flame at 1.2 aims for 1.2, one at 0.4 for 1, and one at 2 leaves the row
        // at 1.5.
        const float minRadius = wanted[std::size_t(row)],
                    goal = flameRadius < minRadius ? minRadius : std::min(flameRadius, current);
        // The factor 60 relates the power to a frame of 1/60 second, so melting depends little on
        // the frame rate. A strength of 0.5 and a power of 0.2 cover 0.25 * 0.2 = 5% of the way in
        // such a frame; the clamp prevents overshooting in long ones.
        const float next = Base::Mix(
            current, goal, Base::Clamp01(strength * strength * settings.handsDeformationPower * seconds * 60));
        const auto& sculpting = Environment().Sculpting;
        const bool isForced = sculpting.forceTargetRadius && WantedContour();
        shape.SetRadius(row, isForced ? std::max(next, minRadius - sculpting.targetRadiusThreshold) : next);
        const float smoothing = strength * strength * settings.handsEvenessPower * seconds * 60;
        shape.SetUnevenness(row, shape.Unevenness()[std::size_t(row)] * Base::Clamp01(1 - smoothing));
    }
    // Keeps the flame outside of the glass.
    float nearest = tip.y, radius = 0;
    // Read after the loop, so that the torch rests against the glass as it is after this frame's
    // melting.
    shape.GetRadiusForY(nearest, radius);
    const Base::Vector3 position =
        foot + Base::Vector3(std::max(flameRadius, radius) + settings.potWallWidth, tip.y, -0.1f);
    TheWorkshop().torch->MoveTo(position, angle);
    if (TheWorkshop().burner) TheWorkshop().burner->Object().SetPosition(TheWorkshop().torch->Tip());
}

void GlassBlowingGameplayState::UpdateSelf() {
    BlankChangingGameplayState::UpdateSelf();
    if (isCooling) {
        // Falls from 1 to 0 within `CoolingTime`; the lower limit avoids a division by zero.
        heat -= Engine::App().clock.Delta() / std::max(Environment().GlassBlowing.CoolingTime, 0.01f);
        if (heat <= 0) Controller().EnterNextState();
    }
    SetGlassGlow(Controller(), std::max(heat, 0.0f));
    if (!IsDone()) TheWorkshop().MoveBlowpipeToGlass();
    if (IsDone() || IsResetting() || !flame) return;
    Melt(Engine::App().clock.Delta());
    if (HasReachedOutline()) CompleteContour();
}

// Cooling takes the place of the delay: `UpdateSelf` leaves the state when the heat is used up.
void GlassBlowingGameplayState::DelayedStateChange(float /*time*/) { isCooling = true; }

void GlassBlowingGameplayState::OnClose() {
    if (TheWorkshop().coolingVfx) TheWorkshop().coolingVfx->Stop();
    TheWorkshop().blowpipe->SetActive(false);
    TheWorkshop().RaiseWheel();
    ThePot().SetGlow(Base::Color::Clear);
    BlankChangingGameplayState::OnClose();
    TheWorkshop().torch->Hide();
}

} // namespace QuonMinigames::Potter
