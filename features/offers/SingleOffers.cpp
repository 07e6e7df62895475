/*
 * Sells one offer at a time in several placements, and keeps the state of its run in `save`, so
 * that it outlasts a restart. The base controller holds the running offer, its items, its window
 * and the purchase; the derived one picks the offer from its config, names the run and reports it.
 * UpdateStates() chooses the offer and may start a run, placements ask IsOffered(), and Buy()
 * leads to the shop. The shop answers through events: OnOrdered() notes the run and OnDelivered()
 * marks it as bought. TimeLeft() and AddToBank() read `running` unchecked, so callers have to
 * check it first.
 */
#include "features/offers/SingleOffers.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/time/Clock.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/screens/EventWidgets.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankWindowController.h"
#include "ui/shop/SingleOfferViews.h"
#include "ui/states/GameStateManager.h"
#include "ui/windows/MessageWindow.h"

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;
using enum OfferPlacementTypes;

SingleOfferController::SingleOfferController(std::string_view className, MainManager& game,
                                             const ControllerConfig& config, SingleOfferState& save)
    : GameFeature(className, game, config, save) {
    events += game.shop.purchases.OnOrdering.Subscribe([this](const ShopItem& item) { OnOrdered(item); });
    events += game.shop.purchases.OnDelivering.Subscribe(
        [this](const ShopItem& item, bool isLate) { OnDelivered(item, isLate); });
    // Lets the shop look up products by their id through FindItem(), even while no offer is
    // running.
    events += game.shop.purchases.AddSeller(FeatureName(), [this](const std::string& id) { return FindItem(id); });
}

// Only takes away what is shown. `save` stays as it is, so that the run can be taken up again.
void SingleOfferController::End() {
    windowRoutine.Stop();
    Withdraw();
}

/// Other offers use the same main window. It is only closed if this offer has opened it.
std::vector<std::string> SingleOfferController::Windows() const {
    std::vector<std::string> windows{"SingleOfferPurchaseWindow"};
    if (windowRoutine.IsRunning()) windows.push_back(FrameType());
    return windows;
}

// --- current offer

void SingleOfferController::SetRunningOffer(const SingleOffer* offer) {
    running.reset();
    if (offer) running.emplace(*offer, game.shop.conditions, save, [this] { MarkForSaving(); });
    // An offer without a segment for the player counts as no offer, and its items go. Other
    // methods rely on this: they check only `running` and then dereference Segment().
    if (Segment()) return;
    running.reset();
    RemoveItems();
}

// Clears what the former run left behind. OrderedOfferId must go because OnDelivered() compares it
// with the current run, and IsMainWindowShowed because Show() opens the window once for each run.
void SingleOfferController::StartRun(const std::string& id, DateTime end) {
    save.OfferId = id;
    save.EndTime = end;
    save.OrderedOfferId.clear();
    save.IsSingleOfferStarted = true;
    save.IsSingleOfferPurchased = save.IsSingleOfferCompleted = save.IsMainWindowShowed = false;
    MarkForSaving();
}

void SingleOfferController::MoveEnd(DateTime end) {
    // std::exchange returns the former end, so that repeated calls with the same end don't cause
    // saving.
    if (std::exchange(save.EndTime, end) != end) MarkForSaving();
}

// Leaves OfferId alone: as long as it matches, UpdateStates() doesn't start the same run again.
// Callers that want another id set or clear it themselves. The segment is forgotten, so that the
// next run can get a new one.
void SingleOfferController::EndRun() {
    save.IsSingleOfferStarted = save.IsSingleOfferPurchased = false;
    save.IsSingleOfferCompleted = true;
    save.CurrentSegmentId.clear();
    MarkForSaving();
}

TimeSpan SingleOfferController::TimeLeft() const {
    // Offers without a duration never run out. Otherwise the result becomes negative once the end
    // has passed.
    return running->Config.OfferDateConfig.HasDuration ? save.EndTime - game.now() : TimeSpan::Max;
}

bool SingleOfferController::IsOffered(OfferPlacementTypes placement) const {
    // The order matters: `running` has to be checked before its config and TimeLeft() are used.
    return running && Has(running->Config.PlacementTypes, placement) && IsNeedToBeActive() &&
           !save.IsSingleOfferPurchased && TimeLeft() > TimeSpan();
}

/// An offer whose time is over can still be bought while its window is open.
void SingleOfferController::Update() {
    // `running` comes first, so that no turn is used up while there is no offer.
    if (!running || !updates.TakeTurn(game.now())) return;
    const TimeSpan remaining = TimeLeft();
    for (const auto& item : items)
        if (item) item->SetTimer(remaining);
    if (windowItem) windowItem->SetTimer(remaining);
    // A running purchase holds the offer too; otherwise it could vanish between the press and the
    // answer of the shop.
    if (remaining > TimeSpan() || purchaseRoutine.IsRunning() || (windowItem && windowItem->IsLive())) return;
    // A run that `save` already counts as completed is only dropped, since CompleteOffer() would
    // end and report it. Either way the items still have to be withdrawn.
    if (save.IsSingleOfferCompleted)
        running.reset();
    else
        CompleteOffer();
    Withdraw();
}

// --- placements

void SingleOfferController::AddItem(SingleOfferItem& item, std::function<void()> onPressed) {
    item.SetData(*running, game.shop.store);
    item.SetTimer(TimeLeft());
    item.OnBuyPressed = Base::Signal<>(); // only the last caller sells the offer
    // Release() lets the subscription last as long as the signal, as nobody keeps the returned
    // connection.
    item.OnBuyPressed.Subscribe(std::move(onPressed)).Release();
    // Items that were destroyed together with their window leave empty references, which would
    // pile up with each window that is opened.
    std::erase_if(items, [](auto& existing) { return !existing; });
    items.emplace_back(&item);
}

void SingleOfferController::AddItem(OfferPlacementTypes type, Engine::SceneObject& parent) {
    if (!IsOffered(type)) return;
    const auto original = App().content.Load<SingleOfferItem>(Template(type));
    if (!original) return;
    // As windowItem, the copy also keeps an offer on sale whose time runs out while the copy is
    // live, see Update().
    windowItem = &Engine::Copy(*original, &parent);
    AddItem(*windowItem, [this] { Buy(); });
}

std::string SingleOfferController::Template(OfferPlacementTypes placement) const {
    return placement == Bank ? "shop/SingleOfferBankItem" : "shop/SingleOfferItem";
}

void SingleOfferController::RemoveItems() {
    // The widget belongs to a container of the home screen, so its own controller disposes of it.
    // The loop skips items that are gone already.
    if (widget) widget->Object().Get<EventWidgetController>()->Dispose();
    for (const auto& item : std::exchange(items, {}))
        if (item) item->Object().Destroy();
}

void SingleOfferController::Withdraw() {
    // Has to be read before RemoveItems(), which destroys the item in the bank.
    const bool wasInBank(bankItem); // the bank then returns to its short list
    RemoveItems();
    game.bank.RefreshItems(wasInBank ? std::optional(false) : std::nullopt);
}

void SingleOfferController::OnLivesWindowShown(Engine::SceneObject& parent) { AddItem(LivesWindow, parent); }

void SingleOfferController::SetActivatePremiumItem(Engine::SceneObject& parent) { AddItem(OutOfMoves, parent); }

void SingleOfferController::OnSetupBankScreenItems(BankScreen& bank) {
    if (IsOffered(Bank)) AddToBank(bank);
}

void SingleOfferController::AddToBank(BankScreen& bank) {
    const auto original = App().content.Load<SingleOfferItem>(Template(Bank));
    if (!original) return;
    // The name of the offer is part of the id: with NameKey "abc" it is "IBankItemControlabc".
    const std::string id = "IBankItemControl" + running->Config.NameKey;
    bankItem = bank.AddSpecialItem(id, original->Object(), BankItemOrder()).Get<SingleOfferItem>();
    AddItem(*bankItem, [this] { Buy(); });
}

/// The bank was filled just before. It is only refreshed if the offer has changed.
void SingleOfferController::EnterMeta(GameState) {
    // Null stands for an offer that isn't on sale in the bank. Comparing the segments also notices
    // a change from one segment to another, which a plain yes or no would miss.
    const auto sold = [this] { return IsOffered(Bank) ? Segment() : nullptr; };
    const SingleOfferSegment* const previousSegment = sold();
    UpdateStates();
    ShowWidget();
    if (sold() != previousSegment) game.bank.RefreshItems();
}

void SingleOfferController::ShowWidget() {
    const MetaScreen* screen = HomeScreen(game);
    auto* widgets = screen ? screen->Object().Get<MetaEventWidgetContainer>() : nullptr;
    // Keeps to a single widget: as long as one exists, entering home again adds no other.
    if (widget || !widgets || !IsOffered(Widget)) return;
    widgets->AddWidgetAsync<EventWidgetController>(
        WidgetConfig(), [this](auto* controller) { widget = controller->Object().template Get<SingleOfferItem>(); },
        MetaWidgetState::Active);
    if (!widget) return;
    AddItem(*widget, [this] {
        if (game.ui.IsShown()) ShowMainWindow(); // ignores touches while the UI fades
    });
}

bool SingleOfferController::IsNeedLockInputBeforeShowChain() const {
    // True until the window was shown once in this run. After EndLastRun() IsSingleOfferStarted is
    // false, so the offer that follows doesn't open its window here.
    return IsOffered(Meta) && save.IsSingleOfferStarted && !save.IsMainWindowShowed;
}

void SingleOfferController::Show(GameState, Engine::Completion<Shown> done) {
    if (IsNeedLockInputBeforeShowChain())
        ShowMainWindow(std::move(done));
    else
        done(Shown::Nothing);
}

void SingleOfferController::ShowMainWindow(Engine::Completion<Shown> done) {
    if (!IsOffered(Meta)) return done(Shown::Nothing);
    // Windows() names the main window only while this routine runs, so the routine has to last as
    // long as the window is open.
    windowRoutine.Start([this, done]() -> Engine::Routine {
        co_await Engine::Ask<>([this](auto onClosed) {
            const auto fill = [this](SingleOfferWindow* window) {
                // The window may be filled later than it was requested, and the offer can have
                // ended by then.
                if (!window || !running) return;
                windowItem = &window->Offer();
                windowItem->SetData(*running, game.shop.store);
                windowItem->SetTimer(TimeLeft());
                window->OnBuyPressed = [this] { Buy(); };
                // Set only when the window is filled, so a window that didn't come up is still due
                // at the next Show().
                save.IsMainWindowShowed = true;
                MarkForSaving();
            };
            game.ui.Windows->Show<SingleOfferWindow>(FrameType(), ShowingQueueType::ReplaceServed, fill, onClosed);
            ReportDisplayed();
        });
        // From here on the window no longer keeps an expired offer on sale.
        windowItem = {};
        co_await purchaseRoutine; // until the player has seen the rewards
        done(Shown::Something);
    });
}

// --- the purchase

void SingleOfferController::Buy() {
    // The items in all placements share this routine, so a second press is ignored until the first
    // purchase is over, wherever it comes from.
    if (!purchaseRoutine.IsRunning()) purchaseRoutine.Start([this] { return ProcessPurchase(); });
}

Engine::Routine SingleOfferController::ProcessPurchase() {
    if (!running) co_return; // the offer has just ended
    if (!game.shop.store.IsPricesReady()) co_return MessageWindow::Open(MessageType::NoInternetConnection, {}, true);
    ShopItem item = running->CreateShopItem(*Segment());
    item.IsShownLater = ShowsRewardsAtTheEnd();
    const std::string pinata = running->Config.PinataId, segment = Segment()->Id; // the delivery may end the offer
    const auto answered = co_await Engine::Ask<PurchaseResult>([&](auto onMessageClosed) {
        const auto onAnswered = [this](PurchaseResult result) {
            // A pending payment counts as bought at once and takes the offer off sale, so that it
            // isn't paid twice; the rewards follow with the delivery. A success needs nothing
            // here, because OnDelivered() marks it.
            if (result != PurchaseResult::Pending) return;
            save.IsSingleOfferPurchased = true;
            MarkForSaving();
            Withdraw();
        };
        game.bank.Activity.Buy(
            {.item = item, .onAnswered = onAnswered, .onMessageClosed = onMessageClosed, .keepsWindow = true});
    });
    const PurchaseResult result = answered.value_or(PurchaseResult::Fail); // no answer counts as a failure
    Engine::Log::Message(
        Base::Format("SingleOfferOnPurchase {0} {1} {2}", result, game.bank.Activity.FailureReason, segment));
    // Read after the wait, because the player may be somewhere else by now than when the button
    // was pressed.
    const GameState state = game.states.State();
    const bool isInLevel = state == GameState::Match3;
    if (result != PurchaseResult::Success || isInLevel) co_return;
    if (state == GameState::Merge) { // the player stays on the merge board
        game.ui.Windows->Hide();     // the window with the offer
        game.currencies.NotifyCurrenciesUpdated();
        co_return;
    }
    // Closes all windows that would come between the purchase and the rewards.
    for (auto* layer : {game.ui.Windows.get(), game.ui.Popups.get()}) layer->HideAll();
    co_await ShowRewards(item.RewardInfos, pinata);
}

// On the merge board this is true as well, although no rewards window opens there:
// ProcessPurchase() then closes the offer and calls NotifyCurrenciesUpdated() instead.
bool SingleOfferController::ShowsRewardsAtTheEnd() const { return game.states.State() != GameState::Match3; }

// Takes its arguments by value, because a coroutine goes on after the caller's objects may be
// gone.
Engine::Routine SingleOfferController::ShowRewards(std::vector<RewardInfo> rewards, std::string pinata) {
    game.bank.RefreshTab();
    if (const BaseFrame* tab = game.ui.Tabs->Served(); tab && tab->Type() != "MetaScreen") {
        game.ui.Tabs->ShowTab("MetaScreen", true);
        // Gives the home tab a frame to appear before the rewards window opens on it.
        co_await Engine::NextFrame();
    }
    const std::string spriteName = "ui/shop/" + pinata;
    // Without a PinataId, or if its picture can't be loaded, the window gets no chest name.
    const bool isPinata = !pinata.empty() && App().content.Load<Engine::Sprite>(spriteName);
    co_await RewardsWindow::Taken(game, {.titleTerm = "rewards.title",
                                         .rewards = std::move(rewards),
                                         .chest = isPinata ? spriteName : "",
                                         .window = "SingleOfferPurchaseWindow"});
}

std::optional<ShopItem> SingleOfferController::FindItem(const std::string& shopItemId) {
    // After a restart `running` is still empty although `save` knows a started run, so the offer
    // is restored first.
    if (!running && save.IsSingleOfferStarted) UpdateStates();
    if (running && !save.IsSingleOfferPurchased && Segment()->ShopItemId == shopItemId)
        return running->CreateShopItem(*Segment());
    // The current segment was preferred above, because other segments may give other rewards for
    // the same product. Here the first match in the order of the config counts, whatever its date,
    // so that purchases from past offers still find their rewards.
    for (const SingleOffer* offer : AllOffers())
        for (const SingleOfferSegment& segment : offer->RewardsSegmentation)
            if (segment.ShopItemId == shopItemId) return ShopItem{shopItemId, segment.RewardInfos, ""};
    return {};
}

bool SingleOfferController::IsForThisOffer(const ShopItem& item) const {
    // The product id alone isn't enough, since the same product may be sold elsewhere; ViewId has
    // to match too.
    return running && item.Id == Segment()->ShopItemId && item.ViewId == running->CreateShopItem(*Segment()).ViewId;
}

void SingleOfferController::OnOrdered(const ShopItem& item) {
    if (!IsForThisOffer(item)) return;
    // Saved because the delivery may come after a restart, when only `save` can tell which run was
    // paid for.
    save.OrderedOfferId = save.OfferId;
    MarkForSaving();
}

/// Called when a purchase was delivered, maybe long after the payment. The same product may be on sale again by then.
void SingleOfferController::OnDelivered(const ShopItem& item, bool isLate) {
    if (!running && save.IsSingleOfferStarted) UpdateStates();
    if (!IsForThisOffer(item)) return;
    // A late delivery counts only for the run it was ordered in. If it was ordered in run "abc12"
    // and arrives during "abc13", the new run stays on sale.
    if (isLate && save.OrderedOfferId != save.OfferId) return;
    if (isLate && windowRoutine.IsRunning()) game.ui.HideActiveFrame(FrameType()); // it would sell the offer again
    // Has to come before Withdraw(): when the bank is refreshed, IsOffered() is already false and
    // the offer isn't added again.
    OnBought(isLate);
    Withdraw();
}

void SingleOfferController::OnBought(bool) {
    save.IsSingleOfferPurchased = true;
    MarkForSaving();
}

// --- for developers

std::vector<DeveloperCommand> SingleOfferController::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{
        {"End", [this] { ResetOffer(); }},
        {"Ends in a minute", [this] { SetEndDate_ByCheats(game.now() + TimeSpan::FromMinutes(1)); }}};
    // Each command keeps the name and not the pointer; StartOffer() looks the offer up again.
    for (const SingleOffer* offer : AllOffers())
        commands.push_back({"Start " + offer->EventName(), [this, name = offer->EventName()] { StartOffer(name); }});
    return commands;
}

void SingleOfferController::ResetOffer() {
    // CompleteOffer() needs a running offer, while EndRun() below also clears a run that exists
    // only in `save`. With an empty OfferId, the same offer can start again within the same week.
    if (running) CompleteOffer();
    save.OfferId.clear();
    EndRun();
    Withdraw();
}

// For an offer chosen by its date, the next UpdateStates() sets the end from the config again.
void SingleOfferController::SetEndDate_ByCheats(DateTime endTime) { MoveEnd(endTime); }

// --- SingleOfferFeatureController

SingleOfferFeatureController::SingleOfferFeatureController(MainManager& game, const SingleOfferFeatureConfig& config)
    : SingleOfferController("SingleOfferFeatureController", game, config,
                            game.storage.GetOrCreateItem<SingleOfferStorage>()),
      ownConfig(config) {}

void SingleOfferFeatureController::Begin() {
    for (const SingleOfferConfig& offer : ownConfig.Data.SingleOfferConfigs)
        Assets.AddSpriteAtlasRefs(offer.SpriteAtlasRefs);
}

void SingleOfferFeatureController::StartOffer(const std::string& name) {
    // Has to come first, because CompleteOffer() clears `forced`.
    ResetOffer();
    forced = Base::FindBy(ownConfig.Data.SingleOfferConfigs, name, &SingleOfferConfig::EventName);
    if (!forced) return;
    // UpdateStates() doesn't move the end of a forced offer, so the time set here is the one that
    // StartRun() gets.
    save.EndTime = game.now() + TimeSpan::FromMinutes(forced->OfferDateConfig.EventDurationMinutes);
    ForceStart();
}

/// The id of a run consists of the offer's name and the number of the week.
void SingleOfferFeatureController::UpdateStates() {
    const DateTime now = game.now();
    const SingleOfferConfig* offer = forced ? forced : ownConfig.GetConfigForDate(now);
    if (!offer) return SetRunningOffer(nullptr);
    // With NameKey "abc" in week 23 the id is "abc23". The same offer in week 24 is therefore a
    // new run.
    const std::string id = offer->NameKey + std::to_string(FeatureStartEventTimeInfo::GetIso8601WeekOfYear(now));
    if (id != save.OfferId) {
        // The id has changed. A run that is still marked as started has to be ended first;
        // otherwise only its segment is dropped, so that a new one can be chosen.
        if (save.IsSingleOfferStarted)
            EndLastRun(*offer, id);
        else
            save.CurrentSegmentId.clear();
    }
    // Comes before StartRun(), which takes over the end from `save`.
    if (!forced) MoveEnd(GetStartEventTimeInfo({&offer->OfferDateConfig, 1}, now).End());
    SetRunningOffer(offer);
    // Also stops after EndLastRun(), which has stored the new id already, so no start is reported
    // for that offer.
    if (!running || id == save.OfferId || !IsNeedToBeActive()) return;
    StartRun(id, save.EndTime);
    Report(*offer, "offer_solo_start", {{"offer_solo_segment", Segment()->Id}});
}

std::vector<const SingleOffer*> SingleOfferFeatureController::AllOffers() const {
    return PointersTo<SingleOffer>(ownConfig.Data.SingleOfferConfigs);
}

// Recognises a run by the offer's name followed by digits alone: for NameKey "abc", "abc23" fits,
// but "abcd23" and "abc" don't. Comparing only the beginning would confuse offers whose names
// start alike.
static bool IsRunOf(const SingleOfferConfig& offer, const std::string& id) {
    constexpr auto digits = "0123456789";
    const std::size_t week = offer.NameKey.size();
    return week < id.size() && id.starts_with(offer.NameKey) && id.find_first_not_of(digits, week) == id.npos;
}

/// Ends an offer whose time ran out while the game was closed. The config may not have it any more. The next offer is
/// on sale at once, but its window doesn't open by itself.
void SingleOfferFeatureController::EndLastRun(const SingleOfferConfig& next, const std::string& id) {
    const auto& configs = ownConfig.Data.SingleOfferConfigs;
    const auto lastOffer = std::ranges::find_if(configs, [this](auto& offer) { return IsRunOf(offer, save.OfferId); });
    // If the last offer has left the config, its end is reported with the values of the next one.
    Report(lastOffer == configs.end() ? next : *lastOffer, "offer_solo_finish");
    // EndRun() doesn't touch the id. Storing the new one here keeps UpdateStates() from starting
    // another run.
    save.OfferId = id;
    save.IsMainWindowShowed = false;
    EndRun();
}

std::string SingleOfferFeatureController::Template(OfferPlacementTypes placement) const {
    const auto& data = ownConfig.Data;
    const auto& link = placement == LivesWindow  ? data.LivesWindowItemPrefab
                       : placement == OutOfMoves ? data.OutOfMovesItemPrefab
                                                 : data.BankItemPrefab;
    return link ? link.Address() : SingleOfferController::Template(placement);
}

FeatureMetaWidgetConfig SingleOfferFeatureController::WidgetConfig() const {
    // Works on a copy, so that the link doesn't get into the shared settings.
    FeatureMetaWidgetConfig shared = SharedWidget;
    shared.Link = "singleoffer"; // the link always leads to this button, whatever else is on offer
    // The cast holds because UpdateStates() only sets offers that come from this controller's own
    // config.
    return WidgetOf(static_cast<const SingleOfferConfig&>(running->Config).MetaWidgetConfig, running->Config.NameKey,
                    shared);
}

// The report has to come before `running` is reset, as it reads the offer from there. Without
// `forced`, the next UpdateStates() goes by the date again.
void SingleOfferFeatureController::CompleteOffer() {
    forced = nullptr;
    Report(running->Config, "offer_solo_finish");
    EndRun();
    running.reset();
}

/// Only purchases that are paid at once are reported to analytics.
void SingleOfferFeatureController::OnBought(bool isLate) {
    SingleOfferController::OnBought(isLate);
    if (isLate) return;
    Report(running->Config, "offer_solo_reward");
    Report(running->Config, "offer_solo_finish");
}

void SingleOfferFeatureController::Report(const SingleOffer& offer, const std::string& event,
                                          std::vector<Engine::Json::Member> values) const {
    Engine::Json json = game.analytics.CommonValues();
    json.Append("offer_solo_name", offer.EventName());
    // Built from EventName() and WeekNumber, such as "abc7" for "abc" and 7. This isn't the id in
    // `save`, which uses NameKey and the week of the calendar.
    json.Append("offer_id", offer.EventName() + std::to_string(offer.WeekNumber));
    for (auto& [name, value] : values) json.Append(name, value);
    game.analytics.SendEvent(event, json);
}

} // namespace Dodi
