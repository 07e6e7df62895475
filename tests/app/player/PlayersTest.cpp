/*
 * Checks that a bot's name and picture follow from its id and the configured lists, and that the
 * first avatar is the default.
 */
#include "app/player/Players.h"

#include "app/player/PlayerConfigs.h"

#include <gtest/gtest.h>

using namespace Dodi;

namespace {

std::vector<std::string> Numbered(const char* prefix, int count) {
    std::vector<std::string> list;
    for (int i = 0; i < count; ++i) list.push_back(prefix + std::to_string(i));
    return list;
}

TEST(Bots, NameAndPictureDependOnTheId) {
    EXPECT_EQ(BotsService::GetDeterministicHashCode("abc"), -320589142);

    NamesConfig names;
    AvatarsConfig avatars;
    const BotsService bots(names, avatars);
    EXPECT_EQ(bots.GetOrCreateBot("17").Name(), "") << "without names in the config, a bot must have none";
    // `bots` was made while the lists were empty, and must see what is added to them later.
    names.Names = Numbered("name", 40);
    avatars.AvatarsRuntimeKeys = Numbered("avatar", 25);

    // The id modulo 40 names gives the name, and that index modulo 25 avatars the picture: 67
    // gives 27, then 2. The sign is dropped, also for the lowest 32-bit integer, whose positive
    // value doesn't fit into 32 bits: 2147483648 modulo 40 is 8.
    const struct {
        const char *id, *name, *avatar, *frame, *color;
    } cases[] = {
        {"17", "name17", "avatar17", "", ""},        {"20", "name20", "avatar20", "avatar_frame_violet", "gold_name"},
        {"67", "name27", "avatar2", "", ""},         {"abc", "name22", "avatar22", "", ""}, // by the hash of the id
        {"-2147483648", "name8", "avatar8", "", ""},
    };
    for (auto& [id, name, avatar, frame, color] : cases) {
        const BotPlayer bot = bots.GetOrCreateBot(id);
        EXPECT_EQ(bot.UserId(), id);
        EXPECT_EQ(bot.Name(), name) << id;
        EXPECT_EQ(bot.AvatarId(), avatar) << id;
        EXPECT_EQ(bot.PlayerFrameColor(), frame) << id;
        EXPECT_EQ(bot.PlayerNameColor(), color) << id;
    }
}

TEST(Avatars, FirstOneIsTheDefault) {
    AvatarsConfig avatars;
    EXPECT_EQ(avatars.DefaultAvatar(), "");
    avatars.AvatarsRuntimeKeys = Numbered("avatar", 25);
    EXPECT_EQ(avatars.DefaultAvatar(), "avatar0");
}

} // namespace
