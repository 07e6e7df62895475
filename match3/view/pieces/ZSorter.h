#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Renderer.h"
#include "puzzle/values/Time.h"

#include <string>
#include <vector>

namespace Puzzle::Match3 {

/// The parts that pieces have, from back to front: among pieces that are lifted alike, all of the first lie below all
/// of the second.
class ZLayerSettings final : public Engine::Config {
public:
    std::vector<std::string> layers{"Default"};

    void Describe(Base::Fields& f) override { FIELDS(f, layers); }
};

/// Sorts a part of a piece: by how far the piece is lifted, then by which part it is. By itself it lies there unlifted.
class ZLayer final : public Engine::Component {
public:
    static constexpr std::string_view ShadowLayerName = "Shadow";

    /// The place in the engine's order of a part (its index in the settings) of a piece that is lifted so far, 0 to 15.
    static constexpr int Calc(int layerIndex, int order) { return (layerIndex | order << 12) - 32768; }

    bool IsShadowLayer() const { return layer == ShadowLayerName; }
    /// On its way to a goal it is drawn among the UI.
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

/// Decides how far a piece is lifted above the others.
class ZSorter {
public:
    /// Takes over the parts below a piece.
    void RefreshHierarchy(const Engine::SceneObject& root);
    void Reset();

    /// Something near it shakes it: the nearer, the higher it is lifted.
    void SetShakeOn(const std::string& key, int distanceFromCenter);
    void SetShakeOff(const std::string& key);
    /// It passes over or under the one it is swapped with.
    void SetSwapOn(bool up) { Set(swap, up ? Swap::Up : Swap::Down); }
    void SetSwapOff() { Set(swap, Swap::None); }
    /// An effect holds it above all others.
    void SetActiveOn() { Set(active, HighestOrder); }
    /// The same with room for others: 0 to 13.
    void SetActiveOn2(int layer);
    void SetActiveOff() { Set(active, 0); }
    /// It flies among the UI: in front of the panels, or only of the whole board.
    void SetCollect(bool coversPanels = true) { Set(collect, coversPanels ? HighestOrder : BelowPanels); }
    void SetCollectOff() { Set(collect, 0); }
    void SetTapAnimationOn() { Set(tap, true); }
    void SetTapAnimationOff() { Set(tap, false); }
    /// Whatever happens, it stays where it is.
    void SetBlockLifting(bool value) { Set(blockLifting, value); }

    int GetOrder() const;

private:
    static constexpr int HighestOrder = 15;
    static constexpr int BelowPanels = 7; // the last whose place in the engine's order is below 0, that of the panels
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
    int active = 0, collect = 0; // the order while it is on
    Swap swap = Swap::None;
    bool tap = false, blockLifting = false;
    std::vector<ZLayer*> parts; // of the same tree
};

} // namespace Puzzle::Match3
