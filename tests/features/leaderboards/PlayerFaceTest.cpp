/*
 * Checks the pictures that stand for players on the leaderboards. The numbered avatars are
 * compared by their pixels, then a face is given existing, missing and empty picture names to see
 * when it falls back to a letter or to another picture. Both tests load avatars through the
 * fixture's `Picture`, where a null result means that there is no such picture.
 */
#include "features/leaderboards/PlayerFace.h"

#include "app/player/PlayerConfigs.h"
#include "engine/drawing/Blocks.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "features/leaderboards/LocalLeaderboard.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

#include <set>

using namespace Dodi;

namespace {

struct Faces : GameWithFeatures {
    Faces() : GameWithFeatures({"LeaderboardsConfig"}) {}
    std::shared_ptr<Engine::Sprite> Picture(int number) {
        return app.content.Load<Engine::Sprite>("FakeAvatar" + std::to_string(number));
    }
};

TEST_F(Faces, AllOpponentsLookDifferent) {
    std::set<std::vector<std::uint8_t>> seen;
    for (int number = 1; number <= 300; ++number) {
        const auto picture = Picture(number);
        ASSERT_TRUE(picture) << number;
        const auto& texture = *picture->texture;
        const auto image = Engine::ReadPart(texture, 0, 0, texture.width, texture.height);
        const auto pixels = image->Pixels();
        // `second` is false when the same bytes are already in the set, so a repeated image fails
        // here under the later of its two numbers.
        EXPECT_TRUE(seen.emplace(pixels.begin(), pixels.end()).second) << number;
    }
    EXPECT_FALSE(Picture(0));
    EXPECT_FALSE(Picture(301));
}

TEST_F(Faces, PlayerWithoutAPictureHasALetter) {
    auto& face = Engine::Copy(*app.content.Load<PlayerFace>("features/leaderboards/Face"), &game->ui.Object());
    const auto letter = [&]() -> std::string {
        for (auto* text : face.Object().GetAllBelow<Engine::Text>())
            if (text->Object().IsLive()) return text->GetText();
        return "";
    };
    face.Show({"7", "Zoe", "", "FakeAvatar7"});
    EXPECT_EQ(letter(), "");
    // Number 301 lies just past the last picture, so the face falls back to the first letter of
    // the name.
    face.Show({"7", "Zoe", "", "FakeAvatar301"});
    EXPECT_EQ(letter(), "Z");
    face.Show({"7", "Zoe", "", ""}); // without an avatar, the first picture is used
    EXPECT_EQ(letter(), "");
    EXPECT_EQ(PlayerFace::GenerateColor("7"), PlayerFace::GenerateColor("7"));

    auto* picture = face.Object().FindChild("Avatar")->Get<Engine::Image>();
    face.Show("FakeAvatar7", "");
    EXPECT_EQ(picture->GetSprite(), Picture(7));
    // Unlike the call with four fields above, this one answers a missing picture with the default
    // avatar, not with a letter.
    face.Show("avatars/Zoe", ""); // a save may name a picture that no longer exists
    EXPECT_EQ(picture->GetSprite(), app.content.Load<Engine::Sprite>(AvatarsConfig::Instance().DefaultAvatar()));
}

} // namespace
