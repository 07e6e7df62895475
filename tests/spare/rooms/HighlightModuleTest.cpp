/*
 * Lets an object blink through a highlight material while simulated frames pass, then stops it and
 * checks that the picture has its original material again.
 */
#include "spare/rooms/objects/HighlightModule.h"

#include "engine/drawing/Material.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/Scenes.h"
#include "rooms/objects/QuonVisualComponent.h"
#include "tests/TestApplication.h"

#include <gtest/gtest.h>

using namespace Dodi;

TEST(HighlightModule, ObjectCanBlinkRepeatedly) {
    TestApplication app;
    auto& object = app.scenes.Add("thing");
    const auto play = [&app](double seconds) {
        // Ten steps of 0.1 add up to slightly less than 1, so without the tolerance an eleventh
        // frame would run.
        for (double time = 0; time < seconds - 1e-6; time += 0.1) app.RunFrame(0.1);
    };
    auto& visual = object.AddChild("Visual").Add<AnimatedVisualComponent>();
    auto& picture = visual.Object().Add<Engine::SpriteRenderer>();
    const auto original = picture.SharedMaterial();
    auto& highlight = object.Add<HighlightModule>();
    highlight.UpdateHighlight();
    EXPECT_EQ(picture.SharedMaterial(), original) << "UpdateHighlight() changes nothing";
    const auto shining = HighlightModule::CreateHighlightMaterial(*original);
    const auto power = [&] { return shining->Float("_InteriorHighlightPower"); };
    highlight.CreateBlinkSequence({shining});
    app.RunFrame(0);
    play(1);
    // One blink takes two seconds: the power is 0.26 after one second, 0 after two and 0.26 again
    // after three.
    EXPECT_NEAR(power(), 0.26f, 0.01f);
    play(1);
    EXPECT_NEAR(power(), 0, 0.01f);
    play(1);
    EXPECT_NEAR(power(), 0.26f, 0.01f);
    highlight.UpdateAsAnimated(visual);
    // A blink that went on would be back at 0 after this second.
    play(1);
    EXPECT_NEAR(power(), 0.26f, 0.01f) << "the blinking has stopped";
    EXPECT_EQ(picture.SharedMaterial(), original);
}
