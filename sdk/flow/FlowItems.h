#pragma once

#include "base/Text.h"
#include "sdk/flow/AppFlowGraph.h"

#include <variant>

// Items with which designers control a flow (see AppFlowGraph). In JSON, each is a "GraphItem" with its class as
// "$type": see `content/configs/meta/StartFlow.json`.
namespace AppFlow {

/// Base class of the items that are available in all games.
struct BuiltInGraphItem : AppFlowGraphItem {
    bool CanMultiplePresent() const override { return true; }
    bool BuiltInItem() const final { return true; }
};

/// End of the flow.
struct GraphFinish final : BuiltInGraphItem {
    void Start(const Run&, Done done) override { done(Out); }
    bool SchemeFinalizator() const override { return true; }
    bool CanMultiplePresent() const override { return false; }
};

struct Delay final : BuiltInGraphItem {
    float duration = 0; // seconds
    void Start(const Run& run, Done done) override;
    void Describe(Base::Fields& f) override { FIELDS(f, duration); }
};

struct WaitForUpdate final : BuiltInGraphItem {
    std::int32_t updates = 1;
    void Start(const Run& run, Done done) override;
    void Describe(Base::Fields& f) override { FIELDS(f, updates); }
};

/// Completes its outputs "#0", "#1" and so on, one after another. `delays` are the seconds before each of them.
struct Timeline final : BuiltInGraphItem {
    std::vector<float> delays;
    void Start(const Run& run, Done done) override;
    OutPoints OutPointTexts() const override;
    void Describe(Base::Fields& f) override { FIELDS(f, delays); }
};

/// Joins several paths: goes on after the first of them, or after all.
struct Summator final : BuiltInGraphItem {
    OperationOfInput inputOperation = OperationOfInput::Or;
    void Start(const Run&, Done done) override { done(Out); }
    OperationOfInput InputOperation() const override { return inputOperation; }
    void Describe(Base::Fields& f) override { FIELDS(f, inputOperation); }
};

/// Jump mark: if a path reaches one label, it goes on at the other labels of the same name, too.
struct AppFlowGraphLabel : BuiltInGraphItem {
    std::string LabelName;
    void Start(const Run&, Done done) override { done(Out); }
    std::string Label() const override { return LabelName; }
    Base::Vector2 InPointOffset() const override { return {0, -25}; }
    Base::Vector2 OutPointOffset() const override { return InPointOffset(); }
    void Describe(Base::Fields& f) override { FIELDS(f, LabelName); }
};

/// Labels with a fixed name.
template <char name>
struct AppFlowGraphNamedLabel : AppFlowGraphLabel {
    AppFlowGraphNamedLabel() { LabelName = name; }
};
struct LabelA final : AppFlowGraphNamedLabel<'A'> {};
struct LabelB final : AppFlowGraphNamedLabel<'B'> {};
struct LabelC final : AppFlowGraphNamedLabel<'C'> {};
struct LabelD final : AppFlowGraphNamedLabel<'D'> {};
struct LabelE final : AppFlowGraphNamedLabel<'E'> {};
struct LabelF final : AppFlowGraphNamedLabel<'F'> {};
struct LabelG final : AppFlowGraphNamedLabel<'G'> {};

/// Runs another flow, and goes on when that has finished.
struct NestedGraph final : BuiltInGraphItem {
    std::shared_ptr<AppFlowGraph> nestedGraph;
    void Start(const Run& run, Done done) override;
    void Describe(Base::Fields& f) override { FIELDS(f, nestedGraph); }
};

struct DebugLog final : BuiltInGraphItem {
    enum class Level { Error, Assert, Warning, Log, Exception };
    Level LogType = Level::Log;
    std::string Message;
    void Start(const Run& run, Done done) override;
    void Describe(Base::Fields& f) override { FIELDS(f, LogType, Message); }
};
ENUM_NAMES(DebugLog::Level, Error, Assert, Warning, Log, Exception);

/// Value of a comparison.
using Value = std::variant<bool, double, std::string>;

/// Returns the value of a variable: "ApplicationVersion", "RandomFloat" (0 to 1), "RandomBool" or "RandomInt" (below
/// 999,999). Any other text is a constant: "true", "0.5", "1.2.0".
Value ComparedVariable(const std::string& text);
/// Returns the names of the variables of type Kind: bool, std::int32_t, float or std::string.
template <class Kind>
std::vector<std::string> ComparedVariables();

/// Compares two values, and completes "Yes" or "No".
struct CompareValues : BuiltInGraphItem {
    enum class CompareOperations { Equals, NotEquals, Above, AboveOrEquals, Below, BelowOrEquals };
    std::string valueA, valueB;
    CompareOperations Operation = CompareOperations::Equals;

    bool Compare() const;
    /// Returns the text of the second value.
    virtual std::string Second() const { return valueB; }
    void Start(const Run&, Done done) override { done(Compare() ? "Yes" : "No"); }
    OutPoints OutPointTexts() const override { return {"Yes", "No"}; }
    TypeOfOutput OutputType() const override { return TypeOfOutput::One; }
    void Describe(Base::Fields& f) override { FIELDS(f, valueA, Operation, valueB); }
};
ENUM_NAMES(CompareValues::CompareOperations, Equals, NotEquals, Above, AboveOrEquals, Below, BelowOrEquals);

// --- comparisons with fixed types: two variables, or a variable and a constant

struct CompareBoolBool final : CompareValues {};
struct CompareFloatFloat final : CompareValues {};
struct CompareIntInt final : CompareValues {};
struct CompareStringString final : CompareValues {};

template <class Kind>
struct CompareWithValue : CompareValues {
    Kind SecondValue{};
    std::string Second() const final {
        const std::string text = Base::ToText(SecondValue);
        return std::is_same_v<Kind, std::string> ? text : Base::Lower(text); // "true", not "True"
    }
    void Describe(Base::Fields& f) final { f("value", valueA)("Operation", Operation)("SecondValue", SecondValue); }
};
struct CompareBoolValue final : CompareWithValue<bool> {};
struct CompareFloatValue final : CompareWithValue<float> {};
struct CompareIntValue final : CompareWithValue<std::int32_t> {};
struct CompareStringValue final : CompareWithValue<std::string> {};

// --- examples for new items

struct ExampleItem : AppFlowGraphItem {
    void Start(const Run&, Done done) override { done(Out); }
};

/// Completes the output that the designer has chosen.
struct MultioutFunction final : ExampleItem {
    enum class OutputVariants { VarA, VarB };
    OutputVariants OV = OutputVariants::VarA;
    void Start(const Run&, Done done) override;
    OutPoints OutPointTexts() const override { return {"VarA", "VarB"}; }
    TypeOfOutput OutputType() const override { return TypeOfOutput::One; }
    bool CanMultiplePresent() const override { return true; }
    void Describe(Base::Fields& f) override { FIELDS(f, OV); }
};
ENUM_NAMES(MultioutFunction::OutputVariants, VarA, VarB);

/// Editors show an error unless the two items below come earlier in the flow.
struct SomeRequiringItem final : ExampleItem {
    std::vector<std::string> InputRequirements() const override { return {"SomeRequiredItemA", "SomeRequiredItemB"}; }
};
struct SomeRequiredItemA final : ExampleItem {};
struct SomeRequiredItemB final : ExampleItem {};

/// Blocks the game for a moment, and then runs asynchronously: shows how the diagnostics report both parts.
struct SomeSlowSyncItem final : ExampleItem {
    void Start(const Run&, Done done) override;
};

} // namespace AppFlow
