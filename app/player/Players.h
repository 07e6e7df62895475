#pragma once

#include "app/economy/RewardEnroller.h"
#include "app/storage/StorageItem.h"

namespace Dodi {

class AvatarsConfig;
class NamesConfig;

/// Participant in a competition: the player, or an opponent that the game has made up.
class IPlayer {
public:
    virtual ~IPlayer() = default;

    virtual std::string UserId() const = 0;
    virtual std::string Name() const = 0;
    virtual std::string AvatarId() const = 0; // the address of a sprite
    // The names of styles; empty for a plain one.
    virtual std::string PlayerFrameColor() const = 0;
    virtual std::string PlayerNameColor() const = 0;
};

class BotPlayer final : public IPlayer {
public:
    BotPlayer(std::string botId, std::string name, std::string avatarId, std::string playerFrameColor = {},
              std::string playerNameColor = {})
        : userId(std::move(botId)), name(std::move(name)), avatarId(std::move(avatarId)),
          playerFrameColor(std::move(playerFrameColor)), playerNameColor(std::move(playerNameColor)) {}

    std::string UserId() const override { return userId; }
    std::string Name() const override { return name; }
    std::string AvatarId() const override { return avatarId; }
    std::string PlayerFrameColor() const override { return playerFrameColor; }
    std::string PlayerNameColor() const override { return playerNameColor; }

private:
    std::string userId, name, avatarId, playerFrameColor, playerNameColor;
};

/// Makes up opponents. Everything about an opponent follows from the id, so that none have to be saved.
class BotsService {
public:
    BotsService(const NamesConfig& names, const AvatarsConfig& avatars) : names(names), avatars(avatars) {}

    std::size_t BotNameCount() const;
    /// The id is a number, or any text.
    BotPlayer GetOrCreateBot(const std::string& botId) const;
    /// Returns false if the opponent has a man's name and the avatar shows a woman, or the other way round.
    bool CanLookLike(const std::string& botId, const std::string& avatarId) const;

    /// Returns a hash that is the same on every device.
    static std::int32_t GetDeterministicHashCode(std::string_view text);

private:
    const NamesConfig& names;
    const AvatarsConfig& avatars;
};

/// The player of this device.
class LocalPlayer final : public IPlayer {
public:
    LocalPlayer(const AvatarsConfig& avatars, Currencies& currencies, const RewardEnroller& rewards)
        : avatars(avatars), currencies(currencies), rewards(rewards) {}

    std::string UserId() const override;
    std::string Name() const override;
    std::string AvatarId() const override;
    std::string PlayerFrameColor() const override;
    std::string PlayerNameColor() const override;

    /// Pays for a duel with coins. Returns false if the player has too few.
    bool TrySpendHard(int amount);
    /// Adds the coins that the winner of a duel gets. The counters on the screen don't change yet.
    void ApplyReward(int amount) const;

private:
    const AvatarsConfig& avatars;
    Currencies& currencies;
    const RewardEnroller& rewards;
};

// Old saves have a list of opponents, which is not used any more.

class BotsStorageV1 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "BotsService";
    static constexpr int StorageVersion = 1;
    void Describe(Base::Fields&) override {}
};

class BotsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "BotsService";
    static constexpr int StorageVersion = 2;
    void Describe(Base::Fields&) override {}
    bool MigrateFormPrevVersion(StorageManager&, const StorageItem&) override { return true; }
};

} // namespace Dodi
