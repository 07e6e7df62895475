#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"

#include <functional>

// Plants: they cover a cell, but pieces can still fall through it. Explosions and matches in neighbouring cells damage
// them.
namespace Puzzle::Match3 {

class IPlant : public IElement {
public:
    using FallSignal = Base::Signal<const ICellObject& /*piece*/>;

    void SetSibling(ICellObject& newSibling, Cell* previousOwner) override;

protected:
    explicit IPlant(const Origin& origin) : IElement(origin, /*priority, above all pieces*/ 20) {}
    virtual const FallSignal& Fall() const = 0;
    void SetUp(std::int32_t health, bool hidesFromSeekers);
    /// Raises Fall() if `piece` is solid (see IMassCellObjectComponent).
    void RaiseFall(const ICellObject& piece) const;
};

class GrassCellObjectData : public CountedByPiece<RenewedHealthData<GrassCellObjectData, 0>> {
public:
    static constexpr std::string_view Name = "Grass", Guid = "57D15B06-4387-44DF-B8A2-6BA849BE134E";
    using CountedByPiece::CountedByPiece;
};

class GrassCellObjectFeature;

/// Grass. It stays in its cell for `DelayDie` after its death, and the board is unstable until then.
class IGrassCellObject : public EntityOf<IPlant, GrassCellObjectData> {
public:
    mutable FallSignal ObjectFallThrough;

    IGrassCellObject(const Origin& origin, const GrassCellObjectFeature& feature);

protected:
    const FallSignal& Fall() const override { return ObjectFallThrough; }
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;

private:
    Base::Connection departures; // to the signal that a piece has left the cell
};

class GrassCellObjectFeature : public CellObjectFeature<GrassCellObjectFeature, IGrassCellObject> {
public:
    static constexpr std::string_view Guid = "C24680FD-B947-4DF0-9EE3-4CB53109EA83";
    static constexpr int MaxHealth = 2; // for the level editor
    ValueRef<DeltaTime> DelayDie = DeltaTime(300);

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class FlowerCellObjectData : public CountedByPiece<RenewedHealthData<FlowerCellObjectData, 0>> {
public:
    static constexpr std::string_view Name = "Flower", Guid = "D2852B8E-6B77-4A35-8D62-7679734FDA84";
    using CountedByPiece::CountedByPiece;
};

class IFlowerCellObject : public EntityOf<IPlant, FlowerCellObjectData> {
public:
    mutable FallSignal ObjectFallThrow;

    explicit IFlowerCellObject(const Origin& origin) : EntityOf(origin) {
        SetUp(Data().Health, /*hidesFromSeekers*/ false);
    }

protected:
    const FallSignal& Fall() const override { return ObjectFallThrow; }
};

class FlowerCellObjectFeature : public CellObjectFeature<FlowerCellObjectFeature, IFlowerCellObject> {
public:
    static constexpr std::string_view Guid = "A54DD027-70CE-493E-9D56-54D34CA5142B";
};

class GrassSynchronizationBoardComponentData : public BoardComponentData<GrassSynchronizationBoardComponentData> {
public:
    static constexpr std::string_view Name = "GrassSynchronization", Guid = "b6a71c30-798c-453f-ba60-9334694eeaf3";
};

/// Timer that lets the views of all grass that grows in one wave act at the same moment. It has no influence on the
/// game.
class IGrassSynchronizationBoardComponent : public BoardComponent<GrassSynchronizationBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    /// Sets the time until all registered actions are called. Each call replaces the time of the previous one.
    void SetTimerToSyncInvoke(DeltaTime time) const;
    void RegisterActionToSyncInvoke(std::function<void()> action) const {
        if (action) actions.push_back(std::move(action));
    }

    void Tick(DeltaTime dt) override;

private:
    mutable std::vector<std::function<void()>> actions;
    mutable DeltaTime timer;
    mutable bool isTimerSet = false;
};

class GrassSynchronizationBoardComponentFeature
    : public BoardComponentFeature<GrassSynchronizationBoardComponentFeature, IGrassSynchronizationBoardComponent> {
public:
    static constexpr std::string_view Guid = "62ef1fef-fb22-411e-9881-c1c0478c286d";
};

} // namespace Puzzle::Match3
