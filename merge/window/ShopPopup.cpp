#include "merge/window/ShopPopup.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace MergeGame {

namespace {

std::string Translate(const std::string& term) { return Engine::App().languages.GetLocalizedText(term); }

/// The store takes its time to tell prices.
void ShowPrice(Engine::Text& text, Engine::Button& button, const std::string& price) {
    text.SetText(price.empty() ? "..." : price);
    button.SetInteractable(!price.empty());
}

} // namespace

// --- the special offer

void SpecialOffer::Describe(Base::Fields& f) {
    f("energyText", energyText)("coinsText", coinsText)("discountText", discountText)("priceText", priceText);
    f("timerText", timerText)("buyButton", buyButton);
}

void SpecialOffer::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
}

void SpecialOffer::Show(int energy, int coins, int discount, const std::string& newPrice) {
    energyText->SetText(std::to_string(energy));
    coinsText->SetText(std::to_string(coins));
    discountText->SetText(Base::Format("{0}%", discount));
    ShowPrice(*priceText, *buyButton, newPrice);
}

void SpecialOffer::Show(const MergeController& game) {
    const IPurchaser& purchaser = game.Purchaser();
    const OfferInfo* const offer = purchaser.MergeOfferState();
    Object().SetActive(offer != nullptr);
    if (!offer) return;
    Show(offer->energyCount, offer->coinsCount, offer->discount, purchaser.TryGetPrice(offer->storeId));
    SetTimeLeft(offer->endTime - game.Board().Now());
}

void SpecialOffer::SetTimeLeft(Base::TimeSpan left) {
    timerText->SetText(Dodi::GetTimeString(left));
    if (left <= Base::TimeSpan()) buyButton->SetInteractable(false);
}

void PassOffer::Describe(Base::Fields& f) {
    f("extraCapEnergyText", extraCapEnergyText)("bonusEnergyText", bonusEnergyText)("buyButton", buyButton);
}

void PassOffer::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
}

void PassOffer::Show(const IMergeHost& host) {
    const auto premium = host.PremiumOffer();
    Object().SetActive(premium.has_value());
    if (!premium) return;
    extraCapEnergyText->SetText(Base::Format("+{0}", premium->MaxEnergy));
    bonusEnergyText->SetText(std::to_string(premium->Energy));
}

// --- big bundles

void BigBundle::Describe(Base::Fields& f) {
    f("nameText", nameText)("priceText", priceText)("buyButton", buyButton);
    f("itemsRoot", itemsRoot)("itemTemplate", itemTemplate);
    f("energyPicture", energyPicture)("coinsPicture", coinsPicture);
}

void BigBundle::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
}

void BigBundle::Add(std::shared_ptr<Engine::Sprite> picture, int count, std::optional<KnownObjectInfo> info) {
    if (count < 1) return;
    Engine::SceneObject& added = Engine::Copy(*itemTemplate, itemsRoot.Get());
    added.GetBelow<Engine::Image>()->SetSprite(std::move(picture));
    added.GetBelow<Engine::Text>()->SetText(Base::Format("x{0}", count));
    if (info) clicks += added.Get<Engine::Button>()->Clicked.Subscribe([this, info] { InfoPressed.Raise(*info); });
}

void BigBundle::Show(const MainConfig& config, const BigBankBundle& bundle, const std::string& newPrice) {
    nameText->SetText(Translate(bundle.bundleLocalizationKey));
    ShowPrice(*priceText, *buyButton, newPrice);
    clicks.Clear();
    while (itemsRoot->ChildCount() > 0) itemsRoot->Child(0).DestroyNow();
    for (auto& [type, stage, count] : bundle.objectBundleItems)
        Add(IconOf(config, type, stage), count, KnownObjectInfo{type, stage});
    Add(energyPicture, bundle.energyCount, {});
    Add(coinsPicture, bundle.hardCurrencyCount, {});
}

// --- small ones

void SmallBundle::Describe(Base::Fields& f) {
    f("icon", icon)("inTarget", inTarget)("outOfStock", outOfStock)("remainingText", remainingText);
    f("outOfStockText", outOfStockText)("priceText", priceText)("buyButton", buyButton)("infoButton", infoButton);
}

void SmallBundle::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
    connections += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
}

void SmallBundle::Show(const MergeController& game, const SmallBankBundle& bundle) {
    const auto& [type, stage] = bundle.objectBundleItems;
    const int remaining = game.Bank().AvailableHardBundleCount(bundle.id);
    icon->SetSprite(IconOf(game.Board().Config, type, stage));
    inTarget->SetActive(remaining > 0 && game.Quests().IsQuestTarget(type, stage));
    outOfStock->SetActive(remaining == 0);
    outOfStockText->SetText(Translate(bundle.outOfStockTextKey));
    remainingText->Object().SetActive(remaining > 0);
    remainingText->SetText(Base::Format("{0} {1}", Translate(bundle.remainingTextKey), remaining));
    priceText->SetText(std::to_string(game.Bank().PriceInHardCurrencyFor(bundle.id)));
    buyButton->Object().SetActive(remaining > 0);
}

void SmallBundle::PlayActivation() { Engine::PunchScale(icon->Object(), {0.25f, 0.25f, 0}, 0.4f, 4); }

// --- the shop

void ShopPopup::Describe(Base::Fields& f) {
    MergePopup::Describe(f);
    f("coinsBar", coinsBar)("specialOffer", specialOffer)("passOffer", passOffer)("bigBundlesRoot", bigBundlesRoot);
    f("smallBundlesRoot", smallBundlesRoot)("cannotReset", cannotReset);
    f("bigBundle", bigBundle)("smallBundle", smallBundle)("smallTimer", smallTimer);
    f("resetPrice", resetPrice)("resetButton", resetButton);
}

void ShopPopup::OnInitialize() {
    MergePopup::OnInitialize();
    connections += resetButton->Clicked.Subscribe([this] { Reset(); });
    connections += coinsBar->Pressed.Subscribe([this] { BankRequested.Raise(); });
    connections += specialOffer->BuyPressed.Subscribe([this] {
        if (game && game->GameStarted()) game->SpecialOffer().TryBuy();
    });
    connections += passOffer->BuyPressed.Subscribe([this] {
        Close();
        PremiumRequested.Raise();
    });
}

void ShopPopup::Show(MergeController& newGame) {
    game = &newGame;
    cannotReset->SetActive(false);
    shownBigIds = "?";
    ShowSmallBundles();
    Refresh();
    news = {};
    news += game->Bank().OnSmallPurchasesRefresh.Subscribe([this] { ShowSmallBundles(); });
    game->Board().Happened.Raise(EventType::ShopOpened, nullptr);
}

void ShopPopup::OnHide() {
    news = {};
    if (game && game->GameStarted()) game->Bank().UserSawOffers();
}

void ShopPopup::Update() {
    untilRefresh -= Engine::App().clock.Delta();
    if (untilRefresh <= 0 && game && game->GameStarted()) Refresh();
}

/// Once a second: times, and prices that have become known.
void ShopPopup::Refresh() {
    untilRefresh = 1;
    coinsBar->SetValue(game->Board().Coins.Amount());
    smallTimer->SetText(Dodi::GetTimeString(Base::TimeSpan::FromSeconds(game->Bank().TimeToUpdateSmallSeconds()),
                                            {.forceShowMinutes = true}));
    resetPrice->SetText(std::to_string(game->Board().Config.Bank->SmallBankResetPrice));
    specialOffer->Show(*game);
    passOffer->Show(game->Board().Host);
    ShowBigBundles();
}

void ShopPopup::ShowBigBundles() {
    const auto bundles = game->Bank().ActiveBigBundles();
    std::string ids;
    for (const BigBankBundle* bundle : bundles) ids += bundle->id + game->Purchaser().TryGetPrice(bundle->id);
    if (std::exchange(shownBigIds, ids) == ids) return;
    bigClicks.Clear();
    for (auto& view : std::exchange(bigBundles, {}))
        if (view) view->Object().DestroyNow();
    for (const BigBankBundle* bundle : bundles) {
        BigBundle& view = Engine::Copy(*bigBundle, bigBundlesRoot.Get());
        view.Show(game->Board().Config, *bundle, game->Purchaser().TryGetPrice(bundle->id));
        bigClicks += view.BuyPressed.Subscribe([this, id = bundle->id] { game->Bank().TryBuyInApp(id); });
        bigClicks += view.InfoPressed.Subscribe([this](const KnownObjectInfo& info) { InfoRequested.Raise(info); });
        bigBundles.emplace_back(&view);
    }
}

void ShopPopup::ShowSmallBundles() {
    const auto bundles = game->Bank().SmallItems();
    const bool areSame = bundles.size() == smallBundles.size() &&
                         std::ranges::all_of(bundles, [&](auto* bundle) { return smallBundles.contains(bundle->id); });
    if (!areSame) {
        clicks.Clear();
        smallBundles.clear();
        while (smallBundlesRoot->ChildCount() > 0) smallBundlesRoot->Child(0).DestroyNow();
        float delay = 0;
        for (const SmallBankBundle* bundle : bundles) {
            SmallBundle& view = Engine::Copy(*smallBundle, smallBundlesRoot.Get());
            const auto& [type, stage] = bundle->objectBundleItems;
            clicks += view.BuyPressed.Subscribe([this, id = bundle->id] { Buy(id); });
            clicks +=
                view.InfoPressed.Subscribe([this, info = KnownObjectInfo{type, stage}] { InfoRequested.Raise(info); });
            smallBundles[bundle->id] = &view;
            view.Object().SetLocalScale({0, 0, 1});
            Engine::ScaleTo(view.Object(), Base::Vector3::One, 0.25f).SetEase(Engine::Ease::OutBack).SetDelay(delay);
            delay += 0.1f;
        }
    }
    for (const SmallBankBundle* bundle : bundles) smallBundles[bundle->id]->Show(*game, *bundle);
}

void ShopPopup::Buy(const std::string& id) {
    if (!game->Bank().TryBuyHardCurrency(id)) return BankRequested.Raise();
    if (const auto& view = smallBundles[id]) view->PlayActivation();
    coinsBar->SetValue(game->Board().Coins.Amount());
    game->Board().Happened.Raise(EventType::Item_purchased, nullptr);
}

void ShopPopup::Reset() {
    if (!game->Bank().IsShopRefreshAvailable()) {
        cannotReset->SetActive(true);
        Engine::CallAfter(1.5f, *this, [this] { cannotReset->SetActive(false); });
        return;
    }
    if (!game->Bank().ResetSmallBundles()) return BankRequested.Raise();
    game->Bank().FillSmallBundles();
}

} // namespace MergeGame
