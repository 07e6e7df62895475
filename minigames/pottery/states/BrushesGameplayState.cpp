/*
 * Turns the movement of a finger into strokes on a piece that stands still. Touch events begin and
 * end a stroke or store the position of the finger; UpdateSelf() draws once per frame from
 * `lastSpot` to `spot`. SpotAt() finds the place on the surface as a height and a fraction of the
 * way around, and `range`, fixed when the stroke begins, limits the height. Draw() converts both
 * into texture coordinates. Without a selected brush no stroke begins.
 */
#include "minigames/pottery/states/BrushesGameplayState.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void BrushesGameplayState::OnEntered() {
    Controller().IsRotorActive = false; // the piece stands still, and the player paints its front
    ThePiece().BeginPainting(Kind());
    constexpr std::size_t choice = 3;
    // The player chooses only among exactly three brushes, or in a tournament. Otherwise the first
    // brush is used without asking.
    const bool isOffered = Brushes().size() == choice || Environment().isTournament;
    if (isOffered) {
        Panel().Group(1).SetContent(Brushes());
        Panel().Group(1).SetSelection(0);
    }
    Panel().ApplyPreset(isOffered ? MainPanel::Preset::CloseContent1 : MainPanel::Preset::HideAll);
    SelectBrush(0);
    Tool().ShowAtRest();
    TheWorkshop().ShowWheel(ShowsWheel());
}

void BrushesGameplayState::SelectBrush(int index) {
    // An index outside the list, also a negative one, which becomes huge as std::size_t, selects
    // no brush. The pointer refers to an element of Brushes(), so that list must stay in place
    // while the brush is in use.
    brush = std::size_t(index) < Brushes().size() ? &Brushes()[std::size_t(index)] : nullptr;
    constexpr Base::Color clay{210 / 255.0f, 170 / 255.0f, 117 / 255.0f, 1};
    if (!brush) return TheWorkshop().brush->SetColor(clay);
    look = brush->Look();
    TheWorkshop().brush->SetColor(brush->color);
}

void BrushesGameplayState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click: SelectBrush(event.ButtonIndex); break;
    case Type::ButtonApply_Click: Finish(); break;
    case Type::TouchDown: BeginStroke(event.TouchPoint); break;
    // Only remembers the position, so several moves within a frame lead to a single stroke
    // segment.
    case Type::TouchMove: finger = event.TouchPoint; break;
    case Type::TouchUp: EndStroke(); break;
    default: GameplayState::OnUIEvent(event);
    }
}

void BrushesGameplayState::Finish() {
    // The finger may still be down when the button is pressed, so the stroke gets its end before
    // the step changes.
    EndStroke();
    MoveToNextState();
}

bool BrushesGameplayState::TryTakeTool(Base::Vector2 point) {
    // Reads `brush`, so callers must check it first. The ray has to hit the piece: a stroke can go
    // on beside it, but by this test not begin there.
    return ThePot().Hit(Controller().camera->ScreenRay(point), brush->brushTouchPosition).has_value();
}

void BrushesGameplayState::BeginStroke(Base::Vector2 point) {
    finger = point;
    if (!brush || !CanDraw() || !TryTakeTool(point)) return;
    const auto hit = SpotAt(point);
    if (!hit) return;
    isDrawing = true;
    range = RangeFrom(hit->height);
    spot = *hit;
    spot.height = std::clamp(spot.height, range.from, range.to);
    // Equal spots make the first drawing a single dab instead of a line from the previous stroke.
    lastSpot = spot;
    strokeLength = 0;
    if (!Accumulates()) Paint().BeginStroke();
    Draw(StartOfStroke() ? *StartOfStroke() : look);
    Tool().SetUnderPressure(true);
    sound = TheMinigame().Services().Play(Tool().SoundKey(), true);
    Controller().Applied(brush->id);
}

// Keeps the whole brush between foot and rim and, if movement is limited, near the start. With a
// brush of 0.4, a piece of 2, a reach of 0.5 and a touch at 0.3, the range is 0.2 to 0.8.
BrushesGameplayState::Range BrushesGameplayState::RangeFrom(float height) const {
    const auto& settings = *Environment().Brushes;
    const float edge = (brush->brushPhysicalHeight > 0 ? brush->brushPhysicalHeight : brush->height) / 2,
                reach = settings.BrushMovementLimitation ? settings.MaximumBrushPositionDelta : 1000,
                from = std::max(edge, height - reach);
    // The outer max() keeps `to` from falling below `from` on a piece shorter than the brush, as
    // std::clamp() requires.
    return {from, std::max(std::min(ThePot().Shape().Height() - edge, height + reach), from)};
}

std::optional<Pot::Spot> BrushesGameplayState::SpotAt(Base::Vector2 point) const {
    const auto& camera = *Controller().camera;
    const auto spotAt = [&](float x) {
        constexpr float minFacing = 0.5f; // cosine of the angle to the front
        auto hit = ThePot().Hit(camera.ScreenRay({x, point.y}), brush->brushTouchPosition);
        const float angle = hit ? hit->around * 2 * Base::Pi : 0;
        const Base::Vector3 direction = ThePot().Object().LocalToWorldDirection({std::cos(angle), 0, std::sin(angle)});
        // The front faces -z. Places turned away by more than 60 degrees count as missed: 45
        // degrees gives -0.71 and passes, 70 degrees gives -0.34 and doesn't.
        if (direction.z > -minFacing) hit.reset();
        return hit;
    };
    if (const auto hit = spotAt(point.x)) return hit;
    // The finger is beside the piece: looks for the edge of its front, between the axis and the finger.
    float insideX = camera.WorldToScreen(ThePot().Object().Position()).x, outsideX = point.x;
    // If even the axis is missed, as with a finger above the piece, the result is empty and
    // UpdateSelf() tries NearestTo().
    auto edge = spotAt(insideX);
    // `insideX` stays on a hit and `outsideX` on a miss. Ten halvings narrow the gap to 1/1024 of
    // the distance, half a pixel for 512.
    for (int halving = 0; edge && halving < 10; ++halving) {
        const float middle = (insideX + outsideX) / 2;
        const auto hit = spotAt(middle);
        if (hit) {
            insideX = middle;
            edge = hit;
        } else {
            outsideX = middle;
        }
    }
    return edge;
}

// Keeps the finger's horizontal position but moves its height into `range`, then projects the
// point at the depth of the front wall back to the screen.
Base::Vector2 BrushesGameplayState::NearestTo(Base::Vector2 point) const {
    const Base::Vector3 foot = ThePot().Object().Position(), position = ScreenToWorld(point);
    const float height = std::clamp(position.y - foot.y, range.from, range.to);
    return Controller().camera->WorldToScreen({position.x, foot.y + height, foot.z - ThePot().RadiusAt(height)}).XY();
}

void BrushesGameplayState::EndStroke() {
    // The exchange lets the final paint be drawn once, although Finish() and OnClose() may both
    // end the same stroke.
    if (std::exchange(isDrawing, false) && EndOfStroke()) Draw(*EndOfStroke());
    Tool().Release();
    TheMinigame().Services().Stop(sound);
}

void BrushesGameplayState::Draw(const PaintLook& paint) {
    const TurningObjectParameters& shape = ThePot().Shape();
    const float lowest = ThePiece().UvStart(), span = CylinderConstructorVariant::UVYTopPointOfOuterCylinder - lowest;
    const auto toTexture = [&](const Pot::Spot& s) {
        return Base::Vector2(s.around, lowest + s.height / shape.Height() * span);
    };
    const float circumference = 2 * Base::Pi * ThePot().RadiusAt(spot.height);
    // Converts the brush size into fractions of the texture, so that it looks equally large on
    // narrow and wide places. A height of 0.2 on a circumference of 2 gives a half size of 0.05.
    const Base::Vector2 halfSize{brush->height / 2 / circumference, brush->height / 2 / shape.Height() * span};
    PaintLayer& layer = Paint();
    const Base::Vector2 from = toTexture(lastSpot), to = toTexture(spot);
    // DrawStroke() may have created the texture of the shine.
    const bool hadShine = layer.Textures().shine != nullptr;
    layer.DrawStroke(from, to, {paint, halfSize, brush->width / brush->height}, strokeLength);
    if (!hadShine && layer.Textures().shine) ThePiece().ShowPaint();
    float around = std::abs(spot.around - lastSpot.around);
    // Takes the shorter way across the seam: from 0.95 to 0.05 is 0.1 of the circumference, not
    // 0.9.
    around = std::min(around, 1 - around) * circumference;
    // Counted in half brush heights, and added after drawing, so DrawStroke() gets the length up
    // to the start of the segment.
    strokeLength += Base::Vector2(around, spot.height - lastSpot.height).Length() / (brush->height / 2);
    lastSpot = spot;
}

void BrushesGameplayState::MoveToolToSpot() {
    const TurningObjectParameters& shape = ThePot().Shape();
    const float angle = spot.around * 2 * Base::Pi, radius = ThePot().RadiusAt(spot.height);
    // The tool leans with the wall.
    const auto facing = shape.GetNormal(1 + static_cast<int>(spot.height / shape.Height() * float(shape.Rows() - 1)));
    // Moved 0.05 towards the viewer from the surface, and tilted by half the slope of the wall: 45
    // degrees leads to 22.5.
    Tool().MoveTo(ThePot().Object().LocalToWorld({std::cos(angle) * radius, spot.height, std::sin(angle) * radius}) +
                      Base::Vector3(0, 0, -0.05f),
                  std::atan2(facing.y, facing.x) * Base::RadiansToDegrees / 2);
}

void BrushesGameplayState::UpdateSelf() {
    if (!isDrawing) return;
    auto wanted = SpotAt(finger); // the piece may have turned below the finger
    if (!wanted) wanted = SpotAt(NearestTo(finger));
    // If both searches fail, the stroke stays at its last spot.
    if (wanted) spot = {std::clamp(wanted->height, range.from, range.to), wanted->around};
    // Without lines each frame leaves a separate dab.
    if (!DrawsLines()) lastSpot = spot;
    Draw(look);
    MoveToolToSpot();
    constexpr float minDrawingTime = 2; // seconds
    const float previousTime = drawingTime;
    drawingTime += Engine::App().clock.Delta();
    // Comparing the times before and after shows the button just once, in the frame that passes 2
    // seconds. The time adds up over several strokes.
    if (previousTime <= minDrawingTime && drawingTime > minDrawingTime) Panel().ShowApply(true);
}

void BrushesGameplayState::OnClose() {
    EndStroke();
    Tool().Hide();
    // Restores the wheel in case OnEntered() has hidden it.
    TheWorkshop().ShowWheel(true);
}

} // namespace QuonMinigames::Potter
