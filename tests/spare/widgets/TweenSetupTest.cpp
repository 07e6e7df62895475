/*
 * Checks that SetupData carries range, duration and delay from one tween to another and leaves the
 * loop flag of the target alone.
 */
#include "spare/widgets/TweenSetup.h"

#include "tests/TestApplication.h"

namespace Dodi {
namespace {

TEST(TweenSetup, CopiesEverythingButLoops) {
    TestApplication app{"content"};
    NumberAnimation source(2, 4, 0.5f, "Linear", 0.2f), target(0, 1);
    EXPECT_FLOAT_EQ(source.Time(), 0.7f);
    target.loop = true;
    SetupData(target, source);
    EXPECT_TRUE(target.loop);
    target.loop = false;
    float value = 0;
    target.Play([&](float now) { value = now; });
    app.RunFrame(0.2);
    app.RunFrame(0.25);
    // After 0.45 s, less the delay of 0.2 s, half of 0.5 s has passed: 2 + 0.5 * 2 = 3.
    EXPECT_NEAR(value, 3, 0.01f);
    app.RunFrame(0.3);
    EXPECT_EQ(value, 4);
    source.Play([&](float now) { value = now; }, true);
    app.RunFrame(0.45);
    app.RunFrame(0.3);
    EXPECT_EQ(value, 2);
}

} // namespace
} // namespace Dodi
