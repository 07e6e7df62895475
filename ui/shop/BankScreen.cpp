/*
 * Builds the list of packs for sale, keeps used pack views for the next list, and scrolls and
 * animates what is shown. Refill() empties the list through Clear(), lets the caller add packs and
 * feature items, and restores the scroll position. BankItemControl::Show() decides whether a pack
 * is on sale, so it has to run before PlaySliding() or PlaySales(), which look for the packs to
 * animate. The entries of `shownSpecialItems` are kept in the order of the children of
 * `specialItems`, on which both inserting and focusing rely.
 */
#include "ui/shop/BankScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Languages.h"
#include "engine/text/TermText.h"
#include "engine/time/Clock.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Ui.h"
#include "sdk/device/Culture.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardPlacements.h"
#include "ui/shop/BankRoulette.h"
#include "ui/widgets/ScrollFocus.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

using Engine::App;
using Engine::SceneObject;

// --- BankItemControl

void HardCurrencyBankItemIconSelector::SelectIcon(int currencyValue) const {
    // The upper limit is excluded, so tiers can share a border: with 0 to 500 and 500 to 1000, an
    // amount of 500 shows just the second picture. An amount outside all tiers hides them all.
    for (const auto& tier : configs) tier.Icon->SetActive(tier.Min <= currencyValue && currencyValue < tier.Max);
}

void BankItemControl::Describe(Base::Fields& f) {
    FIELDS(f, coins, oldCoins, buyButton, rewards, iconSelector, title, multiplierBadge, sticker, stickerText,
           animationStepDelay);
}

void BankItemControl::Created() {
    // Subscribed once for the life of the view, so a pack that is used again from the pool still
    // raises one signal for a click.
    connections += buyButton->Button().Clicked.Subscribe([this] { OnBuyButtonClicked.Raise(); });
}

// Sets everything that depends on the pack anew, because the view may come from the pool with the
// texts and scales of another pack.
void BankItemControl::Show(const BankItem& item, float multiplier) {
    std::vector<RewardInfo> otherRewards;
    int amount = 0;
    for (const RewardInfo& reward : item.RewardInfos) {
        if (reward.IsHardCurrency())
            amount += reward.Amount;
        else
            otherRewards.push_back(reward);
    }
    // A multiplier changes coins only, so a pack without coins has no bonus. A multiplier of 1 or
    // less shows the plain amount.
    const bool hasBonus = multiplier > 1 && amount > 0;
    const auto multiplied = [amount](float factor) {
        return static_cast<int>(std::nearbyint(factor * static_cast<float>(amount)));
    };
    // Kept as text, because PlaySale() shows the old amount for a while and then needs this one
    // again. 1000 coins at 1.5 give 1500.
    amountNow = NumbersExtensions::ToStringSeparateThousands(multiplied(hasBonus ? multiplier : 1));
    coins->SetText(amountNow);
    coins->Object().SetActive(amount > 0);
    if (iconSelector) iconSelector->SelectIcon(multiplied(hasBonus ? multiplier : 1));
    if (oldCoins) {
        oldCoins->SetActive(hasBonus);
        // PlaySale() shrinks this to nothing until its delay is over, and may have been stopped
        // before that.
        oldCoins->SetLocalScale(Base::Vector3::One);
        amountBefore = NumbersExtensions::ToStringSeparateThousands(amount);
        Engine::PartOf<Engine::Text>(*oldCoins).SetText(amountBefore);
    }
    if (multiplierBadge) {
        App().tweens.KillAll(*multiplierBadge); // animations of its last use
        multiplierBadge->SetLocalScale(Base::Vector3::One);
        multiplierBadge->SetActive(hasBonus);
        // The badge names the gain and not the factor: 1.5 becomes 150 - 100, so "+50%".
        const int percent = static_cast<int>(std::nearbyint(multiplier * 100)) - 100;
        Engine::PartOf<Engine::Text>(*multiplierBadge).SetText(Base::Format("+{0}%", percent));
    }
    // Without a place for them, other rewards are only logged, and the pack still shows its coins.
    if (rewards)
        rewards->CreateRewards(otherRewards);
    else
        for (const RewardInfo& reward : otherRewards)
            Engine::Log::Error("Not implemented for " + reward.Type + " " + reward.Subtype + " " + item.ShopItemId);
    if (!sticker) return;
    // The pack's own sticker gives way to the bonus badge; the two are not shown together.
    sticker->SetActive(!item.StickerLocalizeTerm.empty() && !hasBonus);
    if (sticker->IsActive()) stickerText->SetText(Engine::Translate(item.StickerLocalizeTerm));
}

bool BankItemControl::IsOnSale() const { return multiplierBadge && multiplierBadge->IsActive(); }

// Needs a pack for which IsOnSale() is true, as the badge is used without a check, and an
// `appeared` that isn't empty, as it is called without one.
void BankItemControl::PlaySale(float delay, std::function<void()> appeared) {
    SceneObject& badge = *multiplierBadge;
    App().tweens.KillAll(badge); // an earlier animation may still be running
    const auto showSale = [this, appeared = std::move(appeared)] {
        coins->SetText(amountNow);
        if (oldCoins) oldCoins->SetLocalScale(Base::Vector3::One);
        Engine::Pulse(coins->Object());
        appeared();
    };
    // Until the delay is over the pack looks as if there were no sale: the main number is the old
    // amount, and the separate old amount is scaled to zero. Without `oldCoins` the new number is
    // there from the start.
    if (oldCoins) {
        coins->SetText(amountBefore);
        oldCoins->SetLocalScale({});
    }
    Engine::Sequence sale = Engine::NewSequence();
    sale.Insert(delay, showSale);
    sale.Insert(delay, Engine::PopIn(badge));
    // By this tag KillAll() finds the sequence, both here and in Show(). Otherwise it could change
    // the texts of a pack that has been filled again.
    sale.SetTag(badge).TieTo(badge);
}

void BankItemControl::SetName(const std::string& name) {
    if (!title) return;
    title->SetParameter("0", name);
    title->SetTerm(name.empty() ? "shop.bundle.you" : "shop.bundle.player");
}

void BankItemControl::SetPrice(const std::string& value) { buyButton->SetPrice(value); }

// --- BankScreen

void BankScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, items, specialItems, background, fade, bag, coins, moreButton, scroll, way, showDelay, itemsShowDelayStep,
           itemShowDuration, itemsShowDelayApplied, itemsShowCurve, animationStartDefaultDelay,
           animationStartSpecialDelay);
}

void BankScreen::OnInitialize() {
    clicks += moreButton->Clicked.Subscribe([this] { OnMorePressed.Raise(); });
    poolRoot = &Object().AddChild("Storeroom");
    // Packs are hidden by their inactive parent, so their own active flags needn't change on the
    // way into the pool and back.
    poolRoot->SetActive(false);
}

void BankScreen::SetCoins(int amount, bool isAnimated) {
    if (isAnimated)
        coins->ShowCount(amount);
    else
        coins->SetCount(amount);
}

void BankScreen::Refill(const std::function<void()>& fill, const SceneObject* kept) {
    SceneObject& list = scroll->Content()->Object();
    const Base::Vector3 position = list.LocalPosition();
    Clear(kept);
    fill();
    // A screen that isn't active gets its new items, but neither a layout nor the old position.
    if (!IsActive()) return;
    Engine::Ui::LayOut(scroll->Object());
    list.SetLocalPosition(position); // the scroll view may have moved it while the list was short
}

void BankScreen::Clear(const SceneObject* kept) {
    // Packs have to leave the list before the loop below, which destroys the children that are
    // still there. `controls` is emptied in the same step, so a pack can't enter the pool twice.
    for (auto& [viewId, control] : std::exchange(controls, {})) {
        if (!control) continue;
        control->Object().SetParent(poolRoot.Get(), Engine::Keep::Local);
        pools[viewId].push_back(control);
    }
    for (const auto& list : {items, specialItems})
        for (std::size_t i = list->ChildCount(); i-- > 0;)
            if (&list->Child(i) != kept) list->Child(i).DestroyNow();
    // References to the items just destroyed are empty now, which is why they are destroyed at
    // once and not later. The entry of `kept` stays.
    std::erase_if(shownSpecialItems, [](const SpecialItem& item) { return !item.object; });
    specialItems->SetActive(!shownSpecialItems.empty());
}

// Takes a pack from the pool of this template, and copies the template only if the pool is empty.
// A pooled pack still looks as in its last use, so the caller has to fill it with Show().
BankItemControl* BankScreen::AddItem(const std::string& viewId) {
    auto& pool = pools[viewId];
    Engine::Ref<BankItemControl> control;
    if (!pool.empty()) {
        control = pool.back();
        pool.pop_back();
        control->Object().SetParent(items.Get(), Engine::Keep::Local);
    } else if (const auto original = App().content.Load<BankItemControl>("shop/" + viewId)) {
        control = &Engine::Copy(*original, items.Get());
    }
    // A pack is noted with its template, so that Clear() returns it to the right pool.
    if (control)
        controls.emplace_back(viewId, control);
    else
        CustomDebug::LogError("Can not create BankItem for " + viewId);
    return control.Get();
}

SceneObject& BankScreen::AddSpecialItem(const std::string& viewId, const SceneObject& original, int order) {
    const auto existing = std::ranges::find(shownSpecialItems, viewId, &SpecialItem::viewId);
    // The first item wins: `original` and `order` of the second call are ignored.
    if (existing != shownSpecialItems.end()) {
        CustomDebug::LogWarning("Items already exist " + viewId);
        return *existing->object;
    }
    // An item goes behind those of equal order: with 10 and 2000 present, another 10 gets index 1.
    // The same index serves for the child and for the entry, which keeps the two lists alike and
    // sorted.
    const auto index =
        std::ranges::upper_bound(shownSpecialItems, order, {}, &SpecialItem::order) - shownSpecialItems.begin();
    specialItems->SetActive(true);
    SceneObject& item = Engine::Copy(original, specialItems.Get());
    item.SetSiblingIndex(static_cast<std::size_t>(index));
    shownSpecialItems.insert(shownSpecialItems.begin() + index, {viewId, order, &item});
    return item;
}

void BankScreen::SetMoreButton(bool isShown) { moreButton->Object().SetActive(isShown); }

void BankScreen::SetTabMode() {
    isTab = true;
    for (const auto& part : {Engine::Ref(&closeButton->Object()), fade}) part->SetActive(false);
    for (const auto& part : {background, bag}) part->SetActive(true);
}

void BankScreen::Update() {
    const auto& input = *Ui().UiInput;
    // While the player holds down, the list moves only once the drag has turned out to be
    // vertical. Other drags leave it still.
    if (isTab) scroll->vertical = !input.IsHoldingDown() || input.DragType == DragType::Vertical;
}

std::vector<SceneObject*> BankScreen::VisibleItems() const {
    std::vector<SceneObject*> visibleItems;
    for (const auto& list : {specialItems, items})
        for (const auto& item : list->Children())
            if (item->IsActive()) visibleItems.push_back(item.get());
    if (moreButton->Object().IsActive()) visibleItems.push_back(&moreButton->Object());
    return visibleItems;
}

void BankScreen::PlaySliding(const SceneObject* kept) {
    // The list is also filled while the player doesn't see it, or is leaving. A purchase may fill it twice: for a
    // player who has paid now, and a frame later without the golden ticket.
    constexpr float soundDelay = 0.04f;
    // Completed and not killed: the items must be at their final places, since these are read
    // below as the goals of the new slide.
    App().tweens.CompleteAll(*this); // an earlier slide may still move the items
    // Two calls within the delay make one sound.
    slidingSound.Kill();
    slidingSound = Engine::CallAfter(soundDelay, *this, [this] {
        if (IsActive()) PlaySound("BankWindowAnimationShow");
    });
    slidingSound.SetUnscaled();
    PlaySales(); // changes texts: a later layout would put the items at their places at once
    Engine::Ui::LayOut(scroll->Object());
    int index = 0;
    for (auto* item : VisibleItems()) {
        if (item == kept) continue;
        const Base::Vector3 position = item->LocalPosition();
        item->SetLocalPosition(position + Base::Vector3(way, 0, 0));
        // The delay grows by 0.06 s for each item up to 0.36 s, which the seventh and all later
        // ones share. `kept` is skipped before the count, so it leaves no gap in the rhythm.
        Engine::MoveLocalAxisTo(*item, 0, position.x, itemShowDuration)
            .SetEase(itemsShowCurve)
            .SetDelay(showDelay + itemsShowDelayStep * static_cast<float>(std::min(index++, itemsShowDelayApplied)))
            .SetTag(*this)
            .TieTo(*item, Engine::WhenGone::CompleteWhenNotLive);
    }
}

void BankScreen::PlaySales(bool isSpecial) const {
    int index = 0;
    float delay = isSpecial ? animationStartSpecialDelay : animationStartDefaultDelay;
    for (auto* item : items->GetAllBelow<BankItemControl>()) {
        // Packs without a sale take neither a step of the delay nor a sound. Three packs on sale
        // start at 0.7, 0.82 and 0.94 s, and the fifth uses the first of the four sounds again.
        if (!item->IsOnSale()) continue;
        item->PlaySale(delay, [this, item, sound = Base::Format("GoldenTicket_New_StickerAppear{0}", 1 + index % 4)] {
            // Checked when the sticker appears and not when it is planned, since the list may have
            // been scrolled or the screen left by then.
            if (IsActive() && IsInSight(*item)) PlaySound(sound);
        });
        ++index;
        delay += item->StepsDelay();
    }
}

bool BankScreen::IsInSight(const BankItemControl& item) const {
    const auto& view = *scroll->Object().Get<Engine::RectTransform>();
    Base::Rect area = view.OwnRect();
    const BaseFrame* const hud = isTab ? Ui().GetFrame("MetaHudScreen") : nullptr;
    if (const SceneObject* const bar = hud ? hud->Object().FindChild("Bar") : nullptr) { // the list goes on behind it
        // The rectangle's y is its lower edge. If the view begins at -500 and the bar reaches up
        // to -380, 120 are covered and the area begins at -380. A bar below the view covers 0.
        const float covered = std::max(TransformBoundsTo(*bar->Rectangle(), view).Max().y - area.y, 0.0f);
        area.y += covered;
        area.height -= covered;
    }
    // A pack that is partly visible counts as in sight.
    return area.Overlaps(TransformBoundsTo(*item.Object().Get<Engine::RectTransform>(), view));
}

void BankScreen::FocusOnPacks() {
    constexpr float delay = 0.01f;
    Engine::CallAfter(delay, *this, [this] {
        Engine::Ui::LayOut(scroll->Object());
        // The items are sorted by order, so the last one alone tells whether there is a banner,
        // and it is also the last child. Without a banner the first pack is the goal, or the top
        // if there are no packs.
        const bool hasBanner = !shownSpecialItems.empty() && shownSpecialItems.back().order >= JustAboveThePacks;
        if (!hasBanner) return items->ChildCount() > 0 ? ScrollTo(items->Child(0)) : ScrollToTop();
        SceneObject& banner = specialItems->Child(specialItems->ChildCount() - 1);
        ScrollTo(banner);
        PlaySound("GoldenTicket_New_UpperDiscountAppear");
        Engine::Pulse(banner);
    }).SetUnscaled();
    // Starts without waiting for the scroll above. With the delays set here, the list has moved
    // before the first sticker asks whether it is in sight.
    PlaySales(true);
}

/// Scrolls so that an item is as far below the upper edge as the first one is at the top of the list.
void BankScreen::ScrollTo(const SceneObject& item) const {
    const Engine::RectTransform& content = *scroll->Content();
    const float hiddenHeight = content.Height() - scroll->Viewport().Height();
    // Measured within the content, so the present scroll position has no influence.
    const float distanceFromTop = content.OwnRect().Max().y - TransformBoundsTo(*item.Rectangle(), content).Max().y;
    const float padding = Engine::PartOf<Engine::LayoutGroup>(content.Object()).GetPadding().top;
    // Position 1 is the top and 0 the bottom. With 2000 hidden, an item 540 below the top and a
    // padding of 40, it is 1 - 500 / 2000 = 0.75. Items near the end stop at 0, and a list that
    // fits isn't moved.
    if (hiddenHeight > 0)
        scroll->SetPosition(Engine::Axis::Vertical,
                            1 - std::clamp((distanceFromTop - padding) / hiddenHeight, 0.0f, 1.0f));
}

void BankScreen::FocusOnRoulette() { StartRoutine(ShowRoulette()); }

Engine::Routine BankScreen::ShowRoulette() const {
    co_await Engine::EndOfFrame(); // the tab may appear in this frame, with its list at the top
    // Looked up after the wait, so it is the roulette that is in the list by then. Without one the
    // list stays where it is.
    const auto* roulette = Object().GetBelow<BankRoulette>();
    if (roulette) ScrollToCenter(*scroll, *roulette->Object().Rectangle());
}

void BankScreen::ScrollToTop() { scroll->SetPosition(Engine::Axis::Vertical, 1); }

/// A tab can't be closed.
std::function<void()> BankScreen::OnCloseRequestedByBackButton() {
    if (isTab) return {};
    return BaseFrame::OnCloseRequestedByBackButton();
}

} // namespace Dodi
