#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Renderer.h"
#include "puzzle/values/Time.h"

#include <string>
#include <vector>

namespace Puzzle::Match3 {

/// Names of the parts of pieces in drawing order, from back to front. Among pieces of the same order, the first part of
/// each piece is drawn behind the second part of all others.
class ZLayerSettings final : public Engine::Config {
public:
    std::vector<std::string> layers{"Default"};

    void Describe(Base::Fields& f) override { FIELDS(f, layers); }
};

/// Sorts a part of a piece: first by the order of the whole piece, then by the name of the part. Without a ZSorter the
/// order is 0.
class ZLayer final : public Engine::Component {
public:
    static constexpr std::string_view ShadowLayerName = "Shadow";

    /// Returns the engine's sorting order of a part. `layerIndex` is the part's index in ZLayerSettings, `order` that
    /// of the piece, from 0 to 15.
    static constexpr int Calc(int layerIndex, int order) { return (layerIndex | order << 12) - 32768; }

    bool IsShadowLayer() const { return layer == ShadowLayerName; }
    /// With `newIsCollect`, on the way to a goal, the part is drawn in the sorting layer of the UI.
    void Sort(int newOrder, bool newIsCollect);
    void SetLayer(std::string newLayer);

    void Describe(Base::Fields& f) override;

protected:
    void Loaded() override { index = FindIndex(); }
    void Enabled() override { Apply(); }

private:
    int FindIndex() const;
    void Apply();

    std::string layer = "Default";
    Engine::SortingLayer sortingLayer = Engine::SortingLayer::m3Mid;
    int index = 0, order = 0;
    bool isCollect = false;
};

/// Decides which pieces are drawn in front of others, by an order from 0 to 15.
class ZSorter {
public:
    /// Finds all ZLayers on `root` and its children.
    void RefreshHierarchy(const Engine::SceneObject& root);
    void Reset();

    /// Raises the piece while an explosion shakes it: the nearer, the higher. `distanceFromCenter` is in cells.
    void SetShakeOn(const std::string& key, int distanceFromCenter);
    void SetShakeOff(const std::string& key);
    /// Raises the piece during a swap. `up`: higher than its neighbour, so that it passes in front.
    void SetSwapOn(bool up) { Set(swap, up ? Swap::Up : Swap::Down); }
    void SetSwapOff() { Set(swap, Swap::None); }
    /// Draws the piece in front of all others.
    void SetActiveOn() { Set(active, HighestOrder); }
    /// Like SetActiveOn(), but sorts several such pieces among each other by `layer`, from 0 to 13.
    void SetActiveOn2(int layer);
    void SetActiveOff() { Set(active, 0); }
    /// Draws the piece in the UI during its flight to a goal: in front of the panels, or only in front of the board.
    void SetCollect(bool coversPanels = true) { Set(collect, coversPanels ? HighestOrder : BelowPanels); }
    void SetCollectOff() { Set(collect, 0); }
    void SetTapAnimationOn() { Set(tap, true); }
    void SetTapAnimationOff() { Set(tap, false); }
    /// Keeps the order at 0, whatever else is set.
    void SetBlockLifting(bool value) { Set(blockLifting, value); }

    int GetOrder() const;

private:
    static constexpr int HighestOrder = 15;
    static constexpr int BelowPanels = 7; // the last order behind the panels, whose sorting order is 0
    static_assert(ZLayer::Calc(0xFFF, BelowPanels) < 0);
    enum class Swap { None, Up, Down };
    struct Shake {
        std::string key;
        int distance;
    };

    template <class T>
    void Set(T& field, T value) {
        if (std::exchange(field, value) != value) Refresh();
    }
    void Refresh();

    std::vector<Shake> shakes;
    int active = 0, collect = 0; // order while active, otherwise 0
    Swap swap = Swap::None;
    bool tap = false, blockLifting = false;
    std::vector<ZLayer*> parts; // set by RefreshHierarchy()
};

} // namespace Puzzle::Match3
