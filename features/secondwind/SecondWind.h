#pragma once

#include "app/shop/PurchaseManager.h"
#include "app/time/Pace.h"
#include "features/GameFeature.h"

#include <array>

namespace Dodi {

class SecondWindFeatureUIItem;

/// Time of an offer: always, or the same period each week.
struct AvailableTimeInfo {
    bool IsAlwaysAvailable = false;
    std::int32_t StartDayOfWeek = 0, StartHour = 0, Duration = 0; // StartDayOfWeek 0 is Sunday; Duration is in minutes

    /// Returns the start in the current week, which begins on Monday.
    Base::DateTime Start(Base::DateTime now) const;
    Base::DateTime End(Base::DateTime now) const { return Start(now) + Base::TimeSpan::FromMinutes(Duration); }
    bool IsOpen(Base::DateTime now) const;
    void Describe(Base::Fields& f);
};

struct SecondWindRewardsInfo {
    std::string ShopItemId;
    std::vector<RewardInfo> PurchasableRewardInfos; // rewards that the player keeps
    std::vector<RewardInfo> ReceivableRewardInfos;  // moves and boosters for the running level
    void Describe(Base::Fields& f);
};

struct SecondWindSegmentationInfo {
    std::string ShopItemId;
    std::int32_t Priority = 0; // the lowest one is checked first
    std::string Condition;
    void Describe(Base::Fields& f) { FIELDS(f, ShopItemId, Priority, Condition); }
};

/// Offer in one of the two windows.
struct SecondWindOffer {
    AvailableTimeInfo time;
    std::vector<SecondWindRewardsInfo> rewards;
    std::vector<SecondWindSegmentationInfo> segments;
    std::string item = "features/secondwind/Item"; // template
    /// Type of reward that is shown without an icon. "Steps" shows the moves as a large number instead.
    std::string largeReward;
};

class SecondWindFeatureConfig final : public RemoteConfigForControllerWithInstance<SecondWindFeatureConfig> {
public:
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0; // not used
    SecondWindOffer outOfMoves, lives;
    void Describe(Base::Fields& f) override;
};

/// Period of an offer that is not always available.
struct SecondWindPeriod {
    Base::DateTime end; // empty = no period is running
    bool isFinished = false;
    std::int32_t id = 0;
};

class SecondWindStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "SecondWind";
    static constexpr int StorageVersion = 1;

    SecondWindPeriod outOfMoves, lives;
    void Describe(Base::Fields& f) override;
};

/// Sells help to players who are stuck: one offer below the window for players without moves, and one below the window
/// for players without lives.
class SecondWindFeatureController final : public GameFeature<SecondWindFeatureConfig, SecondWindStorage>,
                                          public IOpenLivesWindow,
                                          public IOpenOutOfMovesWindow,
                                          public IUpdatable {
public:
    SecondWindFeatureController(MainManager& game, const SecondWindFeatureConfig& config);

    void OnLivesWindowShown(Engine::SceneObject& place) override;
    void SetActivatePremiumItem(Engine::SceneObject& place) override;
    int OfferOrder() const override { return 0; }
    void Update() override;

protected:
    void Begin() override { UpdateStates(); }

private:
    /// One of the two windows, with its offer.
    struct OfferWindow {
        const SecondWindOffer& offer;
        SecondWindPeriod& period;
        const char *viewIdPrefix, *startEvent;
        const char *finishEvent = nullptr, *idField = nullptr; // null = not reported
        Engine::Ref<SecondWindFeatureUIItem> item = {};
    };
    void UpdateStates();
    void Place(OfferWindow& window, Engine::SceneObject& parent);
    /// Returns what this player can buy, with the bonus moves of other features. Empty if no offer fits.
    std::optional<SecondWindRewardsInfo> RewardsOf(const OfferWindow& window) const;
    void Buy(const OfferWindow& window, const SecondWindRewardsInfo& info);
    ShopItem ItemOf(const OfferWindow& window, const SecondWindRewardsInfo& info) const;
    std::vector<RewardInfo> LateRewards(const SecondWindRewardsInfo& info) const;
    void Bought(const SecondWindRewardsInfo& info);
    std::string ViewId(const OfferWindow& window) const {
        return window.viewIdPrefix + std::to_string(window.period.id);
    }
    void SendAnalytics(const OfferWindow& window, const char* event) const;

    std::array<OfferWindow, 2> offerWindows{{{.offer = config.outOfMoves,
                                              .period = save.outOfMoves,
                                              .viewIdPrefix = "SecondWindMoves_",
                                              .startEvent = "offer_wind_move_start",
                                              .finishEvent = "offer_wind_move_finish",
                                              .idField = "offer_wind_move_id"},
                                             {.offer = config.lives,
                                              .period = save.lives,
                                              .viewIdPrefix = "SecondWindLives_",
                                              .startEvent = "offer_wind_lives_start"}}};
    Pace updates{1};
    Base::Connection selling;
};

} // namespace Dodi
