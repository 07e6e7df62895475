#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"
#include "base/NamedClasses.h"
#include "base/OrderedMap.h"
#include "engine/content/Config.h"
#include "sdk/flow/AppFlowGraphDiagnostics.h"

#include <any>
#include <concepts>
#include <map>
#include <set>
#include <vector>

// Flow: a graph of tasks that designers draw. It defines which tasks wait for which others; all other tasks run at the
// same time. GraphItems control the flow, Steps are functions of the game.
namespace AppFlow {

inline const std::string Out = "Out";

/// Whether an item ends with one of its outputs, or with all of them.
enum class TypeOfOutput { One, All };
ENUM_NAMES(TypeOfOutput, One, All);

/// Names of an item's outputs.
using OutPoints = std::vector<std::string>;

/// State of one item in a run.
class ItemState {
public:
    bool IsWaiting = true; // not started yet
    float Progress = 0;    // from 0 to 1, reported by the item

    bool IsCompleted(std::string_view output = Out) const { return completed.contains(output); }
    /// Whether at least one output is completed, or all of them.
    bool IsPartialCompleted() const { return !completed.empty(); }
    bool IsFullyCompleted() const { return completed.size() >= outputsCount; }
    /// Whether the item has ended: no further output will be completed.
    bool WorkedOut() const { return type == TypeOfOutput::One ? IsPartialCompleted() : IsFullyCompleted(); }

private:
    friend class TicketsController;
    std::set<std::string, std::less<>> completed; // outputs
    std::size_t outputsCount = 1;
    TypeOfOutput type = TypeOfOutput::All;
};

/// States of all items, by their ids.
using RunState = Base::OrderedMap<std::int32_t, ItemState>;

/// Callback that completes an output, so that the flow goes on there. To be called once for each output.
using Done = std::function<void(const std::string& output)>;

struct Run;

/// Task of the game, which flows can use by its name.
struct Step {
    Step() = default;
    template <std::invocable<Done> Do>
    Step(Do act, OutPoints outPoints = {Out}) : OutPointTexts(std::move(outPoints)) {
        Start = [act = std::move(act)](const Run&, Done done) { act(std::move(done)); };
    }
    template <std::invocable<const Run&, Done> Do>
    Step(Do act, OutPoints outPoints = {Out}) : Start(std::move(act)), OutPointTexts(std::move(outPoints)) {}

    std::function<void(const Run&, Done)> Start;
    OutPoints OutPointTexts;
    std::vector<std::string> InputRequirements; // names of steps that must come earlier in the flow; editors check this
};
using Steps = std::map<std::string, Step, std::less<>>;

/// Parameters of a started item. Items that end later can keep a copy, and use it until they have called `done` for the
/// last time.
struct Run {
    const Steps& steps;
    AppFlowGraphDiagnostics& diagnostics;
    const std::any& contentObject; // parameter of the whole flow (see AppFlowGraph::Start)
    std::string item;              // name of the item in logs
    ItemState& state;              // state of the item

    void AddComment(const std::string& comment) const { diagnostics.AddComment(item, comment); }
};

/// Base class of items that control a flow, such as a delay or a comparison.
class AppFlowGraphItem {
public:
    enum class OperationOfInput { And, Or };

    virtual ~AppFlowGraphItem() = default;
    virtual void Start(const Run& run, Done done) = 0;
    virtual void Describe(Base::Fields&) {}

    virtual OutPoints OutPointTexts() const { return {Out}; }
    /// If an item is bypassed (see WorkingFlow), `One` completes its first output only, `All` all outputs.
    virtual TypeOfOutput OutputType() const { return TypeOfOutput::All; }
    /// Whether the item waits for all items that lead to it, or only for one of them.
    virtual OperationOfInput InputOperation() const { return OperationOfInput::And; }
    /// True: the flow is reported as finished when this item ends. Other items that still run go on.
    virtual bool SchemeFinalizator() const { return false; }
    /// All items with the same label are started together. "" is no label.
    virtual std::string Label() const { return ""; }

    // --- for editors
    /// Names of items that must come earlier in the flow.
    virtual std::vector<std::string> InputRequirements() const { return {}; }
    /// Whether a flow may contain several items of this class.
    virtual bool CanMultiplePresent() const { return false; }
    /// True for the items of FlowItems.h except its examples, false for those of a game.
    virtual bool BuiltInItem() const { return false; }
    /// Label of the input, and offsets of input and outputs from their usual positions.
    virtual std::string InPointText() const { return "In"; }
    virtual Base::Vector2 InPointOffset() const { return {}; }
    virtual Base::Vector2 OutPointOffset() const { return {}; }

    /// Registers a class, so that flows can use it. Editors list it in this category.
    template <class Item>
    static void AddClass(const std::string& category) {
        Registry& registry = GetRegistry();
        registry.classes.Add<Item>();
        registry.categories.insert_or_assign(std::string(Base::TypeName<Item>()), category);
    }
    static const Base::NamedClasses<AppFlowGraphItem>& Classes() { return GetRegistry().classes; }
    /// Returns the categories of all classes, by class name.
    static const std::map<std::string, std::string>& Categories() { return GetRegistry().categories; }

private:
    struct Registry {
        Base::NamedClasses<AppFlowGraphItem> classes;
        std::map<std::string, std::string> categories;
    };
    static Registry& GetRegistry();
};
ENUM_NAMES(AppFlowGraphItem::OperationOfInput, And, Or);

/// Config of a flow: its items and their connections.
class AppFlowGraph final : public Engine::Config {
public:
    /// On: the item is started. Off: it is not started, and never completes. Bypass: it counts as completed at once.
    enum class WorkingFlow { On, Off, Bypass };

    struct ItemView {
        std::int32_t ID = 0;
        std::string Step;                            // name of a step,
        std::unique_ptr<AppFlowGraphItem> GraphItem; // or an item that controls the flow
        /// Ids of the items that follow each output, in the order in which they start.
        Base::OrderedMap<std::string, std::vector<std::int32_t>> Outputs;
        WorkingFlow Working = WorkingFlow::On;
        Base::Rect WindowRect{0, 0, 100, 50}; // area in an editor

        /// Name of the item in logs.
        std::string TicketLogName() const;
        OutPoints OutPointTexts(const Steps& steps) const;
        TypeOfOutput OutputType() const { return GraphItem ? GraphItem->OutputType() : TypeOfOutput::All; }
        void Describe(Base::Fields& f);
    };
    std::vector<ItemView> ItemViews;

    // --- for editors: look of the graph, and the part that was visible last
    std::string config; // name of an AppFlowConfig; empty = default
    Base::Vector2 ViewPosition;
    float Zoom = 1;

    void Describe(Base::Fields& f) override { FIELDS(f, ItemViews, config, ViewPosition, Zoom); }

    using OnFinished = std::function<void(AppFlowGraphDiagnostics&)>;
    /// Starts a run with all items that have no predecessor. The graph and `steps` must exist until the last item has
    /// called back. The result always shows the current progress. Throws if the graph has an unknown step or id.
    std::shared_ptr<const RunState> Start(const Steps& steps, OnFinished onFinished, std::any contentObject = {}) const;
};
ENUM_NAMES(AppFlowGraph::WorkingFlow, On, Off, Bypass);

} // namespace AppFlow
