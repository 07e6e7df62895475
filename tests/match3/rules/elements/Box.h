/*
 * Defines an element that has health, along with the record stored for it and the feature that
 * configures it. The record holds what differs from box to box, the feature what they share, and
 * the constructor builds the components from both. It is defined last because it reads
 * ReleaseTime, for which BoxFeature has to be complete.
 */
#pragma once

#include "match3/rules/elements/Element.h"
#include "puzzle/tools/ObjectControls.h"

/// A whole element, as short as they get: the model for all others.
namespace Puzzle::Match3 {

class BoxFeature;

class BoxData : public CellObjectData<BoxData> {
public:
    static constexpr std::string_view Name = "Box", Guid = "0050FD77-7023-4ECD-A013-EECA4FDD9F3B";
    std::int32_t Health;

    explicit BoxData(std::int32_t health = 1) : Health(health) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Health); }
};

/// Covers a piece and holds it until explosions, or matches next to it, have broken the box.
class Box : public Element<BoxData> {
public:
    Box(const Origin& origin, const BoxFeature& feature);
};

class BoxFeature : public CellObjectFeature<BoxFeature, Box> {
public:
    static constexpr std::string_view Guid = "55C1B6B8-7A55-4E4B-9C39-6F0B36B0E8D5";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(200);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        // The base class comes first, and the order of these calls is the stored layout: swapping
        // them would make existing data unreadable.
        CellObjectFeature::Serialize(s);
        s.AddAny(ReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {std::make_shared<OnOffCellObjectFeatureControl>(EntityType(), std::make_shared<BoxData>(2), "Box")};
    }
};

inline Box::Box(const Origin& origin, const BoxFeature& feature) : Element(origin, 12) {
    // A direct Match is missing from the mask, so a match in the cell itself leaves the box whole.
    Add<IHealthCellObjectComponent>(Data().Health,
                                    DefaultDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IShakableCellObjectComponent>();
    Add<IHideContentCellObjectComponent>();
    AddSeekerTargetByHealth();
    PinCell();
    LockColor();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

} // namespace Puzzle::Match3
