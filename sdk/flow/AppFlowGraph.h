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

/// Flows of work: what waits for what is drawn by designers, and what does not wait runs side by side.
namespace AppFlow {

inline const std::string Out = "Out";

/// Whether an item chooses one of its ways out, or takes all of them.
enum class TypeOfOutput { One, All };
ENUM_NAMES(TypeOfOutput, One, All);

/// Ways out, by name.
using OutPoints = std::vector<std::string>;

/// How far an item is in a run.
class ItemState {
public:
    bool IsWaiting = true; // it has not been started
    float Progress = 0;    // from 0 to 1, as it says itself

    bool IsCompleted(std::string_view output = Out) const { return completed.contains(output); }
    /// By one of its ways out, and by all.
    bool IsPartialCompleted() const { return !completed.empty(); }
    bool IsFullyCompleted() const { return completed.size() >= outputsCount; }
    /// Nothing more comes of it.
    bool WorkedOut() const { return type == TypeOfOutput::One ? IsPartialCompleted() : IsFullyCompleted(); }

private:
    friend class TicketsController;
    std::set<std::string, std::less<>> completed; // ways out
    std::size_t outputsCount = 1;
    TypeOfOutput type = TypeOfOutput::All;
};

/// Of all items, by their numbers.
using RunState = Base::OrderedMap<std::int32_t, ItemState>;

/// Lets the flow go on by one of the ways out, once for each.
using Done = std::function<void(const std::string& output)>;

struct Run;

/// What the program itself does in a flow.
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
    std::vector<std::string> InputRequirements; // names: each has to stand somewhere before it
};
using Steps = std::map<std::string, Step, std::less<>>;

/// What a run hands to its items. A copy is good until they have called back.
struct Run {
    const Steps& steps;
    AppFlowGraphDiagnostics& diagnostics;
    const std::any& contentObject; // that the flow is about
    std::string item;              // this one's name in logs
    ItemState& state;              // and how far it is

    void AddComment(const std::string& comment) const { diagnostics.AddComment(item, comment); }
};

/// Steers a flow.
class AppFlowGraphItem {
public:
    enum class OperationOfInput { And, Or };

    virtual ~AppFlowGraphItem() = default;
    virtual void Start(const Run& run, Done done) = 0;
    virtual void Describe(Base::Fields&) {}

    virtual OutPoints OutPointTexts() const { return {Out}; }
    /// One that is passed over takes the first of its ways, or all.
    virtual TypeOfOutput OutputType() const { return TypeOfOutput::All; }
    /// Whether all that leads here has to be done, or one is enough.
    virtual OperationOfInput InputOperation() const { return OperationOfInput::And; }
    /// The flow has reached its end with it. What is under way goes on all the same.
    virtual bool SchemeFinalizator() const { return false; }
    /// All with the same label are one junction; "" is none.
    virtual std::string Label() const { return ""; }

    // What editors ask for.
    /// By name: each of them has to stand somewhere before it.
    virtual std::vector<std::string> InputRequirements() const { return {}; }
    /// One flow may have several of its kind.
    virtual bool CanMultiplePresent() const { return false; }
    /// It is one of these here, and not the game's.
    virtual bool BuiltInItem() const { return false; }
    /// What stands at its way in, and where that and its ways out lie, from their usual places.
    virtual std::string InPointText() const { return "In"; }
    virtual Base::Vector2 InPointOffset() const { return {}; }
    virtual Base::Vector2 OutPointOffset() const { return {}; }

    /// Lets flows have one that is written for this game. Editors list it under this heading.
    template <class Item>
    static void AddClass(const std::string& category) {
        Known& known = All();
        known.classes.Add<Item>();
        known.categories.insert_or_assign(std::string(Base::TypeName<Item>()), category);
    }
    static const Base::NamedClasses<AppFlowGraphItem>& Classes() { return All().classes; }
    /// The headings of all classes, by name.
    static const std::map<std::string, std::string>& Categories() { return All().categories; }

private:
    struct Known {
        Base::NamedClasses<AppFlowGraphItem> classes;
        std::map<std::string, std::string> categories;
    };
    static Known& All();
};
ENUM_NAMES(AppFlowGraphItem::OperationOfInput, And, Or);

class AppFlowGraph final : public Engine::Config {
public:
    /// On, it does its work. Off, nothing goes on behind it. Bypass, it counts as done at once.
    enum class WorkingFlow { On, Off, Bypass };

    struct ItemView {
        std::int32_t ID = 0;
        std::string Step;                            // of the program, or else
        std::unique_ptr<AppFlowGraphItem> GraphItem; // one that steers
        /// Who is reached by which way out, in this order.
        Base::OrderedMap<std::string, std::vector<std::int32_t>> Outputs;
        WorkingFlow Working = WorkingFlow::On;
        Base::Rect WindowRect{0, 0, 100, 50}; // its box in the drawing

        /// For logs.
        std::string TicketLogName() const;
        OutPoints OutPointTexts(const Steps& steps) const;
        TypeOfOutput OutputType() const { return GraphItem ? GraphItem->OutputType() : TypeOfOutput::All; }
        void Describe(Base::Fields& f);
    };
    std::vector<ItemView> ItemViews;

    // How an editor draws it, and has last looked at the drawing.
    std::string config; // the address of an AppFlowConfig; none for the usual look
    Base::Vector2 ViewPosition;
    float Zoom = 1;

    void Describe(Base::Fields& f) override { FIELDS(f, ItemViews, config, ViewPosition, Zoom); }

    using OnFinished = std::function<void(AppFlowGraphDiagnostics&)>;
    /// Starts whatever has nothing to wait for. The steps have to stay until the last of them has called back. The
    /// answer tells at any time how far it is. Throws when something leads nowhere.
    std::shared_ptr<const RunState> Start(const Steps& steps, OnFinished onFinished, std::any contentObject = {}) const;
};
ENUM_NAMES(AppFlowGraph::WorkingFlow, On, Off, Bypass);

} // namespace AppFlow
