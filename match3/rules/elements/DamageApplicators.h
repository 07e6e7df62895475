#pragma once

#include "match3/rules/elements/Damage.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

/// The rules by which elements take hits. Each object has one of its own, which may remember what it has taken.
namespace Puzzle {
class StateDigest;
}

namespace Puzzle::Match3 {

class IDamageApplicator : public OrderedSerializer::IDataStruct {
public:
    /// Takes from the health what the hit costs, and from the hit what that uses up.
    virtual DamageResult Apply(std::int32_t& health, Damage& damage) = 0;

    /// The same without remembering anything of it.
    virtual DamageResult DryApply(std::int32_t& health, Damage& damage) const = 0;

    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
    /// What it is in a running game; by itself what is stored of it.
    virtual void AddState(StateDigest& digest) const;
};

/// The base of concrete ones.
template <class Self>
class DamageApplicatorOf : public OrderedSerializer::DataClass<Self, IDamageApplicator> {
public:
    DamageResult DryApply(std::int32_t& health, Damage& damage) const override {
        return Self(static_cast<const Self&>(*this)).Apply(health, damage);
    }
};

/// The hits that have been taken, by their ids.
class DamageIdSet {
public:
    /// Whether it is new.
    bool Add(std::int32_t id);

private:
    std::vector<std::int32_t> ids; // in order
};

/// Takes any hit, as far as the health goes, and lets the rest through. All others build on this.
class DamageApplicator : public DamageApplicatorOf<DamageApplicator> {
public:
    static constexpr std::string_view Guid = "73380FF0-2FAB-4B41-A095-07A84EAE8E66";

    DamageResult Apply(std::int32_t& health, Damage& damage) override { return Take(health, damage); }
    static DamageResult Take(std::int32_t& health, Damage& damage);
};

/// What the vulnerable ones have in common once they accept a hit.
struct Fragility {
    bool Fragile = false;          // even a hit of no strength costs a point
    bool StopFragileDamage = true; // a hit that has spent all its strength ends here

    bool IsHurtByTouch(const Damage& damage) const { return Fragile && damage.Value == 0; }
    DamageResult Take(std::int32_t& health, Damage& damage) const;
};

/// Takes hits of some kinds; others end at it.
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

/// The same, but takes no hit twice, however many of its cells it reaches.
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
    DamageIdSet taken;
};

/// Takes so much and no more until it is unlocked again.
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

/// Takes hits of some kinds, none twice, and lets nothing through.
class SingleSourceAndBlockingDamageApplicator : public DamageApplicatorOf<SingleSourceAndBlockingDamageApplicator> {
public:
    static constexpr std::string_view Guid = "2BB96CDE-875B-4EEB-9809-F856D1F32D2C";

    explicit SingleSourceAndBlockingDamageApplicator(DamageType vulnerability = DamageType::Invalid)
        : vulnerability(vulnerability) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;

private:
    DamageType vulnerability;
    DamageIdSet taken;
};

/// The same once a hit of a certain kind has unlocked it. In god mode it takes hits, but its health stays.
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

/// Takes a point of every hit of some kinds, and its health stays. What is left of the hit may end there as well.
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

/// Some kinds of hits hurt in any case, others only when they come from one colour.
struct ColorVulnerability {
    DamageType General = DamageType::Invalid, OfColor = DamageType::Invalid;
    Match3::Color Color;

    bool IsHurtByColorOf(const Damage& damage) const {
        return HasAny(OfColor, damage.Type) && !Color.IsColorless() && damage.Inflictor.Color == Color;
    }
};

/// Takes hits of its colour, and any others of the general kinds unless they come twice in a row.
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

/// The same, but takes no hit at all twice.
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
    DamageIdSet taken;
};

/// Takes a hit by the first rule whose condition the health fulfils.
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
