#pragma once

#include "match3/rules/elements/Damage.h"
#include "match3/view/binding/ViewBinding.h"
#include "puzzle/events/ActionScheduler.h"

#include <memory>
#include <optional>

namespace Engine {
class SceneObject;
}

namespace Puzzle {
class IEntityData;
}

namespace Puzzle::Match3 {

class CellObjectView;
struct CollectTransformAnimationFactory;

/// View to which collected pieces fly, such as the goals panel or a bank.
class ICollectTarget {
public:
    /// Returns the object to which pieces of this kind fly, or null if they are not collected any more.
    virtual Engine::SceneObject* FindTargetTransform(const IEntityData& data) = 0;
    /// Returns the flight of all pieces to this target, or null if each piece uses its own.
    virtual const CollectTransformAnimationFactory* GetOverrideAnimationFactory() const { return nullptr; }
    /// Called when a piece for this target has died, often some time before its flight. `waiting` expires when the
    /// flight starts, or when the view of the piece ends without one.
    virtual void Expect(std::weak_ptr<const void> /*waiting*/) {}
    /// Called when a piece has started its flight.
    virtual void SetAnimationDuration(const IEntityData& /*data*/, DeltaTime /*duration*/) {}

protected:
    ~ICollectTarget() = default;
};

/// Lets the view of a collected piece fly to its goal before it is destroyed.
class CollectViewComponent final : public ViewComponent {
public:
    /// Raised before, at and after the flight. OnCollectAfter is also raised if the target has gone and there is no
    /// flight.
    Base::Signal<Engine::SceneObject& /*target*/> OnCollectBefore;
    Base::Signal<DeltaTime /*duration*/> CollectStarted;
    Base::Signal<> OnCollectAfter;

    /// With `hasOwnEnd` the view itself plays the sound on arrival and calls Finish(); otherwise this component does.
    /// With `isSilent` there is no sound at the start of the flight.
    explicit CollectViewComponent(CellObjectView& view, bool hasOwnEnd = false, bool isSilent = false);

    /// Returns true if a goal collects the piece. That goal is kept: later calls return true even if it is complete by
    /// then.
    bool CanCollect();
    /// Sets the target of the flight, whatever the goals are.
    void SetTarget(ICollectTarget* newTarget) { target = newTarget; }
    /// Starts the flight. Pieces that one `inflictor` has hit start one after the other, and so do pieces of the same
    /// kind.
    void DoCollect(const DamageInflictor* inflictor);
    bool CollectionInProgress() const { return isRequested; }
    bool HasStarted() const { return hasStarted; }

    /// These settings are kept when the view is reused for another piece, unlike Gather().
    void SetCollectAnimation(const CollectTransformAnimationFactory* factory) { customFlight = factory; }
    void SetTargetDelta(Base::Vector3 delta) { targetDelta = delta; }
    /// Draws the flying piece behind the panels, but in front of the whole board.
    void DisableMoveToCollectLayer() { coversPanels = false; }
    /// Moves a part of the view to the view's centre during the flight.
    void Gather(Engine::SceneObject& part) { gatheredPart = &part; }

protected:
    bool Updatable() const override { return true; }
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    /// Returns true if the target was destroyed while the piece waited.
    bool IsTargetGone() const;
    int IndexAmongHits(const DamageInflictor& inflictor) const;
    void WaitForOthers();
    void Fly();
    void Arrive();

    CellObjectView& piece;
    const bool hasOwnEnd, isSilent; // isSilent: at the start
    const CollectTransformAnimationFactory* customFlight = nullptr;
    Base::Vector3 targetDelta;
    Engine::SceneObject* gatheredPart = nullptr;
    Base::Vector3 gatheredFrom;
    DeltaTime flown, flightTime;

    ICollectTarget* target = nullptr;
    std::optional<Engine::Ref<Engine::SceneObject>> targetPiece; // if the target is a piece
    std::optional<DamageInflictor> killer;
    bool isRequested = false, hasStarted = false, coversPanels = true;
    Puzzle::ActionScheduler actions;
    Base::Connections modelEvents;
    /// Expires with the view, so that late callbacks of the rules don't reach the next piece that the view shows.
    std::shared_ptr<int> lifetime;
    std::shared_ptr<const int> waiting; // from the death of the piece until its flight, for ICollectTarget::Expect()
};

} // namespace Puzzle::Match3
