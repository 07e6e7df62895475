/*
 * Checks boxes that hold visible pieces: donuts, targets, a bar of glasses and a fridge of drinks.
 * The tests hit a box or change its colours on the rules' side and then compare the pictures below
 * its view, by number, sprite and place, with what should be left. Pieces that leave a box become
 * new objects on the board, so two tests catch them with a subscription and compare where their
 * flight starts.
 */
#include "match3/view/elements/FilledBoxViews.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "match3/rules/kinds/ChargedBoxes.h"
#include "match3/rules/mechanisms/ColorBar.h"
#include "match3/rules/mechanisms/DonutsBoxes.h"
#include "tests/match3/view/ElementsOnScreen.h"

#include <map>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

TEST_F(ElementsOnScreen, DonutsFlyFromTheirPlacesInTheBoxToTheGoal) {
    Open("seeds 1\nd = donuts\ngoal 9 donuts\nboard\n....\n.d..\n....\n");
    Play(0.2);
    auto& box = ViewAt(1, 1)->Object();
    const auto countPictures = [&] { return box.GetAllBelow<Engine::SpriteRenderer>().size(); };
    EXPECT_EQ(countPictures(), 10u);
    // The first hit takes the cover and no donut: 10 pictures become 9. The next takes a donut and
    // leaves 8.
    Hit(1, 1);
    EXPECT_EQ(countPictures(), 9u) << "the first hit has to remove the cover";

    // Has to be read before the second hit, which removes the very piece whose place this is.
    const Base::Vector3 expected = box.Position() + box.GetBelow<FilledBoxView>()->NextPieceOffset();
    const ICellObject* donut = nullptr;
    // Keeps the first object that is added after the box was opened and ignores later ones.
    const auto watching = game->Board().CellObjectObserverAdded.Subscribe([&](const ICellObject& added) {
        if (!donut) donut = &added;
    });
    Hit(1, 1);
    EXPECT_EQ(countPictures(), 8u);
    ASSERT_TRUE(donut);
    // No frame has run since the hit, so the donut still has to be exactly where it lay in the
    // box.
    const auto& picture = view.Board().FindCellObject(*donut)->Object().GetBelow<Engine::SpriteRenderer>()->Object();
    EXPECT_FLOAT_EQ(picture.Position().x, expected.x);
    EXPECT_FLOAT_EQ(picture.Position().y, expected.y);
    Play(0.3);
    EXPECT_EQ(view.Board().GetBoardComponent<GoalTarget>()->departed, 1);
}

// Two hits on each box must leave a single flying donut lid, which shows that the second hit does
// not throw it again. The box of targets has its cover as a child, which has to be off.
TEST_F(ElementsOnScreen, BoxesLoseTheirCoversOnlyOnce) {
    Open("seeds 1\nd = donuts\nt = targets\nboard\n......\n.d..t.\n......\n");
    Play(0.2);
    for (int hit = 0; hit < 2; ++hit) {
        Hit(1, 1);
        Hit(4, 1);
        Play(0.1);
    }
    int lids = 0;
    // The visitor returns false to go on, so that the walk counts every active lid.
    view.Object().Walk(Engine::Inactive::LeaveOut, [&](auto& object) {
        lids += object.Name() == "DonutsLid(Clone)";
        return false;
    });
    EXPECT_EQ(lids, 1);
    EXPECT_FALSE(ViewAt(4, 1)->Object().FindDescendant("Cover")->IsLive());
}

TEST_F(ElementsOnScreen, ClosedBoxCanLookDifferentFromAnOpenOne) {
    const auto picture = [this](const char* name) { return app.content.Load<Engine::Sprite>(name); };
    // Changes the loaded template itself, which has to happen before Open, because the level's box
    // takes its grades from it.
    auto& box = *app.content.Load<Engine::SceneObject>("match3/CellObjectDonutsBox")->Get<FilledBoxView>();
    auto& grades = *static_cast<std::vector<GradeData>*>(Base::FindField(box, "grades").field);
    grades.resize(3);
    // Grade 2 is the closed box and grade 1 the open one. The first hit switches from Box to
    // Donut, and the seven after it must not change the sprite again.
    grades[1].sprite = picture("match3/Donut");
    grades[2].sprite = picture("match3/Box");
    Open("seeds 1\nd = donuts\ngoal 9 donuts\nboard\n....\n.d..\n....\n");
    Play(0.2);
    const auto currentSprite = [this] { return ViewAt(1, 1)->Object().GetBelow<Engine::SpriteRenderer>()->sprite; };
    EXPECT_EQ(currentSprite(), picture("match3/Box"));
    for (int hits = 0; hits < 8; ++hits) {
        Hit(1, 1);
        Play(0.5);
        EXPECT_EQ(currentSprite(), picture("match3/Donut")) << "after " << hits + 1 << " hits";
    }
}

// Follows one glass through two colour changes. Blue is still being poured over red after 0.4 s,
// so the glass's own sprite stays red. Green then interrupts: the blue drink counts as complete at
// once and becomes the sprite beneath, until green has covered it too.
TEST_F(ElementsOnScreen, GlassesAreFilledWithOneColourAfterAnother) {
    Open("seeds 1\nx = colorbar red\nboard\n....\n....\nx...\n");
    Play(0.2);
    const auto drink = [this] {
        const auto* glass = ViewAt(0, 0)->Object().FindChild("Squash/Middle/Turn/Art/Glass 1");
        return glass->Get<Engine::SpriteRenderer>()->sprite;
    };
    const auto paint = [this](ColorEnum color) { At(0, 0).GetFirstObject<IColorBarCellObject>()->ChangeColor(color); };
    const auto glass = [this](const char* name) { return app.content.Load<Engine::Sprite>(name); };
    paint(ColorEnum::Blue);
    Play(0.4);
    EXPECT_EQ(drink(), glass("match3/ColorBarGlassRed")) << "the old drink has to be shown until the new one covers it";
    paint(ColorEnum::Green);
    Play(0.15);
    EXPECT_EQ(drink(), glass("match3/ColorBarGlassBlue")) << "a new drink has to complete the pouring of the last one";
    Play(0.5);
    EXPECT_EQ(drink(), glass("match3/ColorBarGlassGreen"));
}

TEST_F(ElementsOnScreen, DrinksFlyToTheGoalFromTheirPlacesInTheFridge) {
    Open("seeds 1\nf = fridge red blue green yellow\ngoal 4 fridge\nboard\n....\n.f..\n....\n");
    Play(0.2);
    auto& fridge = ViewAt(1, 1)->Object();
    // Notes where each sprite is before the hit. The four drinks have different colours, so the
    // sprite is enough to recognise the one that flies.
    std::map<const Engine::Sprite*, Base::Vector3> drinks;
    for (const auto* picture : fridge.GetAllBelow<Engine::SpriteRenderer>())
        drinks[picture->sprite.get()] = picture->Object().Position();
    const ICellObject* drink = nullptr;
    const auto watching = game->Board().CellObjectObserverAdded.Subscribe([&](const ICellObject& added) {
        if (!drink) drink = &added;
    });
    Hit(1, 1);
    ASSERT_TRUE(drink);
    const auto* flying = view.Board().FindCellObject(*drink)->Object().GetBelow<Engine::SpriteRenderer>();
    // Needed before the lookup, since operator[] of a map would add a missing sprite with a
    // default position.
    ASSERT_TRUE(drinks.contains(flying->sprite.get()));
    EXPECT_EQ(flying->Object().Position(), drinks[flying->sprite.get()]);
    const auto countSeen = [&] {
        return std::ranges::count_if(fridge.GetAllBelow<Engine::SpriteRenderer>(),
                                     [](const auto* picture) { return picture->color.a > 0.01f; });
    };
    // Counts by opacity, because a hit drink fades and is not removed at once: fridge and four
    // drinks make 5, and 4 are left after 0.3 s.
    EXPECT_EQ(countSeen(), 5) << "the hit drink must not disappear at once";
    Play(0.3);
    EXPECT_EQ(countSeen(), 4) << "the fridge and three drinks have to be left";
    EXPECT_EQ(view.Board().GetBoardComponent<GoalTarget>()->departed, 1);
}

// A fridge described with one colour still has to give all its drinks a coloured sprite. When the
// rules then report two colours as a default Color(), those two drinks show the plain can, and the
// number of pictures stays 5.
TEST_F(ElementsOnScreen, DrinksAreVisibleBeforeTheirColoursAreKnown) {
    Open("seeds 1\nf = fridge red\ngoal 4 fridge\nboard\n....\n.f..\n....\n");
    Play(0.2);
    const auto drinks = [&] {
        std::vector<std::shared_ptr<Engine::Sprite>> sprites;
        for (const auto* picture : ViewAt(1, 1)->Object().GetAllBelow<Engine::SpriteRenderer>())
            sprites.push_back(picture->sprite);
        return sprites;
    };
    const auto plain = app.content.Load<Engine::Sprite>("match3/SodaPlain");
    EXPECT_EQ(std::ranges::count(drinks(), plain), 0) << "all drinks need a colour";
    At(1, 1).GetFirstObject<IFridgeCellObject>()->UpdateColors({ColorEnum::Red, Color(), Color(), ColorEnum::Blue});
    EXPECT_EQ(drinks().size(), 5u);
    EXPECT_EQ(std::ranges::count(drinks(), plain), 2);
}

} // namespace
