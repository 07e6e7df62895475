#include "engine/drawing/Sprite.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "tests/ui/UiOnScreen.h"
#include "ui/widgets/Tooltips.h"
#include "ui/windows/MessageWindow.h"

namespace Dodi {
namespace {

using WindowFamily = UiOnScreen;

TEST_F(WindowFamily, ShowsAllItsParts) {
    int complaints = 0;
    const auto listening = app.content.LoadingFailed.Subscribe([&](auto&) { ++complaints; });
    Engine::SceneObject& family = Open("ui/Family");
    Wait();
    auto* tooltip = family.GetBelow<TextTooltip>();
    tooltip->SetContent("Collect flowers in any level to win these.");
    tooltip->ShowTooltip(family.FindDescendant("Rewards")->FindChild("Coins")->Position(), TooltipAlign::Down, 125);
    Look("Family");
    EXPECT_EQ(complaints, 0);
}

TEST_F(WindowFamily, TellsOfPurchasesAndTheNetwork) {
    for (int i = 0; i <= static_cast<int>(MessageType::PurchasePending); ++i) {
        const auto type = static_cast<MessageType>(i);
        SCOPED_TRACE(Base::NameOf(type));
        bool isClosed = false;
        MessageWindow::Open(type, [&] { isClosed = true; });
        Look("Message" + std::string(Base::NameOf(type)));
        const BaseFrame* window = ui.FindActiveFrame("MessageWindow");
        ASSERT_TRUE(window);
        EXPECT_FALSE(window->Object().FindDescendant("title")->Get<Engine::Text>()->GetText().empty());
        EXPECT_EQ(window->Object().FindDescendant("rays")->IsActive(), type != MessageType::NoInternetConnection);
        window->Object().FindDescendant(i % 2 ? "continueButton" : "closeButton")->Get<Engine::Button>()->Press();
        EXPECT_TRUE(isClosed);
        EXPECT_FALSE(ui.FindActiveFrame("MessageWindow"));
    }
    EXPECT_TRUE(sounds.starts_with("UiPopup UiSuccess UiClose UiPopup UiFailure UiButton ")) << sounds;
}

} // namespace
} // namespace Dodi
