#pragma once

#include "match3/rules/elements/DamageApplicators.h"
#include "puzzle/game/Features.h"

#include <concepts>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

class HealthCellObjectComponentData : public CellObjectComponentData<HealthCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Health", Guid = "3A3EBC5A-7045-4173-99FC-59CB47D9E88B";
    std::int32_t HealthValue = 0;
    std::shared_ptr<IDamageApplicator> Applicator;
    std::int32_t DamageTimeout = 0; // only stored, nothing uses it

    HealthCellObjectComponentData() = default;
    template <std::derived_from<IDamageApplicator> T>
    HealthCellObjectComponentData(std::int32_t health, T applicator)
        : HealthValue(health), Applicator(std::make_shared<T>(std::move(applicator))) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData& other) const override;
};

/// Lets its owner be hurt, and kills it when its health is used up. Elements say how they take hits:
///
///     Add<IHealthCellObjectComponent>(3, DefaultDamageApplicator(DamageType::Explosion | DamageType::MatchSibling))
class IHealthCellObjectComponent : public CellObjectComponent<HealthCellObjectComponentData> {
public:
    mutable Base::Signal<const IHealthCellObjectComponent&, const Damage& /*remaining damage*/> DamageApplied;
    mutable Base::Signal<const IHealthCellObjectComponent&> UpdateHealth; // raised by SetHealth() only, not by hits

    explicit IHealthCellObjectComponent(const Origin& origin)
        : CellObjectComponent(origin), health(Data().HealthValue) {}

    int Health() const { return health; }

    /// The last hit that has damaged the owner, reduced by what it has spent.
    const std::optional<Damage>& LastDamage() const { return lastDamage; }

    /// Sets the health without a hit. The owner does not die, even at 0.
    void SetHealth(int value);

    /// While this is locked, hits go on to the objects below and don't damage the owner.
    Puzzle::LockStack LockStack;

    /// Hits the owner, which dies when its health is used up. `damage` is reduced by what it has spent.
    DamageResult ApplyDamage(Damage& damage);

    struct Forecast {
        DamageResult Result;
        int HealthAfter;
    };
    /// Returns what the hit would do. `damage` is reduced as by a real hit.
    Forecast DryApplyDamage(Damage& damage) const;
    Forecast DryApplyDamage(Damage&& damage) const { return DryApplyDamage(damage); }

    void AddState(StateDigest& digest) const override;

private:
    std::int32_t health;
    std::optional<Damage> lastDamage;
};

class HealthCellObjectComponentFeature
    : public CellObjectComponentFeature<HealthCellObjectComponentFeature, IHealthCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "31DDF317-F37B-462D-A28E-BF6F58551696";
};

class HealthCellComponentData : public CellComponentData<HealthCellComponentData> {
public:
    static constexpr std::string_view Name = "Health", Guid = "0CEAD225-0322-4F06-A7AD-6CB8683BE1AC";
};

/// Passes each hit on a cell to the objects there, from the top down, until one of them stops it.
class IHealthCellComponent : public CellComponent<HealthCellComponentData> {
public:
    mutable Base::Signal<const Damage&> DamageReceived;
    mutable Base::Signal<const Damage& /*remaining damage*/> DamageApplied; // at least one object was damaged

    using CellComponent::CellComponent;

    /// Hits the cell. Returns whether any object was damaged. Hits on a locked cell have no effect.
    bool ApplyDamage(Damage damage);

    struct Forecast {
        ICellObject* CellObject;
        DamageResult Result;
        int HealthAfter;
    };

    /// Returns what a hit would do to each object that it reaches.
    std::vector<Forecast> DryApplyDamage(Damage damage);

    /// Calls `visit` for each object that a hit would reach, until it returns true. Returns whether it did.
    /// `visit` must not ask for another forecast of the same cell, because both would use the same buffer.
    template <class Visit>
    bool ForecastDamage(Damage damage, Visit&& visit) {
        if (Owner()->IsLocked()) return false;
        for (auto* health : ComponentsFromTop()) {
            const auto [result, healthAfter] = health->DryApplyDamage(damage);
            if (visit(Forecast{health->Owner(), result, healthAfter})) return true;
            if (result.DamageStopped) return false;
        }
        return false;
    }

private:
    /// Like Cell::FindObjectComponentsFromTop(), but reuses one buffer, because forecasts are asked for all the time.
    const std::vector<IHealthCellObjectComponent*>& ComponentsFromTop();

    std::vector<IHealthCellObjectComponent*> fromTop; // buffer for the result of ComponentsFromTop()
};

class HealthCellComponentFeature : public CellComponentFeature<HealthCellComponentFeature, IHealthCellComponent> {
public:
    static constexpr std::string_view Guid = "81681B0C-D2B3-4808-AD91-BE938DEB6512";
};

/// Hits a cell. Returns whether any object was damaged; false if `cell` is null.
bool Hit(Cell* cell, const Damage& damage);

/// Whether such a hit would damage any object in the cell.
bool CanHit(Cell* cell, const Damage& damage);

} // namespace Puzzle::Match3
