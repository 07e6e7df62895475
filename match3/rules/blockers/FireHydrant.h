/*
 * Declares the hydrant's data, damage filter, object and feature. The feature holds the model with
 * the explosion settings; the object refers to that model and to its own explosion component, and
 * its health component uses the filter.
 */
#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

namespace Puzzle::Match3 {

class FireHydrantCellObjectFeature;
class FireHydrantCellObjectModel;
class IExplosionComponent;

class FireHydrantCellObjectData : public HealthData<FireHydrantCellObjectData> {
public:
    static constexpr std::string_view Name = "FireHydrant", Guid = "136A3DA7-1E1C-4909-9CB2-C8B1FD8D93BB";
    using HealthData::HealthData;
};

/// Takes hits of the given types, but never two in a row with the same id.
class FireHydrantDamageApplicator : public DamageApplicatorOf<FireHydrantDamageApplicator> {
public:
    static constexpr std::string_view Guid = "9f019c62-8898-493c-9762-be2f363dce14";

    FireHydrantDamageApplicator() = default;
    FireHydrantDamageApplicator(DamageType vulnerability, Match3::Fragility fragility)
        : vulnerability(vulnerability), fragility(fragility) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(fragility.Fragile, fragility.StopFragileDamage, vulnerability);
    }

private:
    DamageType vulnerability = DamageType::Invalid;
    Match3::Fragility fragility{.StopFragileDamage = false};
    // Start value that no real hit should carry: a first hit with id -1 would be taken for a
    // repeat.
    std::int32_t lastDamageId = -1;
};

/// Fire hydrant: covers two by two cells. When it breaks, it explodes, and it disappears when the explosion is over.
class IFireHydrantCellObject : public Element<FireHydrantCellObjectData> {
public:
    IFireHydrantCellObject(const Origin& origin, const FireHydrantCellObjectFeature& feature);

    void OnTick(DeltaTime dt) override;

protected:
    void OnDie() override;

private:
    // Belongs to the feature, which has to keep this model for as long as the object lives.
    const FireHydrantCellObjectModel& model;
    // The object's own component, added in the constructor. OnDie() starts it and OnTick() waits
    // for it.
    IExplosionComponent& explosion;
};

class FireHydrantCellObjectFeature : public CellObjectFeature<FireHydrantCellObjectFeature, IFireHydrantCellObject> {
public:
    static constexpr std::string_view Guid = "4AC6818E-CCC5-4F8A-B503-2090A78B310A";
    // The member has the same name as its type, so inside this class the type has to be qualified
    // with Match3::.
    std::shared_ptr<Match3::FireHydrantCellObjectModel> FireHydrantCellObjectModel;

    FireHydrantCellObjectFeature();
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle::Match3
