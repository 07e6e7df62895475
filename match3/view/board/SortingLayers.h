#pragma once

#include "engine/drawing/Renderer.h"

namespace Puzzle::Match3 {

class ZLayer;

/// Named positions in the drawing order of the board, for effects and elements that don't belong to a piece.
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

/// Draws its object at one of the positions of ZSorterLayer, or in the UI's sorting layer while the object is
/// collected.
class ZSortingGroup final : public Engine::Component {
public:
    void SetMainLayer() { Sort(false); }
    void SetCollectLayer() { Sort(true); }
    /// Adds a number to the object's order: objects with a higher one are drawn in front of others.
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

/// While enabled, puts its object into another camera layer (`layer`), and draws it in the UI's sorting layer with the
/// given `order`. Afterwards restores all of that.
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
    Engine::Ref<ZLayer> zLayer; // disabled meanwhile, because it would sort the object, too
    Engine::SortingLayer oldSortingLayer{};
    int oldOrder = 0;
};

} // namespace Puzzle::Match3
