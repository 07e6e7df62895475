#pragma once

#include "app/features/EventTimes.h"
#include "app/notifications/PushNotifications.h"
#include "base/Lifetime.h"
#include "features/GameFeature.h"
#include "features/common/EventButton.h"
#include "features/goldenticket/GoldenTicketWindow.h"
#include "ui/shop/BankWindowController.h"

namespace Dodi {

class GoldenTicketWindow;

/// By how much the coins of the bank are multiplied for some of the players.
struct GoldenTicketSegment {
    enum class Payer : std::int32_t { Payer, NonPayer };
    friend ENUM_NAMES(Payer, Payer, NonPayer);

    std::string Id, Condition;
    std::int32_t Priority = 0; // the lowest is asked first
    float Multiplier = 1;
    Payer PayerState = Payer::NonPayer;
    void Describe(Base::Fields& f);
};

class GoldenTicketEnableRemoteConfig final
    : public RemoteConfigForControllerWithInstance<GoldenTicketEnableRemoteConfig> {
public:
    std::int32_t showPriority = 0;
    EventButtonConfig Button;         // "widget"
    std::int32_t durationMinutes = 0; // from the start of the event, whenever the player gets it
    std::vector<FeatureStartEventTimeInfo> startPayerEventConfigs, startNonPayerEventConfigs;
    std::vector<GoldenTicketSegment> segmentationInfos;
    /// Half a day and half an hour before its end.
    struct Pushes {
        using Texts = FeaturePushNotificationsConfig::PushNotificationData;
        Texts DayEvent{"golden_ticket.push.day", "golden_ticket.push.day.title", "golden_ticket.push.day.text"};
        Texts FastEvent{"golden_ticket.push.fast", "golden_ticket.push.fast.title", "golden_ticket.push.fast.text"};
        void Describe(Base::Fields& f) { FIELDS(f, DayEvent, FastEvent); }
    } pushNotifications;
    bool isTutorialEnabled = true;
    std::vector<std::string> excludedShopItems; // by the names of the store

    void Describe(Base::Fields& f) override;
};

class GoldenTicketStateStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "GoldenTicket";
    static constexpr int StorageVersion = 1;

    std::int32_t InstanceId = 0; // counts the tickets of this player
    Base::DateTime EndTime;
    bool IsTicketScratched = false, IsTicketActivatied = false, IsTutorialShowed = false;
    bool IsTicketWindowShowed = false, IsPurchaseMade = false;
    std::vector<std::string> PrePurchaseIds; // ordered with this ticket, by the names of the store
    std::string PostPurchaseId;              // what it was spent on
    std::string SegmentId;

    void Describe(Base::Fields& f) override;
};

/// A card to scratch: whoever uses it gets more coins with his next purchase in the bank.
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
    /// Its time is over.
    void Cheat_Skip();
    /// Another one, from now on, as for who has never seen any.
    void Cheat_Reset();
    void Cheat_ForceStart();
    /// At home it is shown at once.
    void ForceStart() override;

    // --- moments of the game
    void EnterMeta(GameState from) override;
    int GetPriority() const override { return config.showPriority; }
    /// Whenever he comes home, until it is scratched: it has no button before.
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

    const Segment* OwnSegment() const;
    /// The one that fits the player now.
    const Segment* ChooseSegment() const;
    Base::TimeSpan TimeLeft() const { return save.EndTime - game.now(); }
    /// For what is on the screen and may outlive us.
    std::function<Base::TimeSpan()> Timer() const;
    bool IsSaleActive() const { return Activated() && TimeLeft() > Base::TimeSpan() && !save.IsPurchaseMade; }

    /// There is a new one when the last one is over, while its event lasts.
    void IssueTicket();
    void Reset(bool isExchange = false);
    void SetInUse(bool isNowInUse);
    void Scratched();
    void MarkActivated();
    void Use();
    /// What the player orders with his ticket spends it as soon as it is paid, be it days later.
    void Ordered(const ShopItem& item);
    void Failed(const std::string& productId);
    void Delivered(const ShopItem& item, bool isLate);
    void DrawAnew();

    /// Each time counts as one of his tickets.
    void PresentTicket();
    void ShowWindow();
    void Fill(GoldenTicketWindow& window);
    void WidgetClicked();
    void CameBackFromBank();
    void ShowBank(bool fromWidget) const;
    void RefreshWidget();
    void TellOfTicket(const std::string& event, std::vector<std::pair<const char*, Engine::Json>> values = {}) const;

    EventButton button{game, config, config.Button, [this] { WidgetClicked(); }};
    bool isInUse = false;
    Engine::Completion<Shown> turn; // in the chain of what the player sees when he comes home
    Base::Connections events, windowEvents;
    Base::Lifetime lifetime;
};

} // namespace Dodi
