#pragma once

#include "engine/drawing/Renderer.h"

namespace Puzzle::Match3 {

class ZLayer;

/// Places among the sorted things of the board that have names, for effects and elements that do not follow a piece.
enum class ZSorterLayer : std::uint8_t {
    Default,
    Spawner,
    Grass,
    GrassEditorMark,
    CandyMachine,
    IceFront,
    IceBack,
    PortalFront,
    PortalBack,
    Wall,
    Sculpture,
    Top,
    FireworkFront,
    FireworkBack,
    FireworkProjectile,
    Hint,
    Tile,
    Chain,
    Box,
    IceShadow,
    BombSpark,
    IceFrontVFX,
    Lightning_1,
    Lightning_2,
    Lightning_3,
    Lightning_4,
    Lightning_5,
    Lightning_6
};
ENUM_NAMES(ZSorterLayer, Default, Spawner, Grass, GrassEditorMark, CandyMachine, IceFront, IceBack, PortalFront,
           PortalBack, Wall, Sculpture, Top, FireworkFront, FireworkBack, FireworkProjectile, Hint, Tile, Chain, Box,
           IceShadow, BombSpark, IceFrontVFX, Lightning_1, Lightning_2, Lightning_3, Lightning_4, Lightning_5,
           Lightning_6);

struct ZSorterLayerData {
    Engine::SortingLayer Layer = Engine::SortingLayer::m3Mid;
    int SortingOrder = 0;
};
ZSorterLayerData GetLayerData(ZSorterLayer layer);

/// Keeps its object in one of these places, or among the UI while that is collected.
class ZSortingGroup final : public Engine::Component {
public:
    void SetMainLayer() { Sort(false); }
    void SetCollectLayer() { Sort(true); }
    /// So far in front of the others of its layer.
    void SetDelta(int newDelta);

    void Describe(Base::Fields& f) override { FIELDS(f, layerId); }

protected:
    void Created() override;

private:
    void Sort(bool newIsCollect);

    ZSorterLayer layerId = ZSorterLayer::Default;
    int delta = 0;
    bool isCollect = false;
};

/// Lets something of the board be drawn among the UI for as long as this is live.
class LayerAutoSetter final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, layer, order); }

protected:
    void Enabled() override;
    void LateUpdate() override;
    void Disabled() override;

private:
    void PutIntoUi();

    int layer = 0, order = 0;
    int oldLayer = 0;
    Engine::Ref<Engine::SortingGroup> group;
    Engine::Ref<ZLayer> depth; // rests meanwhile
    Engine::SortingLayer oldSortingLayer{};
    int oldOrder = 0;
};

} // namespace Puzzle::Match3
