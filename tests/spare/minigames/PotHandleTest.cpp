/*
 * Puts a handle on a pot and checks that its ends and its distance from the axis follow the clay
 * at two heights.
 */
#include "spare/minigames/pottery/PotHandle.h"

#include "tests/minigames/PotteryOnScreen.h"

using namespace QuonMinigames::Potter;

TEST_F(PotteryOnScreen, HandlesGrowWithTheClay) {
    Enter("Vase");
    Engine::SceneObject& place = Controller().turntable->AddChild("Handle");
    place.SetActive(false); // until the parts are set, which Created() needs
    auto& handle = place.Add<PotHandle>();
    auto& model = handle.Object().AddChild("Model");
    auto &top = model.AddChild("Top"), &bottom = model.AddChild("Bottom");
    // The anchors start 0.5 apart, so the model must shrink to 0.4 for the first height and
    // stretch to 0.8 for the second.
    bottom.SetLocalPosition({0, -0.5f, 0});
    handle.model = &model, handle.topAnchor = &top, handle.bottomAnchor = &bottom;
    // Shares of the pot's height: at 1.6 the top anchor belongs at 1.6 and the bottom one at 0.8.
    handle.topAnchorY = 1, handle.bottomAnchorY = 0.5f;
    place.SetActive(true);
    Pot& pot = ThePot();
    for (const float height : {0.8f, 1.6f}) {
        for (int row = 1; row <= pot.Shape().Rows(); ++row) pot.Shape().SetRadius(row, 0.4f);
        pot.Shape().SetHeight(height);
        Controller().CurrentState()->SetEnabled(false);
        Frame();
        EXPECT_NEAR(top.Position().y - pot.Object().Position().y, height, 0.001f);
        EXPECT_NEAR(top.Position().y - bottom.Position().y, height / 2, 0.001f);
        EXPECT_NEAR(model.LocalPosition().x, 0.4f, 0.001f);
    }
}
