/*
 * Plays the bouquet craft from the empty table to its result by touching buttons as a player
 * would. Choose() picks a flower, a decoration or a vase, and Await() holds the test until the
 * named step accepts input, so touches are never sent too early. Pictures taken on the way
 * document each step.
 */
#include "minigames/bouquet/MinigameController.h"
#include "tests/minigames/CraftOnScreen.h"

namespace QuonMinigames::Florist {

namespace {

struct BouquetOnScreen : CraftOnScreen {
    MinigameController& Controller() const { return *minigame->Object().Get<MinigameController>(); }
};

} // namespace

TEST_F(BouquetOnScreen, BindsFlowersAndPutsThemIntoAVase) {
    OpenWindow();
    Enter("Bouquet", "Spring");
    Look("table");
    Choose(0);
    Play(0.6);
    Look("flying");
    Play(1.5);
    Look("roses");
    Choose(1);
    Play(2);
    Choose(2);
    Play(2);
    Look("three");
    Choose(0);
    Await("Decoration");
    Play(1.2);
    Look("full");
    for (std::size_t i = 0; i < 3; ++i) {
        Choose(i);
        Play(1);
        Look("decor");
    }
    Click(*minigame->Panel().buttonApply);
    Await("ChoosingVase");
    Play(2);
    Look("vase");
    // Tries the other two vases before returning to the first, which is then the one applied.
    for (std::size_t i = 1; i < 3; ++i) {
        Choose(i);
        Play(0.4);
        Look("changing");
        Play(2);
        Look("vase");
    }
    Choose(0);
    Click(*minigame->Panel().buttonApply);
    Await("Timelapse");
    Play(2);
    Look("again");
    Await("Finalization");
    Play(1.2);
    Look("final");
    Play(2);
    ASSERT_TRUE(result);
    EXPECT_EQ(result->ResultType, TypeOfMinigameResult::Completed);
    // The result is nested, and at() fails the test with an exception if a level is empty.
    const auto& subject = result->FinalRenderedResult.at(0).at(0).Subject;
    if (!Folder().empty()) Engine::Files::Write(Folder() + "/90-bouquet.png", ToPng(*subject->Image));
}

} // namespace QuonMinigames::Florist
