#include "engine/input/Input.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

using namespace Dodi;

namespace {

/// Every event gives its presents in a window with a face of its own.
struct RewardWindows : GameWithFeatures {
    RewardWindows() : GameWithFeatures({"BaseData"}) {}

    std::vector<std::string> Names() {
        std::vector<std::string> names;
        for (const auto& window : app.content.LoadAll<RewardsWindow>("Frames"))
            names.push_back(window->Object().Name());
        return names;
    }
    void Open(const std::string& window, std::function<void()> done = {}) {
        const bool isPinata = window == "SingleOfferPurchaseWindow";
        RewardsWindow::Open(*game,
                            {.titleTerm = "rewards.title",
                             .rewards = {RewardInfo::HardCurrency(500),
                                         {"Lives", "Infinity", 30},
                                         {"StartLevelBooster", "Rocket", 2},
                                         {"Multiplier", "x2", 15}},
                             .chest = isPinata ? "ui/shop/Pinata" : "features/dailyreward/ChestGold",
                             .window = window},
                            std::move(done));
    }
};

TEST_F(RewardWindows, AllOpenTheirChestAndAnswer) {
    for (const std::string& name : Names()) {
        bool isDone = false;
        Open(name, [&] { isDone = true; });
        for (int i = 0; i < 30 && !isDone; ++i) TryTouch("Dim"), Play(0.5);
        EXPECT_TRUE(isDone) << name;
    }
}

TEST_F(RewardWindows, TheBackButtonClosesNothingBehindThem) {
    game->ui.Windows->Show("KingsCupStartWindow");
    Open("RewardsWindow");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("RewardsWindow"));
    app.input.PressKey(Engine::Key::Escape);
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("KingsCupStartWindow"));
}

TEST_F(RewardWindows, Pictures) {
    std::map<std::string, std::function<void()>> acts;
    for (const std::string& name : Names()) acts[name] = [this, name] { Open(name); };
    TakePictures(acts);
}

} // namespace
