#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"
#include "base/NamedClasses.h"
#include "base/OrderedMap.h"
#include "engine/content/Config.h"
#include "sdk/flow/AppFlowGraphDiagnostics.h"

#include <any>
#include <map>
#include <vector>

/// Flows of work: what waits for what is drawn by designers, and what does not wait runs side by side.
namespace AppFlow {

/// Lets the flow go on by one of the ways out, once for each.
using Done = std::function<void(const std::string& output)>;

/// What the program itself does in a flow, by name.
using Steps = std::map<std::string, std::function<void(Done)>, std::less<>>;

/// What a run hands to its items.
struct Run {
    const Steps& steps;
    AppFlowGraphDiagnostics& diagnostics;
    const std::any& contentObject; // that the flow is about
    std::string item;              // this one's name in logs
};

/// Steers a flow. Most have one way out, "Out".
class AppFlowGraphItem {
public:
    enum class OperationOfInput { And, Or };

    virtual ~AppFlowGraphItem() = default;
    virtual void Start(const Run& run, Done done) = 0;
    virtual void Describe(Base::Fields&) {}

    /// Whether all that leads here has to be done, or one is enough.
    virtual OperationOfInput InputOperation() const { return OperationOfInput::And; }
    /// The flow has reached its end with it. What is under way goes on all the same.
    virtual bool SchemeFinalizator() const { return false; }
    /// Takes only one of its ways out: this one when it is passed over. Empty: all of them.
    virtual std::string UsualWay() const { return ""; }
    /// All with the same label are one junction; "" is none.
    virtual std::string Label() const { return ""; }

    // What editors ask for.
    /// By name: each of them has to stand somewhere before it.
    virtual std::vector<std::string> InputRequirements() const { return {}; }
    /// One flow may have several of its kind.
    virtual bool CanMultiplePresent() const { return true; }
    /// Not only there to show how items are written.
    virtual bool BuiltInItem() const { return true; }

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
    /// On, it does its work. Off, nothing goes on behind it. Bypass, it counts as done at once, by all its ways out.
    enum class WorkingFlow { On, Off, Bypass };

    struct ItemView {
        std::int32_t ID = 0;
        std::string Step;                            // of the program, or else
        std::unique_ptr<AppFlowGraphItem> GraphItem; // one that steers
        /// Who is reached by which way out, in this order.
        Base::OrderedMap<std::string, std::vector<std::int32_t>> Outputs;
        WorkingFlow Working = WorkingFlow::On;

        /// For logs.
        std::string TicketLogName() const;
        void Describe(Base::Fields& f);
    };
    std::vector<ItemView> ItemViews;

    void Describe(Base::Fields& f) override { FIELDS(f, ItemViews); }

    using OnFinished = std::function<void(AppFlowGraphDiagnostics&)>;
    /// Starts whatever has nothing to wait for. The steps have to stay until the last of them has called back. Throws
    /// when something leads nowhere.
    void Start(const Steps& steps, OnFinished onFinished, std::any contentObject = {}) const;
};
ENUM_NAMES(AppFlowGraph::WorkingFlow, On, Off, Bypass);

} // namespace AppFlow
