/*
 * Shows pieces that leave the board through receivers, by turning events of the rules into clips,
 * sounds and the end of the view. Each OnInit() runs the base class first and then adds its own
 * subscriptions to `events`. The end is put off through ActionScheduler, so that the hit is shown
 * before the view goes. The receiver itself plays nothing: its picture is set up once, for the
 * editor.
 */
#include "match3/view/elements/ArtifactViews.h"

#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/Artifacts.h"
#include "match3/rules/mechanisms/JumpingFrog.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/movement/Move.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/ViewContext.h"

namespace Puzzle::Match3 {

namespace {

const Damage ByReceiver(0, DamageType::Custom, 1);

} // namespace

// Counts the grades that are still to come: with a MaxGrade() of 3 and a Grade() of 1 it returns
// 2. At 0 the artifact is uncovered, and the handler in OnInit() makes it leave.
int Artifact2x2View::Health() const {
    const auto& artifact = static_cast<const IArtifact2x2CellObject&>(Observer());
    return artifact.MaxGrade() - artifact.Grade();
}

void Artifact2x2View::OnInit() {
    StateBasedCellObjectView::OnInit();
    events += static_cast<const IArtifact2x2CellObject&>(Observer()).OnGradeChanged.Subscribe([this](int, int) {
        if (Health() < 1) ActionScheduler.AddAction("leaves", DeltaTime::Zero, [this] { Leave(); }); // after the hit
    });
}

void Artifact2x2View::FatalDamageReceived() {
    ShowLook(GradeOf(1)); // one hit may have uncovered and removed it
    StateBasedCellObjectView::FatalDamageReceived();
}

void ReceivedPieceView::OnInit() {
    StateBasedCellObjectView::OnInit();
    events += static_cast<const IReceivedPiece&>(Observer()).Damaged.Subscribe([this] {
        ShowHit(ByReceiver);
        ActionScheduler.AddAction("taken", Art().DurationOf(DamageAnimation()), [this] { PlayOwn("Taken"); });
    });
}

// With a `deatDuration` of 0 the view leaves at once. Otherwise the end sound plays here and the
// view stays for that many seconds, so it must then leave silently.
void ReceivedPieceView::LastHitShown() {
    if (!Observer().IsDead()) return;
    if (deatDuration <= 0) return Leave();
    PlayEndSound();
    ActionScheduler.AddAction("Destroy", DeltaTime::FromSeconds(deatDuration), [this] { LeaveSilently(); });
}

void ReceivedPieceView::GravityFallFinish() { PlayUnlessHit(landing); }

void JumpingFrogView::OnInit() {
    ReceivedPieceView::OnInit();
    const auto& frog = static_cast<const IJumpingFrogCellObject&>(Observer());
    events += frog.UpFly.Subscribe([this] {
        // A frog that flies up again after its "jump" has started turns a somersault instead.
        Play({Art().HasStarted(0, "jump") ? "somersault" : "jump", 0, true});
        PlayOwn("Appear");
    });
    events += Movement()->MoveStateChanged.Subscribe([this](bool isMoving, const MoveCause& cause) {
        // Other causes of movement, such as the frog's own jumps, must not start the fall clip.
        if (isMoving && cause == GravityBoardComponentFeature::MoveCause) PlayUnlessHit({"fall"});
    });
}

void ArtifactReceiverView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, image, imageRootOffset);
}

void ArtifactReceiverView::OnInit() {
    CellObjectView::OnInit();
    const Direction direction = static_cast<const IArtifactReceiverCellObject&>(Observer()).Direction();
    image->SetActive(Context().IsEditor());
    image->SetLocalEuler({0, 0, TurnOf(direction)});
    image->SetLocalPosition(ToVector(Reverse(direction)) * imageRootOffset);
}

} // namespace Puzzle::Match3
