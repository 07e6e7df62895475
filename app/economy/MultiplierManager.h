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
        f("MultiplierModeStartTime", MultiplierModeStartTime)("MultiplierModeEndsTime", MultiplierModeEndsTime);
        f("OlderMultiplierMode", OlderMultiplierMode);
        f("MultiplierPlaysCountAvailable", MultiplierPlaysCountAvailable);
    }
};

/// What the tooltip of a multiplier shows: the icons of all that is multiplied, and by how much.
struct MultiplyBonusTooltipContext {
    std::vector<std::shared_ptr<Engine::Sprite>> icons;
    int multiplier = 1;
};

/// Service for tooltips that explain the multiplier.
class IMultiplierTooltipContextProvider {
public:
    virtual ~IMultiplierTooltipContextProvider() = default;
    /// Returns the tooltip for the present multiplier.
    virtual MultiplyBonusTooltipContext GetTooltipContext() const = 0;
    /// Returns the tooltip for the multiplier that this reward brings.
    virtual MultiplyBonusTooltipContext GetTooltipContextByReward(const std::string& subtype) const = 0;
};

/// Doubles what levels and events give, for a while or for some levels.
class MultiplierManager final : public IMultiplierTooltipContextProvider {
public:
    using Icons = std::vector<std::shared_ptr<Engine::Sprite>>;
    /// `findCollections` returns icons of what events collect in levels.
    explicit MultiplierManager(
        CheckedTime now, std::function<Icons()> findCollections = [] { return Icons(); })
        : now(std::move(now)), findCollections(std::move(findCollections)) {}

    /// Raised with the end of the time whenever time is added.
    Base::Signal<Base::DateTime> OnMultiplierModeEndTimeChanged;

    bool IsMultiplierActive() const { return TimeLeft() > Base::TimeSpan() || PlaysLeft() > 0; }
    /// Returns the time left. First corrects the saved times if the device's clock was changed.
    Base::TimeSpan TimeLeft() const;
    int PlaysLeft() const;
    int MultiplierFactor() const { return IsMultiplierActive() || wasActiveInSession ? 2 : 1; }

    void StartOrExtendMultiplierMode(Base::TimeSpan duration);
    void IncreaseAvailablePlaysCount(int count);
    /// Reduces PlaysLeft() when a level begins. After the last one, MultiplierFactor() stays 2 for the rewards of this
    /// level, until ResetLocalData() is called.
    void DecreaseAvailablePlaysCount(int count = 1);
    void ResetLocalData() { wasActiveInSession = false; }

    MultiplyBonusTooltipContext GetTooltipContext() const override;
    MultiplyBonusTooltipContext GetTooltipContextByReward(const std::string& subtype) const override;

private:
    static MultiplierStorage& Data();
    static void Save();

    const CheckedTime now;
    const std::function<Icons()> findCollections;
    bool wasActiveInSession = false; // the present level has used up the last of PlaysLeft()
};

} // namespace Dodi
