/*
 * Supplies both kinds of participants in a duel. Opponents are computed from their id and the
 * configured lists at each request, so the same id gives the same opponent as long as the lists
 * stay the same. The local player is read from the save at each call, and coins go through the
 * currencies and the rewards.
 */
#include "app/player/Players.h"

#include "app/economy/Currencies.h"
#include "app/player/PlayerConfigs.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Text.h"
#include "sdk/utilities/HashUtilities.h"

namespace Dodi {
namespace {

constexpr const char* DuelReason = "PvpEvent";
constexpr std::uint32_t DecoratedEvery = 10;

const std::string& PickByNumber(const std::vector<std::string>& list, std::size_t number) {
    // Static, because a reference to it is returned when the list is empty.
    static const std::string nothing;
    return list.empty() ? nothing : list[number % list.size()];
}

} // namespace

std::int32_t BotsService::GetDeterministicHashCode(std::string_view text) {
    constexpr std::uint32_t start = 5381 * 65536 + 5381;
    // The text is hashed as UTF-16. Another encoding or start value would give opponents with
    // textual ids other names and avatars.
    return static_cast<std::int32_t>(Modules::General::HashUtilities::Interleaved(Base::ToUtf16(text), start));
}

std::size_t BotsService::BotNameCount() const { return names.Names.size(); }

BotPlayer BotsService::GetOrCreateBot(const std::string& botId) const {
    const std::int32_t id = Base::ParseNumber<std::int32_t>(botId).value_or(GetDeterministicHashCode(botId));
    // Negating as unsigned also works for the lowest number, whose positive counterpart doesn't
    // fit into 32 signed bits.
    std::uint32_t number = id < 0 ? 0u - static_cast<std::uint32_t>(id) : static_cast<std::uint32_t>(id);
    // Name, avatar and style all follow from the reduced number. With 200 names and 30 avatars, id
    // 437 gives name 37 and avatar 7, without decoration; id 440 gives name 40 and avatar 10,
    // decorated since 40 is divisible by ten.
    if (!names.Names.empty()) number %= static_cast<std::uint32_t>(names.Names.size());
    const bool isDecorated = number % DecoratedEvery == 0;
    return {botId, PickByNumber(names.Names, number), PickByNumber(avatars.AvatarsRuntimeKeys, number),
            isDecorated ? "avatar_frame_violet" : "", isDecorated ? "gold_name" : ""};
}

bool BotsService::CanLookLike(const std::string& botId, const std::string& avatarId) const {
    // A name that isn't listed as a man's counts as a woman's. An avatar in neither list suits
    // everyone.
    const bool isMan = Base::Contains(names.Men, GetOrCreateBot(botId).Name());
    const auto& wrongAvatars = isMan ? avatars.Women : avatars.Men;
    return !Base::Contains(wrongAvatars, avatars.SpriteOf(avatarId));
}

std::string LocalPlayer::UserId() const {
    const auto* common = Storage::Get<CommonStorage>();
    return common ? common->UserId : "";
}

std::string LocalPlayer::Name() const { return CommonSavedData::ProfileName(); }

std::string LocalPlayer::AvatarId() const {
    const std::string chosen = CommonSavedData::ProfileAvatar();
    // The default isn't saved, so these players follow a change of the first avatar in the config.
    return chosen.empty() ? avatars.DefaultAvatar() : chosen;
}

std::string LocalPlayer::PlayerFrameColor() const { return CommonSavedData::ProfileFrame(); }
std::string LocalPlayer::PlayerNameColor() const { return CommonSavedData::ProfileNameColor(); }

bool LocalPlayer::TrySpendHard(int amount) { return currencies.TrySpendHardCurrency(amount, ""); }

void LocalPlayer::ApplyReward(int amount) const {
    rewards.ApplyReward(RewardInfo::HardCurrency(amount), DuelReason, false);
}

} // namespace Dodi
