/*
 * Brings a dying piece to the goal that collects it, then ends its view or leaves that to the view
 * itself. OnInit() subscribes to the model, and the death of the piece leads through DoCollect()
 * and WaitForOthers() to Fly() and Arrive(). The delays between these steps are entries in
 * `actions`, which advance in OnUpdate(). A target has to be known before Fly(), either from
 * CanCollect() or from SetTarget(). Two shared pointers serve as tokens for the outside:
 * `lifetime` stops late callbacks of the rules, and `waiting` tells the target that the piece is
 * still to come.
 */
#include "match3/view/pieces/Collecting.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/objectives/Collect.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/CellObjectView.h"

#include <algorithm>

namespace Puzzle::Match3 {

CollectViewComponent::CollectViewComponent(CellObjectView& view, bool hasOwnEnd, bool isSilent)
    : ViewComponent(view), piece(view), hasOwnEnd(hasOwnEnd), isSilent(isSilent) {}

// Resets what belongs to one piece, because the view may have shown another one before.
// SetTarget() and Gather() have to be called after this, or their values are lost.
void CollectViewComponent::OnInit() {
    target = nullptr;
    targetPiece.reset();
    killer.reset();
    isRequested = hasStarted = false;
    gatheredPart = nullptr;
    flown = flightTime = DeltaTime::Zero;
    actions.Clear();
    lifetime = std::make_shared<int>();

    // Remembers the inflictor of the latest damage, so that the death handler can stagger pieces
    // that were hit together. A piece without health has no killer and gets no such delay.
    const ICellObject& object = piece.Observer();
    if (const auto* health = object.GetComponent<IHealthCellObjectComponent>())
        modelEvents +=
            health->DamageApplied.Subscribe([this](const auto&, const Damage& damage) { killer = damage.Inflictor; });
    modelEvents += object.Died.Subscribe([this] {
        if (!CanCollect()) return; // asks now, because a goal that becomes complete takes no more pieces
        if (!hasStarted && !IsTargetGone()) {
            waiting = std::make_shared<int>();
            target->Expect(waiting);
        }
        // If BlockDeath() returns true, the flight does not start here; it then takes a separate
        // call of DoCollect().
        if (!piece.BlockDeath()) DoCollect(killer ? &*killer : nullptr);
    });
}

void CollectViewComponent::OnUpdate(DeltaTime dTime) {
    // Moves the gathered part linearly to the view's centre. After 100 of 400 ms it is at 1 - 0.25
    // = 0.75 of gatheredFrom. flightTime is zero until Fly() sets it, so the condition also
    // prevents a division by zero.
    if (gatheredPart && flown < flightTime) {
        flown = std::min(flown + dTime, flightTime);
        gatheredPart->SetLocalPosition(gatheredFrom * (1 - flown.FloatSeconds() / flightTime.FloatSeconds()));
    }
    actions.Update(dTime);
}

// Dropping the tokens makes the weak pointers to them expire: a late callback of GetDelay() then
// does nothing, and the target stops waiting for a piece that ends without a flight.
void CollectViewComponent::OnBeforeDestroy() {
    modelEvents.Clear();
    actions.Clear();
    lifetime = nullptr;
    waiting = nullptr;
}

// Finds the view that belongs to the collector's observer, which is either a piece on the board or
// a component of the board. If there is no such view, or it is no ICollectTarget, the dynamic_cast
// gives null and the piece counts as not collected.
bool CollectViewComponent::CanCollect() {
    if (target) return true;
    const ICellObject& object = piece.Observer();
    const BoardViewBinding& board = piece.Game().Board();
    const auto* collecting = board.Observer().GetComponent<ICollectBoardComponent>();
    const auto* collector = collecting ? collecting->TryCollect(object.GetData()) : nullptr;
    if (!collector) return false;
    const IEntity* observer = collector->GetObserver();
    if (const auto* targetObject = dynamic_cast<const ICellObject*>(observer)) {
        CellObjectViewBinding* view = board.FindCellObject(*targetObject);
        target = dynamic_cast<ICollectTarget*>(view);
        if (target) targetPiece = &view->Object();
    } else if (const auto* component = dynamic_cast<const IBoardComponent*>(observer))
        target = dynamic_cast<ICollectTarget*>(board.FindBoardComponent(*component));
    return target;
}

// targetPiece has a value only if CanCollect() found a piece as the target. For other targets this
// returns false.
bool CollectViewComponent::IsTargetGone() const { return targetPiece.has_value() && !*targetPiece; }

// Returns the zero-based position of the piece's cell in the list of damaged cells. Without a list
// or a cell, or if the cell is not in the list, the piece counts as the first.
int CollectViewComponent::IndexAmongHits(const DamageInflictor& inflictor) const {
    const Cell* cell = piece.Observer().Owner();
    if (!inflictor.Damaged || !cell) return 0;
    const auto found = std::ranges::find(*inflictor.Damaged, cell);
    return found == inflictor.Damaged->end() ? 0 : static_cast<int>(found - inflictor.Damaged->begin());
}

void CollectViewComponent::DoCollect(const DamageInflictor* inflictor) {
    isRequested = true;
    // CalculateCollectDelay() counts from 1: the third damaged cell has index 2 and passes 3.
    const DeltaTime delay =
        inflictor ? Context().Animations->CalculateCollectDelay(IndexAmongHits(*inflictor) + 1) : DeltaTime::Zero;
    if (delay > DeltaTime::Zero)
        actions.AddAction("AddToOrderCollect", delay, [this] { WaitForOthers(); });
    else
        WaitForOthers();
}

void CollectViewComponent::WaitForOthers() {
    const auto flyAfter = [this](int milliseconds) {
        actions.AddAction("DoCollectAnimation", DeltaTime(milliseconds), [this] { Fly(); });
    };
    const auto* collecting = piece.Game().Board().Observer().GetComponent<ICollectBoardComponent>();
    if (!collecting || !piece.Observer().Owner()) return Fly(); // the piece has left the board
    // The rules may answer twice, with the returned delay and later through the callback.
    // Whichever calls Fly() first starts the flight, and `hasStarted` makes the other call do
    // nothing. The callback may come after the view has ended, so it checks `alive` before it
    // touches this component.
    const int delay =
        collecting->GetDelay(piece.Observer().GetData(), [flyAfter, alive = std::weak_ptr(lifetime)](int milliseconds) {
            if (!alive.expired()) flyAfter(milliseconds);
        });
    if (delay > 0)
        flyAfter(delay);
    else
        Fly();
}

void CollectViewComponent::Fly() {
    constexpr int Root = CellObjectView::RootLayer, Rotate = CellObjectView::RotateLayer;
    if (std::exchange(hasStarted, true)) return;
    const auto endOfWait = std::move(waiting); // expires after SetAnimationDuration()
    piece.StopShakeAnimations();
    const IEntityData& data = piece.Observer().GetData();
    // A target that is gone must not be called. Without a goal object the piece skips the flight
    // and arrives where it is.
    Engine::SceneObject* goal = IsTargetGone() ? nullptr : target->FindTargetTransform(data);
    if (!goal) return Arrive();
    if (!isSilent) piece.PlayOwnOrShared("Collect", "CollectStarted");
    OnCollectBefore.Raise(*goal);

    // Converts the goal from world space to the space of the piece's parent and uses x and y only:
    // a goal at (5, 8) and a piece at (2, 3) give (3, 5).
    const Base::Vector3 goalPosition = piece.Object().Parent()->WorldToLocal(goal->Position() + targetDelta);
    const Base::Vector3 toGoal(goalPosition.x - piece.CellViewPosition().x,
                               goalPosition.y - piece.CellViewPosition().y);
    const DefaultAnimations& defaults = *Context().Animations;
    const auto* offered = target->GetOverrideAnimationFactory();
    // The target's own flight comes first, then the one set for this piece, then the default.
    const CollectTransformAnimationFactory& flight = offered        ? *offered
                                                     : customFlight ? *customFlight
                                                                    : defaults.collect;
    const bool isCustomFlight = offered || customFlight;
    // Custom flights turn in a random direction; the default one keeps 1.
    const float direction = isCustomFlight && Engine::App().random.Fraction() > 0.5f ? -1.0f : 1.0f;
    const Animation move = flight.ConstructMove(toGoal);
    target->SetAnimationDuration(data, move->Duration());
    piece.Animator.AddAnimation("CollectMove", Root, move, {.endless = true});
    piece.ShadowAnimator.AddAnimation("CollectMove", Root, flight.ConstructShadowMove(toGoal));
    piece.Animator.AddAnimation("CollectRotate", Rotate, flight.ConstructRotate(toGoal, direction), {.endless = true});

    piece.Sorter.SetActiveOn();
    // coversPanels is read when this action runs, so DisableMoveToCollectLayer() still has an
    // effect until then.
    actions.AddAction("SetCollect", defaults.CollectAscentDelay(), [this] { piece.RaiseUpToLayer(coversPanels); });
    actions.AddAction("Destroy", move->Duration(), [this] { Arrive(); });
    flightTime = move->Duration();
    // Gather() must have been called by now, at the latest by a handler of OnCollectBefore;
    // otherwise the part would start from an outdated position.
    if (gatheredPart) gatheredFrom = gatheredPart->LocalPosition();
    CollectStarted.Raise(flightTime);
}

void CollectViewComponent::Arrive() {
    if (!hasOwnEnd) {
        piece.PlayOwnOrShared("Collected", "CollectFinished");
        piece.Finish();
    }
    // Cleared before the signal, so that handlers already see CollectionInProgress() as false.
    // hasStarted stays true, which prevents a second flight.
    isRequested = false;
    OnCollectAfter.Raise();
}

} // namespace Puzzle::Match3
