#pragma once

#include "base/Text.h"
#include "sdk/flow/AppFlowGraph.h"

#include <variant>

/// What designers steer flows with, between the steps of the program: each is a "GraphItem" with its "$type", as in
/// `content/configs/meta/StartFlow.json`.
namespace AppFlow {

/// One of those that every game has.
struct BuiltInGraphItem : AppFlowGraphItem {
    bool CanMultiplePresent() const override { return true; }
    bool BuiltInItem() const final { return true; }
};

/// The end.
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

/// Goes on by "#0", then by "#1" and so on, each so many seconds after the one before.
struct Timeline final : BuiltInGraphItem {
    std::vector<float> delays;
    void Start(const Run& run, Done done) override;
    OutPoints OutPointTexts() const override;
    void Describe(Base::Fields& f) override { FIELDS(f, delays); }
};

/// Where ways meet.
struct Summator final : BuiltInGraphItem {
    OperationOfInput inputOperation = OperationOfInput::Or;
    void Start(const Run&, Done done) override { done(Out); }
    OperationOfInput InputOperation() const override { return inputOperation; }
    void Describe(Base::Fields& f) override { FIELDS(f, inputOperation); }
};

/// Whatever reaches one label goes on behind all of the same name.
struct AppFlowGraphLabel : BuiltInGraphItem {
    std::string LabelName;
    void Start(const Run&, Done done) override { done(Out); }
    std::string Label() const override { return LabelName; }
    Base::Vector2 InPointOffset() const override { return {0, -25}; }
    Base::Vector2 OutPointOffset() const override { return InPointOffset(); }
    void Describe(Base::Fields& f) override { FIELDS(f, LabelName); }
};

/// Those that need no name.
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

/// Goes on when the other has reached its end.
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

/// A yes or no, a number or a text.
using Value = std::variant<bool, double, std::string>;

/// What flows can ask for: "ApplicationVersion", "RandomFloat" from 0 to 1, "RandomBool", "RandomInt" below 999,999.
/// Any other text is what it says: "true", "0.5", "1.2.0".
Value ComparedVariable(const std::string& text);
/// The names of those that are of a kind: a bool, an int32, a float or a text.
template <class Kind>
std::vector<std::string> ComparedVariables();

/// Goes on by "Yes" or by "No".
struct CompareValues : BuiltInGraphItem {
    enum class CompareOperations { Equals, NotEquals, Above, AboveOrEquals, Below, BelowOrEquals };
    std::string valueA, valueB;
    CompareOperations Operation = CompareOperations::Equals;

    bool Compare() const;
    /// What `valueA` is compared with.
    virtual std::string Second() const { return valueB; }
    void Start(const Run&, Done done) override { done(Compare() ? "Yes" : "No"); }
    OutPoints OutPointTexts() const override { return {"Yes", "No"}; }
    TypeOfOutput OutputType() const override { return TypeOfOutput::One; }
    void Describe(Base::Fields& f) override { FIELDS(f, valueA, Operation, valueB); }
};
ENUM_NAMES(CompareValues::CompareOperations, Equals, NotEquals, Above, AboveOrEquals, Below, BelowOrEquals);

// The same for designers who say of which kind both are: two variables, or one and a fixed value.

struct CompareBoolBool final : CompareValues {};
struct CompareFloatFloat final : CompareValues {};
struct CompareIntInt final : CompareValues {};
struct CompareStringString final : CompareValues {};

template <class Kind>
struct CompareWithValue : CompareValues {
    Kind SecondValue{};
    std::string Second() const final {
        const std::string text = Base::ToText(SecondValue);
        return std::is_same_v<Kind, std::string> ? text : Base::Lower(text); // "true"
    }
    void Describe(Base::Fields& f) final { f("value", valueA)("Operation", Operation)("SecondValue", SecondValue); }
};
struct CompareBoolValue final : CompareWithValue<bool> {};
struct CompareFloatValue final : CompareWithValue<float> {};
struct CompareIntValue final : CompareWithValue<std::int32_t> {};
struct CompareStringValue final : CompareWithValue<std::string> {};

// --- examples, for who writes one of his own

struct ExampleItem : AppFlowGraphItem {
    void Start(const Run&, Done done) override { done(Out); }
};

/// Goes on by the way that the designer has chosen.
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

/// An editor says so when the other two don't stand before it.
struct SomeRequiringItem final : ExampleItem {
    std::vector<std::string> InputRequirements() const override { return {"SomeRequiredItemA", "SomeRequiredItemB"}; }
};
struct SomeRequiredItemA final : ExampleItem {};
struct SomeRequiredItemB final : ExampleItem {};

/// Keeps the game waiting while it starts, and then goes on beside it: see what the diagnostics make of that.
struct SomeSlowSyncItem final : ExampleItem {
    void Start(const Run&, Done done) override;
};

} // namespace AppFlow
