/*
 * Draws a player's face by one of two ways. Avatars of the game are shown at once by the overload
 * for ids, which also sets the frame and the gold. For all others that overload only prepares the
 * face; then the picture from the library is used, or a coloured letter stands in while
 * avatarChanges waits for the picture and repeats the whole process when it arrives.
 */
#include "features/leaderboards/PlayerFace.h"

#include "app/player/PlayerConfigs.h"
#include "app/storage/CommonStorage.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "features/friends/FacebookAvatarsLibrary.h"
#include "features/leaderboards/LocalLeaderboard.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Engine::App;

/// All other avatars are ids in the social network.
static bool IsGameAvatar(const std::string& avatarId) {
    const auto& avatars = AvatarsConfig::Instance();
    // An empty id counts as an avatar of the game, so it gets the default picture and not a
    // letter.
    return avatarId.empty() || std::ranges::count(avatars.AvatarsRuntimeKeys, avatars.SpriteOf(avatarId)) > 0 ||
           (avatarId.starts_with("FakeAvatar") && App().content.Load<Engine::Sprite>(avatarId));
}

void PlayerFace::Describe(Base::Fields& f) { FIELDS(f, avatar, frame, letterBack, letter, gold); }

void PlayerFace::Show(const std::string& avatarId, const std::string& frameId, bool hasGold) {
    // Drops the wait for an earlier player's picture, which could otherwise replace this face
    // later.
    avatarChanges = {};
    const auto load = [](const std::string& address) { return App().content.Load<Engine::Sprite>(address); };
    auto sprite = avatarId.empty() ? nullptr : load(AvatarsConfig::Instance().SpriteOf(avatarId));
    if (!sprite) sprite = load(AvatarsConfig::Instance().DefaultAvatar());
    if (sprite) avatar->SetSprite(sprite);
    auto frameSprite = frameId.empty() ? nullptr : load("features/leaderboards/" + frameId);
    frame->SetSprite(frameSprite ? std::move(frameSprite) : load("features/leaderboards/avatar_frame_common"));
    avatar->Object().SetActive(true);
    letterBack->Object().SetActive(false);
    gold->SetActive(hasGold);
}

void PlayerFace::ShowPlayer() {
    Show(CommonSavedData::ProfileAvatar(), CommonSavedData::ProfileFrame(),
         !CommonSavedData::ProfileNameColor().empty());
}

void PlayerFace::Show(const LeaderboardPlayerResultInfo& player) {
    const bool isGameAvatar = !player.userId.empty() && IsGameAvatar(player.avatarId);
    // Has to come before the subscription below, as this overload clears avatarChanges.
    Show(isGameAvatar ? player.avatarId : "", player.userFrameColor, !player.userNameColor.empty());
    if (isGameAvatar) return;
    auto& library = FacebookAvatarsLibrary::Instance();
    avatarChanges = library.AvatarChanged.Subscribe([this, player](const std::string& id) {
        if (id == player.avatarId) Show(player);
    });
    const auto sprite = library.TryGetAvatar(player.avatarId);
    if (sprite) return avatar->SetSprite(sprite);
    avatar->Object().SetActive(false);
    letterBack->Object().SetActive(true);
    const std::u16string name = Base::ToUtf16(player.userId.empty() ? "" : player.userName); // no id: no name
    // A character outside the basic plane takes two UTF-16 units, and half of it would be invalid
    // text. U+1F600 begins with 0xD83D, which the mask turns into 0xD800, so two units are taken.
    const bool isPair = !name.empty() && (name.front() & 0xFC00) == 0xD800;
    letter->SetText(Base::ToUtf8(name.substr(0, isPair ? 2 : 1)));
    const bool isPlayer = !player.userId.empty() && player.userId == LocalLeaderboard::PlayerId();
    letterBack->SetColor(isPlayer ? Base::Color{0, 0.75f, 1} : GenerateColor(player.userId));
}

Base::Color PlayerFace::GenerateColor(const std::string& userId) {
    if (userId.empty()) return {0.6f, 0.6f, 0.6f};
    // The id is the seed, so changing the order of the draws below would change the colours of
    // players.
    Base::Random random(userId);
    const float hue = 6 * random.Fraction(), saturation = random.Float(0.75f, 0.95f), value = random.Float(0.8f, 1);
    // Converts hue, saturation and value to RGB, with the hue from 0 to 6. For hue 0, offset 5
    // gives the full value, while 3 and 1 give value * (1 - saturation), which is red.
    const auto channel = [=](float offset) {
        const float position = std::fmod(hue + offset, 6.0f);
        return value * (1 - saturation * std::clamp(std::min(position, 4 - position), 0.0f, 1.0f));
    };
    return {channel(5), channel(3), channel(1)};
}

} // namespace Dodi
