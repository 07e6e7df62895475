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

/// Times and range of a shake around an explosion. They are stored, but not used: explosions shake no pieces.
struct ShakeSettings {
    Offsets2D Pattern{};
    DeltaTime Delay, TimePerCell;
    ShakeCause Cause;
    Fixed MaxCellDistance;
};

struct ExplosionSettings {
    Offsets2D Pattern;           // area that is hit, around the centre
    DeltaTime Delay;             // until the centre is hit
    DeltaTime TimePerCell;       // added for each cell of distance from the centre
    DeltaTime ReleaseDelay;      // from the last hit until gravity works again
    Cell* Center = nullptr;      // null = the owner's cell
    FixedVector2 CenterOffset{}; // of the centre, from the middle of that cell
    std::int32_t DamageId = 0;   // id of all hits; below 1, new ids are generated
    const IDamageCustomData* CustomData = nullptr;
    DamageOnceAoeDamageContext* DamageContext = nullptr; // owned by the game; cells that it excludes are not hit
    std::function<void(Cell&)> OnCellDamage{};           // called for each cell that was hit
    ShakeSettings Shake{};                               // not used
};

class ExplosionComponentData : public CellObjectComponentData<ExplosionComponentData> {
public:
    static constexpr std::string_view Name = "Explosion", Guid = "06ADD9DD-7212-4E83-8754-366206049DEB";
};

/// Explodes once, in a wave that runs from the centre outwards. Cells next to the area get a hit of the type
/// ExplosionSibling. Gravity stops in each cell that was hit until the explosion is over.
class IExplosionComponent : public CellObjectComponent<ExplosionComponentData> {
public:
    mutable Base::Signal<CellPosition> Damaged; // raised for each cell in which an object was damaged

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
    std::vector<PlannedHit> hits; // hits that are still to come
    ILockToken* stabilityLock = nullptr;
    const std::shared_ptr<ReleasableLock> gravityLock = std::make_shared<ReleasableLock>();
};

class ExplosionComponentFeature : public CellObjectComponentFeature<ExplosionComponentFeature, IExplosionComponent> {
public:
    static constexpr std::string_view Guid = "E2343418-4511-45C2-9222-959F5B6EF52C";
};

} // namespace Puzzle::Match3
