#pragma once

#include "app/storage/StorageItem.h"
#include "app/time/CheckedTime.h"
#include "app/time/WonTime.h"
#include "base/Signal.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
class Sprite;
}

namespace Dodi {

class MultiplierStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Multiplier";
    static constexpr int StorageVersion = 1;

    Base::DateTime MultiplierModeStartTime, MultiplierModeEndsTime;
    OlderTime OlderMultiplierMode;
    std::int32_t MultiplierPlaysCountAvailable = 0;

    void Describe(Base::Fields& f) override {
        f("MultiplierModeStartTime", MultiplierModeStartTime)("MultiplierModeEndsTime", MultiplierModeEndsTime)(
            "OlderMultiplierMode", OlderMultiplierMode);
        f("MultiplierPlaysCountAvailable", MultiplierPlaysCountAvailable);
    }
};

/// What a multiplier does: so many times as much of all these.
struct MultiplyBonusTooltipContext {
    std::vector<std::shared_ptr<Engine::Sprite>> icons;
    int multiplier = 1;
};

/// A service for whoever explains it to the player.
class IMultiplierTooltipContextProvider {
public:
    virtual ~IMultiplierTooltipContextProvider() = default;
    /// As it is now.
    virtual MultiplyBonusTooltipContext GetTooltipContext() const = 0;
    /// As it would be with this reward.
    virtual MultiplyBonusTooltipContext GetTooltipContextByReward(const std::string& subtype) const = 0;
};

/// Doubles what levels and events give, for a while or for some levels.
class MultiplierManager final : public IMultiplierTooltipContextProvider {
public:
    using Icons = std::vector<std::shared_ptr<Engine::Sprite>>;
    /// `findCollections`: what events collect in levels.
    explicit MultiplierManager(
        CheckedTime now, std::function<Icons()> findCollections = [] { return Icons(); })
        : now(std::move(now)), findCollections(std::move(findCollections)) {}

    /// With the new end, also when it is the old one.
    Base::Signal<Base::DateTime> OnMultiplierModeEndTimeChanged;

    bool IsMultiplierActive() const { return TimeLeft() > Base::TimeSpan() || PlaysLeft() > 0; }
    Base::TimeSpan TimeLeft() const;
    int PlaysLeft() const;
    int MultiplierFactor() const { return IsMultiplierActive() || wasActiveInSession ? 2 : 1; }

    void StartOrExtendMultiplierMode(Base::TimeSpan duration);
    void IncreaseAvailablePlaysCount(int count);
    /// A level begins. Until the player is home again it is doubled, also when it has used up the last one.
    void DecreaseAvailablePlaysCount(int count = 1);
    void ResetLocalData() { wasActiveInSession = false; }

    MultiplyBonusTooltipContext GetTooltipContext() const override;
    MultiplyBonusTooltipContext GetTooltipContextByReward(const std::string& subtype) const override;

private:
    static MultiplierStorage& Data();
    static void Save();

    const CheckedTime now;
    const std::function<Icons()> findCollections;
    bool wasActiveInSession = false;
};

} // namespace Dodi
