/*
 * Builds a conveyor belt from pooled parts and keeps its parcels in step with the rules. LayBelt
 * creates floor, arrows, gates and parcels once; SetOff starts the clips of a move, and OnUpdate
 * calls PlaceParcels until the parcels rest. The rules list parcels by segment, but the views are
 * stored by parcel id, so a view stays with its parcel as it travels. On an open belt a second
 * view, the twin, shows the passing parcel at the far gate.
 */
#include "match3/view/elements/ConveyorView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Animator.h"
#include "match3/rules/mechanisms/Conveyor.h"
#include "match3/rules/playing/Selection.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/pool/ObjectPool.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>
#include <string>

namespace Puzzle::Match3 {

using Base::Vector3;

// None removes the arrow. A direction without a case here changes nothing, neither the sprite nor
// its flip and position.
void ConveyorBeltView::SetDirection(Direction direction) {
    switch (direction) {
    case Direction::None: sprite->sprite = nullptr; return;
    case Direction::Up: sprite->sprite = up; break;
    case Direction::Bottom: sprite->sprite = down; break;
    case Direction::Right:
    case Direction::Left: sprite->sprite = right; break;
    default: return;
    }
    sprite->flipX = direction == Direction::Left;
    // Half a cell from the centre is the border: Right gives x = 0.5.
    sprite->Object().SetLocalPosition(ToVector(direction) * 0.5f);
}

void ConveyorTeleportView::Skin::Describe(Base::Fields& f) {
    f("direction", Direction)("back", BackSprite)("frame", FrameSprite)("frameShadow", FrameShadowSprite);
    f("offset", Offset)("maskOffset", MaskOffset);
}

bool ConveyorTeleportView::SetDirection(Direction direction) {
    const auto skin = std::ranges::find(skins, direction, &Skin::Direction);
    if (skin == skins.end()) return false;
    back->sprite = skin->BackSprite;
    frame->sprite = skin->FrameSprite;
    frameShadow->sprite = skin->FrameShadowSprite;
    for (const auto& renderer : {back, frame, frameShadow}) {
        renderer->flipX = direction == Direction::Left;
        renderer->flipY = direction == Direction::Up;
    }
    root->SetLocalPosition(skin->Offset);
    mask->SetLocalPosition(skin->MaskOffset);
    return true;
}

void ConveyorParcelView::Skin::Describe(Base::Fields& f) { FIELDS(f, parcel, shadow, standIsActive, plan); }

void ConveyorParcelView::Describe(Base::Fields& f) { FIELDS(f, skins, sprite, shadow, stand, art); }

void ConveyorParcelView::SetGrade(int newGrade) {
    // Stored before the check for skins, since Grade() must be right even for a parcel without
    // any.
    grade = newGrade;
    if (skins.empty()) return;
    // Grades outside the list use the nearest skin: with 3 skins, -1 takes the first and 5 the
    // last.
    const Skin& skin = skins[std::min(static_cast<std::size_t>(std::max(grade, 0)), skins.size() - 1)];
    sprite->sprite = skin.parcel;
    shadow->sprite = skin.shadow;
    stand->SetActive(skin.standIsActive);
    if (skin.plan) art->SetPlan(skin.plan);
}

void ConveyorView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, ground, belt, teleport, parcel, parcelHit, parcelOpened, destroyed, destroyDelayMs);
}

const IConveyorCellObject& ConveyorView::Conveyor() const {
    return static_cast<const IConveyorCellObject&>(Observer());
}

void ConveyorView::OnInit() {
    // The belt must be laid before the subscriptions below, because their handlers look up parcel
    // views by id.
    LayBelt();
    OnFirstInit(); // again, to include the new parts
    CellObjectView::OnInit();
    events += Conveyor().OnStartMove.Subscribe([this] { SetOff(); });
    events += Conveyor().OnStopMove.Subscribe([] { CustomDebug::Log("CONVEYOR: Stop move"); });
    events += Conveyor().OnDamaged.Subscribe([this](auto, int segment) { OnDamaged(segment); });
    events += Conveyor().ParcelGradeChanged.Subscribe([this](int segment) {
        // The event names a segment. Its entry in the rules gives the id, and that gives the view.
        const auto& [id, grade] = Conveyor().Parcels()[static_cast<std::size_t>(segment)];
        parcels[static_cast<std::size_t>(id)]->SetGrade(grade);
    });
    events += Conveyor().Died.Subscribe([this] { OnDied(); });
    const Board& board = Conveyor().Owner()->Owner();
    if (const auto* selection = board.GetComponent<ISelectionBoardComponent>())
        events += selection->Tapped.Subscribe([this](Puzzle::CellPosition position) { lastTap = position; });
}

// Takes a part from the pool, places it relative to this view and records it in `pieces`, from
// which OnBeforeDestroy returns it.
Engine::SceneObject& ConveyorView::Lay(const Engine::SceneObject& piece, Vector3 position) {
    Engine::SceneObject& part = Context().ObjectPool().GetObject(piece, Object());
    part.SetLocalPosition(position);
    pieces.emplace_back(&part);
    return part;
}

void ConveyorView::LayBelt() {
    const auto& segments = Conveyor().Segments();
    const bool isOpen = !segments.empty() && !Conveyor().IsLooped();
    const Cell& start = *Conveyor().Owner();
    // The map uses board positions but hangs below this view, which sits at the start cell. For a
    // start at (3, 2) the map moves by (-3, -2), so that its tile (3, 2) lies at the view's own
    // origin.
    ground->Object().SetLocalPosition(-ToVector(start.Position()));
    ground->UpdateConfiguration(start.Owner().Width(), start.Owner().Height());
    ground->ClearMap();
    for (auto& [direction, offset] : segments) ground->OnTryChange(start.Position() + offset, true);
    for (auto& [direction, offset] : segments) {
        // The address tells the last segment from the others, which works because the loop binds
        // references. The last cell of an open belt gets no arrow, as a gate stands there.
        const bool isEnd = isOpen && &offset == &segments.back().Offset;
        if (!isEnd) Lay(belt->Object(), ToVector(offset)).GetBelow<ConveyorBeltView>()->SetDirection(direction);
    }
    if (isOpen) {
        LayGate(segments.front().Offset, segments.front().Direction);
        // A gate faces the belt, but the last segment points away from it, hence the reversal.
        LayGate(segments.back().Offset, Reverse(segments.back().Direction));
    }
    // Ids serve as indexes here, so they must lie between 0 and the number of segments minus 1.
    // There must be one parcel for each segment, as PlaceParcels and SetOff go through both lists
    // together.
    parcels.resize(segments.size());
    for (auto& [id, grade] : Conveyor().Parcels()) {
        auto& view = parcels[static_cast<std::size_t>(id)];
        view = Lay(parcel->Object(), {}).GetBelow<ConveyorParcelView>();
        view->SetGrade(grade);
    }
    if (isOpen) {
        twin = Lay(parcel->Object(), {}).GetBelow<ConveyorParcelView>();
        // A first value; PassGates replaces it when a parcel with another grade passes.
        twin->SetGrade(Conveyor().Parcels().back().Grade);
    }
    PlaceParcels();
}

void ConveyorView::LayGate(CellOffset cell, Direction direction) {
    gates.emplace_back(Lay(teleport->Object(), ToVector(cell)).GetBelow<ConveyorTeleportView>())
        ->SetDirection(direction);
}

/// Starts a move: each parcel plays the clip for its direction.
void ConveyorView::SetOff() {
    const auto playMove = [](ConveyorParcelView& view, Direction direction) {
        view.Play(direction == Direction::Up      ? "up"
                  : direction == Direction::Right ? "right"
                  : direction == Direction::Left  ? "left"
                                                  : "down");
    };
    PlayOwn("Move");
    CustomDebug::Log("CONVEYOR: start move");
    PlaceParcels(); // activates the twin
    const auto& segments = Conveyor().Segments();
    for (std::size_t i = 0; i < segments.size(); ++i) {
        ConveyorParcelView& view = *parcels[static_cast<std::size_t>(Conveyor().Parcels()[i].Id)];
        // On an open belt with 5 segments the last parcel, index 4, plays the clip of segment 0,
        // where it comes in. The twin plays that of segment 4, where the parcel leaves.
        const bool comesIn = twin && i + 1 == segments.size(); // while its twin leaves
        playMove(view, (comesIn ? segments.front() : segments[i]).Direction);
    }
    if (twin) playMove(*twin, segments.back().Direction);
}

/// Moves all parcels to their current positions. In the second half of a move the rules have the parcels in their new
/// cells already.
void ConveyorView::PlaceParcels() {
    const auto& segments = Conveyor().Segments();
    const float progress = Conveyor().MoveProgress().ToFloat();
    const bool isMoving = Conveyor().IsMoving();
    const bool isSecondHalf = Conveyor().MoveProgress() >= Fixed(1, 2);
    if (twin) twin->Object().SetActive(isMoving);
    for (auto& gate : gates) gate->Hide(isMoving);
    for (std::size_t i = 0; i < segments.size(); ++i) {
        // The same parcel is meant in both halves: it is the last in the list before the rules
        // move it, and the first afterwards.
        const bool passesGate = !Conveyor().IsLooped() && i == (isSecondHalf ? 0 : segments.size() - 1);
        ConveyorParcelView& view = *parcels[static_cast<std::size_t>(Conveyor().Parcels()[i].Id)];
        // Done for parcels away from the gates too, which takes the mask off again after a
        // passage.
        SetBehindGates(view, passesGate && isMoving);
        if (passesGate && isMoving) {
            PassGates(view, progress);
            continue;
        }
        // A parcel in its new cell came from the segment before; for index 0 on a loop that is the
        // last one.
        const std::size_t previous = i ? i - 1 : segments.size() - 1;
        const Vector3 direction = ToVector(segments[isSecondHalf && isMoving ? previous : i].Direction);
        // At progress 0.25 a parcel is a quarter of a cell past its old cell. At 0.75 the rules
        // have it in the new cell, so it is drawn a quarter of a cell before that. At 0.5 both
        // formulas give the same point, so nothing jumps.
        view.Object().SetLocalPosition(ToVector(segments[i].Offset) +
                                       direction * (isSecondHalf ? progress - 1 : progress));
    }
    // Set after the parcels are placed, so the pass that finds the belt stopped still puts them
    // exactly into their cells.
    isAtRest = !isMoving;
}

// Needs the twin, so it may be called for an open belt only. At progress 0.3 the twin is 0.3 cells
// past the last cell and the passing parcel 0.7 cells before the first. At 1 the passing parcel
// stands in the first cell.
void ConveyorView::PassGates(ConveyorParcelView& passing, float progress) {
    const auto& segments = Conveyor().Segments();
    // Checked on each pass, because another parcel may pass this time, or a hit may change its
    // grade on the way.
    if (twin->Grade() != passing.Grade()) twin->SetGrade(passing.Grade());
    SetBehindGates(*twin, true);
    twin->Object().SetLocalPosition(ToVector(segments.back().Offset) + ToVector(segments.back().Direction) * progress);
    passing.Object().SetLocalPosition(ToVector(segments.front().Offset) +
                                      ToVector(segments.front().Direction) * (progress - 1));
}

void ConveyorView::SetBehindGates(ConveyorParcelView& view, bool isBehind) const {
    // Includes inactive parts, since a new grade can switch the stand on while the parcel is in
    // the gate.
    for (auto* renderer : view.Object().GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too))
        renderer->masks = isBehind ? Engine::SpriteMasks::ShowOutside : Engine::SpriteMasks::Ignored;
}

void ConveyorView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    // A dead belt keeps its parcels where they are. A resting one is skipped until the rules
    // report a move.
    if (Conveyor().IsDead() || (isAtRest && !Conveyor().IsMoving())) return;
    PlaceParcels();
    if (isAtRest || parcels.empty()) return;
    const Vector3 first = parcels.front()->Object().Position();
    CustomDebug::LogFormat("CONVEYOR: Parcel 0 position=({0}, {1}, {2})", first.x, first.y, first.z);
}

void ConveyorView::OnDamaged(int segment) {
    const auto& [id, grade] = Conveyor().Parcels()[static_cast<std::size_t>(segment)];
    parcels[static_cast<std::size_t>(id)]->SetGrade(grade);
    // A grade of 0 means that this hit has opened the parcel.
    PlayBeside(grade > 0 ? parcelHit : parcelOpened, CellViewPosition() + PositionOf(segment));
    PlayOwn("Damage " + std::to_string(grade));
}

/// Returns the position of a segment of the belt. Its parcel may be on its way, or in both gates.
Vector3 ConveyorView::PositionOf(int segment) const {
    return ToVector(Conveyor().Segments()[static_cast<std::size_t>(segment)].Offset);
}

// Looks for a parcel whose view still shows a higher grade than the rules have, which means that
// its hit is not shown yet. The answer is therefore lost once SetGrade has updated the view.
// Without such a parcel the result is zero, the view's own cell.
Vector3 ConveyorView::NextPieceOffset() const {
    int segment = 0;
    for (auto& [id, grade] : Conveyor().Parcels()) {
        if (parcels[static_cast<std::size_t>(id)]->Grade() > grade) return PositionOf(segment);
        ++segment;
    }
    return {};
}

void ConveyorView::Tap() {
    const int segment = Conveyor().IsDead() ? -1 : Conveyor().FindSegmentIndexAtPosition(lastTap);
    // A dead belt, or a tap outside the segments, gives -1 and the general reaction.
    if (segment < 0) return PlayOwn("Tap");
    ConveyorParcelView& touched =
        *parcels[static_cast<std::size_t>(Conveyor().Parcels()[static_cast<std::size_t>(segment)].Id)];
    PlayOwn("Tap " + std::to_string(touched.Grade()));
    // During a move the tap clip would replace the move clip, as Play sets the track anew.
    if (!Conveyor().IsMoving()) touched.Play("tap");
}

void ConveyorView::OnDied() {
    // Effects, sound and the end of the view share one delay, 100 ms by default, and Finish()
    // comes last.
    ActionScheduler.AddAction("destroy", DeltaTime(destroyDelayMs), [this] {
        for (auto& segment : Conveyor().Segments())
            PlayBeside(destroyed, CellViewPosition() + ToVector(segment.Offset));
        PlayOwn("Destroy");
        Finish();
    });
}

void ConveyorView::OnBeforeDestroy() {
    // The list is emptied before the parts go back. A reference may be empty by then, if its part
    // was destroyed earlier.
    for (auto& piece : std::exchange(pieces, {}))
        if (piece) DestroyWithPool(*piece);
    parcels.clear();
    gates.clear();
    CellObjectView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
