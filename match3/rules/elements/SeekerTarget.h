#pragma once

#include "puzzle/game/Features.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

// Seekers fly to the most valuable cell of the board. With these components, objects say what they are worth at the
// moment, and how many more hits they can take.
namespace Puzzle::Match3 {

class IHealthCellObjectComponent;

/// Keeps seekers from choosing an object that earlier seekers are going to destroy. Objects that count as one target
/// share a validator, or have validators with the same id.
class RichSeekerLayerValidator {
public:
    /// Returns whether the object can take another hit after the `hits` that are on their way already.
    using CanShiftLayer = std::function<bool(int hits)>;
    using Predicate = std::function<bool()>;

    /// Without `isDead`, the target counts as dead when the object is.
    RichSeekerLayerValidator(const ICellObject& object, CanShiftLayer canShiftLayer, Predicate isDead = nullptr)
        : object(object), canShiftLayer(std::move(canShiftLayer)), isDead(std::move(isDead)) {}

    /// Returns a validator for an object that takes as many hits as it has health.
    static std::shared_ptr<RichSeekerLayerValidator> ForHealth(const IHealthCellObjectComponent& health);

    int Id() const { return object.Id().Id; }
    /// Asks `canShiftLayer`. Must be called exactly once for each new reservation, because some validators count the
    /// calls.
    bool IsCanShiftLayer(int hits) const { return canShiftLayer(hits); }
    bool IsDead() const { return isDead ? isDead() : object.IsDead(); }

    /// Returns the cells of the whole object, the master's first.
    std::vector<CellPosition> GetAllCellPosition() const;

private:
    const ICellObject& object;
    const CanShiftLayer canShiftLayer;
    const Predicate isDead;
};

class RichSeekerTargetCellObjectComponentData
    : public CellObjectComponentData<RichSeekerTargetCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "RichSeekerTarget", Guid = "B56D8384-D586-4B09-8EE5-9B3C9F418965";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Makes its owner a target for seekers. Its value is that of the current layer: an index into the list of the
/// element's RichSeekerTargetFeatureParameter. Parts of large objects use the component of their master if they have
/// none.
class IRichSeekerTargetCellObjectComponent : public CellObjectComponent<RichSeekerTargetCellObjectComponentData> {
public:
    /// Added to the priority of the layer.
    int Priority = 0;
    bool IsActive = true;

    /// Says when the object takes no more seekers. Null = only one at a time.
    std::shared_ptr<const RichSeekerLayerValidator> Validator;

    using CellObjectComponent::CellObjectComponent;

    /// Returns the id of the validator, or -1 without one.
    int Id() const { return Validator ? Validator->Id() : -1; }

    int Layer() const { return layer; }
    void SetLayer(int newLayer) { layer = std::max(newLayer, 0); }

    /// For objects with health: each hit leads one layer down, and no more seekers come than the object has health.
    /// FollowHealth begins with the layer `health - 1`, FollowHits with the last one of the list.
    void FollowHealth();
    void FollowHits();

    /// For objects that call ShowNextLayer() themselves. The layers are used from the last to the first, or the other
    /// way round.
    void BeginWithLastLayer(std::shared_ptr<const RichSeekerLayerValidator> validator);
    void BeginWithFirstLayer(std::shared_ptr<const RichSeekerLayerValidator> validator);
    void ShowNextLayer() { SetLayer(layer + direction); }

    /// Returns the layer that is expected after `hits` more hits, or the current one if the list is too short.
    /// `lastLayer` is the last index of the list. After FollowHealth(), this counts upwards, although each hit leads
    /// one layer down.
    int PredictLayer(int hits, int lastLayer) const;

    void AddState(StateDigest& digest) const override;

private:
    int layer = 0, direction = 1;
    Base::Connection damageConnection;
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

/// Priority that some elements set for themselves or their parts. Seekers don't use it: see
/// IRichSeekerTargetCellObjectComponent.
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

/// Marks a cell as a target of seekers. Only cheats of developers create it.
class ISeekerTargetCellObject : public CellObject<SeekerTargetCellObjectData> {
public:
    explicit ISeekerTargetCellObject(const Origin& origin) : CellObject(origin, std::numeric_limits<int>::max()) {}
};

class SeekerTargetCellObjectFeature : public CellObjectFeature<SeekerTargetCellObjectFeature, ISeekerTargetCellObject> {
public:
    static constexpr std::string_view Guid = "8813832A-5BCB-4A05-94AE-D30A082B1773";
};

} // namespace Puzzle::Match3
