/*
 * Compares two icon factories made from the same scene, one without and one with pattern icons.
 * For each kind of piece, both have to give the same icon for a goal, and only the second may add
 * a shadow.
 */
#include "match3/screen/host/ContentSources.h"

#include "engine/drawing/Sprite.h"
#include "engine/scene/Scenes.h"
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/RegisterPieces.h"
#include "puzzle/data/CellObjectGroupData.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Puzzle;
using namespace Puzzle::Match3;

TEST(ContentSources, IncludeThePicturesNamedAfterPieces) {
    TestApplication app{"build/content"};
    RegisterPieces(app.content);
    ContentRepository assets;
    auto& scene = app.scenes.Add("scene").Add<ViewContext>();
    const auto usual = MakeIconFactory(scene, assets);
    // The flag has to take effect when a factory is made: `usual` is made before it is set and has
    // to stay without shadows, although both share the scene.
    scene.HasPatternIcons = true;
    const auto named = MakeIconFactory(scene, assets);
    const auto rocket = std::make_shared<ColorlessRocketCellObjectData>();
    rocket->Direction = ColorlessRocketCellObjectDirection::Vertical;
    const std::vector<std::shared_ptr<ICellObjectData>> pieces{
        std::make_shared<ChipCellObjectData>(ColorEnum::Yellow),
        std::make_shared<ChipCellObjectData>(),
        std::make_shared<CandyCellObjectData>(),
        std::make_shared<ColorBoxCellObjectData>(1, ColorEnum::Blue),
        std::make_shared<BoxCellObjectData>(3),
        rocket};
    for (const auto& piece : pieces) {
        const CellObjectGroupData goal({piece});
        const auto icon = named->ConstructObjectiveIcon(goal);
        // Stops at the first piece without an icon. Otherwise two missing icons would pass as
        // equal in the next check.
        ASSERT_TRUE(icon) << piece->TypeId();
        EXPECT_EQ(icon, usual->ConstructObjectiveIcon(goal)) << piece->TypeId();
        EXPECT_TRUE(named->ConstructObjectiveShadow(goal));
        EXPECT_FALSE(usual->ConstructObjectiveShadow(goal));
    }
}
