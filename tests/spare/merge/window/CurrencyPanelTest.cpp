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
    const auto refer = [&panel]<class T>(const char* field, T& to) {
        *static_cast<Engine::Ref<T>*>(Base::FindField(static_cast<Engine::Component&>(panel), field).field) = &to;
    };
    refer("text", amount);
    refer("buttonText", label);
    refer("button", button);
    panel.SetText("12");
    std::string done;
    for (const char* name : {"a", "b"}) panel.SetupPayButton(name, [&done, name] { done += name; });
    button.Clicked.Raise();
    EXPECT_EQ(done, "b");
    EXPECT_EQ(amount.GetText() + label.GetText(), "12b");
}
