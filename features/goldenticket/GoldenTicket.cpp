#include "features/goldenticket/GoldenTicket.h"

#include "app/shop/Segments.h"
#include "app/storage/CommonStorage.h"
#include "engine/text/Languages.h"
#include "features/common/EventWidget.h"
#include "features/offers/OfferEvents.h"
#include "meta/home/Home.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

void GoldenTicketSegment::Describe(Base::Fields& f) {
    f("Id", Id)("Priority", Priority)("Condition", Condition)("Multiplier", Multiplier)("PayerState", PayerState);
}

void GoldenTicketEnableRemoteConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f.Remote("showPriority", showPriority);
    f.Remote("durationMinutes", durationMinutes);
    f.Remote("startPayerEventConfigs", startPayerEventConfigs);
    f.Remote("startNonPayerEventConfigs", startNonPayerEventConfigs);
    f.Remote("segmentationInfos", segmentationInfos);
    f.Remote("isTutorialEnabled", isTutorialEnabled);
    f.Remote("excludedShopItems", excludedShopItems);
}

void GoldenTicketStateStorage::Describe(Base::Fields& f) {
    f("InstanceId", InstanceId)("EndTime", EndTime)("IsTicketScratched", IsTicketScratched);
    f("IsTicketActivatied", IsTicketActivatied)("IsTutorialShowed", IsTutorialShowed);
    f("IsTicketWindowShowed", IsTicketWindowShowed)("IsPurchaseMade", IsPurchaseMade)("SegmentId", SegmentId);
}

GoldenTicketFeatureController::GoldenTicketFeatureController(MainManager& game,
                                                             const GoldenTicketEnableRemoteConfig& config)
    : GameFeature("GoldenTicketFeatureController", game, config) {
    events += game.shop.purchases.OnDelivering.Subscribe([this](const ShopItem& item, bool) { Delivered(item); });
}

// --- the ticket

const GoldenTicketSegment* GoldenTicketFeatureController::OwnSegment() const {
    const auto found = std::ranges::find(config.segmentationInfos, save.SegmentId, &Segment::Id);
    return found == config.segmentationInfos.end() ? nullptr : &*found;
}

const GoldenTicketSegment* GoldenTicketFeatureController::ChooseSegment() const {
    return Dodi::ChooseSegment(config.segmentationInfos, [this](auto& one) { return Holds(one.Condition); });
}

/// One that the player has seen in an earlier session is his, scratched or not.
void GoldenTicketFeatureController::Begin() {
    if (save.IsTicketWindowShowed && TimeLeft() > TimeSpan()) {
        save.IsTicketScratched = save.IsTicketActivatied = true;
        MarkForSaving();
    }
}

std::function<TimeSpan()> GoldenTicketFeatureController::Timer() const {
    return [this, there = std::weak_ptr(isThere)] { return there.expired() ? TimeSpan() : TimeLeft(); };
}

/// There is a new one when the last one is over, while its event lasts.
void GoldenTicketFeatureController::IssueTicket() {
    if (TimeLeft() > TimeSpan()) return;
    const Segment* segment = ChooseSegment();
    if (!segment) return;
    const bool isPayer = segment->PayerState == Segment::Payer::Payer;
    const EventWindow window =
        GetStartEventTimeInfo(isPayer ? config.startPayerEventConfigs : config.startNonPayerEventConfigs, game.now());
    const DateTime end = window.Start + TimeSpan::FromMinutes(config.durationMinutes);
    if (!window.CanBeStarted(game.now()) || end <= game.now()) return;
    save.EndTime = end;
    save.SegmentId = segment->Id;
    save.IsTicketScratched = save.IsTicketActivatied = save.IsTicketWindowShowed = save.IsPurchaseMade = false;
    ++save.InstanceId;
    MarkForSaving();
    TellOfTicket("offer_golden_ticket_start");
}

void GoldenTicketFeatureController::Scratched() {
    save.IsTicketScratched = true;
    MarkForSaving();
    RefreshWidget();
}

void GoldenTicketFeatureController::Use() {
    if (!std::exchange(save.IsTicketActivatied, true)) TellOfTicket("offer_golden_ticket_activation");
    MarkForSaving();
    SetInUse(true);
    ShowBank();
    turn(Shown::EndsTheChain);
}

void GoldenTicketFeatureController::SetInUse(bool isNowInUse) {
    if (std::exchange(isInUse, isNowInUse) == isNowInUse) return;
    isInUse ? game.shop.bank.AddMiddleware(*this) : game.shop.bank.RemoveMiddleware(*this);
    RefreshWidget();
}

void GoldenTicketFeatureController::Update() {
    SetInUse(IsSaleActive() && save.IsTicketScratched && save.IsTicketActivatied);
}

/// It is good for one pack of the bank.
void GoldenTicketFeatureController::Delivered(const ShopItem& item) {
    if (!isInUse) return;
    const auto packs = game.shop.bank.GetBankItems();
    const auto pack = std::ranges::find(packs, item.Id, &BankItem::ShopItemId);
    if (pack == packs.end() || pack->ViewId != item.ViewId || game.shop.bank.MultiplierOf(item.Id) <= 1) return;
    save.IsPurchaseMade = true;
    MarkForSaving();
    TellOfTicket("offer_golden_ticket_purchase", {{"product_id", item.Id}});
}

// --- the bank

float GoldenTicketFeatureController::HardCurrencyMultiplier(const std::string& productId, bool) const {
    const Segment* segment = OwnSegment();
    return segment && isInUse && !std::ranges::count(config.excludedShopItems, productId) ? segment->Multiplier : 0;
}

void GoldenTicketFeatureController::OnSetupBankScreenItems(BankScreen& bank) {
    const Segment* segment = OwnSegment();
    const auto original = App().content.Load<Engine::SceneObject>("features/goldenticket/BankTimer");
    if (!isInUse || !segment || !original) return;
    const auto texts = bank.AddSpecialItem(*original, -100).GetAllBelow<LiveText>();
    if (texts.size() != 2) return;
    texts[0]->Show(
        Base::Format(App().languages.GetLocalizedText("golden_ticket.bank_tooltip"), PercentText(segment->Multiplier)));
    texts[1]->Show([timer = Timer()] { return GetTimeString(timer()); });
}

void GoldenTicketFeatureController::ShowBank() { game.bank.ShowPacksInTab(); }

// --- at home

void GoldenTicketFeatureController::EnterMeta(GameState) {
    IssueTicket();
    RefreshWidget();
}

void GoldenTicketFeatureController::RefreshWidget() {
    const bool isWanted = IsSaleActive() && save.IsTicketScratched;
    MetaScreen* screen = game.CurrentHome ? game.CurrentHome->Screen() : nullptr;
    if (!widget && screen && isWanted)
        if (const auto original = App().content.Load<EventWidget>("features/goldenticket/GoldenTicketWidget")) {
            widget = &screen->AddEventWidget(*original, false);
            widgetEvents.Clear();
            widgetEvents += widget->Clicked.Subscribe([this] { save.IsTicketActivatied ? ShowBank() : ShowWindow(); });
        }
    if (!widget) return;
    widget->Object().SetActive(isWanted);
    if (!isWanted) return;
    widget->State().Show([timer = Timer()] { return GetTimeString(timer()); });
    const auto* percent = widget->Object().FindDescendant("Percent");
    if (const Segment* segment = OwnSegment(); segment && percent)
        percent->Get<Engine::Text>()->SetText(PercentText(segment->Multiplier));
}

void GoldenTicketFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    if (!IsSaleActive() || save.IsTicketScratched || save.IsTicketActivatied) return done(Shown::Nothing);
    turn = std::move(done);
    ShowWindow();
}

void GoldenTicketFeatureController::ShowWindow() {
    game.ui.Windows->Show("GoldenTicketWindow", [this](BaseFrame* frame) {
        auto* window = dynamic_cast<GoldenTicketWindow*>(frame);
        const Segment* segment = OwnSegment();
        if (!window) return turn(Shown::Nothing);
        window->Show(segment ? segment->Multiplier : 1, save.IsTicketScratched,
                     config.isTutorialEnabled && !save.IsTutorialShowed, Timer());
        save.IsTicketWindowShowed = true;
        MarkForSaving();
        windowEvents.Clear();
        windowEvents += window->OnScratchStarted.Subscribe([this] { save.IsTutorialShowed = true; });
        windowEvents += window->OnScratched.Subscribe([this] { Scratched(); });
        windowEvents += window->OnUseClicked.Subscribe([this] { Use(); });
        windowEvents += window->OnHidden.Subscribe([this] { turn(Shown::Something); });
    });
}

void GoldenTicketFeatureController::RegisterPushNotifications() {
    if (!isInUse) return;
    const std::pair<const char*, TimeSpan> pushes[] = {{"golden_ticket.push.day", TimeSpan::FromHours(12)},
                                                       {"golden_ticket.push.fast", TimeSpan::FromMinutes(30)}};
    for (const auto& [id, before] : pushes)
        if (const DateTime fire = save.EndTime - before; fire >= game.now())
            game.notifications.RegisterTerms(id, std::string(id) + ".title", std::string(id) + ".text",
                                             fire.As(Base::DateKind::Utc).ToLocal());
}

void GoldenTicketFeatureController::TellOfTicket(const std::string& event,
                                                 std::vector<Engine::Json::Member> values) const {
    values.push_back({"goldenticket_id", Base::Format("golden_ticket_{0}_{1}", save.InstanceId,
                                                      game.storage.GetOrCreateItem<CommonStorage>().UserId)});
    TellOfOffer(game, event, values);
}

} // namespace Dodi
