/*
 * Shows how a seeker goes off and how it merges with another bonus piece. Fuse() runs in the view
 * of each partner with its own role, and branches by the other piece: a second seeker, a colour
 * lightning, or cargo. Effects are scheduled with a delay, while the flight time from FlyInto()
 * decides when a view leaves or goes off.
 */
#include "match3/view/bonuses/SeekerViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"

namespace Puzzle::Match3 {

void SeekerView::Describe(Base::Fields& f) {
    BonusPieceView::Describe(f);
    FIELDS(f, merge, mergeDouble, mergeCargo, mergeInRow);
}

void SeekerView::OnInit() {
    BonusPieceView::OnInit();
    events += static_cast<const IColorlessSeekerCellObject&>(Observer()).Damaged.Subscribe([this](auto cell) {
        GlowCell(cell);
    });
}

DeltaTime SeekerView::TimeAfterDeath() const {
    return static_cast<const IColorlessSeekerCellObject&>(Observer()).SpawnTime();
}

void SeekerView::GoOff() {
    BonusPieceView::GoOff();
    Sorter.SetActiveOn(); // its wings reach over the neighbours until the helicopter starts
}

// `late` is captured by reference and read after the delay, so it has to be a field of this view,
// not a temporary.
void SeekerView::PlayLater(const char* id, const LateEffect& late, Base::Vector3 position) {
    ActionScheduler.AddAction(id, DeltaTime(late.delayMs),
                              [this, &late, position] { PlayBeside(late.effect, position); });
}

void SeekerView::Fuse(const ICellObject& other, bool isFirstRole) {
    // Both roles arrive at the same cell, that of the partner in the second role.
    const Cell& meeting = isFirstRole ? *other.Owner() : *Observer().Owner();
    const Base::Vector3 position = Game().Board().CellPositionToViewPosition(meeting.Position());
    PlayLater("merge", merge, CellViewPosition());
    PlayShared("Merge");
    if (dynamic_cast<const IColorlessSeekerCellObject*>(&other)) return MeetSeeker(other, isFirstRole, position);
    if (dynamic_cast<const IColorLightningCellObject*>(&other))
        return LeaveAfter(FlyInto(other, isFirstRole, !isFirstRole));
    PlayLater("cargo", mergeCargo, position);
    if (isFirstRole) Swap(ToDirection(other.Owner()->Position() - CellPosition()), true, false);
    // The view ends when the rules remove the piece: by then its helicopter is there.
}

// The first seeker leaves after its flight. The second keeps its view for the same time, then ends
// the fusion and goes off alone.
void SeekerView::MeetSeeker(const ICellObject& other, bool isFirstRole, Base::Vector3 position) {
    const DeltaTime flight = FlyInto(other, isFirstRole, false);
    if (isFirstRole) {
        PlayLater("double", mergeDouble, position);
        const bool isInRow = other.Owner()->Position().Y == CellPosition().Y;
        if (Engine::SceneObject* whirl = PlayBeside(mergeInRow, position))
            whirl->SetLocalEuler({0, 0, isInRow ? 0.0f : 90.0f});
        PlayOwn("Activate");
        return LeaveAfter(flight);
    }
    KeepView();
    ActionScheduler.AddAction("met", flight, [this] {
        EndFusion();
        GoOff();
    });
}

} // namespace Puzzle::Match3
