#pragma once

#include "match3/rules/elements/Damage.h"
#include "match3/rules/elements/Shake.h"
#include "puzzle/game/Features.h"
#include "puzzle/geometry/Offsets2D.h"
#include "puzzle/values/FixedVector2.h"

#include <functional>
#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class ILockToken;

/// How the pieces around could recoil. It is kept with the explosion, which itself shakes nothing.
struct ShakeSettings {
    Offsets2D Pattern{};
    DeltaTime Delay, TimePerCell;
    ShakeCause Cause;
    Fixed MaxCellDistance;
};

struct ExplosionSettings {
    Offsets2D Pattern;           // the area around the centre
    DeltaTime Delay;             // until the centre is hit
    DeltaTime TimePerCell;       // from there outwards
    DeltaTime ReleaseDelay;      // from the last hit until the board goes on
    Cell* Center = nullptr;      // null: the cell of the owner
    FixedVector2 CenterOffset{}; // from the middle of that cell
    std::int32_t DamageId = 0;   // below 1 the hits get ids of their own
    const IDamageCustomData* CustomData = nullptr;
    DamageOnceAoeDamageContext* DamageContext = nullptr; // of the game; cells that it excludes are spared
    std::function<void(Cell&)> OnCellDamage{};           // with each cell that the wave has reached
    ShakeSettings Shake{};
};

class ExplosionComponentData : public CellObjectComponentData<ExplosionComponentData> {
public:
    static constexpr std::string_view Name = "Explosion", Guid = "06ADD9DD-7212-4E83-8754-366206049DEB";
};

/// Blows up an area around its owner, once, in a wave that runs from the centre outwards. The cells next to the area
/// get a weaker hit. Gravity waits in all of them until it is over.
class IExplosionComponent : public CellObjectComponent<ExplosionComponentData> {
public:
    mutable Base::Signal<CellPosition> Damaged; // a cell in which something took the hit

    using CellObjectComponent::CellObjectComponent;

    void Launch(ExplosionSettings newSettings);
    bool IsStarted() const { return state != State::Ready; }
    bool IsDone() const { return state == State::Done; }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnRelease() override;

private:
    enum class State { Ready, Exploding, Releasing, Done };
    struct PlannedHit {
        Puzzle::Cell* Cell;
        Time Due;
        DamageType Type;
    };

    Puzzle::Cell& Center() { return settings.Center ? *settings.Center : *Owner()->Owner(); }
    void PlanHits();
    void RunWave();
    void Finish();

    ExplosionSettings settings;
    State state = State::Ready;
    std::int32_t damageId = 0, siblingDamageId = 0;
    std::vector<PlannedHit> hits; // those to come
    ILockToken* stabilityLock = nullptr;
    const std::shared_ptr<ReleasableLock> gravityLock = std::make_shared<ReleasableLock>();
};

class ExplosionComponentFeature : public CellObjectComponentFeature<ExplosionComponentFeature, IExplosionComponent> {
public:
    static constexpr std::string_view Guid = "E2343418-4511-45C2-9222-959F5B6EF52C";
};

} // namespace Puzzle::Match3
