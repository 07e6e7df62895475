#pragma once

#include "base/BezierSampler.h"
#include "engine/drawing/Sprite.h"
#include "sdk/flow/AppFlowGraph.h"

#include <map>
#include <optional>
#include <vector>

// Functions for an editor of flows (AppFlowGraph). The game only runs flows.
namespace AppFlow {

/// Colours and grid of an editor for flows.
class AppFlowConfig final : public Engine::Config {
public:
    Base::Color BackgroundColor{0.6f, 0.6f, 0.6f}, ColorDefault{0.44f, 1, 0.4f}, ColorImmediatelyStarting{1, 1, 0.22f},
        ColorFinish{1, 0.42f, 0.42f}, ColorBuiltInItem{1, 1, 1}, SelectedItemColor{0, 1, 1}, UnknownItemColor{0, 0, 0};
    Base::Vector2 CloneOffset{50, 50};
    bool UseGrid = true;
    float GridSize = 20;
    std::string LabelFormIconPath = "AppFlow/Art/circleform";
    /// Returns the icon for labels, which is loaded at the first call. Null if there is no such picture.
    const std::shared_ptr<Engine::Sprite>& LabelFormIcon();
    Base::Color LineColor{1, 1, 0}, SelectedLineColor{1, 0, 0}, ProgressColorBack{0.1f, 0.1f, 0.1f},
        ProgressColorFill{0.1f, 0.7f, 0.1f};

    void Describe(Base::Fields& f) override;

private:
    std::shared_ptr<Engine::Sprite> labelFormIcon;
};

/// Lists the types of items that a flow can contain, by category.
class AppFlowGraphInheriters {
public:
    static constexpr const char* EMPTY_CATEGORY = "-";

    /// `steps` are the steps that the program offers.
    explicit AppFlowGraphInheriters(const Steps& steps);

    /// Returns the names in alphabetical order; EMPTY_CATEGORY comes first.
    std::vector<std::string> GategoryNames() const;
    /// Returns the types of a category, after a first entry "" that stands for no type. Empty for EMPTY_CATEGORY and
    /// for unknown names.
    std::vector<std::string> GategoryTypes(const std::string& categoryName) const;
    static bool IsEmptyCategory(const std::string& categoryName) { return categoryName == EMPTY_CATEGORY; }
    /// Returns "" for an unknown type.
    std::string FindCategoryName(const std::string& type) const;

private:
    std::map<std::string, std::vector<std::string>> categories{{EMPTY_CATEGORY, {}}};
};

/// Edits a flow and the layout of its diagram. Items are identified by their ids.
class AppFlowGraphEditor {
public:
    using Item = AppFlowGraph::ItemView;

    /// `steps` are the steps that the program offers.
    explicit AppFlowGraphEditor(AppFlowGraph& graph, Steps steps = {});

    /// Area of an item's input point, measured from the left edge of its box, and of its first output point, measured
    /// from the right edge.
    static constexpr Base::Rect InputConnectionRect{0, 60, 20, 20}, OutputConnectionRect{-12, 60, 20, 20};

    /// Copy of the config that the flow names, or the default one.
    AppFlowConfig Config;

    Base::Vector2 OffsetZoomCorrection() const { return graph.ViewPosition / graph.Zoom; }
    void ResetView() { graph.ViewPosition = {}, graph.Zoom = 1; }

    Item& At(std::int32_t id) const;
    /// Adds an empty item with the next free id.
    Item& AddDefaultView(Base::Vector2 initialOnGraphPosition);
    Item& CloneItem(std::int32_t copyFrom);
    void RemoveView(std::int32_t id);
    void FullClear();
    /// Returns the number of items of the same type, including this one; 0 if it has no type.
    int PresentCount(std::int32_t id) const;
    /// Sets a step of the program or an AppFlowGraphItem class by name; "" for none. A change turns the item on, and
    /// lets the editor calculate the size of its box again.
    void SetGraphItemType(std::int32_t id, const std::string& type);
    /// Switches from On to Off, from Off to Bypass, and from Bypass to On.
    void SwitchWorkingFlow(std::int32_t id);

    /// Returns the index of `to` among the receivers of the output, or -1 if they are not connected.
    std::ptrdiff_t FindConnection(std::int32_t from, const std::string& output, std::int32_t to) const;
    bool HasConnection(std::int32_t from, const std::string& output, std::int32_t to) const {
        return FindConnection(from, output, to) >= 0;
    }
    void AddConnection(std::int32_t from, const std::string& output, std::int32_t to);
    void RemoveConnection(std::int32_t from, const std::string& output, std::int32_t to);
    /// Removes the connections from all outputs.
    void RemoveConnection(std::int32_t from, std::int32_t to);
    /// Moves a connection by one place in the order in which the receivers of an output are started: towards the end
    /// with `priorityIncrease`, else towards the beginning.
    void MoveConnectionOrder(std::int32_t from, const std::string& output, std::int32_t to, bool priorityIncrease);
    void SwapConnections(std::int32_t from, const std::string& output, std::ptrdiff_t indexA, std::ptrdiff_t indexB);

    std::string WindowHeaderText(std::int32_t id) const;
    /// Number of outputs of an item. OutPointText() returns the label of one, or `index` as text if there is no such
    /// output.
    int OutputVariantsCount(std::int32_t id) const { return static_cast<int>(At(id).OutPointTexts(steps).size()); }
    std::string OutPointText(std::int32_t id, int index) const;
    Base::Vector2 InPointCoords(std::int32_t id) const;
    Base::Vector2 OutPointCoords(std::int32_t id, int index) const;
    Base::Color ItemViewColor(std::int32_t id) const;

    /// Calculates which items run before each item. Must be called before the next two functions, after each change of
    /// the flow.
    void RefreshMissingRequirements();
    /// Returns the types that an item requires but that do not run before it, each with a line break.
    std::string MissingRequirementsStr(std::int32_t id) const;
    bool IsImmediatelyStarting(std::int32_t id) const;

private:
    /// What leads to an item.
    struct Upstream {
        std::vector<std::string> receivingSignals; // types of the item itself and of all items that run before it
        bool immediatelyStarting = true;           // no connection leads to the item
    };
    /// Adds `input`, the types of items that run before this one, and continues with the items that this one starts.
    /// `input` is null if the item was not reached through a connection.
    void RefreshReceivingSignals(std::int32_t id, const std::vector<std::string>* input);

    AppFlowGraph& graph;
    const Steps steps;
    std::map<std::int32_t, Upstream> upstream;
};

/// Curve for drawing connections.
using Bezier = Base::BezierSampler;

} // namespace AppFlow
