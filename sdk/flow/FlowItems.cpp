#include "sdk/flow/FlowItems.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"

#include <algorithm>
#include <cmath>

namespace AppFlow {

using Engine::App;

AppFlowGraphItem::Registry& AppFlowGraphItem::GetRegistry() {
    static Registry registry = [] {
        Registry created;
        const auto add = [&created]<class... Items>(const char* category) {
            (created.classes.Add<Items>(), ...);
            (created.categories.emplace(Base::TypeName<Items>(), category), ...);
        };
        add.operator()<AppFlowGraphLabel, LabelA, LabelB, LabelC, LabelD, LabelE, LabelF, LabelG>("Labels");
        add.operator()<CompareBoolBool, CompareBoolValue, CompareFloatFloat, CompareFloatValue, CompareIntInt,
                       CompareIntValue, CompareStringString, CompareStringValue, CompareValues, DebugLog, Delay,
                       GraphFinish, NestedGraph, Summator, Timeline, WaitForUpdate>("BuiltIn");
        add.operator()<MultioutFunction, SomeRequiredItemA, SomeRequiredItemB, SomeRequiringItem, SomeSlowSyncItem>(
            "Examples");
        return created;
    }();
    return registry;
}

/// Waits in real time, even if the clock of the game stands still.
static Engine::Routine Wait(float seconds, float* progress = nullptr) {
    const double start = App().clock.UnscaledNow();
    double passed = 0;
    do {
        co_await Engine::NextFrame();
        passed = App().clock.UnscaledNow() - start;
        if (progress && passed < seconds) *progress = static_cast<float>(passed / seconds);
    } while (passed < seconds);
}

void Delay::Start(const Run& run, Done done) {
    App().scenes.routines.Start([this, done, &state = run.state]() -> Engine::Routine {
        co_await Wait(duration, &state.Progress);
        done(Out);
    });
}

void WaitForUpdate::Start(const Run& run, Done done) {
    App().scenes.routines.Start([this, done, &state = run.state]() -> Engine::Routine {
        for (int passed = 0; passed < std::max(updates, 1);) {
            co_await Engine::NextFrame();
            state.Progress = static_cast<float>(++passed) / static_cast<float>(std::max(updates, 1));
        }
        done(Out);
    });
}

OutPoints Timeline::OutPointTexts() const {
    OutPoints texts{"#0"};
    for (std::size_t i = 1; i < delays.size(); ++i) texts.push_back(Base::Format("#{0}", i));
    return texts;
}

void Timeline::Start(const Run& run, Done done) {
    App().scenes.routines.Start([this, done, &state = run.state]() -> Engine::Routine {
        for (std::size_t i = 0; i < delays.size(); ++i) {
            co_await Wait(delays[i]);
            done(Base::Format("#{0}", i));
            state.Progress = static_cast<float>(i + 1) / static_cast<float>(delays.size());
        }
    });
    if (delays.empty()) done("#0");
}

void NestedGraph::Start(const Run& run, Done done) {
    if (!nestedGraph) return done(Out);
    run.state.Progress = 0.5f;
    nestedGraph->Start(
        run.steps,
        [&diagnostics = run.diagnostics, done](const AppFlowGraphDiagnostics& nested) {
            diagnostics.MergeDiagnostics(nested);
            done(Out);
        },
        run.contentObject);
}

void DebugLog::Start(const Run& run, Done done) {
    if (LogType == Level::Log)
        Engine::Log::Message("Log: " + Message);
    else if (LogType == Level::Warning)
        Engine::Log::Warning("Warning: " + Message);
    else
        Engine::Log::Error("Error: " + Message);
    run.AddComment(Base::Format("LogOutput {0}: {1}", LogType, Message));
    done(Out);
}

using Variable = std::variant<bool, std::int32_t, float, std::string>;
static const std::pair<const char*, Variable (*)()> Variables[] = {
    {"ApplicationVersion", [] { return Variable(Modules::General::TargetSettings::Instance().versionName); }},
    {"RandomFloat", [] { return Variable(App().random.Fraction()); }},
    {"RandomBool", [] { return Variable(App().random.Integer(0, 2) == 0); }},
    {"RandomInt", [] { return Variable(App().random.Integer(0, 999'999)); }},
};

template <class Kind>
std::vector<std::string> ComparedVariables() {
    std::vector<std::string> names;
    for (auto& [name, getValue] : Variables)
        if (std::holds_alternative<Kind>(getValue())) names.emplace_back(name);
    return names;
}
template std::vector<std::string> ComparedVariables<bool>();
template std::vector<std::string> ComparedVariables<std::int32_t>();
template std::vector<std::string> ComparedVariables<float>();
template std::vector<std::string> ComparedVariables<std::string>();

Value ComparedVariable(const std::string& text) {
    const auto toValue = [](auto value) {
        if constexpr (std::is_same_v<decltype(value), std::int32_t>)
            return Value(double(value));
        else if constexpr (std::is_same_v<decltype(value), float>) // keeps 0.1f from becoming 0.10000000149
            return Value(Base::ParseNumber<double>(Base::ToText(value)).value_or(value));
        else
            return Value(value);
    };
    for (auto& [name, getValue] : Variables)
        if (text == name) return std::visit(toValue, getValue());
    if (text == "true" || text == "false") return text == "true";
    if (const auto number = Base::ParseNumber<double>(text)) return *number;
    return text;
}

bool CompareValues::Compare() const {
    const std::string second = Second();
    Value a = ComparedVariable(valueA), b = ComparedVariable(second);
    const bool isTextCompared = std::holds_alternative<std::string>(a) != std::holds_alternative<std::string>(b);
    if (isTextCompared) { // e.g. "2.0" as a version
        if (std::holds_alternative<std::string>(a))
            b = second;
        else
            a = valueA;
    }
    const auto *x = std::get_if<double>(&a), *y = std::get_if<double>(&b);
    const bool isEqual = x && y ? std::abs(*x - *y) <= 1e-6 * std::max(std::abs(*x), std::abs(*y)) : a == b;
    using enum CompareOperations;
    // booleans have no order
    if (Operation > NotEquals && std::holds_alternative<bool>(a) && std::holds_alternative<bool>(b)) return false;
    switch (Operation) {
    case Equals: return isEqual;
    case NotEquals: return !isEqual;
    case Above: return a > b;
    case AboveOrEquals: return a >= b;
    case Below: return a < b;
    case BelowOrEquals: return a <= b;
    }
    return false;
}

// --- examples

void MultioutFunction::Start(const Run&, Done done) { done(std::string(Base::NameOf(OV))); }

void SomeSlowSyncItem::Start(const Run& run, Done done) {
    constexpr int Rounds = 100'000'000;
    for (volatile int i = 0; i < Rounds;) i = i + 1;
    App().scenes.routines.Start([done, &state = run.state]() -> Engine::Routine {
        co_await Wait(2, &state.Progress);
        done(Out);
    });
}

} // namespace AppFlow
