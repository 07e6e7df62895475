/*
 * Runs a timed offer: a card that, once scratched and activated, multiplies the hard currency of a
 * bank purchase. EnterMeta issues or repairs the ticket, the show chain opens the window, and the
 * window's signals set the saved flags for shown, scratched and activated. Update derives isInUse
 * from those flags and the time left, and SetInUse adds or removes this object as bank middleware
 * accordingly. Purchase events link store products to the ticket: an order is remembered, a
 * failure forgets it, and the first matching delivery ends the sale. IssueTicket starts the cycle
 * again by clearing the flags.
 */
#include "features/goldenticket/GoldenTicket.h"

#include "app/notifications/PushNotifications.h"
#include "app/shop/Segments.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/text/Languages.h"
#include "features/common/AskWindow.h"
#include "meta/home/Home.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

void GoldenTicketSegment::Describe(Base::Fields& f) {
    FIELDS(f, Id, Priority, Condition);
    f("Multiplier", Multiplier, {.atLeast = 0, .atMost = 100})("PayerState", PayerState);
}

void GoldenTicketEnableRemoteConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, showPriority);
    f.Remote("widget", Button.MetaWidgetConfig);
    REMOTE_FIELDS(f, durationMinutes, startPayerEventConfigs, startNonPayerEventConfigs, segmentationInfos,
                  pushNotifications, isTutorialEnabled, excludedShopItems);
}

void GoldenTicketStateStorage::Describe(Base::Fields& f) {
    // The strings are the keys of the saved state, so the spelling of "IsTicketActivatied" has to
    // stay as it is, or tickets that were already activated would no longer be recognised.
    f("InstanceId", InstanceId)("EndTime", EndTime)("IsTicketScratched", IsTicketScratched);
    f("IsTicketActivatied", IsTicketActivatied)("IsTutorialShowed", IsTutorialShowed);
    f("IsTicketWindowShowed", IsTicketWindowShowed)("IsPurchaseMade", IsPurchaseMade);
    f("PrePurchaseIds", PrePurchaseIds)("PostPurchaseId", PostPurchaseId)("SegmentId", SegmentId);
}

GoldenTicketFeatureController::GoldenTicketFeatureController(MainManager& game,
                                                             const GoldenTicketEnableRemoteConfig& config)
    : GameFeature("GoldenTicketFeatureController", game, config) {
    PurchaseManager& purchases = game.shop.purchases;
    events += purchases.OnOrdering.Subscribe([this](const ShopItem& item) { OnOrdered(item); });
    events += purchases.OnPurchaseComplete.Subscribe([this](PurchaseResult result, const std::string& productId) {
        // Success needs no handling here, because OnDelivered closes the sale when the goods
        // arrive.
        if (result == PurchaseResult::Fail) OnFailed(productId);
    });
    events +=
        purchases.OnDelivering.Subscribe([this](const ShopItem& item, bool isLate) { OnDelivered(item, isLate); });
    // Answers true from the moment the ticket runs, even before it is scratched, so it says less
    // than isInUse.
    game.bank.HasTicket = lifetime.Guard([this] { return IsSaleActive(); });
}

// --- the ticket

const GoldenTicketSegment* GoldenTicketFeatureController::TicketSegment() const {
    // Null when the config no longer lists the saved id. Callers have to check, and
    // RenewTicketIfDue then picks another segment.
    return Base::FindBy(config.segmentationInfos, save.SegmentId, &Segment::Id);
}

static void LogSegment(const GoldenTicketSegment& segment) {
    Engine::Log::Message("GoldenTicketSegmentation selected: " + segment.Id);
}

/// Activates a ticket that the player has seen in an earlier session, even if they haven't scratched it.
void GoldenTicketFeatureController::Begin() {
    if (save.IsPurchaseMade || TimeLeft() <= TimeSpan()) return;
    if (const Segment* segment = TicketSegment()) LogSegment(*segment);
    if (!save.IsTicketWindowShowed) return;
    // With both flags set, IsNeedLockInputBeforeShowChain turns false, so the card is not
    // presented again, and the next Update can put the ticket in use.
    save.IsTicketScratched = true;
    MarkActivated();
}

void GoldenTicketFeatureController::End() {
    // Comes before the closing, because SetInUse may call RefreshWidget, which calls Show on the
    // button.
    SetInUse(false);
    button.Close();
}

std::function<TimeSpan()> GoldenTicketFeatureController::Timer() const {
    return lifetime.Guard([this] { return TimeLeft(); });
}

std::vector<RunningEvent> GoldenTicketFeatureController::RunningEvents() {
    return {{save.EndTime, {.LongestMinutes = config.durationMinutes}}};
}

void GoldenTicketFeatureController::RenewTicketIfDue() {
    // A ticket that was used for a purchase keeps its EndTime, so the player gets no new one here
    // until that time has passed.
    if (TimeLeft() <= TimeSpan()) return IssueTicket();
    const Segment* segment =
        TicketSegment() ? nullptr : ChooseSegment(); // the config may have lost the player's segment
    if (!segment) return;
    // Only the segment changes. The end time and the flags stay, so a scratched ticket remains
    // scratched but may now have another multiplier.
    save.SegmentId = segment->Id;
    MarkForSaving();
    if (isInUse) game.bank.RefreshItems(); // the bank was opened before the segment was known
}

auto GoldenTicketFeatureController::ChooseSegment() const -> const Segment* {
    const Segment* chosen = FirstSegmentByPriority(config.segmentationInfos, [this](const Segment& segment) {
        return game.shop.conditions.Check(segment.Condition).IsTrue;
    });
    if (chosen) LogSegment(*chosen);
    return chosen;
}

/// Issues a new ticket. A first ticket needs some time before the end of the event; an exchanged one does not.
void GoldenTicketFeatureController::IssueTicket(bool isExchange) {
    const Segment* segment = ChooseSegment();
    if (!segment) return;
    const bool isPayer = segment->PayerState == Segment::Payer::Payer;
    // The segment, not the purchase history, decides which of the two schedules applies.
    const EventWindow window = OrAnyTime(
        GetStartEventTimeInfo(isPayer ? config.startPayerEventConfigs : config.startNonPayerEventConfigs, game.now()));
    // The clock runs from the start of the event. With 1440 minutes and a start at 10:00, a player
    // who arrives at 18:00 gets 16 hours, while a cheated ticket gets the full 24.
    const DateTime start = CheatActivated() ? game.now() : window.Start;
    const DateTime end = start + TimeSpan::FromMinutes(config.durationMinutes);
    const bool isAllowed = isExchange ? window.Start <= game.now() : window.CanBeStarted(game.now());
    // Also prevents a second ticket in the same event window: after expiry the same start gives
    // the same end, which now lies in the past. Nothing has been changed up to here, so a refusal
    // leaves the saved state as it was.
    if (!isAllowed || end <= game.now()) return;
    save.EndTime = end;
    save.SegmentId = segment->Id;
    // InstanceId and IsTutorialShowed are left out because they count across tickets. The purchase
    // lists below are cleared so that an order made with the old ticket can't use up the new one.
    save.IsTicketScratched = save.IsTicketActivatied = save.IsTicketWindowShowed = save.IsPurchaseMade = false;
    save.PrePurchaseIds.clear();
    save.PostPurchaseId.clear();
    MarkForSaving();
}

std::vector<DeveloperCommand> GoldenTicketFeatureController::DeveloperCommands() {
    return {{"End", [this] { Cheat_Skip(); }}, {"Start a new one", [this] { Cheat_ForceStart(); }}};
}

void GoldenTicketFeatureController::Cheat_Skip() {
    SetCheatActivated(false);
    // Leaves no time, which is enough to end the sale: IsSaleActive turns false, and Update takes
    // the ticket out of use and refreshes a button that is still there.
    save.EndTime = game.now();
    MarkForSaving();
}

void GoldenTicketFeatureController::Cheat_Reset() {
    save.IsTutorialShowed = false;
    // Has to come before IssueTicket, which reads it to let the ticket start now instead of at the
    // start of the event.
    SetCheatActivated(true);
    IssueTicket();
    RefreshWidget();
}

void GoldenTicketFeatureController::Cheat_ForceStart() {
    Cheat_Reset();
    ForceStart();
}

void GoldenTicketFeatureController::ForceStart() {
    GameFeature::ForceStart();
    if (IsSaleActive() && game.states.State() == GameState::Design) PresentTicket();
}

void GoldenTicketFeatureController::MarkScratched() {
    // Scratching alone shows the button but multiplies nothing. That needs IsTicketActivatied too,
    // set by UseTicket or by Begin in a later session.
    save.IsTicketScratched = true;
    MarkForSaving();
    RefreshWidget();
}

void GoldenTicketFeatureController::MarkActivated() {
    // The exchange returns the old value, so the event is sent once per ticket, although both
    // Begin and UseTicket come here. Saving is unconditional because Begin relies on it for
    // IsTicketScratched.
    if (!std::exchange(save.IsTicketActivatied, true)) SendAnalytics("offer_golden_ticket_activation");
    MarkForSaving();
}

void GoldenTicketFeatureController::UseTicket() {
    MarkActivated();
    // Done at once instead of waiting for Update, so that the middleware is registered before the
    // bank opens. The next Update keeps it, as the card has been scratched by then.
    SetInUse(true);
    if (game.CurrentHome) game.CurrentHome->Entry().Unlock(); // the greeting goes on when the player returns
    ShowBank(false);
}

void GoldenTicketFeatureController::SetInUse(bool isNowInUse) {
    // Update calls this all the time, so an unchanged value has to end here. Otherwise the
    // middleware would be added again and the widget rebuilt at each update.
    if (std::exchange(isInUse, isNowInUse) == isNowInUse) return;
    if (isInUse)
        game.shop.bank.AddMiddleware(*this);
    else
        game.shop.bank.RemoveMiddleware(*this);
    RefreshWidget();
}

void GoldenTicketFeatureController::Update() {
    SetInUse(IsSaleActive() && save.IsTicketScratched && save.IsTicketActivatied);
    // Needed for a ticket that was scratched but not activated: isInUse was false already, so
    // SetInUse does nothing when the time runs out, and the button would stay.
    if (button && !IsSaleActive()) RefreshWidget();
}

// --- purchases

void GoldenTicketFeatureController::OnOrdered(const ShopItem& item) {
    const auto packs = game.shop.bank.GetBankItems();
    const auto pack = std::ranges::find(packs, item.Id, &BankItem::ShopItemId);
    // The ViewId has to match as well, so the same shop item ordered from a different view does
    // not count as bought with the ticket.
    if (!isInUse || pack == packs.end() || pack->ViewId != item.ViewId) return;
    const std::string& productId = game.shop.store.GetStoreItem(item.Id)->ProductId;
    // Two orders of one product give two entries. OnFailed erases one of them, so the other order
    // still counts.
    save.PrePurchaseIds.push_back(productId);
    MarkForSaving();
}

/// Forgets an order that has failed. If the shop still knows the order, the purchase may succeed later and must bring
/// the multiplied coins.
void GoldenTicketFeatureController::OnFailed(const std::string& productId) {
    const auto ordered = std::ranges::find(save.PrePurchaseIds, productId);
    auto& shop = game.storage.GetOrCreateItem<ShopStorage>();
    if (ordered == save.PrePurchaseIds.end() || shop.FindOrder(productId, "") != shop.Orders.end()) return;
    save.PrePurchaseIds.erase(ordered);
    MarkForSaving();
}

void GoldenTicketFeatureController::OnDelivered(const ShopItem& item, bool isLate) {
    const StoreItem* product = game.shop.store.GetStoreItem(item.Id);
    // An order that arrives after the ticket has expired doesn't use it up, and after the first
    // matching delivery later ones are ignored.
    if (!IsEnabled() || !product || TimeLeft() <= TimeSpan() || save.IsPurchaseMade) return;
    if (std::ranges::count(save.PrePurchaseIds, product->ProductId)) {
        // Ends the sale, but isInUse stays set until the next Update, so HardCurrencyMultiplier
        // still answers for this product in the meantime.
        save.IsPurchaseMade = true;
        save.PostPurchaseId = product->ProductId;
        MarkForSaving();
        SendAnalytics("offer_golden_ticket_purchase", {{"product_id", product->ProductId}});
    } else if (isLate && !save.IsTicketScratched && !save.IsTicketActivatied) {
        // Reached only for a product that was not ordered with this ticket. A scratched ticket is
        // kept, since the player already knows its value.
        ExchangeTicket();
    }
}

/// Replaces an unscratched ticket after a purchase that was delivered late: the player may belong to another segment
/// now, which has another ticket or none.
void GoldenTicketFeatureController::ExchangeTicket() {
    // Ends the old ticket first. If IssueTicket then finds no segment or no time, it changes
    // nothing, IsSaleActive is false, and an open window is hidden instead of filled again.
    save.EndTime = game.now();
    MarkForSaving();
    IssueTicket(true);
    auto* window = game.ui.FindActiveFrame<GoldenTicketWindow>("GoldenTicketWindow");
    if (window) {
        if (IsSaleActive())
            Fill(*window);
        else
            game.ui.HideActiveFrame(*window);
    }
    RefreshWidget();
}

// --- the bank

float GoldenTicketFeatureController::HardCurrencyMultiplier(const std::string& productId, bool isByDefault) const {
    const Segment* segment = TicketSegment();
    const bool isOrdered = isByDefault || std::ranges::count(save.PrePurchaseIds, productId);
    const bool isExcluded = std::ranges::count(config.excludedShopItems, productId);
    // 0 means that the ticket adds nothing. isByDefault replaces the search among started orders,
    // but an excluded product gets 0 even then.
    return segment && isInUse && isOrdered && !isExcluded ? segment->Multiplier : 0;
}

void GoldenTicketFeatureController::OnSetupBankScreenItems(BankScreen& bank) {
    const Segment* segment = TicketSegment();
    const auto original = App().content.Load<Engine::SceneObject>("features/goldenticket/BankTimer");
    if (!isInUse || !segment || !original) return;
    const auto texts =
        bank.AddSpecialItem("GoldenTicketBankTimer", *original, BankScreen::JustAboveThePacks).GetAllBelow<LiveText>();
    // The object must hold exactly two live texts in this order: the tooltip, then the timer.
    if (texts.size() != 2) return;
    // For a multiplier of 1.5, PercentText gives "+50%", and substr(1) drops the plus sign to
    // leave "50%".
    const std::string percent =
        Base::Format("<color=#FFF000FF>{0}</color>", PercentText(segment->Multiplier).substr(1));
    texts[0]->Show(Base::Format(Engine::Translate("golden_ticket.bank_tooltip"), percent));
    texts[1]->Show([timer = Timer()] { return GetTimeString(timer(), {.forceShowSeconds = true}); });
}

void GoldenTicketFeatureController::ShowBank(bool fromWidget) const {
    if (!fromWidget) return game.bank.ShowPacksInTab();
    game.bank.RefreshItems(true);
    game.bank.ShowBankTab();
}

// --- at home

void GoldenTicketFeatureController::EnterMeta(GameState) {
    RenewTicketIfDue();
    RefreshWidget();
}

void GoldenTicketFeatureController::RefreshWidget() {
    const bool isVisible = IsSaleActive() && save.IsTicketScratched;
    const auto time = [timer = Timer()] { return GetTimeString(timer()); };
    // When Show returns false, the code stops before it reaches into the button's object.
    if (!button.Show(isVisible ? EventButton::Look::Counting : EventButton::Look::Hidden, time)) return;
    const auto* percent = button->Object().FindDescendant("Percent");
    if (const Segment* segment = TicketSegment(); segment && percent)
        percent->Get<Engine::Text>()->SetText(PercentText(segment->Multiplier));
}

/// Opens the bank, or the ticket again while a tutorial blocks the bank.
void GoldenTicketFeatureController::WidgetClicked() {
    // A ticket that was scratched but not used opens its window again. Open is called directly, so
    // this doesn't count as another presentation in InstanceId.
    if (save.IsTicketActivatied && !game.ui.UiInput->IsLockSwipes())
        ShowBank(true);
    else
        Open();
}

void GoldenTicketFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    Engine::Log::Message(Base::Format("Start {0} {1}", FeatureName(), GetPriority()));
    // done is called on this path too, because the show chain waits for an answer even when there
    // is nothing to show.
    if (!IsNeedLockInputBeforeShowChain() || game.ui.FindActiveFrame("GoldenTicketWindow")) return done(Shown::Nothing);
    PresentTicket(std::move(done));
}

void GoldenTicketFeatureController::PresentTicket(Engine::Completion<Shown> done) {
    // Raised before the analytics call, which builds its id from it. Later activation and purchase
    // events carry the number of the latest presentation.
    ++save.InstanceId;
    MarkForSaving();
    SendAnalytics("offer_golden_ticket_start");
    Open(std::move(done));
}

void GoldenTicketFeatureController::Fill(GoldenTicketWindow& window) {
    const Segment* segment = TicketSegment();
    // Without a segment the multiplier 1 is shown as "+0%".
    window.Show(segment ? segment->Multiplier : 1, save.IsTicketScratched,
                config.isTutorialEnabled && !save.IsTutorialShowed, Timer());
}

void GoldenTicketFeatureController::Open(Engine::Completion<Shown> done) {
    showing.Start([this, done] { return ShowWindow(done); });
}

/// Shows the ticket. If the player uses it, the show chain goes on when they have come back from the bank.
Engine::Routine GoldenTicketFeatureController::ShowWindow(Engine::Completion<Shown> done) {
    const auto fill = [this](GoldenTicketWindow& window, auto accept) {
        Fill(window);
        // From now on Begin activates the ticket in the next session, even if the player closes
        // this window without scratching.
        save.IsTicketWindowShowed = true;
        MarkForSaving();
        Base::Connections windowEvents;
        windowEvents += window.OnScratchStarted.Subscribe([this] {
            // The tutorial counts as seen when scratching starts, so a player who closes the
            // window earlier gets it again.
            save.IsTutorialShowed = true;
            MarkForSaving();
        });
        windowEvents += window.OnScratched.Subscribe([this] { MarkScratched(); });
        windowEvents += window.OnUseClicked.Subscribe([this, accept] {
            // Opens the bank before accept lets the routine go on. In the other order the wait
            // below could still find the home screen and end at once.
            UseTicket();
            accept();
        });
        return windowEvents;
    };
    if (co_await AskWindow<GoldenTicketWindow>("GoldenTicketWindow", fill)) {
        co_await Engine::Until([this] {
            const BaseFrame* shownTab = game.ui.Tabs->Served();
            return shownTab && shownTab->Type() == "MetaScreen";
        });
        co_await Engine::RealSeconds(0.5);
    }
    done(Shown::Something);
}

void GoldenTicketFeatureController::RegisterPushNotifications() {
    if (!isInUse) return;
    // With an end at 20:00 the reminders fall at 08:00 and 19:30. Registered at 10:00, the first
    // is already past and is left out.
    for (const auto& [texts, before] : {std::pair(&config.pushNotifications.DayEvent, TimeSpan::FromHours(12)),
                                        {&config.pushNotifications.FastEvent, TimeSpan::FromMinutes(30)}})
        if (const DateTime fire = save.EndTime - before; fire >= game.now())
            game.notifications.RegisterTerms(texts->NotificationKey, texts->TitleKey, texts->TextKey, fire,
                                             save.EndTime);
}

void GoldenTicketFeatureController::SendAnalytics(const std::string& event,
                                                  std::vector<std::pair<const char*, Engine::Json>> values) const {
    const std::string id =
        Base::Format("golden_ticket_{0}_{1}", save.InstanceId, game.storage.GetOrCreateItem<CommonStorage>().UserId);
    // The id goes to the front of a list that was passed by value, so the caller's own list stays
    // unchanged.
    values.emplace(values.begin(), "goldenticket_id", id);
    ReportEvent(event, values);
}

} // namespace Dodi
