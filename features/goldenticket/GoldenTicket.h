#pragma once

#include "app/features/EventTimes.h"
#include "app/notifications/PushNotifications.h"
#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "features/GameFeature.h"
#include "features/common/EventButton.h"
#include "features/goldenticket/GoldenTicketWindow.h"
#include "ui/shop/BankWindowController.h"

namespace Dodi {

/// Group of players whose ticket multiplies the coins of a purchase by the same factor.
struct GoldenTicketSegment {
    enum class Payer : std::int32_t { Payer, NonPayer };
    friend ENUM_NAMES(Payer, Payer, NonPayer);

    std::string Id, Condition;
    std::int32_t Priority = 0; // the lowest one is checked first
    float Multiplier = 1;
    Payer PayerState = Payer::NonPayer;
    void Describe(Base::Fields& f);
};

class GoldenTicketEnableRemoteConfig final
    : public RemoteConfigForControllerWithInstance<GoldenTicketEnableRemoteConfig> {
public:
    std::int32_t showPriority = 0;
    EventButtonConfig Button; // field "widget"
    /// Counted from the start of the event, not from the moment in which the player gets the ticket.
    std::int32_t durationMinutes = 0;
    std::vector<FeatureStartEventTimeInfo> startPayerEventConfigs, startNonPayerEventConfigs;
    std::vector<GoldenTicketSegment> segmentationInfos;
    /// Two reminders: 12 hours before the end, and 30 minutes before it.
    struct Pushes {
        using Texts = FeaturePushNotificationsConfig::PushNotificationData;
        Texts DayEvent{"golden_ticket.push.day", "golden_ticket.push.day.title", "golden_ticket.push.day.text"};
        Texts FastEvent{"golden_ticket.push.fast", "golden_ticket.push.fast.title", "golden_ticket.push.fast.text"};
        void Describe(Base::Fields& f) { FIELDS(f, DayEvent, FastEvent); }
    } pushNotifications;
    bool isTutorialEnabled = true;
    std::vector<std::string> excludedShopItems; // product ids of the store

    void Describe(Base::Fields& f) override;
};

class GoldenTicketStateStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "GoldenTicket";
    static constexpr int StorageVersion = 1;

    std::int32_t InstanceId = 0; // counts how often a ticket was presented to the player
    Base::DateTime EndTime;
    bool IsTicketScratched = false, IsTicketActivatied = false, IsTutorialShowed = false;
    bool IsTicketWindowShowed = false, IsPurchaseMade = false;
    std::vector<std::string> PrePurchaseIds; // purchases that were started with this ticket; product ids of the store
    std::string PostPurchaseId;              // product for which the ticket was used
    std::string SegmentId;

    void Describe(Base::Fields& f) override;
};

/// Golden ticket: a card that the player scratches. It multiplies the coins of the next purchase in the bank.
class GoldenTicketFeatureController final
    : public GameFeature<GoldenTicketEnableRemoteConfig, GoldenTicketStateStorage>,
      public IEnterMetaHandler,
      public IEnterMetaShowChainHandler,
      public IUpdatable,
      public IPushNotificationRegister,
      public ISetupBankScreenItems,
      public IBankSegmentationMiddleware {
public:
    GoldenTicketFeatureController(MainManager& game, const GoldenTicketEnableRemoteConfig& config);

    // --- for developers
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Ends the ticket.
    void Cheat_Skip();
    /// Issues another ticket, and shows the tutorial again.
    void Cheat_Reset();
    void Cheat_ForceStart();
    /// Also shows the ticket at once if the player is at home.
    void ForceStart() override;

    // --- moments of the game
    void EnterMeta(GameState from) override;
    int GetPriority() const override { return config.showPriority; }
    /// True until the ticket is scratched. Until then it has no button, and is presented at each visit at home instead.
    bool IsNeedLockInputBeforeShowChain() const override {
        return IsSaleActive() && !save.IsTicketScratched && !save.IsTicketActivatied;
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void Update() override;
    void RegisterPushNotifications() override;
    void OnSetupBankScreenItems(BankScreen& bank) override;
    float HardCurrencyMultiplier(const std::string& productId, bool isByDefault) const override;

protected:
    std::vector<RunningEvent> RunningEvents() override;
    void Begin() override;
    void End() override;
    std::vector<std::string> Windows() const override { return {"GoldenTicketWindow"}; }

private:
    using Segment = GoldenTicketSegment;

    const Segment* TicketSegment() const;
    /// Returns the segment with the lowest Priority among those whose condition holds.
    const Segment* ChooseSegment() const;
    Base::TimeSpan TimeLeft() const { return save.EndTime - game.now(); }
    /// Returns a timer that may outlive this object.
    std::function<Base::TimeSpan()> Timer() const;
    bool IsSaleActive() const { return Activated() && TimeLeft() > Base::TimeSpan() && !save.IsPurchaseMade; }

    /// Issues a ticket if the last one is over and the event still runs. A ticket whose segment is missing in the
    /// config gets another one.
    void RenewTicketIfDue();
    void IssueTicket(bool isExchange = false);
    void SetInUse(bool isNowInUse);
    void MarkScratched();
    void MarkActivated();
    void UseTicket();
    /// Remembers a purchase that was started with the ticket. The ticket is used up when the purchase is delivered,
    /// which may be in a later session.
    void OnOrdered(const ShopItem& item);
    void OnFailed(const std::string& productId);
    void OnDelivered(const ShopItem& item, bool isLate);
    void ExchangeTicket();

    /// Shows a ticket, and counts it in InstanceId.
    void PresentTicket(Engine::Completion<Shown> done = {});
    void Open(Engine::Completion<Shown> done = {});
    Engine::Routine ShowWindow(Engine::Completion<Shown> done);
    void Fill(GoldenTicketWindow& window);
    void WidgetClicked();
    void ShowBank(bool fromWidget) const;
    void RefreshWidget();
    void SendAnalytics(const std::string& event, std::vector<std::pair<const char*, Engine::Json>> values = {}) const;

    EventButton button{game, config, config.Button, [this] { WidgetClicked(); }};
    bool isInUse = false; // the ticket multiplies the coins that the bank sells
    Base::Connections events;
    Engine::OwnRoutine showing;
    Base::Lifetime lifetime;
};

} // namespace Dodi
