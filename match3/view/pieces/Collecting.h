#pragma once

#include "match3/rules/elements/Damage.h"
#include "match3/view/binding/ViewBinding.h"
#include "puzzle/events/ActionScheduler.h"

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

/// A view to which collected pieces fly: the goals above the board, a bank.
class ICollectTarget {
public:
    /// Where pieces of this kind fly to. Null: none are taken any more.
    virtual Engine::SceneObject* FindTargetTransform(const IEntityData& data) = 0;
    /// The way they fly, or null for their own.
    virtual const CollectTransformAnimationFactory* GetOverrideAnimationFactory() const { return nullptr; }
    /// A piece has set off.
    virtual void SetAnimationDuration(const IEntityData& /*data*/, DeltaTime /*duration*/) {}

protected:
    ~ICollectTarget() = default;
};

/// When a piece dies that counts for a goal, its view flies there before it goes.
class CollectViewComponent final : public ViewComponent {
public:
    /// Around the flight.
    Base::Signal<Engine::SceneObject& /*target*/> OnCollectBefore;
    Base::Signal<DeltaTime> CollectStarted;
    Base::Signal<> OnCollectAfter;

    /// With an end of its own the view decides what is heard then and when it goes.
    explicit CollectViewComponent(CellObjectView& view, bool hasOwnEnd = false, bool isSilent = false);

    /// Whether somebody collects it. Who has said so once gets it, whatever comes to him meanwhile.
    bool CanCollect();
    /// Flies there, whoever collects it.
    void SetTarget(ICollectTarget* newTarget) { target = newTarget; }
    /// Sends it off: pieces of one blast go one after the other, and like pieces wait for each other.
    void DoCollect(const DamageInflictor* inflictor);
    bool CollectionInProgress() const { return isRequested; }

    /// These hold from now on, also for the pieces that the view shows later.
    void SetCollectAnimation(const CollectTransformAnimationFactory* factory) { ownFlight = factory; }
    void SetTargetDelta(Base::Vector3 delta) { targetDelta = delta; }
    /// It flies below the panels, though above the whole board.
    void DisableMoveToCollectLayer() { coversPanels = false; }
    /// A part of the piece that stands away from its middle comes there on the way.
    void Gather(Engine::SceneObject& part) { gathered = &part; }

protected:
    bool Updatable() const override { return true; }
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    int CollectStep(const DamageInflictor& inflictor) const;
    void WaitForOthers();
    void Fly();
    void Arrive();

    CellObjectView& piece;
    const bool hasOwnEnd, isSilent; // the second one as it sets off
    const CollectTransformAnimationFactory* ownFlight = nullptr;
    Base::Vector3 targetDelta;
    Engine::SceneObject* gathered = nullptr;
    Base::Vector3 gatheredFrom;
    DeltaTime flown, flightTime;

    ICollectTarget* target = nullptr;
    std::optional<Engine::Ref<Engine::SceneObject>> targetPiece; // if the target is one
    std::optional<DamageInflictor> killer;
    bool isRequested = false, hasSetOff = false, coversPanels = true;
    Puzzle::ActionScheduler actions;
    Base::Connections modelEvents;
    /// Keeps late calls of the rules from a view that shows another piece by now.
    std::shared_ptr<int> life;
};

} // namespace Puzzle::Match3
