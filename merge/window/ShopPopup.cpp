/*
 * Builds and runs the shop window: a scrolling list of big bundles sold through the store, and
 * small bundles paid for with hard currency. Opening fills both groups of views, lays them out and
 * lets them pop in; from then on the per-frame update counts down to a refresh each second, which
 * adds, removes and relabels big bundles. Small bundles are renewed when the bank signals a
 * change. The bundle views only display data and raise signals, while the popup decides what a
 * press does and passes requests for other windows on as signals of its own. Both groups are
 * looked up by bundle id.
 */
#include "merge/window/ShopPopup.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/Effects.h"

namespace MergeGame {

namespace {

std::string TimeText(double seconds) {
    return Dodi::GetTimeString(Base::TimeSpan::FromSeconds(seconds), {.forceShowMinutes = true});
}

/// Lets a part appear that is nearly as wide as the list. If it became larger on the way, the list would cut its sides.
Engine::Tween PopInWide(Engine::SceneObject& part, float seconds) {
    return Engine::PopIn(part, seconds).SetEase(Engine::Ease::OutCubic);
}

} // namespace

// --- big bundles

void BigBundle::Describe(Base::Fields& f) {
    FIELDS(f, nameText, priceText, timerText, buyButton, itemsRoot, itemTemplate, energyPicture);
}

void BigBundle::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
}

// Returns null for a count below 1, so that goods a bundle doesn't contain get no picture. Callers
// must check the result before they use it.
Engine::SceneObject* BigBundle::Add(int count) {
    if (count < 1) return nullptr;
    Engine::SceneObject& added = Engine::Copy(*itemTemplate, itemsRoot.Get());
    Engine::PartOf<Engine::Text>(added).SetText(Base::Format("x{0}", count));
    return &added;
}

void BigBundle::Show(const MainConfig& config, const BigBankBundle& bundle) {
    if (bundle.bundleLocalizationKey.empty())
        Engine::Log::Error(Base::Format("[MRG] bundle {0} localization key is Null or Empty!", bundle.id));
    nameText->SetText(Engine::Translate(bundle.bundleLocalizationKey));
    // The subscriptions belong to the buttons of the old items, so they are dropped before those
    // items are destroyed. This lets Show be called again on the same view.
    clicks.Clear();
    while (itemsRoot->ChildCount() > 0) itemsRoot->Child(0).DestroyNow();
    for (auto& [type, stage, count] : bundle.objectBundleItems)
        if (Engine::SceneObject* const item = Add(count)) {
            Engine::PartOf<ItemPicture>(*item).Show(config, type, stage);
            clicks += Engine::PartOf<Engine::Button>(*item).Clicked.Subscribe(
                [this, info = KnownObjectInfo{type, stage}] { InfoPressed.Raise(info); });
        }
    if (auto* energy = Add(bundle.energyCount)) {
        Engine::PartOf<ItemPicture>(*energy).Show(energyPicture);
        Engine::PartOf<Engine::Button>(*energy).Destroy(); // energy has no window of its own
    }
}

void BigBundle::SetPrice(const std::string& price) { ShowPrice(*priceText, price); }

void BigBundle::SetTimeLeft(double seconds) {
    // Hides the parent, so that whatever frames the text disappears with it. ShowBigBundles passes
    // 0 for this purpose to the bundles that show no timer.
    timerText->Object().Parent()->SetActive(seconds > 0);
    timerText->SetText(TimeText(seconds));
}

void BigBundle::PopUp(float delay) {
    constexpr float StarsDelay = 0.2f;
    PopInWide(Object(), 0.35f).SetDelay(delay);
    // The effect starts while the bundle is still growing: with a delay of 0.2 the growth runs
    // from 0.2 to 0.55 seconds, and the sparks come at 0.4.
    Engine::CallAfter(delay + StarsDelay, *this, [this] { Dodi::PlayEffect("ui/Sparks", Object()); });
}

// Shrinks the view and then destroys it. The caller has given up its entry by then, so the view
// must remove itself. The button is switched off first, as the bundle could otherwise still be
// bought during the 0.2 seconds.
void BigBundle::Disappear(const std::string& id) {
    Engine::Log::Message("Hide started " + id);
    buyButton->SetInteractable(false);
    Object().GetOrAdd<Engine::LayoutElement>().SetIgnored(true); // the next one is at its place already
    // `id` is captured by value, because the caller passes the key of a map entry that it erases
    // right after this call, long before the animation completes.
    Engine::ScaleTo(Object(), {0, 0, 1}, 0.2f).SetEase(Engine::Ease::InBack).OnComplete([this, id] {
        Engine::Log::Message("Hide finished " + id);
        Object().Destroy();
    });
}

void BigBundle::AllowInfo(bool isAllowed) const {
    for (auto* item : itemsRoot->GetAllBelow<Engine::Button>()) item->SetEnabled(isAllowed);
}

// --- small bundles

void SmallBundle::Describe(Base::Fields& f) {
    FIELDS(f, icon, inTarget, outOfStock, remainingText, outOfStockText, priceText, buyButton, infoButton);
}

void SmallBundle::Created() {
    connections += buyButton->Clicked.Subscribe([this] { BuyPressed.Raise(); });
    connections += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
}

// Can be called repeatedly on the same view, as everything that depends on the stock is set in
// both directions. With 3 left, the remaining text and the buy button are visible; with 0, both
// are hidden and the out of stock part appears.
void SmallBundle::Show(const MergeController& game, const SmallBankBundle& bundle) {
    const auto& [type, stage] = bundle.objectBundleItems;
    const int remaining = game.Bank().AvailableHardBundleCount(bundle.id);
    icon->Show(game.Board().Config, type, stage);
    inTarget->SetActive(game.Quests().IsQuestTarget(type, stage));
    outOfStock->SetActive(remaining == 0);
    outOfStockText->SetText(Engine::Translate(bundle.outOfStockTextKey));
    remainingText->Object().SetActive(remaining > 0);
    remainingText->SetText(Base::Format("{0} {1}", Engine::Translate(bundle.remainingTextKey), remaining));
    priceText->SetText(std::to_string(game.Bank().PriceInHardCurrencyFor(bundle.id)));
    buyButton->Object().SetActive(remaining > 0);
}

void SmallBundle::PopUp(float delay) {
    // A refresh can ask for this animation while the last one is still running. Both would then
    // change the scale of the same object, so the old one is ended first; the tag set below is
    // what lets it be found.
    Engine::App().tweens.KillAll(Object());
    Engine::PopIn(Object(), 0.25f).SetDelay(delay).SetTag(Object());
}

void SmallBundle::PlayActivation() { Engine::PunchScale(icon->Object(), {0.25f, 0.25f, 0}, 0.4f, 4); }

// --- the shop

void ShopPopup::Describe(Base::Fields& f) {
    MergePopup::Describe(f);
    FIELDS(f, specialOffer, offerActiveObjects, offerInactiveObjects, passOffer, bigBundlesRoot, smallBundlesRoot,
           separator, cannotReset, bigBundle, smallBundle, smallTimer, resetPrice, resetButton, list, panel, backdrop,
           animationDelay);
}

void ShopPopup::OnInitialize() {
    connections += resetButton->Clicked.Subscribe([this] { Reset(); });
    // The store has a window of its own, and the purchase is then shown over the board.
    connections += specialOffer->BuyPressed.Subscribe([this] {
        if (!game || !game->GameStarted()) return;
        game->SpecialOffer().TryBuy();
        Close();
    });
}

// Swaps the pass offer for the one that the current premium offer names. If there is no premium
// offer, no plate, or the plate can't be loaded, the present one stays.
void ShopPopup::ChoosePassOffer() {
    const auto premium = game->Board().Host.PremiumOffer();
    const auto passTemplate =
        premium && !premium->Plate.empty() ? Engine::App().content.Load<PassOffer>(premium->Plate) : nullptr;
    // The exchange stores the new plate and yields the old one, so reopening the shop with the
    // same plate makes no new copy. It's only reached after a successful load, so a failed load is
    // tried again at the next opening.
    if (passTemplate && std::exchange(passPlate, premium->Plate) != premium->Plate) {
        Engine::SceneObject& oldOffer = passOffer->Object();
        PassOffer& newOffer = Engine::Copy(*passTemplate, oldOffer.Parent());
        // The copy takes over the place of the old offer among its siblings, which keeps the order
        // of the list. `passOffer` is redirected before the old object is destroyed, so it doesn't
        // point to a dead one.
        newOffer.Object().SetSiblingIndex(oldOffer.SiblingIndex());
        passOffer = &newOffer;
        oldOffer.DestroyNow();
    }
    // The window of the offer opens over the shop. A player who declines it is back here.
    passClicks = passOffer->BuyPressed.Subscribe([this] { PremiumRequested.Raise(); });
}

void ShopPopup::Show(MergeController& newGame) {
    game = &newGame;
    ChoosePassOffer();
    cannotReset->Object().SetActive(false);
    list->SetPosition(Engine::Axis::Vertical, 1);
    // Big bundles are made anew at each opening, without the animation of Disappear. The map is
    // emptied first, so Refresh below finds no entries and builds all views. Small bundles are
    // kept if their ids are still the same.
    for (auto& [id, view] : std::exchange(bigBundles, {}))
        if (view) view->Object().DestroyNow();
    // Forgets the last target of the tutorial, so that Update scrolls to it again after the shop
    // is reopened.
    scrolledTo.clear();
    game->Bank().FillSmallBundles();
    ShowSmallBundles();
    Refresh(true);
    // The layout is forced now, since FitPanel reads the height of the content that was just
    // filled in.
    Engine::Ui::LayOut(list->Content()->Object());
    FitPanel();
    PopUpEverything();
    if (const std::string first = game->Tutorials().BundleIdToAutoScroll; specialOffer->IsLive() && !first.empty())
        Engine::CallAfter(0, *this, [this, first] { ScrollTo(first); }); // after the layout
    // Drops the subscription of an earlier opening before making a new one, so that one refresh
    // isn't handled twice. It comes after the FillSmallBundles call above, whose result is shown
    // directly.
    bankConnections = {};
    bankConnections += game->Bank().OnSmallPurchasesRefresh.Subscribe([this] {
        const bool areNew = game->Bank().FillSmallBundles(); // a new period may have begun
        ShowSmallBundles();
        if (areNew) PopUpSmallBundles();
    });
    for (const EventType event : {EventType::ShopEnabled, EventType::ShopOpened})
        game->Board().Happened.Raise(event, nullptr);
}

void ShopPopup::OnHide() {
    bankConnections = {};
    if (!game || !game->GameStarted()) return;
    game->Bank().UserSawOffers();
}

void ShopPopup::Close() {
    // The exchange stands first in the condition, so the flag is cleared even if no game is
    // running. A second call to Close therefore plays no sound and raises no event.
    const bool hasPurchases = std::exchange(hasBought, false) && game && game->GameStarted();
    MergePopup::Close();
    if (!hasPurchases) return;
    game->PlaySound("ui_gifts_appear"); // for the items that fly to the board now
    game->Board().Happened.Raise(EventType::Item_purchased, nullptr);
}

/// Fits the height of the window to its contents.
void ShopPopup::FitPanel() {
    // A content height of 1200 gives a window of 1410. From 1490 on the window stays at 1700, and
    // the rest has to be scrolled to.
    constexpr float MaxHeight = 1700, ListMargins = 210;
    panel->SetHeight(std::min(list->Content()->Height() + ListMargins, MaxHeight));
}

void ShopPopup::Update() {
    FitPanel();
    if (!game || !game->GameStarted()) return;
    // Refresh sets the counter back to 1, and Show calls it too, so the first refresh from here
    // comes a second after opening.
    if ((untilRefresh -= Engine::App().clock.Delta()) <= 0) Refresh(false);
    const bool isTutorialActive = game->Tutorials().IsShopTutorialActive(); // the tutorial must not be interrupted
    backdrop->SetEnabled(!isTutorialActive);
    for (auto& [id, view] : smallBundles) view->AllowInfo(!isTutorialActive);
    for (auto& [id, view] : bigBundles) view->AllowInfo(!isTutorialActive);
    const TutorialStep* const step = game->Tutorials().EnteredStep();
    const std::string bundleId = step && !step->setScrollValueBeforeShopOpen ? step->ShopScrollsTo : "";
    // Scrolls once when the step's bundle changes, not on every frame, so the player can still
    // move the list. A step without a bundle stores an empty id, after which the same bundle can
    // be scrolled to again.
    if (std::exchange(scrolledTo, bundleId) != bundleId && !bundleId.empty())
        Engine::CallAfter(0, *this, [this, bundleId] { ScrollTo(bundleId); });
}

/// Called once a second: updates times, and prices that are known by now.
void ShopPopup::Refresh(bool isOpening) {
    untilRefresh = 1;
    smallTimer->SetText(TimeText(game->Bank().TimeToUpdateSmallSeconds()));
    resetPrice->SetText(std::to_string(game->Board().Config.Bank->SmallBankResetPrice));
    specialOffer->Show(*game, isOpening);
    passOffer->Show(game->Board().Host, isOpening);
    auto& column = Engine::PartOf<Engine::ColumnLayout>(list->Content()->Object());
    Engine::Padding padding = column.GetPadding();
    const bool hasOffer = specialOffer->Object().IsActive();
    for (const auto& part : offerActiveObjects)
        if (part) part->SetActive(hasOffer);
    for (const auto& part : offerInactiveObjects)
        if (part) part->SetActive(!hasOffer);
    padding.top = hasOffer ? 40 : 20;
    column.SetPadding(padding);
    ShowBigBundles(isOpening);
}

void ShopPopup::ShowBigBundles(bool isOpening) {
    const auto bundles = game->Bank().ActiveBigBundles();
    // Bundles that are no longer sold lose their entry at once, while their view lives on until
    // its animation ends. Views of bundles still on sale are kept, so a refresh doesn't make them
    // pop in again.
    std::erase_if(bigBundles, [&](auto& shown) {
        const bool isStillSold = std::ranges::find(bundles, shown.first, &BigBankBundle::id) != bundles.end();
        if (!isStillSold && shown.second) shown.second->Disappear(shown.first);
        return !isStillSold;
    });
    constexpr std::size_t Offers = 2; // child objects above the bundles
    for (std::size_t index = 0; index < bundles.size(); ++index) {
        const BigBankBundle& bundle = *bundles[index];
        auto& view = bigBundles[bundle.id];
        if (!view) {
            view = &Engine::Copy(*bigBundle, bigBundlesRoot.Get());
            // Follows the order of the bank's list: the bundle at index 1 becomes child 3. The
            // index relies on exactly `Offers` other children standing before the bundles.
            view->Object().SetSiblingIndex(Offers + index);
            view->Show(game->Board().Config, bundle);
            view->BuyPressed
                .Subscribe([this, id = bundle.id] {
                    game->Bank().TryBuyInApp(id);
                    game->PlaySound("ui_meta_shop_purchase_success"); // at once; the store answers later
                    Close();
                })
                .Release();
            view->InfoPressed.Subscribe([this](const KnownObjectInfo& info) { InfoRequested.Raise(info); }).Release();
            // The delay equals the time that Disappear takes to shrink the old view, so the new
            // one grows when the old one is gone. During opening, PopUpEverything animates all
            // views instead.
            if (!isOpening) view->PopUp(0.2f); // replaces one that disappears
        }
        view->SetPrice(game->Purchaser().TryGetPrice(bundle.id));
        const double remainingSeconds =
            std::min(game->Bank().TimeToUpdateBigSecondsFirst(), game->Board().Host.TimeLeft().TotalSeconds());
        // Only the first bundle has a timer. It shows whichever ends sooner: with 5400 seconds
        // until the bank's update and 3600 left for the host, it starts at 3600.
        view->SetTimeLeft(index == 0 ? remainingSeconds : 0);
    }
}

void ShopPopup::ShowSmallBundles() {
    const auto bundles = game->Bank().SmallItems();
    // Ids are compared pair by pair, so a different length or id leads to new views. Otherwise the
    // present ones are only updated, which keeps their running animations.
    const bool areSame = std::ranges::equal(bundles, smallBundles,
                                            [](auto* bundle, const auto& shown) { return bundle->id == shown.first; });
    if (!areSame) MakeSmallBundles(bundles);
    for (const SmallBankBundle* bundle : bundles) smallBundles[bundle->id]->Show(*game, *bundle);
}

void ShopPopup::MakeSmallBundles(const std::vector<const SmallBankBundle*>& bundles) {
    // Subscriptions and map entries go before the views they refer to. Handlers of big bundles
    // aren't kept in `clicks`, so they outlast this.
    clicks.Clear();
    smallBundles.clear();
    while (smallBundlesRoot->ChildCount() > 0) smallBundlesRoot->Child(0).DestroyNow();
    for (const SmallBankBundle* bundle : bundles) {
        SmallBundle& view = Engine::Copy(*smallBundle, smallBundlesRoot.Get());
        auto& tutorialPlace = view.Object().GetOrAdd<TutorialPlace>();
        tutorialPlace.id = "shop/item";
        tutorialPlace.kind = bundle->id;
        const auto& [type, stage] = bundle->objectBundleItems;
        clicks += view.BuyPressed.Subscribe([this, id = bundle->id] { Buy(id); });
        clicks +=
            view.InfoPressed.Subscribe([this, info = KnownObjectInfo{type, stage}] { InfoRequested.Raise(info); });
        smallBundles[bundle->id] = &view;
    }
}

void ShopPopup::PopUpEverything() const {
    // Goes through the children rather than `bigBundles`, so that the objects above the bundles
    // appear too.
    for (auto& part : bigBundlesRoot->Children())
        if (part->IsActive()) PopInWide(*part, 0.3f);
    PopInWide(*separator, 0.3f);
    for (SmallBundle* view : smallBundlesRoot->GetAllBelow<SmallBundle>(Engine::Inactive::Too)) view->PopUp(0);
}

void ShopPopup::PopUpSmallBundles() const {
    float delay = 0;
    for (SmallBundle* view : smallBundlesRoot->GetAllBelow<SmallBundle>(Engine::Inactive::Too)) {
        view->PopUp(delay);
        delay += animationDelay;
    }
}

void ShopPopup::ScrollTo(const std::string& bundleId) {
    const auto small = smallBundles.find(bundleId);
    const auto big = bigBundles.find(bundleId);
    const Engine::SceneObject* const target = small != smallBundles.end() ? &small->second->Object()
                                              : big != bigBundles.end()   ? &big->second->Object()
                                                                          : nullptr;
    if (!target) return Engine::Log::Error("no bundle with id: " + bundleId);
    const Engine::RectTransform &content = *list->Content(), &viewport = list->Viewport();
    const float hidden = content.Height() - viewport.Height();
    if (hidden <= 0) return;
    // From the upper end of the content to that of the bundle.
    const float distance = -content.Object().WorldToLocal(target->Position()).y - target->Rectangle()->Height() / 2;
    // Position 1 is the upper end and 0 the lower. With 1000 units hidden and a bundle that begins
    // 600 below the top, the result is 0.4; a bundle at 1200 is clamped to 0, the end of the list.
    list->SetPosition(Engine::Axis::Vertical, 1 - Base::Clamp01(distance / hidden));
}

void ShopPopup::Buy(const std::string& id) {
    game->PlaySound("ui_meta_shop_click_purchase");
    // If the purchase fails, the player is sent to the bank and `hasBought` stays as it was, so
    // Close won't announce goods for this attempt.
    if (!game->Bank().TryBuyHardCurrency(id)) return BankRequested.Raise();
    hasBought = true;
    if (const auto& view = smallBundles[id]) view->PlayActivation();
    game->Tutorials().SendEventWithDelay(EventType::Tap, 0.5f);
}

void ShopPopup::ShowNothingNewNotice() { cannotReset->Show(*game); }

void ShopPopup::Reset() {
    // With no refresh available the player only gets the notice: no reset is tried, and the bank
    // isn't requested.
    if (!game->Bank().IsShopRefreshAvailable()) return ShowNothingNewNotice();
    if (game->Bank().ResetSmallBundles()) return;
    ShowNothingNewNotice();
    BankRequested.Raise();
}

} // namespace MergeGame
