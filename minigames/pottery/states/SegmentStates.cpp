/*
 * Turns touches into work on whole bands: SegmentState finds the band under the finger, and its
 * subclasses decide what happens there. OnUIEvent() sorts drags on the piece from drags beside it,
 * Touch() reports bands through OnSegment(), and lifting the finger leads to OnRelease(). Both
 * painting steps here keep a record for each band and redraw the band from it. Colours are drawn
 * at once, whereas stencils mark bands as changed, and SpreadPictures() draws those later.
 */
#include "minigames/pottery/states/SegmentStates.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "engine/window/Screen.h"

#include <cmath>
#include <numeric>
#include <span>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

// --- SegmentState

void SegmentState::OnEntered() {
    PreparePaint();
    count = Environment().SegmentCount(WantedSegments(), ThePot().Shape().Height());
    Offer(Panel().Group(1));
    chosen = FirstChoice();
    Panel().Group(1).SetSelection(std::max(chosen, 0)); // marks the first button even if nothing is chosen yet
    Panel().ApplyPreset(MainPanel::Preset::CloseContent1);
}

void SegmentState::OnClose() { OnSegment(None); }

bool SegmentState::IsOnPiece(Base::Vector2 point) const {
    return ThePot().Hit(Controller().camera->ScreenRay(point)).has_value();
}

void SegmentState::ContinueDragBeside(Base::Vector2 point) {
    constexpr float MaxViewportDeltaToMove = 0.05f; // fraction of the screen's width
    isTouched = IsOnPiece(point);
    // On a screen 1000 wide, the finger must move more than 50 sideways before the drag counts as
    // a turn.
    const bool turns = std::abs(point.x - *dragStartX) > MaxViewportDeltaToMove * Engine::App().screen.Size().x;
    if (!isTouched && turns) Controller().AllowUserRotation = true;
    if (isTouched || turns) dragStartX.reset();
}

float SegmentState::TopOf(bool isOverRim) const {
    using Mesh = CylinderConstructorVariant;
    const float rim = Mesh::UVYHeightOfRoundedSides(ThePot().WallWidth(), ThePot().Shape().Height());
    return Mesh::UVYTopPointOfOuterCylinder + (isOverRim ? rim : 0);
}

SegmentState::TextureRange SegmentState::TextureRangeOf(int index, float top) const {
    // Neighbours share an edge, as both compute it from the same index. With UvStart() at 0, `top`
    // at 0.8 and 4 bands, band 1 goes from 0.2 to 0.4.
    const float from = ThePiece().UvStart();
    return {Base::Mix(from, top, float(index) / float(count)), Base::Mix(from, top, float(index + 1) / float(count))};
}

void SegmentState::Touch(Base::Vector2 point) {
    // None becomes a huge number as std::size_t, so this one comparison covers both a missing
    // choice and an index past the row.
    if (std::size_t(chosen) >= Panel().Group(1).Count()) return;
    const auto hit = ThePot().Hit(Controller().camera->ScreenRay(point));
    // Resetting `lastBand` makes this call happen once per departure, and makes a lift of the
    // finger out there skip OnRelease().
    if (!hit && DragsOrnament() && std::exchange(lastBand, None) != None) OnSegment(None);
    if (!hit) return OnBeside();
    const int band = BandAt(hit->height / ThePot().Shape().Height());
    if (band == lastBand && !NeedsEachMove()) return;
    lastBand = band;
    OnSegment(band);
}

void SegmentState::OnUIEvent(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::ButtonGroup_Click: // may come from a second finger, while the first one holds an ornament
        if (DragsOrnament() && chosen != event.ButtonIndex) {
            lastBand = None;
            OnSegment(None);
        }
        chosen = event.ButtonIndex;
        break;
    case Type::TouchDown:
        isTouched = IsOnPiece(event.TouchPoint); // a drag beside the piece turns it
        dragStartX = !isTouched && DragsOrnament() ? std::optional(event.TouchPoint.x) : std::nullopt;
        // A drag beside the piece turns it at once, unless the step drags ornaments; then
        // ContinueDragBeside() decides later.
        Controller().AllowUserRotation = !isTouched && !dragStartX;
        if (isTouched) Touch(event.TouchPoint);
        break;
    case Type::TouchMove:
        if (dragStartX) ContinueDragBeside(event.TouchPoint);
        if (isTouched) Touch(event.TouchPoint);
        break;
    case Type::TouchUp:
        dragStartX.reset();
        if (std::exchange(isTouched, false) && lastBand != None) {
            OnRelease(std::exchange(lastBand, None));
            Controller().Applied(Panel().Group(1).IdOf(chosen));
            Panel().ShowApply(true);
        }
        break;
    default: GameplayState::OnUIEvent(event);
    }
}

// --- colours

int ColouringGameplayState::WantedSegments() const { return Environment().Colouring->SegmentCount; }

void ColouringGameplayState::OnEntered() {
    SegmentState::OnEntered();
    colours.assign(std::size_t(Count()), None);
}

void ColouringGameplayState::Draw(int band, bool isSelected) {
    if (band == None) return;
    const auto [from, to] = TextureRangeOf(band, TopOf(Environment().Colouring->drawOnTop));
    PaintLayer& paint = Paint();
    // The band is built up anew, because this method also has to remove an old colour or
    // highlight.
    paint.Restore(from, to);
    if (const int colour = colours[std::size_t(band)]; colour != None) {
        const PotterColouringAsset& asset = Environment().Colouring->ColouringAssets[std::size_t(colour)];
        paint.DrawBand(from, to, {.look = asset.Look(), .repeats = asset.repeats});
    }
    if (isSelected) paint.Highlight(from, to, Environment().Colouring->SelectionColor);
    ThePiece().ShowPaint();
}

void ColouringGameplayState::Commit(int band) {
    if (std::size_t(Chosen()) < Environment().Colouring->ColouringAssets.size()) colours[std::size_t(band)] = Chosen();
}

void ColouringGameplayState::OperateSelection(bool isSelected, bool isTrySelect) {
    heldTime = 0;
    paintsAll = isSelected;
    isTrying = isTrySelect;
    const auto text = [](bool value) { return value ? "True" : "False"; };
    Engine::Log::Message(Base::Format("OperateSelection {0} {1}", text(isSelected), text(isTrySelect)));
}

void ColouringGameplayState::OnSegment(int band) {
    // A new touch starts the timing. Reaching a second band too early ends it, and it can't start
    // again until `selected` is None.
    if (selected == None)
        OperateSelection(false, true);
    else if (!paintsAll)
        OperateSelection(false, false); // the finger has moved on too early
    // With `paintsAll`, NeedsEachMove() lets movements within a band through as well, so a band
    // gets its colour at the next movement. Going from band 2 to band 4 colours 2 now, and 4 with
    // the movement after that or on release.
    if (paintsAll && selected != None) Commit(selected);
    Draw(selected, false);
    if (band != selected) Draw(band, !paintsAll);
    selected = band;
}

void ColouringGameplayState::OnRelease(int band) {
    TheMinigame().Services().PlayNth("minigames/Glaze", Chosen());
    Commit(band);
    Draw(band, false);
    selected = None;
    OperateSelection(false, false);
}

void ColouringGameplayState::RevertProgress() {
    colours.assign(colours.size(), None);
    SegmentState::RevertProgress();
}

void ColouringGameplayState::UpdateSelf() {
    if (!isTrying || selected == None) return;
    heldTime += Engine::App().clock.Delta();
    // With a SelectionTime of 1 and updates of 0.25, the fourth one switches. The call clears
    // `isTrying`, so this happens once per hold.
    if (heldTime >= Environment().Colouring->SelectionTime) OperateSelection(true, false);
}

// --- stencils

int StencilsGameplayState::WantedSegments() const { return Environment().Stencils->SegmentCount; }

void StencilsGameplayState::OnEntered() {
    SegmentState::OnEntered();
    Controller().IsRotorActive = Environment().Stencils->VaseRotation;
    for (int band = 0; band < Count(); ++band) segments.push_back({.shift = ShiftOf(band)});
    for (const auto& asset : Environment().Stencils->StencilAssets) looks.push_back(asset.Look());
}

float StencilsGameplayState::ShiftOf(int band) const {
    const StencilsGameplaySettings& settings = *Environment().Stencils;
    switch (settings.ShiftMode) {
    case StencilsGameplaySettings::StencilsShiftMode::Random: return Engine::App().random.Fraction();
    case StencilsGameplaySettings::StencilsShiftMode::Fixed: return settings.Shift * float(band);
    default: return 0;
    }
}

float StencilsGameplayState::AverageRadius(int band, int bands) const {
    const std::span contour = std::span(ThePot().Shape().Contour()).subspan(1); // row 0 has no radius
    const auto row = [&](int b) {
        return std::lrint(float(std::min(b, Count())) / float(Count()) * float(contour.size()));
    };
    // With 40 radii and 4 bands, two bands from band 1 on cover the radii 10 to 29. row() caps the
    // end at the top of the piece, and a range that rounds to nothing gives 0.
    const std::span rows(contour.begin() + row(band), contour.begin() + row(band + bands));
    return rows.empty() ? 0 : std::accumulate(rows.begin(), rows.end(), 0.0f) / float(rows.size());
}

void StencilsGameplayState::SetSelection(int first, int bands) {
    for (int i = 0; i < static_cast<int>(segments.size()); ++i) {
        Segment& segment = segments[std::size_t(i)];
        const bool isSelected = first != None && i >= first && i < first + bands;
        // Only ever adds to the flag, since a change from elsewhere that isn't drawn yet must not
        // be lost.
        segment.isChanged |= segment.isSelected != isSelected;
        segment.isSelected = isSelected;
    }
}

void StencilsGameplayState::OnSegment(int band) {
    SetSelection(band, band == None ? 0 : Asset(Chosen()).segmentsHeight);
}

void StencilsGameplayState::OnRelease(int band) {
    TheMinigame().Services().PlayNth("minigames/Glaze", Chosen());
    SetSelection(None, 0);
    const PotterStencilAsset& asset = Asset(Chosen());
    const int bands = std::max(asset.segmentsHeight, 1), repeats = asset.RepeatsAt(AverageRadius(band, bands));
    // Converts turns to pictures: a quarter turn with 8 repeats is 2 pictures. All rows take the
    // shift of the lowest band, so that the parts of a picture line up.
    const float shift = segments[std::size_t(band)].shift * float(repeats);
    const bool isInstant = Environment().Stencils->TransitionDuration <= 0;
    // Rows above the piece are dropped: a stencil of 3 bands put on band 4 of 6 prints its rows 0
    // and 1 only.
    for (int row = 0; row < bands && band + row < Count(); ++row) {
        Segment& segment = segments[std::size_t(band + row)];
        const auto& layers = segment.layers;
        if (!layers.empty() && layers.back().stencil == Chosen() && layers.back().row == row) continue;
        segment.layers.push_back({Chosen(), row, repeats, shift, isInstant ? 1.0f : 0.0f});
        segment.isChanged = true;
    }
}

void StencilsGameplayState::UpdateSelf() {
    const float duration = Environment().Stencils->TransitionDuration;
    SpreadPictures(duration > 0 ? Engine::App().clock.Delta() / duration : 1);
}

void StencilsGameplayState::OnClose() {
    SegmentState::OnClose();
    // Comes after the base class has cleared the selection, so that this last drawing shows
    // finished pictures without a highlight.
    SpreadPictures(1);
}

void StencilsGameplayState::RevertProgress() {
    for (Segment& segment : segments) segment = {.shift = segment.shift};
    SegmentState::RevertProgress();
}

void StencilsGameplayState::SpreadPictures(float step) {
    // A lower layer is dropped once the one above has spread as far, since Draw() would leave it
    // no part of the circle. With the lower one at 1 and the upper one at 0.9, a step of 0.2
    // brings the upper one to 1, and the lower one goes.
    for (int band = 0; band < static_cast<int>(segments.size()); ++band) {
        Segment& segment = segments[std::size_t(band)];
        auto& layers = segment.layers;
        for (Layer& layer : layers) {
            if (layer.shown >= 1) continue;
            layer.shown = std::min(layer.shown + step, 1.0f);
            segment.isChanged = true;
        }
        while (layers.size() > 1 && layers[1].shown >= layers[0].shown) layers.erase(layers.begin());
        if (std::exchange(segment.isChanged, false)) Draw(band);
    }
}

SegmentState::TextureRange StencilsGameplayState::TextureRangeOf(int band, bool isOverRim) const {
    TextureRange result = SegmentState::TextureRangeOf(band, TopOf(false));
    if (band + 1 == Count()) result.to = TopOf(isOverRim);
    return result;
}

void StencilsGameplayState::Draw(int band) {
    // Includes the rim for the topmost band whatever the stencils are, so that paint left there by
    // one with `drawOnTop` is removed too.
    const TextureRange fullRange = TextureRangeOf(band, true);
    const Segment& segment = segments[std::size_t(band)];
    PaintLayer& paint = Paint();
    paint.Restore(fullRange.from, fullRange.to);
    for (std::size_t i = 0; i < segment.layers.size(); ++i) {
        // Each layer is drawn only where the next one hasn't arrived. With an old layer at 1 and a
        // new one at 0.3, the old one covers 0 to 0.7 and the new one 0.7 to 1.
        const Layer& layer = segment.layers[i];
        const PotterStencilAsset& asset = Asset(layer.stencil);
        const float row = 1 / float(std::max(asset.segmentsHeight, 1));
        const bool isOnTop = i + 1 == segment.layers.size();
        const auto [from, to] = TextureRangeOf(band, asset.drawOnTop);
        paint.DrawBand(from, to,
                       {.look = looks[std::size_t(layer.stencil)],
                        .repeats = layer.repeats,
                        .bottom = float(layer.row) * row + asset.bottomOffset,
                        .height = row + asset.heightAdditive,
                        .start = 1 - layer.shown,
                        .end = isOnTop ? 1 : 1 - segment.layers[i + 1].shown,
                        .shift = layer.shift});
    }
    if (segment.isSelected) paint.Highlight(fullRange.from, fullRange.to, Environment().Stencils->SelectionColor);
    ThePiece().ShowPaint();
}

} // namespace QuonMinigames::Potter
