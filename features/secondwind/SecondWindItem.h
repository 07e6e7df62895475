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

/// The offer for who is stuck, as it stands below a window: a large number of moves, what comes with them, the price,
/// and how long it is there.
class SecondWindFeatureUIItem final : public Engine::Component {
public:
    Base::Signal<> OnBuyPressed;

    /// Rewards of one type have no icon; if it is moves, they are the large number. A price that is not known yet does
    /// not come later.
    void SetData(IStoreManager& store, const SecondWindRewardsInfo& info, const std::string& withoutIcon);
    /// An offer that is always there has no timer.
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
