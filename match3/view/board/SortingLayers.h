#pragma once

#include "engine/drawing/Renderer.h"

namespace Puzzle::Match3 {

/// What the parts of the board's views are sorted by. Numbers stand in templates.
enum class ZSorterLayer : std::int32_t {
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
    Lightning_6,
};

struct ZSorterLayerData {
    Engine::SortingLayer Layer = Engine::SortingLayer::m3Mid;
    int SortingOrder = 0;
    /// Where it is drawn on its way to a goal.
    Engine::SortingLayer CollectLayer = Engine::SortingLayer::UI;

    friend bool operator==(const ZSorterLayerData&, const ZSorterLayerData&) = default;
};

ZSorterLayerData GetLayerData(ZSorterLayer layer);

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
    Engine::SortingLayer oldSortingLayer{};
    int oldOrder = 0;
};

} // namespace Puzzle::Match3
