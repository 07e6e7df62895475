/*
 * Checks which look big blockers have as hits wear them down, and when their views disappear. Each
 * test opens a small level, hits a cell and waits for a chosen time, then compares the picture
 * with a sprite loaded by name or counts the sprites that are left.
 */
#include "match3/view/elements/KitView.h"
#include "match3/view/elements/StateBasedCellObjectView.h"
#include "tests/match3/view/ElementsOnScreen.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct BigBlockerViewsTest : ElementsOnScreen {
    const Engine::SpriteRenderer& PictureAt(int x, int y) {
        return *ViewAt(x, y)->Object().GetBelow<Engine::SpriteRenderer>();
    }
    // Tests compare the result by identity, so loading an address twice has to give the same
    // sprite.
    auto Sprite(const char* name) { return app.content.Load<Engine::Sprite>(name); }
};

TEST_F(BigBlockerViewsTest, SafeShowsTheLastOfQuickHits) {
    Open("seeds 1\ns = safe\nboard\n....\n.s..\n....\n");
    Play(0.2);
    const Engine::Ref<StateBasedCellObjectView> safe(ViewAt<StateBasedCellObjectView>(1, 1));
    for (int i = 0; i < 4; ++i) {
        Hit(1, 1);
        Play(0.02);
    }
    EXPECT_EQ(PictureAt(1, 1).sprite, Sprite("match3/SafeBox1"));
    Hit(1, 1);
    // The fifth hit destroys the safe, but its view has to outlast it for a moment.
    Play(0.05);
    EXPECT_TRUE(safe && safe->Object().IsActive());
    Play(0.3);
    EXPECT_FALSE(safe && safe->Object().IsActive());
}

TEST_F(BigBlockerViewsTest, PinataWithOneHitLeftLooksDamaged) {
    Open("seeds 1\np = pinata 2\nq = pinata 1\nboard\n......\n.p.q..\n......\n");
    Play(0.2);
    EXPECT_EQ(PictureAt(1, 1).sprite, Sprite("match3/Pinata"));
    EXPECT_EQ(PictureAt(3, 1).sprite, Sprite("match3/Pinata1"));
    Hit(1, 1);
    Play(0.5);
    EXPECT_EQ(PictureAt(1, 1).sprite, Sprite("match3/Pinata1"));
}

TEST_F(BigBlockerViewsTest, SafeLooksDamagedOnlyBeforeItsLastHits) {
    Open("seeds 1\ns = safe 8\nboard\n....\n.s..\n....\n");
    Play(0.2);
    // Seven hits on a health of 8: six keep the first look, and the seventh, which leaves 1,
    // changes it.
    for (const char* look : {"", "", "", "", "", "", "1"}) {
        Hit(1, 1);
        Play(0.4);
        EXPECT_EQ(PictureAt(1, 1).sprite, Sprite(("match3/SafeBox" + std::string(look)).c_str()));
    }
}

TEST_F(BigBlockerViewsTest, StonesBreakOneAfterAnother) {
    Open("seeds 1\ngoal 3 bombstones\ns = bombstones 3 1\nboard\n.....\n.s...\n.....\n");
    Play(0.2);
    const Engine::Ref<KitView> kit(ViewAt<KitView>(1, 1));
    const auto standing = [&] { return kit->Object().GetAllBelow<Engine::SpriteRenderer>().size(); };
    EXPECT_EQ(standing(), 3u);
    // One hit clears the whole kit, yet the stones vanish in turn: one at once, one within 0.06
    // seconds and the last within another 0.5.
    Hit(1, 1, DamageType::Explosion, 5);
    EXPECT_EQ(standing(), 2u);
    Play(0.06);
    EXPECT_EQ(standing(), 1u);
    Play(0.5);
    EXPECT_FALSE(kit && kit->Object().IsActive());
}

} // namespace
