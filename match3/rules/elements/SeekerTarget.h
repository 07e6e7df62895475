#pragma once

#include "puzzle/game/Features.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

/// Seekers fly to the cell that is most worth a hit. Objects tell them here what they are worth by now, and how many
/// more hits they can take.
namespace Puzzle::Match3 {

class IHealthCellObjectComponent;

/// Keeps seekers from aiming at what others will have finished off. The parts of an object that count as one target
/// share one of these, or have the same id.
class RichSeekerLayerValidator {
public:
    /// Whether anything is left to hit after so many hits, all of which are on their way.
    using CanShiftLayer = std::function<bool(int hits)>;
    using Question = std::function<bool()>;

    /// Without `isDead` it dies with the object.
    RichSeekerLayerValidator(const ICellObject& object, CanShiftLayer canShiftLayer, Question isDead = nullptr)
        : object(object), canShiftLayer(std::move(canShiftLayer)), isDead(std::move(isDead)) {}

    /// For an object that dies after as many hits as it has health.
    static std::shared_ptr<RichSeekerLayerValidator> ForHealth(const IHealthCellObjectComponent& health);

    int Id() const { return object.Id().Id; }
    bool IsCanShiftLayer(int hits) const { return canShiftLayer(hits); }
    bool IsDead() const { return isDead ? isDead() : object.IsDead(); }

    /// Where the object stands, with all its parts.
    std::vector<CellPosition> GetAllCellPosition() const;

private:
    const ICellObject& object;
    const CanShiftLayer canShiftLayer;
    const Question isDead;
};

class RichSeekerTargetCellObjectComponentData
    : public CellObjectComponentData<RichSeekerTargetCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "RichSeekerTarget", Guid = "B56D8384-D586-4B09-8EE5-9B3C9F418965";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// How seekers see its owner: in one of the layers that the `RichSeekerTargetFeatureParameter` of the element lists.
/// Parts without a component of their own are seen as their master is.
class IRichSeekerTargetCellObjectComponent : public CellObjectComponent<RichSeekerTargetCellObjectComponentData> {
public:
    /// Added to what the layer is worth.
    int Priority = 0;
    bool IsActive = true;

    /// Without one, a single seeker is enough for the object.
    std::shared_ptr<const RichSeekerLayerValidator> Validator;

    using CellObjectComponent::CellObjectComponent;

    /// That of its validator, or -1.
    int Id() const { return Validator ? Validator->Id() : -1; }

    int Layer() const { return layer; }
    void SetLayer(int newLayer) { layer = std::max(newLayer, 0); }

    /// For objects with health, of which no more seekers come than that. Each hit leads one layer down: from the one
    /// that stands for the health, or from the last.
    void FollowHealth();
    void FollowHits();

    /// For an object that says by itself when the next layer comes: the list is gone through from its end, or from its
    /// beginning.
    void BeginWithLastLayer(std::shared_ptr<const RichSeekerLayerValidator> validator);
    void BeginWithFirstLayer(std::shared_ptr<const RichSeekerLayerValidator> validator);
    void ShowNextLayer() { SetLayer(layer + direction); }

    /// The layer that will be seen after so many hits, or the present one when the list ends before.
    int PredictLayer(int hits, int lastLayer) const;

    void AddState(StateDigest& digest) const override;

private:
    int layer = 0, direction = 1;
    Base::Connection hits;
};

class RichSeekerTargetCellObjectComponentFeature
    : public CellObjectComponentFeature<RichSeekerTargetCellObjectComponentFeature,
                                        IRichSeekerTargetCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "D145DA0C-4DBC-462F-9DD7-4982787F613C";
};

class SeekerTargetCellObjectComponentData : public CellObjectComponentData<SeekerTargetCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "SeekerTarget", Guid = "7819FBDC-1E41-4E8A-9A34-FBE9394D7B49";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// A priority that some elements give to each of their parts.
class ISeekerTargetCellObjectComponent : public CellObjectComponent<SeekerTargetCellObjectComponentData> {
public:
    int Priority = 0;
    bool IsActive = true;

    using CellObjectComponent::CellObjectComponent;
};

class SeekerTargetCellObjectComponentFeature
    : public CellObjectComponentFeature<SeekerTargetCellObjectComponentFeature, ISeekerTargetCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "0E8D93D5-8446-43EE-B9BD-1410E3740DE0";
};

class SeekerTargetCellObjectData : public CellObjectData<SeekerTargetCellObjectData> {
public:
    static constexpr std::string_view Name = "SeekerTarget", Guid = "08FE2DCF-B188-4626-961F-D7F45D967CAC";
};

/// Marks a cell for seekers, for those who try the game out.
class ISeekerTargetCellObject : public CellObject<SeekerTargetCellObjectData> {
public:
    explicit ISeekerTargetCellObject(const Origin& origin) : CellObject(origin, std::numeric_limits<int>::max()) {}
};

class SeekerTargetCellObjectFeature : public CellObjectFeature<SeekerTargetCellObjectFeature, ISeekerTargetCellObject> {
public:
    static constexpr std::string_view Guid = "8813832A-5BCB-4A05-94AE-D30A082B1773";
};

} // namespace Puzzle::Match3
