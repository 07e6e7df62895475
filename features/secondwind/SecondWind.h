#pragma once

#include "app/shop/PurchaseManager.h"
#include "app/time/Pace.h"
#include "features/GameFeature.h"

#include <array>

namespace Dodi {

class SecondWindFeatureUIItem;

/// When something is offered: always, or once a week for a while.
struct AvailableTimeInfo {
    bool IsAlwaysAvailable = false;
    std::int32_t StartDayOfWeek = 0, StartHour = 0, Duration = 0; // 0 is Sunday; minutes

    /// This week's, from Monday to Sunday.
    Base::DateTime Start(Base::DateTime now) const;
    Base::DateTime End(Base::DateTime now) const { return Start(now) + Base::TimeSpan::FromMinutes(Duration); }
    bool IsOpen(Base::DateTime now) const;
    void Describe(Base::Fields& f);
};

struct SecondWindRewardsInfo {
    std::string ShopItemId;
    std::vector<RewardInfo> PurchasableRewardInfos; // come with the purchase
    std::vector<RewardInfo> ReceivableRewardInfos;  // moves and boosters for the level that goes on
    void Describe(Base::Fields& f);
};

struct SecondWindSegmentationInfo {
    std::string ShopItemId;
    std::int32_t Priority = 0; // the lowest is asked first
    std::string Condition;
    void Describe(Base::Fields& f) { FIELDS(f, ShopItemId, Priority, Condition); }
};

/// What is offered in one of the two windows.
struct SecondWindOffer {
    AvailableTimeInfo time;
    std::vector<SecondWindRewardsInfo> rewards;
    std::vector<SecondWindSegmentationInfo> segments;
    std::string item = "features/secondwind/Item"; // a template
    std::string largeReward;                       // its type has no icon; moves have a large view of their own then
};

class SecondWindFeatureConfig final : public RemoteConfigForControllerWithInstance<SecondWindFeatureConfig> {
public:
    std::int32_t ApplyRewardPriority = 0, ShowPriority = 0, EndLevelAnimationOrder = 0; // nothing asks for these
    SecondWindOffer outOfMoves, lives;
    void Describe(Base::Fields& f) override;
};

/// A run of an offer that is not always there.
struct SecondWindPeriod {
    Base::DateTime end; // none while none runs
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

/// Helps who is stuck, for money: below the window that tells of the last move, and below that of the lives.
class SecondWindFeatureController final : public GameFeature<SecondWindFeatureConfig, SecondWindStorage>,
                                          public IOpenLivesWindow,
                                          public IOpenOutOfMovesWindow,
                                          public IUpdatable {
public:
    SecondWindFeatureController(MainManager& game, const SecondWindFeatureConfig& config);

    void OnLivesWindowShown(Engine::SceneObject& place) override;
    void SetActivatePremiumItem(Engine::SceneObject& place) override;
    int OfferPlace() const override { return 0; }
    void Update() override;

protected:
    void Begin() override { UpdateStates(); }

private:
    /// One of the two windows.
    struct Side {
        const SecondWindOffer& offer;
        SecondWindPeriod& period;
        const char *view, *startEvent, *finishEvent, *idName;
        Engine::Ref<SecondWindFeatureUIItem> item = {};
    };
    void UpdateStates();
    void Place(Side& side, Engine::SceneObject& place);
    /// What this player gets, with the moves that others add. None when nothing is for him.
    std::optional<SecondWindRewardsInfo> RewardsOf(const Side& side) const;
    void Buy(const Side& side, const SecondWindRewardsInfo& info);
    ShopItem ItemOf(const Side& side, const SecondWindRewardsInfo& info) const;
    std::vector<RewardInfo> WorthLater(const SecondWindRewardsInfo& info) const;
    void Bought(const SecondWindRewardsInfo& info);
    std::string ViewId(const Side& side) const { return side.view + std::to_string(side.period.id); }
    void TellOf(const Side& side, const char* event) const;

    std::array<Side, 2> sides{
        {{config.outOfMoves, save.outOfMoves, "SecondWindMoves_", "offer_wind_move_start", "offer_wind_move_finish",
          "offer_wind_move_id"},
         {config.lives, save.lives, "SecondWindLives_", "offer_wind_lives_start", nullptr, nullptr}}};
    Pace updates{1};
    Base::Connection selling;
};

} // namespace Dodi
