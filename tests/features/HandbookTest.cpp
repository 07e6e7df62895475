#include "developer/GameWords.h"
#include "engine/files/Files.h"
#include "engine/input/Hand.h"
#include "tests/features/GameWithFeatures.h"

namespace {

/// What the handbook lets a hand do in the game can be done.
TEST_F(GameWithFeatures, TheHandCanDoWhatTheHandbookSays) {
    const std::string handbook = *Engine::Files::Read("ARCHITECTURE.md"), before = "game --input try.txt\n";
    const std::size_t begin = handbook.find(before) + before.size();
    ASSERT_GT(begin, before.size()) << "it says so no more";
    Engine::Hand hand;
    Dodi::AddGameWords(hand, *game);
    int pictures = 0; // nobody looks at them
    const auto look = [&](auto) -> Engine::RoutineOf<std::string> {
        ++pictures;
        co_return "";
    };
    hand.Add("picture", 1, look);
    hand.Add("strip", 3, look);
    ComeHome();
    hand.Follow(handbook.substr(begin, handbook.find("```", begin) - begin), "ARCHITECTURE.md");
    for (double time = 0; time < 120 && hand.IsBusy(); time += 0.1) Play(0.1);
    EXPECT_EQ(hand.Error(), "");
    EXPECT_EQ(pictures, 2);
}

} // namespace
