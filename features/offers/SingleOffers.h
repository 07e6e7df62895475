#pragma once

#include "app/shop/ContextOffers.h"
#include "app/time/Pace.h"
#include "engine/time/OwnRoutine.h"
#include "features/GameFeature.h"
#include "ui/shop/BankWindowController.h"

namespace Dodi {

class MainManager;
class SingleOfferItem;

/// Sells one bundle for a while: in a window that comes once, beside the room, in the bank, and where lives or moves
/// have run out. What runs, and when it ends, its heirs decide.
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
    /// This one, whenever it is meant for.
    virtual void StartOffer(const std::string& name) = 0;
    void ResetOffer();
    void SetEndDate_ByCheats(Base::DateTime endTime);

    // --- moments of the game
    void EnterMeta(GameState from) override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void Update() override;
    void OnSetupBankScreenItems(BankScreen& bank) override;
    void OnLivesWindowShown(Engine::SceneObject& place) override;
    void SetActivatePremiumItem(Engine::SceneObject& place) override;

protected:
    SingleOfferController(std::string_view className, MainManager& game, const ControllerConfig& config,
                          SingleOfferState& save);

    void End() override;
    std::vector<std::string> Windows() const override;

    /// Looks what is on offer now.
    virtual void UpdateStates() = 0;
    /// All that there are, whether they run or not.
    virtual std::vector<const SingleOffer*> AllOffers() const = 0;
    virtual void CompleteOffer() = 0;
    /// The player has paid for what runs, maybe long after he has asked for it.
    virtual void Bought(bool isLate);
    virtual void TellDisplayed() const {}
    virtual std::string FrameType() const { return "SingleOfferWindow"; }
    virtual int BankItemOrder() const = 0;
    /// What it looks like there.
    virtual std::string Template(OfferPlacementTypes place) const;
    virtual FeatureMetaWidgetConfig WidgetConfig() const = 0;
    static inline const FeatureMetaWidgetConfig SharedWidget{"shop/SingleOfferWidget", "", 45,
                                                             MetaWidgetAlignment::Right, ""};
    /// The counters wait for that.
    virtual bool ShowsRewardsAtTheEnd() const;
    /// What he has bought lies in a pinata, which he breaks. From elsewhere the game leads him home for it.
    virtual Engine::Routine ShowRewards(std::vector<RewardInfo> rewards, std::string pinata);
    virtual void AddToBank(BankScreen& bank);

    /// From now on this one, with what it has for this player; none when that is nothing.
    void Run(const SingleOffer* offer);
    void StartRun(const std::string& id, Base::DateTime end);
    void MoveEnd(Base::DateTime end);
    void EndRun();

    /// What this player gets for his money. Null while nothing runs.
    const SingleOfferSegment* Segment() const { return running ? running->CurrentSegment() : nullptr; }
    void Buy();

    std::optional<SingleOfferSegmentationManager> running;

private:
    Base::TimeSpan TimeLeft() const;
    bool IsOffered(OfferPlacementTypes place) const;
    void AddItem(SingleOfferItem& item, std::function<void()> onPressed);
    void AddItem(OfferPlacementTypes type, Engine::SceneObject& place);
    void RemoveItems();
    /// The bank has it no more, either.
    void Withdraw();
    void ShowWidget();
    void ShowMainWindow(Engine::Completion<Shown> done = {});
    Engine::Routine SellNow();
    std::optional<ShopItem> FindItem(const std::string& shopItemId);
    bool IsOwn(const ShopItem& item) const;
    void Ordered(const ShopItem& item);
    void Delivered(const ShopItem& item, bool isLate);

    std::vector<Engine::Ref<SingleOfferItem>> items; // wherever it is shown
    Engine::Ref<SingleOfferItem> widget, inWindow, inBank;
    Pace updates{1};
    Engine::OwnRoutine playing, buying;
    Base::Connections events;
};

/// The offers of the calendar, one at a time.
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
    void Bought(bool isLate) override;
    int BankItemOrder() const override { return ownConfig.Data.BankItemOrder; }
    std::string Template(OfferPlacementTypes place) const override;
    FeatureMetaWidgetConfig WidgetConfig() const override;

private:
    void EndLastRun(const SingleOfferConfig& next, const std::string& id);
    void Tell(const SingleOffer& offer, const std::string& event, std::vector<Engine::Json::Member> values = {}) const;

    const SingleOfferFeatureConfig& ownConfig;
    const SingleOfferConfig* forced = nullptr; // by a developer
};

} // namespace Dodi
