/*
 * Shortens lists in view templates and then plays a level with them. Lists that are merely too
 * short must not stop the level, while an empty one has to make opening fail.
 */
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/mechanisms/ColorBar.h"
#include "tests/match3/view/ElementsOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

TEST_F(ElementsOnScreen, LevelContinuesWithTooShortListsInTemplates) {
    // Resizes the list in the loaded template, found by its field name, so it must run before Open
    // creates views from it.
    const auto shorten = [this](const char* view, const char* list, std::size_t length) {
        const Base::FoundField field =
            Base::FindField<Engine::Component>(*app.content.Load<Engine::SceneObject>(view)->Get<ViewBinding>(), list);
        ASSERT_TRUE(field) << list;
        static_cast<const Base::ListType*>(field.type)->Resize(field.field, length);
    };
    shorten("match3/CellObjectColorBox", "skins", 5);
    shorten("match3/CellObjectColorBigBox", "glasses", 5);
    Open("seeds 1\nv = colorbox violet 2\nx = colorbar red\nboard\n......\n......\nx....v\n");
    const auto paint = [this](ColorEnum color) { At(0, 0).GetFirstObject<IColorBarCellObject>()->ChangeColor(color); };
    paint(ColorEnum::Blue);
    Play(0.35);
    paint(ColorEnum::Violet); // while the first drink still appears
    Play(0.5);
    // The box is written with a 2, and two hits have to remove it despite its shortened list.
    for (int hit = 0; hit < 2; ++hit) {
        Hit(5, 0);
        Play(1);
    }
    EXPECT_FALSE(At(5, 0).GetFirstObject<IColorBoxCellObject>());

    shorten("match3/CellObjectShredder", "directionalViews", 0);
    EXPECT_THROW(Open("seeds 1\ns = shredder right 2\nboard\n....\ns...\n"), std::runtime_error)
        << "an empty list has to be an error";
}
