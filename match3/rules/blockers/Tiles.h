#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"
#include "match3/rules/matching/TileGlowContract.h"

#include <algorithm>
#include <string>

// Tiles: they lie on the floor under a piece. Matches of that piece and explosions damage them.
namespace Puzzle::Match3 {

class TileGlowBoardComponent;

class ITileCellObject : public IElement {
public:
    /// Raised when the tile starts (true) or stops (false) glowing.
    mutable Base::Signal<bool> GlowChanged;

protected:
    explicit ITileCellObject(const Origin& origin) : IElement(origin, /*priority, under all pieces*/ -1) {}
    void SetUp(std::int32_t health);

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    TileGlowBoardComponent* glow = nullptr;
};

template <class TData>
class Tile : public EntityOf<ITileCellObject, TData> {
public:
    explicit Tile(const Origin& origin) : EntityOf<ITileCellObject, TData>(origin) { this->SetUp(this->Data().Health); }
};

template <class Self, class TData>
class TileFeature : public CellObjectFeature<Self, Tile<TData>> {
protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {HealthTool<TData>(this->EntityType(), Self::MaxHealth, std::string(Self::EditorHint))};
    }
};

class TileCellObjectData : public RenewedHealthData<TileCellObjectData, 1> {
public:
    static constexpr std::string_view Name = "Tile", Guid = "E168C448-7247-4CF1-94E0-4F0C0DD159EC";
    using RenewedHealthData::RenewedHealthData;
};
class TileCellObjectFeature : public TileFeature<TileCellObjectFeature, TileCellObjectData> {
public:
    static constexpr std::string_view Guid = "DD533A54-4377-403C-9D92-BEFAEB9DEDA2", EditorHint = "Трава";
    static constexpr int MaxHealth = 2;
};

class PurpleTileCellObjectData : public RenewedHealthData<PurpleTileCellObjectData, 1> {
public:
    static constexpr std::string_view Name = "PurpleTile", Guid = "406DBDA9-B812-4153-B5A0-110F594AA5D7";
    using RenewedHealthData::RenewedHealthData;
};
class PurpleTileCellObjectFeature : public TileFeature<PurpleTileCellObjectFeature, PurpleTileCellObjectData> {
public:
    static constexpr std::string_view Guid = "9F08E59D-4E50-4035-A1F4-39389CEB04C3", EditorHint = "Фиолетовая Трава";
    static constexpr int MaxHealth = 1;
};

class TileGlowBoardComponentData : public BoardComponentData<TileGlowBoardComponentData> {
public:
    static constexpr std::string_view Name = "TileGlowBoard", Guid = "C9C79B80-76BA-40F9-9172-8371F51938D3";
};

class TileGlowBoardComponentFeature;

/// Lets the remaining tiles glow when there are at most four, none of them are neighbours, and all other goals are
/// reached.
class TileGlowBoardComponent : public BoardComponent<TileGlowBoardComponentData>, public ITileGlowBoardComponent {
public:
    TileGlowBoardComponent(const Origin& origin, const TileGlowBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    bool IsActiveGlow() const override { return isGlowing; }

    void Register(ITileCellObject& tile);
    void UnRegister(ITileCellObject& tile);

    /// Must be called when tiles have changed. After `DelayStartGlow`, the component decides again whether they glow.
    void ForceRestartGlow();

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

private:
    void UpdateGlow();
    void Glow(bool isOn);
    bool AreTilesApart() const;
    bool HasOtherOpenGoals() const;

    const TileGlowBoardComponentFeature& feature;
    std::vector<ITileCellObject*> tiles; // in the order of Register()
    ActionScheduler actions;
    bool isGlowing = false;
};

class TileGlowBoardComponentFeature
    : public BoardComponentFeature<TileGlowBoardComponentFeature, TileGlowBoardComponent> {
public:
    static constexpr std::string_view Guid = "E25BD25A-6440-4E91-B16D-FBED27FF4CE6";
    ValueRef<DeltaTime> DelayStartGlow = DeltaTime(100);
};

} // namespace Puzzle::Match3
