#pragma once

#include "base/BezierSampler.h"
#include "engine/drawing/Sprite.h"
#include "sdk/flow/AppFlowGraph.h"

#include <map>
#include <optional>
#include <vector>

/// For tools that draw flows or put them together. The game only runs them.
namespace AppFlow {

/// How an editor shows a flow.
class AppFlowConfig final : public Engine::Config {
public:
    Base::Color BackgroundColor{0.6f, 0.6f, 0.6f}, ColorDefault{0.44f, 1, 0.4f}, ColorImmediatelyStarting{1, 1, 0.22f},
        ColorFinish{1, 0.42f, 0.42f}, ColorBuiltInItem{1, 1, 1}, SelectedItemColor{0, 1, 1}, UnknownItemColor{0, 0, 0};
    Base::Vector2 CloneOffset{50, 50};
    bool UseGrid = true;
    float GridSize = 20;
    std::string LabelFormIconPath = "AppFlow/Art/circleform";
    /// What labels look like; it is loaded when it is first asked for. None when there is no such picture.
    const std::shared_ptr<Engine::Sprite>& LabelFormIcon();
    Base::Color LineColor{1, 1, 0}, SelectedLineColor{1, 0, 0}, ProgressColorBack{0.1f, 0.1f, 0.1f},
        ProgressColorFill{0.1f, 0.7f, 0.1f};

    void Describe(Base::Fields& f) override;

private:
    std::shared_ptr<Engine::Sprite> labelFormIcon;
};

/// What can be put into a flow, by what it is for.
class AppFlowGraphInheriters {
public:
    static constexpr const char* EMPTY_CATEGORY = "-";

    /// The steps are those of the program.
    explicit AppFlowGraphInheriters(const Steps& steps);

    /// In alphabetical order, the empty one first.
    std::vector<std::string> GategoryNames() const;
    /// Begins with "", for nothing; empty for a category that has nothing or is none.
    std::vector<std::string> GategoryTypes(const std::string& categoryName) const;
    static bool IsEmptyCategory(const std::string& categoryName) { return categoryName == EMPTY_CATEGORY; }
    /// "" for what is nowhere.
    std::string FindCategoryName(const std::string& type) const;

private:
    std::map<std::string, std::vector<std::string>> categories{{EMPTY_CATEGORY, {}}};
};

/// Changes a flow and its drawing. Items are called by their numbers.
class AppFlowGraphEditor {
public:
    using Item = AppFlowGraph::ItemView;

    /// The steps are those of the program.
    explicit AppFlowGraphEditor(AppFlowGraph& graph, Steps steps = {});

    /// Where an item can be connected, in its box: by the left edge, and from the right one.
    static constexpr Base::Rect InputConnectionRect{0, 60, 20, 20}, OutputConnectionRect{-12, 60, 20, 20};

    /// A copy of the flow's own.
    AppFlowConfig Config;

    Base::Vector2 OffsetZoomCorrection() const { return graph.ViewPosition / graph.Zoom; }
    void ResetView() { graph.ViewPosition = {}, graph.Zoom = 1; }

    Item& At(std::int32_t id) const;
    /// With the next number, and nothing in it.
    Item& AddDefaultView(Base::Vector2 initialOnGraphPosition);
    Item& CloneItem(std::int32_t copyFrom);
    void RemoveView(std::int32_t id);
    void FullClear();
    /// How many are of the same kind.
    int PresentCount(std::int32_t id) const;
    /// A step of the program or a class that steers; "" for none. Another one has another box.
    void SetGraphItemType(std::int32_t id, const std::string& type);
    /// From on to off, to passed over, and back to on.
    void SwitchWorkingFlow(std::int32_t id);

    /// Its place among those who are reached by this way out; -1 when it isn't.
    std::ptrdiff_t FindConnection(std::int32_t from, const std::string& output, std::int32_t to) const;
    bool HasConnection(std::int32_t from, const std::string& output, std::int32_t to) const {
        return FindConnection(from, output, to) >= 0;
    }
    void AddConnection(std::int32_t from, const std::string& output, std::int32_t to);
    void RemoveConnection(std::int32_t from, const std::string& output, std::int32_t to);
    /// By whatever way out.
    void RemoveConnection(std::int32_t from, std::int32_t to);
    /// Who is reached by one way out is reached in this order.
    void MoveConnectionOrder(std::int32_t from, const std::string& output, std::int32_t to, bool priorityIncrease);
    void SwapConnections(std::int32_t from, const std::string& output, std::ptrdiff_t indexA, std::ptrdiff_t indexB);

    std::string WindowHeaderText(std::int32_t id) const;
    /// What an item can be connected by; its number if it has no such way out.
    int OutputVariantsCount(std::int32_t id) const { return static_cast<int>(At(id).OutPointTexts(steps).size()); }
    std::string OutPointText(std::int32_t id, int index) const;
    Base::Vector2 InPointCoords(std::int32_t id) const;
    Base::Vector2 OutPointCoords(std::int32_t id, int index) const;
    Base::Color ItemViewColor(std::int32_t id) const;

    /// Finds out what stands before each item. The next two tell what it has found.
    void RefreshMissingRequirements();
    /// A line for each.
    std::string MissingRequirementsStr(std::int32_t id) const;
    bool IsImmediatelyStarting(std::int32_t id) const;

private:
    struct Upstream {
        std::vector<std::string> receivingSignals;
        bool immediatelyStarting = true;
    };
    void RefreshReceivingSignals(std::int32_t id, const std::vector<std::string>* input);

    AppFlowGraph& graph;
    const Steps steps;
    std::map<std::int32_t, Upstream> upstream;
};

/// For its lines.
using Bezier = Base::BezierSampler;

} // namespace AppFlow
