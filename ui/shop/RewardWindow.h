#pragma once

#include "app/economy/RewardEnroller.h"
#include "engine/text/Text.h"
#include "engine/time/Routine.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class AdvertisementManager;
class Currencies;
class RewardView;

/// Hands over rewards: the player opens a gift, sees what is in it and takes it, and it flies to where it belongs.
class RewardWindow final : public BaseFrame {
public:
    /// Gives the player what is in the gift, and answers it. Coins need not be told of: that happens when they land.
    using OpenGift = std::function<std::vector<RewardInfo>()>;

    /// Fills a window that is shown. After the last reward has landed it goes, and `onTaken` is called.
    void Present(OpenGift open, std::function<void()> onTaken);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { presenting.Stop(); }

private:
    Engine::Routine Run(OpenGift open, std::function<void()> onTaken);
    Engine::Routine BreakGift();
    Engine::Routine Take(std::vector<Engine::Ref<RewardView>> icons);
    Engine::Routine Tap();
    void Ask(const Engine::Ref<Engine::SceneObject>& prompt) const;

    Engine::Ref<Engine::SceneObject> gift, title, rays, rewards, dim; // without a gift, the rewards are seen at once
    Engine::Ref<Engine::SceneObject> pressToOpen, pressToTake;
    Engine::Ref<Engine::Button> continueButton;
    std::string giftSound;
    std::int32_t clickToOpen = 1;

    int taps = 0;
    Engine::RoutineHandle presenting;
    Base::Connection clicks;
};

/// The chest that films have filled, or another gift for an ad.
void ShowAdsReward(UiManager& ui, AdvertisementManager& ads, Currencies& currencies, const std::string& placementId,
                   std::function<void()> onTaken = {});
/// Of something that the player has got already: after an ad between two screens, or in a pinata that he has bought.
void ShowTakenRewards(UiManager& ui, const std::string& window, std::vector<RewardInfo> rewards,
                      std::function<void()> onTaken = {});

} // namespace Dodi
