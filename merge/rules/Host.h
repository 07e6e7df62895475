#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/app/Log.h"

#include <cstdlib>
#include <optional>
#include <string>

namespace MergeGame {

enum class CurrencyType : std::int32_t { Coins, Energy, Cameras };
ENUM_NAMES(CurrencyType, Coins, Energy, Cameras);

/// The season pass of the event.
struct SpScoreData {
    int CurrentValue = 0, TargetValue = 0; // of the level that is under way; 0 of 0 without one
};

/// The game around the merge board, as the rules see it. It keeps the player's money and knows the time.
class IMergeHost {
public:
    virtual ~IMergeHost() = default;

    /// UTC, whatever the player does to the device's clock.
    virtual Base::DateTime RealTime() const = 0;

    virtual int Amount(CurrencyType currency) const = 0;
    virtual void Add(CurrencyType currency, int value, const std::string& reason, bool paid) = 0;
    virtual void Spend(CurrencyType currency, int value, const std::string& reason, bool sendEvent) = 0;
    virtual void Set(CurrencyType currency, int value) {
        const int missing = value - Amount(currency);
        if (missing > 0) Add(currency, missing, "set", false);
        if (missing < 0) Spend(currency, -missing, "set", false);
    }

    /// Up to which energy comes back by itself, and when the next one does; negative when nobody knows.
    virtual int MaximalEnergy() const { return 0; }
    virtual int SecondsToRestoreEnergy() const { return -1; }
    /// Of the season pass; 0 without one.
    virtual int CurrentProgressLevel() const = 0;
    virtual SpScoreData CurrentScoreData() const { return {}; }
    /// A level has been reached, and the player is still to be told.
    virtual bool IsRewardWindowAvailable() const { return false; }
    /// What the golden pass would add: to the energy that comes back by itself, and at once. None for who has it.
    struct PremiumBonus {
        int MaxEnergy = 0, Energy = 0;
        std::string Price = {}; // empty while the store has not told it
        std::string Name = {};  // of the pass
        std::string Plate = {}; // the template that offers it in the shop; empty: the usual one
    };
    virtual std::optional<PremiumBonus> PremiumOffer() const { return {}; }
    /// The player is being offered it, buys it, or is just learning what it has brought.
    virtual bool IsSellingPremium() const { return false; }
    /// What the player has won and not taken yet: behind the album button, and behind that of the cards.
    virtual int UnclaimedRewardAmount() const { return 0; }
    virtual int UnclaimedCardStages() const { return 0; }
    virtual Base::TimeSpan TimeLeft() const { return {}; }
    /// Levels bring twice as much at the moment.
    virtual bool IsMultiplierActive() const { return false; }
    /// Whether it is true of this player; an error is a no.
    virtual bool CheckCondition(const std::string& condition) const = 0;
    /// Whether boxes that a level has unlocked open without a tap.
    virtual bool AutoUnlockBoxes() const { return true; }
};

/// One of the player's currencies. What was won counts at once, but is not shown or spent before it has flown to its
/// place on the screen.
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
    /// The player has it already, and is about to see it come.
    void Reserve(int amount) { reserved += amount; }
    void ReleaseReservedAmount(int amount) { reserved = amount < reserved ? reserved - amount : 0; }
    /// False, and nothing is taken, when there is not enough.
    bool TrySpend(int amount, const std::string& reason, bool sendEvent = true) {
        amount = Magnitude(amount, "Try to spend negative value");
        if (!CanSpend(amount)) return false;
        host.Spend(type, amount, reason, sendEvent);
        Spent.Raise(amount);
        return true;
    }

private:
    static int Magnitude(int amount, const char* complaint) {
        if (amount < 0) Engine::Log::Error(complaint);
        return std::abs(amount);
    }

    IMergeHost& host;
    const CurrencyType type;
    int reserved = 0;
};

} // namespace MergeGame
