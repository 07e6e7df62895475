/*
 * Lets the player cut a spinning piece of wood that lies on its side, then sets it upright on the
 * wheel. Touch events only record the finger; the work happens once per update, where the chisel
 * follows the finger, the rows of the contour under its edge are lowered, and thin leftovers are
 * smoothed away. The wanted radii limit both the chisel and the cuts. The second state animates
 * back the pose of the stand and the scale of the wheel that the first one set on entering, so
 * both share the same constants.
 */
#include "minigames/pottery/states/TurningGameplayState.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Vector3;
using Type = MainPanelEvent::TypeOfEvent;

namespace {
constexpr float ChuckSize = 0.55f; // size of the lathe's chuck, relative to the wheel
// Turns the y axis of the piece to point along world x, so that on the lathe a radius can be
// measured upwards in world y.
constexpr Vector3 OnLathe{0, 0, -90};
// MoveChisel() adds this offset to the target, and UpdateSelf() takes it off again before it
// measures the tip.
constexpr Vector3 BeforePiece{0, 0, -0.1f};
} // namespace

void TurningGameplayState::OnEntered() {
    BlankChangingGameplayState::OnEntered();
    Controller().AllowUserRotation = false;
    Engine::SceneObject& stand = *Controller().turntable->Parent();
    stand.SetLocalEuler(OnLathe);
    // The piece now extends along x from the origin of the stand, so half the default height
    // centres it: with a height of 2 it reaches from -1 to 1.
    stand.SetLocalPosition({-Environment().Sculpting.PotDefaultHeight / 2, 0.6f, 0});
    TheWorkshop().wheel->Object().SetLocalScale({ChuckSize, 1, ChuckSize});
    TheWorkshop().shadow->SetEnabled(false);
    TheWorkshop().chisel->ShowAtRest();
    if (TheWorkshop().background) TheWorkshop().background->ShowCorner(*Controller().camera);
}

void TurningGameplayState::OnClose() {
    BlankChangingGameplayState::OnClose();
    if (!IsDone()) return TheWorkshop().chisel->Hide();
    TheWorkshop().chisel->MoveTo(TheWorkshop().chiselHidePos); // the chisel goes on leaving the screen
}

void TurningGameplayState::OnDone() {
    TheWorkshop().StopWheel();
    TheWorkshop().chisel->MoveTo(TheWorkshop().chiselHidePos);
}

void TurningGameplayState::GoToNextState() {
    if (TheWorkshop().background) TheWorkshop().background->Turn();
    BlankChangingGameplayState::GoToNextState();
}

BlankChangingGameplayState::Target TurningGameplayState::TargetFor(Contour blank) {
    // The radii are copied first, because the blank is moved into the base class in the next line.
    blankRadiuses = blank.radiuses;
    return BlankChangingGameplayState::TargetFor(std::move(blank));
}

// Falls back to the curve in the settings when there is no wanted contour: with 40 rows, row 10
// reads the curve at 0.25. Callers index the result with rows from 1 to Rows(), so it needs an
// entry for Rows() as well.
std::vector<float> TurningGameplayState::MinRadiuses() const {
    const TurningObjectParameters& shape = ThePot().Shape();
    if (const Contour* contour = WantedContour()) return contour->Rows(shape.Rows());
    std::vector<float> radiuses(shape.Contour().size());
    for (std::size_t row = 0; row < radiuses.size(); ++row)
        radiuses[row] = Environment().Sculpting.PotMinRadiusCurve.At(float(row) / float(shape.Rows()));
    return radiuses;
}

void TurningGameplayState::OnShaping(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::TouchDown:
        finger = event.TouchPoint;
        TheWorkshop().chisel->Grab(Controller().camera->ScreenRay(*finger));
        break;
    case Type::TouchMove:
        // A move counts only between a touch down and the end of shaping; after EndShaping() the
        // player has to touch again.
        if (finger) finger = event.TouchPoint;
        break;
    case Type::TouchUp: EndShaping(); break;
    default: break;
    }
}

// Without a finger UpdateSelf() no longer reaches Cut(), so sound, vibration and particles have to
// be stopped here.
void TurningGameplayState::EndShaping() {
    finger.reset();
    SetCutting(false);
    TheWorkshop().chisel->Release();
}

// The particles and the pressure change independently: when shavings turn into dust, the effect is
// swapped while sound and vibration go on.
void TurningGameplayState::SetCutting(bool value, Engine::ParticleEffect* effect) {
    Engine::ParticleEffect* wanted = nullptr;
    if (value) wanted = effect ? effect : cuttingEffect.Get();
    if (cuttingEffect.Get() != wanted) {
        if (cuttingEffect) cuttingEffect->Stop();
        if (wanted) wanted->Play();
        cuttingEffect = wanted;
    }
    // The chisel itself remembers the last state. Without this check, the sound would start anew
    // in each frame of a cut.
    if (TheWorkshop().chisel->IsUnderPressure() == value) return;
    TheWorkshop().chisel->SetUnderPressure(value);
    Dodi::SetPermanentVibration(value);
    TheMinigame().Services().Stop(sound);
    if (value) sound = TheMinigame().Services().Play(TheWorkshop().chisel->SoundKey(), true);
}

// Splits the finger's position into a height along the piece and a distance above its axis, and
// limits only the distance. If the finger is 0.2 above the axis and the widest wanted radius under
// the edge is 0.3, the chisel stops at 0.3.
void TurningGameplayState::MoveChisel() {
    const Engine::SceneObject& piece = ThePot().Object();
    HandTool& chisel = *TheWorkshop().chisel;
    const Vector3 tip = chisel.TipFor(ScreenToWorld(*finger), 0);
    const float y = piece.WorldToLocal(tip).y;
    const Vector3 axis = piece.LocalToWorld({0, y, 0});
    // The wanted shape stops the chisel, so it never gets below the axis.
    const auto wanted = MinRadiuses();
    // Finds the largest wanted radius among the rows that the edge covers with the tip at this
    // height; 0 when it covers none. One wide row thus holds back the whole blade, also above its
    // narrower neighbours.
    const auto widestAt = [&](float height) {
        float widest = 0;
        for (int row = 1; row <= ThePot().Shape().Rows(); ++row)
            if (chisel.EdgeAt(ThePot().Shape().HeightOfRow(row) - height))
                widest = std::max(widest, wanted[std::size_t(row)]);
        return widest;
    };
    // The limit for the target need not fit the place that the chisel is passing now, so a second
    // one is taken at the present tip.
    const float lowest = axis.y + widestAt(piece.WorldToLocal(chisel.Tip()).y); // the tip may lag behind
    chisel.MoveTo(axis + Vector3(0, std::max(tip.y - axis.y, widestAt(y)), 0) + BeforePiece, 0, lowest);
}

// Lowers each row under the edge to the blade, but not below its wanted radius. With a current
// radius of 0.50, a tip at 0.40 and an edge offset of 0.02, the row gets 0.42; with a wanted
// radius of 0.45 it stops at 0.45. A blade outside the wood changes nothing.
void TurningGameplayState::Cut(float height, float tipRadius, float seconds) {
    TurningObjectParameters& shape = ThePot().Shape();
    const auto wanted = MinRadiuses();
    // A blade within 0.01 of the wood still counts as touching. Wood counts as fresh up to 0.02
    // below the blank: from 0.50, a cut to 0.49 gives shavings and one to 0.45 dust.
    constexpr float resting = 0.01f, fresh = 0.02f;
    const float smoothingRange = Environment().Sculpting.TurningRadiusSmoothThreshold;
    bool isTouching = false, isCut = false, isFresh = false;
    for (int row = 1; row <= shape.Rows(); ++row) {
        const auto edge = TheWorkshop().chisel->EdgeAt(shape.HeightOfRow(row) - height);
        if (!edge) continue;
        const auto i = std::size_t(row);
        const float minRadius = wanted[i], current = shape.Contour()[i], bladeRadius = tipRadius + *edge;
        float next = std::min(current, std::max(bladeRadius, minRadius));
        isCut |= next < current;
        if (next < current) isFresh |= i < blankRadiuses.size() && blankRadiuses[i] - next < fresh;
        isTouching |= std::abs(next - bladeRadius) < resting || next < current;
        // Wood near its final radius gets there by itself, because the edge of the chisel may be too wide for some
        // places.
        if (next > minRadius && next - minRadius < smoothingRange)
            next = Base::Mix(next, minRadius, Base::Clamp01(seconds));
        // Smoothing alone can also get here. It leaves isCut as it is, so it does not choose any
        // particles.
        if (next < current) {
            shape.SetRadius(row, next);
            shape.SetUnevenness(row, 0);
        }
    }
    RemoveSpikes(wanted, seconds);
    // Stays null when the blade rests on the wood without cutting; SetCutting() then keeps the
    // last effect.
    Engine::ParticleEffect* effect = nullptr;
    if (isCut) effect = isFresh ? TheWorkshop().shavings.Get() : TheWorkshop().sawdust.Get();
    SetCutting(isTouching, effect);
}

/// Lowers both ends of the wood, and thin ridges beside the cuts, to the height of the wood next to them.
void TurningGameplayState::RemoveSpikes(const std::vector<float>& wanted, float seconds) {
    TurningObjectParameters& shape = ThePot().Shape();
    constexpr float high = 0.04f;
    constexpr int sideWidth = 5, middleWidth = 5;
    if (shape.Rows() <= sideWidth) return; // too few rows
    const int top = shape.Rows() - sideWidth;
    const auto at = [&](int row) { return shape.Contour()[std::size_t(row)]; };
    // Moves rows towards `foot`, but not below their wanted radius. A row at 0.50 with a foot of
    // 0.40 and a wanted radius of 0.42 aims at 0.42; at speed 5 and 0.02 seconds it goes a tenth
    // of the way, to 0.492.
    const auto lower = [&](int first, int last, float foot, float speed) {
        for (int row = first; row <= last; ++row) {
            const float low = std::max(wanted[std::size_t(row)], std::min(at(row), foot));
            shape.SetRadius(row, Base::Mix(at(row), low, Base::Clamp01(speed * seconds)));
        }
    };
    // With 40 rows, rows 1 to 5 follow row 6, and rows 36 to 40 follow row 35.
    lower(1, sideWidth, at(sideWidth + 1), 5);
    lower(top + 1, shape.Rows(), at(top), 5);
    // A ridge starts with a rise of more than 0.04 and ends with an equally steep drop at most
    // four rows later. If row 11 rises above row 10 and the drop comes after row 13, rows 11 to 13
    // sink towards row 10.
    for (int row = sideWidth + 1; row < top; ++row) {
        if (at(row + 1) - at(row) <= high) continue;
        int end = row + 1;
        while (end < std::min(row + middleWidth, shape.Rows()) && at(end) - at(end + 1) <= high) ++end;
        if (end >= std::min(row + middleWidth, shape.Rows())) continue; // too wide for a ridge
        lower(row + 1, end, at(row), 1);
        row = end + 1;
    }
}

void TurningGameplayState::UpdateSelf() {
    BlankChangingGameplayState::UpdateSelf();
    if (IsDone() || IsResetting() || !finger) return;
    MoveChisel();
    // The chisel cuts where it is, which may be behind the finger.
    const Engine::SceneObject& piece = ThePot().Object();
    // The piece spins, so the tip's direction in local space keeps changing; only the length of x
    // and z together gives its distance from the axis.
    const Vector3 tip = TheWorkshop().chisel->Tip(), edge = piece.WorldToLocal(tip - BeforePiece);
    Cut(edge.y, std::hypot(edge.x, edge.z), Engine::App().clock.Delta());
    for (auto* effect : {TheWorkshop().shavings.Get(), TheWorkshop().sawdust.Get()})
        if (effect) effect->Object().SetPosition(tip);
    constexpr float untilItLeaves = 0.6f;
    if (HasReachedOutline()) CompleteContour(untilItLeaves);
}

void MovingBlankGameplayState::OnWorking() {
    Engine::SceneObject &stand = *Controller().turntable->Parent(), &wheel = TheWorkshop().wheel->Object();
    if (stand.LocalRotation() == Base::Quaternion()) return Controller().EnterNextState(); // it's on the wheel already
    // Each frame is computed from the captured start and not from the frame before. At progress
    // 0.5 the stand is tilted by -45 degrees at half its offset, and the wheel has a scale of
    // 0.775.
    const auto show = [this, &stand, &wheel, start = stand.LocalPosition()](float time) {
        const float progress = Base::Clamp01(TheWorkshop().transitionFromTurning.At(time));
        stand.SetLocalPosition(start * (1 - progress));
        stand.SetLocalEuler(OnLathe * (1 - progress));
        stand.SetLocalScale({1 - 0.05f * progress, 1, 1 - 0.05f * progress});
        wheel.SetLocalScale(Base::Mix(Vector3(ChuckSize, 1, ChuckSize), Vector3::One, progress));
    };
    // The ease is linear because the curve in the workshop already sets the pace.
    Engine::Over(TheWorkshop().transitionTime, show)
        .SetEase(Engine::Ease::Linear)
        .TieTo(Object())
        .OnComplete([this, &stand] {
            // The move ends with the stand at 95 % of its width; it swells back to full size while
            // the next step already begins.
            constexpr float settling = 0.25f;
            Engine::ScaleTo(stand, Vector3::One, settling);
            TheWorkshop().shadow->SetEnabled(true);
            Controller().EnterNextState();
        });
}

} // namespace QuonMinigames::Potter
