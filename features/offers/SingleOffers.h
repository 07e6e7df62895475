#pragma once

#include "app/shop/ContextOffers.h"
#include "app/time/Pace.h"
#include "engine/time/OwnRoutine.h"
#include "features/GameFeature.h"
#include "ui/shop/BankWindowController.h"

namespace Dodi {

class MainManager;
class SingleOfferItem;

/// Sells one bundle for a limited time: in a window that opens once, on the home screen, in the bank, and in the
/// windows for players without lives or moves. Derived classes choose the offer and its end.
class SingleOfferController : public GameFeature<ControllerConfig, SingleOfferState>,
                              public IEnterMetaHandler,
                              public IEnterMetaShowChainHandler,
                              public IUpdatable,
                              public ISetupBankScreenItems,
                              public IOpenLivesWindow,
                              public IOpenOutOfMovesWindow {
public:
    // --- for developers
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Starts an offer, whatever its time.
    virtual void StartOffer(const std::string& name) = 0;
    void ResetOffer();
    void SetEndDate_ByCheats(Base::DateTime endTime);

    // --- moments of the game
    void EnterMeta(GameState from) override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void Update() override;
    void OnSetupBankScreenItems(BankScreen& bank) override;
    void OnLivesWindowShown(Engine::SceneObject& parent) override;
    void SetActivatePremiumItem(Engine::SceneObject& parent) override;

protected:
    SingleOfferController(std::string_view className, MainManager& game, const ControllerConfig& config,
                          SingleOfferState& save);

    void End() override;
    std::vector<std::string> Windows() const override;

    /// Chooses the offer that runs now.
    virtual void UpdateStates() = 0;
    /// Returns all offers of the config, whether they run or not.
    virtual std::vector<const SingleOffer*> AllOffers() const = 0;
    virtual void CompleteOffer() = 0;
    /// Called when the running offer was paid. `isLate`: long after the player has ordered it.
    virtual void OnBought(bool isLate);
    virtual void ReportDisplayed() const {}
    virtual std::string FrameType() const { return "SingleOfferWindow"; }
    virtual int BankItemOrder() const = 0;
    /// Returns the template that shows the offer in a placement.
    virtual std::string Template(OfferPlacementTypes placement) const;
    virtual FeatureMetaWidgetConfig WidgetConfig() const = 0;
    static inline const FeatureMetaWidgetConfig SharedWidget{"shop/SingleOfferWidget", "", 45,
                                                             MetaWidgetAlignment::Right, ""};
    /// Returns true if a window presents the rewards after a purchase. The counters then wait for it.
    virtual bool ShowsRewardsAtTheEnd() const;
    /// Shows the rewards, in a pinata that the player breaks if the offer has one. Switches to the home screen first.
    virtual Engine::Routine ShowRewards(std::vector<RewardInfo> rewards, std::string pinata);
    virtual void AddToBank(BankScreen& bank);

    /// Makes `offer` the running one, with the segment that fits the player. No offer runs if there is none, or if
    /// `offer` is null.
    void SetRunningOffer(const SingleOffer* offer);
    /// StartRun() and EndRun() note in the save that the offer has started or ended.
    void StartRun(const std::string& id, Base::DateTime end);
    void EndRun();
    void MoveEnd(Base::DateTime end);

    /// Price and rewards for this player. Null while no offer runs.
    const SingleOfferSegment* Segment() const { return running ? running->CurrentSegment() : nullptr; }
    void Buy();

    std::optional<SingleOfferSegmentationManager> running;

private:
    Base::TimeSpan TimeLeft() const;
    bool IsOffered(OfferPlacementTypes placement) const;
    void AddItem(SingleOfferItem& item, std::function<void()> onPressed);
    void AddItem(OfferPlacementTypes type, Engine::SceneObject& parent);
    void RemoveItems();
    /// Removes the offer from all placements, also from the bank.
    void Withdraw();
    void ShowWidget();
    void ShowMainWindow(Engine::Completion<Shown> done = {});
    Engine::Routine ProcessPurchase();
    std::optional<ShopItem> FindItem(const std::string& shopItemId);
    bool IsForThisOffer(const ShopItem& item) const;
    void OnOrdered(const ShopItem& item);
    void OnDelivered(const ShopItem& item, bool isLate);

    std::vector<Engine::Ref<SingleOfferItem>> items; // all views of the offer, except that in its own window
    Engine::Ref<SingleOfferItem> widget, windowItem, bankItem;
    Pace updates{1};
    Engine::OwnRoutine windowRoutine, purchaseRoutine;
    Base::Connections events;
};

/// Offers with fixed dates, one at a time.
class SingleOfferFeatureController final : public SingleOfferController {
public:
    SingleOfferFeatureController(MainManager& game, const SingleOfferFeatureConfig& config);

    int GetPriority() const override { return ownConfig.ShowPriority; }
    void StartOffer(const std::string& name) override;

protected:
    void Begin() override;
    void UpdateStates() override;
    std::vector<const SingleOffer*> AllOffers() const override;
    void CompleteOffer() override;
    void OnBought(bool isLate) override;
    int BankItemOrder() const override { return ownConfig.Data.BankItemOrder; }
    std::string Template(OfferPlacementTypes placement) const override;
    FeatureMetaWidgetConfig WidgetConfig() const override;

private:
    void EndLastRun(const SingleOfferConfig& next, const std::string& id);
    void Report(const SingleOffer& offer, const std::string& event,
                std::vector<Engine::Json::Member> values = {}) const;

    const SingleOfferFeatureConfig& ownConfig;
    const SingleOfferConfig* forced = nullptr; // started by a developer
};

} // namespace Dodi
