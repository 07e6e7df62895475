#pragma once

#include "app/shop/PurchaseManager.h"
#include "base/Signal.h"
#include "engine/scene/Component.h"

namespace Engine {
class Text;
} // namespace Engine

namespace Dodi {

class PriceButton;
class RewardView;
struct SecondWindRewardsInfo;

/// Offer below a window: shows a large number of moves, the other rewards, the price and the time left.
class SecondWindFeatureUIItem final : public Engine::Component {
public:
    Base::Signal<> OnBuyPressed;

    /// `largeReward`: see SecondWindOffer::largeReward. The price is not updated later.
    void SetData(IStoreManager& store, const SecondWindRewardsInfo& info, const std::string& largeReward);
    /// TimeSpan::Max hides the timer.
    void SetTimer(Base::TimeSpan timeLeft);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    struct SalesInfo {
        std::string ShopItemId;
        std::int32_t salesPercent = 0;
        void Describe(Base::Fields& f) { FIELDS(f, ShopItemId, salesPercent); }
    };

    Engine::Ref<PriceButton> buyButton;
    Engine::Ref<Engine::Text> timerText, salesPercentText, movesText, bonusMovesDescription;
    Engine::Ref<Engine::SceneObject> timer, sticker, bonusMovesView, rewardsRoot;
    Engine::Ref<RewardView> rewardSample; // a template
    std::vector<SalesInfo> salesInfos;
    Base::Connection click;
};

} // namespace Dodi
