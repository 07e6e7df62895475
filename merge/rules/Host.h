#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/app/Log.h"

#include <cstdlib>
#include <optional>
#include <string>

namespace MergeGame {

/// Cameras are the photos that quests of the board bring. The event counts them as quest points, and as points of its
/// season pass.
enum class CurrencyType : std::int32_t { Coins, Energy, Cameras };
ENUM_NAMES(CurrencyType, Coins, Energy, Cameras);

/// Progress in the season pass of the event.
struct SpScoreData {
    int CurrentValue = 0, TargetValue = 0; // points in the present level; 0 of 0 without one
};

/// Interface of the merge board to the rest of the game, which keeps the player's currencies and knows the time.
class IMergeHost {
public:
    virtual ~IMergeHost() = default;

    /// Returns the time in UTC, independent of the device's clock.
    virtual Base::DateTime RealTime() const = 0;

    virtual int Amount(CurrencyType currency) const = 0;
    /// Change an amount. The other arguments are for analytics. `paid`: the player has paid real money for it.
    /// `sendEvent`: false if the change is reported elsewhere.
    virtual void Add(CurrencyType currency, int value, const std::string& reason, bool paid) = 0;
    virtual void Spend(CurrencyType currency, int value, const std::string& reason, bool sendEvent) = 0;
    virtual void Set(CurrencyType currency, int value) {
        const int missing = value - Amount(currency);
        if (missing > 0) Add(currency, missing, "set", false);
        if (missing < 0) Spend(currency, -missing, "set", false);
    }

    /// MaximalEnergy: energy is restored over time up to this amount. SecondsToRestoreEnergy: until the next unit;
    /// negative: unknown.
    virtual int MaximalEnergy() const { return 0; }
    virtual int SecondsToRestoreEnergy() const { return -1; }
    /// Returns the level of the season pass, or 0 without one.
    virtual int CurrentProgressLevel() const = 0;
    virtual SpScoreData CurrentScoreData() const { return {}; }
    /// True if the player has reached a new level whose window they haven't seen yet.
    virtual bool IsRewardWindowAvailable() const { return false; }
    /// What the golden pass, the paid form of the season pass, adds to MaximalEnergy() and to the present energy.
    struct PremiumBonus {
        int MaxEnergy = 0, Energy = 0;
        std::string Price = {}; // empty while it is unknown
        std::string Name = {};  // of the pass
        std::string Plate = {}; // template of the offer in the shop; empty: the usual one
    };
    /// Returns nothing if the player has the golden pass, or if the event has no season pass.
    virtual std::optional<PremiumBonus> PremiumOffer() const { return {}; }
    /// True while the player is offered the golden pass, buys it, or is shown what it has brought.
    virtual bool IsSellingPremium() const { return false; }
    /// Numbers of rewards that the player has won but not taken yet: behind the album button, and behind the cards
    /// button.
    virtual int UnclaimedRewardAmount() const { return 0; }
    virtual int UnclaimedCardStages() const { return 0; }
    /// Returns the time until the event ends, and the board with it.
    virtual Base::TimeSpan TimeLeft() const { return Base::TimeSpan::FromDays(21); }
    /// True while won levels bring twice the usual energy.
    virtual bool IsMultiplierActive() const { return false; }
    /// True if the player fulfils the condition. False if it can't be evaluated.
    virtual bool CheckCondition(const std::string& condition) const = 0;
    /// Whether two items that can be merged are shown to a player who does nothing for a while.
    virtual bool IsHintEnabled() const { return true; }
    /// Whether boxes open by themselves when their level is reached.
    virtual bool AutoUnlockBoxes() const { return true; }
};

/// One of the player's currencies. An amount that the player gets can be reserved: it is theirs, but is neither shown
/// nor can be spent until its animation has arrived at the counter.
class CurrencyStats {
public:
    CurrencyStats(IMergeHost& host, CurrencyType type) : host(host), type(type) {}

    Base::Signal<int> Spent;

    int Amount() const { return host.Amount(type) - reserved; }
    int ReservedAmount() const { return reserved; }
    bool CanSpend(int amount) const { return amount <= Amount(); }

    void Set(int amount) { host.Set(type, amount); }
    void Add(int amount, const std::string& reason, bool paid) {
        host.Add(type, Magnitude(amount, "Try to add negative value"), reason, paid);
    }
    void AddReserved(int amount, const std::string& reason, bool paid) {
        Add(amount, reason, paid);
        Reserve(std::abs(amount));
    }
    /// Reserves an amount that the player has already got.
    void Reserve(int amount) { reserved += amount; }
    void ReleaseReservedAmount(int amount) { reserved = amount < reserved ? reserved - amount : 0; }
    /// Returns false and takes nothing if there is not enough.
    bool TrySpend(int amount, const std::string& reason, bool sendEvent = true) {
        amount = Magnitude(amount, "Try to spend negative value");
        if (!CanSpend(amount)) return false;
        host.Spend(type, amount, reason, sendEvent);
        Spent.Raise(amount);
        return true;
    }

private:
    static int Magnitude(int amount, const char* error) {
        if (amount < 0) Engine::Log::Error(error);
        return std::abs(amount);
    }

    IMergeHost& host;
    const CurrencyType type;
    int reserved = 0;
};

} // namespace MergeGame
