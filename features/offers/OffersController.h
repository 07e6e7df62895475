#pragma once

#include "app/shop/ContextOffers.h"
#include "app/time/Pace.h"
#include "engine/content/Json.h"
#include "engine/time/OwnRoutine.h"
#include "features/GameFeature.h"
#include "features/common/EventButton.h"
#include "ui/rewards/PaidRewards.h"

#include <set>

namespace Dodi {

class MainManager;
class OffersScreen;

/// Sells packs on the offers screen, some of them for free, until the time is over or no pack is left. Derived classes
/// choose the offer and its time.
class OffersEventController : public GameFeature<ControllerConfig, OfferStateStorageBase>,
                              public IEnterMetaHandler,
                              public IEnterMetaShowChainHandler,
                              public IUpdatable {
public:
    // --- for developers
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Starts an offer, whatever its conditions and its time.
    void StartOffer(const std::string& id);
    void ResetOffer() {
        if (offer) CompleteCurrentOffer();
    }
    void SetEndDate_ByCheats(Base::DateTime endTime);

    // --- moments of the game
    void EnterMeta(GameState from) override;
    bool IsNeedLockInputBeforeShowChain() const override { return offer && !wasOpened; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void Update() override;

protected:
    OffersEventController(std::string_view className, MainManager& game, const ControllerConfig& config,
                          OfferStateStorageBase& save);

    std::vector<RunningEvent> RunningEvents() override;
    void Begin() override { UpdateCurrentSegment(); }
    void End() override;

    /// Checks whether the current offer still runs, and starts another one if it is due.
    virtual void UpdateCurrentSegment() = 0;
    virtual std::string FrameType() const { return "OffersScreen"; }
    /// Returns the config of the offer's button on the home screen.
    virtual FeatureMetaWidgetConfig WidgetConfig() const = 0;
    /// Returns true for an offer that is shown only once, without a timer and a button.
    virtual bool IsOneShot() const { return false; }
    /// Returns all offers of the config, whether they run or not.
    virtual std::vector<const PackOffer*> AllOffers() const = 0;
    virtual std::vector<const OfferPackData*> RemainingPacks() const = 0;
    virtual void OnPackTaken(const OfferPackData& pack) = 0;
    /// Resets the record for the next offer.
    virtual void ClearState() = 0;
    virtual void OnScreenShown() {}
    /// Returns true if the rewards of the last pack are shown after the offer has ended with it.
    virtual bool ShowsRewardsAtTheEnd() const { return false; }
    virtual void Report(const std::string& /*event*/, std::vector<Engine::Json::Member> /*values*/ = {}) const {}

    /// Returns the segment of an offer for this player, which has the packs for a group of players. Null if none fits.
    const OfferSegment* ChooseSegment(const PackOffer& newOffer) const;
    void StartOffer(const PackOffer& newOffer, const OfferSegment& newSegment, Base::DateTime end);
    /// Continues an offer that was started earlier.
    void ContinueOffer(const PackOffer& newOffer, const OfferSegment& newSegment) {
        offer = &newOffer;
        segment = &newSegment;
    }
    void CompleteCurrentOffer();
    /// Returns an id for this run of the offer, for purchases and analytics.
    std::string RunName() const;
    void LogTimes(const char* kind, const std::string& id, const EventWindow& window) const;

    const PackOffer* offer = nullptr; // null = no offer runs
    const OfferSegment* segment = nullptr;
    /// Returns true while the offers screen is open, even if another window covers it.
    bool IsOpen() const { return screenRoutine.IsRunning(); }

private:
    Base::TimeSpan TimeLeft() const;
    OffersScreen* Screen() const;
    void Open(Engine::Completion<Shown> done = {});
    void ShowOffersScreen(std::function<void()> onClosed);
    void Claim(const OfferPackData& pack);
    std::optional<ShopItem> FindItem(const std::string& shopItemId);
    void OnDelivered(const ShopItem& item, bool isLate);
    /// Returns true if the offer ends with the next pack that the player takes.
    bool IsLastPack() const { return RemainingPacks().size() == 1 || segment->enableToBuyOnlyOnePack; }
    /// Returns true if the offer is over after a purchase. Must only be called when the player has taken a pack.
    bool IsSoldOut() const { return RemainingPacks().empty() || segment->enableToBuyOnlyOnePack; }
    void RefreshWidget();

    EventButtonConfig buttonConfig; // config of the current offer's button
    EventButton button;
    PaidRewards lastRewards; // of the last pack that was taken while the screen is open
    Pace updates{1};
    bool wasOpened = false; // the show chain has opened the screen
    Engine::OwnRoutine screenRoutine, rewardsRoutine;
    Base::Connections events;
};

/// Offers with fixed dates, whose packs are sold one after the other.
class CascadeOffersController final : public OffersEventController {
public:
    CascadeOffersController(MainManager& game, const OffersRemoteConfig& config);

    int GetPriority() const override { return ownConfig.ShowPriority; }

protected:
    void UpdateCurrentSegment() override;
    FeatureMetaWidgetConfig WidgetConfig() const override;
    std::vector<const PackOffer*> AllOffers() const override { return PointersTo<PackOffer>(ownConfig.Offers); }
    std::vector<const OfferPackData*> RemainingPacks() const override;
    void OnPackTaken(const OfferPackData& pack) override;
    void ClearState() override { ClearOfferState(); }
    void Report(const std::string& event, std::vector<Engine::Json::Member> values) const override;

private:
    bool TryGetSavedOffer();
    void LoadOfferSprites();

    const OffersRemoteConfig& ownConfig;
    std::set<std::string> loadedSpriteAtlasesIds; // ids of offers whose pictures are loaded or being loaded
};

/// Offers that start when the player comes home, if their situation meets the offer's condition, and have a cooldown
/// after their end. The offers screen opens by itself only after a level.
class ContextOffersEventController final : public OffersEventController, public IMatch3LevelCompleteHandler {
public:
    ContextOffersEventController(MainManager& game, const ContextOffersRemoteConfig& config);

    int GetPriority() const override { return ownConfig.ShowPriority; }
    void CompleteMatch3(bool, int) override { hasPlayed = true; }
    bool IsNeedLockInputBeforeShowChain() const override {
        return hasPlayed && OffersEventController::IsNeedLockInputBeforeShowChain();
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;

protected:
    void UpdateCurrentSegment() override;
    std::string FrameType() const override;
    FeatureMetaWidgetConfig WidgetConfig() const override;
    bool IsOneShot() const override;
    std::vector<const PackOffer*> AllOffers() const override { return PointersTo<PackOffer>(ownConfig.Offers()); }
    std::vector<const OfferPackData*> RemainingPacks() const override;
    void OnPackTaken(const OfferPackData& pack) override;
    void ClearState() override;
    void OnScreenShown() override;
    bool ShowsRewardsAtTheEnd() const override { return true; }

private:
    const ContextOffer* Current() const { return offer ? FindOffer(ownConfig.Offers(), offer->id) : nullptr; }
    void StartCooldown(const std::string& id);

    const ContextOffersRemoteConfig& ownConfig;
    ContextOfferStateStorage& ownSave;
    bool hasPlayed = false;
};

} // namespace Dodi
