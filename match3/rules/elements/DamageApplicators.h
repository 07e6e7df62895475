#pragma once

#include "match3/rules/elements/Damage.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

// Damage applicators: rules by which an object takes hits. Each object has its own instance, which can remember
// earlier hits.
namespace Puzzle {
class StateDigest;
}

namespace Puzzle::Match3 {

class IDamageApplicator : public OrderedSerializer::IDataStruct {
public:
    /// Reduces the health by the damage, and the hit by what it has spent.
    virtual DamageResult Apply(std::int32_t& health, Damage& damage) = 0;

    /// Computes the same result, but does not remember the hit.
    virtual DamageResult DryApply(std::int32_t& health, Damage& damage) const = 0;

    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
    /// Adds the state during a game to the digest, by default all stored fields.
    virtual void AddState(StateDigest& digest) const;
};

/// Base of the concrete applicators.
template <class Self>
class DamageApplicatorOf : public OrderedSerializer::DataClass<Self, IDamageApplicator> {
public:
    DamageResult DryApply(std::int32_t& health, Damage& damage) const override {
        return Self(static_cast<const Self&>(*this)).Apply(health, damage);
    }
};

/// Set of the ids of earlier hits.
class DamageIdSet {
public:
    /// Adds an id. Returns false if the set contains it already.
    bool Add(std::int32_t id);

private:
    std::vector<std::int32_t> ids; // sorted
};

/// Takes hits of all types. What the health can't absorb goes on to the objects below. All others build on this one.
class DamageApplicator : public DamageApplicatorOf<DamageApplicator> {
public:
    static constexpr std::string_view Guid = "73380FF0-2FAB-4B41-A095-07A84EAE8E66";

    DamageResult Apply(std::int32_t& health, Damage& damage) override { return Take(health, damage); }
    static DamageResult Take(std::int32_t& health, Damage& damage);
};

/// Options that several applicators share. They apply after a hit was accepted.
struct Fragility {
    bool Fragile = false;          // even a hit with value 0 costs one point of health
    bool StopFragileDamage = true; // a hit whose value has become 0 ends here

    /// Whether the hit has the value 0, and costs one point of health all the same.
    bool IsHurtByEmptyHit(const Damage& damage) const { return Fragile && damage.Value == 0; }
    DamageResult Take(std::int32_t& health, Damage& damage) const;
};

/// Takes hits of the given types. All others end here without effect.
class DefaultDamageApplicator : public DamageApplicatorOf<DefaultDamageApplicator> {
public:
    static constexpr std::string_view Guid = "E4749A01-CDC4-45C4-89FC-A08880CB1A45";

    DefaultDamageApplicator() = default;
    explicit DefaultDamageApplicator(DamageType vulnerability, Match3::Fragility fragility = {})
        : vulnerability(vulnerability), fragility(fragility) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(fragility.Fragile, vulnerability); }

private:
    DamageType vulnerability = DamageType::Invalid;
    Match3::Fragility fragility{false, false};
};

/// Like DefaultDamageApplicator, but takes each hit id only once. For large objects, which one explosion can reach in
/// several cells.
class WithoutSourceDuplicationDamageApplicator : public DamageApplicatorOf<WithoutSourceDuplicationDamageApplicator> {
public:
    static constexpr std::string_view Guid = "C0CFDAB4-EE29-4846-AC63-A6CCE36DA520";

    WithoutSourceDuplicationDamageApplicator() = default;
    explicit WithoutSourceDuplicationDamageApplicator(DamageType vulnerability, Match3::Fragility fragility = {})
        : rule(vulnerability, fragility) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { rule.Serialize(s); }

private:
    DefaultDamageApplicator rule;
    DamageIdSet takenIds;
};

/// Takes hits of all types until they have cost `damageTillLock` points of health, then none until Unlock().
class LockableDamageApplicator : public DamageApplicatorOf<LockableDamageApplicator> {
public:
    static constexpr std::string_view Guid = "D1A03A13-D383-40AB-BF2C-46C2910838D1";

    LockableDamageApplicator() = default;
    explicit LockableDamageApplicator(std::int32_t damageTillLock) : damageTillLock(damageTillLock) {}

    bool Locked() const { return damageTillLock < 1; }
    void Unlock(std::int32_t newDamageTillLock) { damageTillLock = newDamageTillLock; }

    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(damageTillLock); }

private:
    std::int32_t damageTillLock = 0;
};

/// Takes hits of the given types, each hit id only once. No hit goes on to the objects below.
class SingleSourceAndBlockingDamageApplicator : public DamageApplicatorOf<SingleSourceAndBlockingDamageApplicator> {
public:
    static constexpr std::string_view Guid = "2BB96CDE-875B-4EEB-9809-F856D1F32D2C";

    explicit SingleSourceAndBlockingDamageApplicator(DamageType vulnerability = DamageType::Invalid)
        : vulnerability(vulnerability) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;

private:
    DamageType vulnerability;
    DamageIdSet takenIds;
};

/// Like SingleSourceAndBlockingDamageApplicator, but takes nothing until a hit of one of the `unlockVulnerability`
/// types arrives. In god mode it reports damage, but the health never decreases.
class UnLockableDamageApplicator : public DamageApplicatorOf<UnLockableDamageApplicator> {
public:
    static constexpr std::string_view Guid = "928B0145-A7EB-4F38-BFE0-7A2F458F7E93";

    UnLockableDamageApplicator() = default;
    UnLockableDamageApplicator(DamageType unlockVulnerability, DamageType damageVulnerability, bool godMode)
        : rule(damageVulnerability), unlockVulnerability(unlockVulnerability), godMode(godMode) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;

private:
    SingleSourceAndBlockingDamageApplicator rule;
    DamageType unlockVulnerability = DamageType::Invalid;
    bool locked = true, godMode = true;
};

/// Reports damage for each hit of the given types, but the health never decreases. The hit loses one point; what is
/// left goes on to the objects below, unless `isBlocking` is set.
class InfinityHealthDamageApplicator : public DamageApplicatorOf<InfinityHealthDamageApplicator> {
public:
    static constexpr std::string_view Guid = "79F10D6A-73D2-4256-933A-014EFF8D6AF0";

    explicit InfinityHealthDamageApplicator(DamageType vulnerability = DamageType::Invalid, bool isBlocking = false)
        : vulnerability(vulnerability), isBlocking(isBlocking) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;

private:
    DamageType vulnerability;
    bool isBlocking;
};

/// Types of hits that damage an object in any case (`General`), and those that do so only if they come from a certain
/// colour (`OfColor`).
struct ColorVulnerability {
    DamageType General = DamageType::Invalid, OfColor = DamageType::Invalid;
    Match3::Color Color;

    bool IsHurtByColorOf(const Damage& damage) const {
        return HasAny(OfColor, damage.Type) && !Color.IsColorless() && damage.Inflictor.Color == Color;
    }
};

/// Takes hits of the general types, unless the last one had the same id, and hits that come from its colour.
class SingleColorDamageApplicator : public DamageApplicatorOf<SingleColorDamageApplicator> {
public:
    static constexpr std::string_view Guid = "C3C69AF0-7560-4695-9AE3-50CBA817BA31";

    SingleColorDamageApplicator() = default;
    explicit SingleColorDamageApplicator(const ColorVulnerability& vulnerability, Match3::Fragility fragility = {})
        : vulnerability(vulnerability), fragility(fragility) {}

    void UpdateColor(Color color) { vulnerability.Color = color; }

    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(vulnerability.Color); }

private:
    ColorVulnerability vulnerability;
    Match3::Fragility fragility{false, false};
    std::int32_t lastDamageId = -1;
};

/// Like SingleColorDamageApplicator, but takes each hit id only once.
class SingleColorWithIdDamageApplicator : public DamageApplicatorOf<SingleColorWithIdDamageApplicator> {
public:
    static constexpr std::string_view Guid = "D208869F-4160-4671-95A9-6E8D2C86BC8A";

    SingleColorWithIdDamageApplicator() = default;
    explicit SingleColorWithIdDamageApplicator(const ColorVulnerability& vulnerability,
                                               Match3::Fragility fragility = {})
        : vulnerability(vulnerability), fragility(fragility) {}

    void UpdateColor(Color color) { vulnerability.Color = color; }

    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(vulnerability.Color); }

private:
    ColorVulnerability vulnerability;
    Match3::Fragility fragility{false, false};
    DamageIdSet takenIds;
};

/// Chooses the applicator by the current health: the first one whose predicate returns true. Without any, the hit has
/// no effect.
class PredicateCompositeDamageApplicator : public DamageApplicatorOf<PredicateCompositeDamageApplicator> {
public:
    static constexpr std::string_view Guid = "BA5D6EB2-8302-4B26-8976-1488159F2537";
    using Predicate = std::function<bool(std::int32_t health)>;

    PredicateCompositeDamageApplicator& Add(Predicate predicate, std::shared_ptr<IDamageApplicator> applicator) {
        rules.emplace_back(std::move(predicate), std::move(applicator));
        return *this;
    }

    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    DamageResult DryApply(std::int32_t& health, Damage& damage) const override;

private:
    IDamageApplicator* Find(std::int32_t health) const;

    std::vector<std::pair<Predicate, std::shared_ptr<IDamageApplicator>>> rules;
};

} // namespace Puzzle::Match3
