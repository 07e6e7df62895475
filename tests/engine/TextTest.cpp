#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/LayoutGroup.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Text, IsRightOnTheNextLine) {
    Application app;
    auto& text = app.scenes.Add("text").Add<Text>();
    text.Rectangle().SetSize({300, 100});
    text.SetText("Hi, Ёж");
    EXPECT_EQ(text.Layout().letters.size(), 6u);
    EXPECT_TRUE(text.TakeChanged());
    EXPECT_FALSE(text.TakeChanged());

    text.Letters()[0].colors[0] = Base::Color::Clear;
    text.LettersChanged();
    EXPECT_FALSE(text.TakeChanged());
    EXPECT_EQ(text.Layout().letters[0].colors[0], Base::Color::Clear);

    const auto narrow = text.Layout().letters[0].bounds.x;
    text.Rectangle().SetSize({600, 100});
    EXPECT_EQ(text.Layout().letters[0].bounds.x, narrow); // it stands in the middle
    EXPECT_GT(text.Wish(Axis::Horizontal).preferred, 0);
}
