/*
 * Builds a currency panel by hand from two texts and a button, and checks that a second setup of
 * the button replaces the first.
 */
#include "spare/merge/window/CurrencyPanel.h"

#include "base/Fields.h"
#include "engine/scene/Scenes.h"
#include "tests/TestApplication.h"

using namespace MergeGame;

TEST(CurrencyPanel, ButtonCallsTheLatestCallback) {
    TestApplication app;
    auto& object = app.scenes.Add("Panel");
    auto &amount = object.AddChild("Amount").Add<Engine::Text>(), &label = object.AddChild("Label").Add<Engine::Text>();
    auto& button = object.Add<Engine::Button>();
    auto& panel = object.Add<CurrencyPanel>();
    // Finds a reference of the panel by its field name. The cast from an untyped pointer checks
    // nothing, so T must be exactly the type that the field refers to.
    const auto setReference = [&panel]<class T>(const char* field, T& target) {
        *static_cast<Engine::Ref<T>*>(Base::FindField(static_cast<Engine::Component&>(panel), field).field) = &target;
    };
    setReference("text", amount);
    setReference("buttonText", label);
    setReference("button", button);
    panel.SetText("12");
    std::string calls;
    for (const char* name : {"a", "b"}) panel.SetupPayButton(name, [&calls, name] { calls += name; });
    button.Clicked.Raise();
    // A panel that added callbacks instead of replacing them would give "ab" here.
    EXPECT_EQ(calls, "b");
    EXPECT_EQ(amount.GetText() + label.GetText(), "12b");
}
