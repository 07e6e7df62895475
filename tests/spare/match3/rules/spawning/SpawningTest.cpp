/*
 * Takes a global emission configuration through the editor's form and back. The form is read from
 * a game, the game's data is replaced by an empty configuration, and applying the form must
 * restore data equal to the original.
 */
#include "spare/match3/rules/spawning/EmitPresetsControl.h"
#include "tests/match3/rules/spawning/Emission.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

using namespace Emission;

TEST(GlobalEmitConfigureTest, CanBeEditedAsAForm) {
    auto configuration = std::make_shared<GlobalEmitConfigureBoardComponentData>();
    configuration->DefaultPreset = Chances({{Red, 30}, {Blue, 70}});
    configuration->Presets = {Chances({{Green, 5}}),
                              std::make_shared<EmitCyclicPreset>(Objects{Chip(Blue), Chip(Red)})};
    // Only the second preset gets an id and likely objects, so the form has to carry these fields
    // for each preset separately.
    configuration->Presets[1]->Id = "cycle";
    configuration->Presets[1]->LikelyObjects = {Chip(Red)};
    Board board("board\n..", configuration);

    EmitPresetsControl control;
    const auto form = control.GetConfiguration(*board.game);
    // Without this reset the comparison below would succeed even if SetConfiguration did nothing.
    board.Configuration().ChangeData(std::make_shared<GlobalEmitConfigureBoardComponentData>());
    ASSERT_TRUE(control.SetConfiguration(*board.game, form));
    EXPECT_TRUE(OrderedSerializer::AreEqual(board.Configuration().Data(), *configuration));
}

} // namespace
} // namespace Puzzle::Match3
