#include "features/offers/OfferCard.h"

#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "features/offers/OffersFlowConfig.h"
#include "sdk/log/CustomDebug.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;

// --- OfferUIItemBuyButton

void OfferUIItemBuyButton::Describe(Base::Fields& f) {
    FIELDS(f, price, packPrice, checkMark, lock, lockVfx, checkMarkVfx);
}

void OfferUIItemBuyButton::Created() {
    lockSize = lock->Object().LocalScale();
    connections += price->Button().Clicked.Subscribe([this] {
        if (isLocked) ShakeLock(lock->Object(), "[Pass-Audio] click_locked");
        (isLocked ? OnLockClick : OnPurchaseClick).Raise();
    });
}

void OfferUIItemBuyButton::SetPrice(const std::string& newPrice) const {
    if (!price) return CustomDebug::Log("Trying to set price (" + newPrice + ") for destroyed object.");
    CustomDebug::Log("Settings price(" + newPrice + ")");
    const std::string free = Engine::Translate("match3_free_booster");
    CustomDebug::Log("Got free localization - " + free);
    const bool isFree = newPrice == "0";
    CustomDebug::Log(newPrice.empty() ? "---Price is null"
                     : isFree         ? "---Price is free"
                     : isLocked       ? "---Price is locked"
                                      : "---Setting...");
    price->SetPrice(isFree ? free : newPrice);
    ShowPackPrice();
    CustomDebug::Log(newPrice.empty() || isFree ? "Exit setting price"
                                                : "Exit setting price, cache price - " + newPrice);
}

void OfferUIItemBuyButton::ShowPackPrice() const {
    if (!packPrice) return;
    Engine::Text& usual = price->Label();
    const bool isKnown = !usual.GetText().empty();
    packPrice->SetText(usual.GetText());
    packPrice->Object().SetActive(isKnown && isLocked);
    usual.Object().SetActive(isKnown && !isLocked);
}

void OfferUIItemBuyButton::ShowLock() {
    isLocked = true;
    lock->Enable(true);
    ShowPackPrice();
}

void OfferUIItemBuyButton::HideLock() {
    isLocked = false;
    lock->Object().SetActive(false);
    ShowPackPrice();
}

Engine::Sequence OfferUIItemBuyButton::Lock(float seconds) {
    ShowLock();
    lock->Object().SetLocalScale(Vector3::Zero);
    Engine::Sequence coming = Engine::NewSequence();
    coming.Append(Engine::ScaleTo(lock->Object(), lockSize, seconds));
    return coming;
}

Engine::Sequence OfferUIItemBuyButton::Unlock(float seconds) {
    Engine::Sequence opening = Engine::NewSequence();
    opening.Append([this, seconds] {
        if (!Object().IsLive() || !std::exchange(isLocked, false)) return;
        if (seconds <= 0) return HideLock();
        PlayEffect(lockVfx, lock->Object());
        lock->Enable(false);
        ShowPackPrice();
    });
    opening.AppendPause(seconds);
    return opening;
}

Engine::Sequence OfferUIItemBuyButton::SwitchToCheckMarkState(float seconds, bool useVfx) const {
    const auto& flow = OffersFlowConfig::Instance();
    TurnOff();
    checkMark->SetActive(true);
    checkMark->SetLocalScale(Vector3::Zero);
    Engine::Sequence change = Engine::NewSequence();
    change.Append(Engine::ScaleTo(price->Object(), Vector3::Zero, seconds / 2).SetEase(flow.buyButtonSwitchEase));
    change.Append(Engine::ScaleTo(*checkMark, Vector3::One, seconds / 2).SetEase(flow.buyButtonCheckmarkSwitchEase));
    if (useVfx) change.Append([this] { PlayEffect(checkMarkVfx, *checkMark); });
    return change;
}

Engine::Sequence OfferUIItemBuyButton::SwitchToButtonState(float seconds) const {
    price->Button().SetInteractable(true);
    Engine::Sequence change = Engine::NewSequence();
    change.Append(Engine::ScaleTo(price->Object(), Vector3::One, seconds / 2));
    change.Append(Engine::ScaleTo(*checkMark, Vector3::Zero, seconds / 2));
    if (seconds <= 0) change.Complete(); // otherwise the next pack would show the old check mark
    return change;
}

void OfferUIItemBuyButton::TurnOff() const { price->Button().SetInteractable(false); }

// --- OfferCard

void OfferCard::Describe(Base::Fields& f) {
    FIELDS(f, background, newBackground, chest, container, sticker, stickerText, chestButton, buyButton, providerData,
           skins, flyingSample, listedReward, chests, hideAnchor, rewardShrink, openChestSoundKey, rewardSoundKey,
           flyRewardItemSoundKey);
}

void OfferCard::SkinData::Describe(Base::Fields& f) {
    FIELDS(f, id, bgSprite, backgroundObject, buyButton, saleObject, saleText, rewardItemMaterial, iconScale);
}

void OfferCard::Created() {
    shownButton = buyButton;
    std::vector<Engine::Ref<OfferUIItemBuyButton>> buttons{buyButton};
    for (const SkinData& skin : skins)
        if (skin.buyButton) buttons.push_back(skin.buyButton);
    for (const auto& button : buttons) {
        button->Object().SetActive(button == buyButton);
        connections += button->OnPurchaseClick.Subscribe([this] { OnPurchaseClick.Raise(); });
        connections += button->OnLockClick.Subscribe([this] { LockClick.Raise(); });
    }
    connections += chestButton->Clicked.Subscribe([this] {
        if (list && pack && isTooltipAllowed)
            ListRewards(*list, *listedReward, pack->pack.chest.rewards, chestButton->Object());
    });
}

void OfferCard::Show(const OfferPackData& newPack, const std::string& price, RewardListTooltip& tooltip) {
    pack = &newPack;
    list = &tooltip;
    InitializeSkin();
    ShowChest();
    shownButton->SwitchToButtonState();
    shownButton->SetPrice(price);
}

void OfferCard::InitializeSkin() {
    for (std::size_t i = 0; i < skins.size(); ++i)
        if (pack->skinId.empty() ? static_cast<int>(i) == pack->skinType : skins[i].id == pack->skinId)
            currentSkin = &skins[i];
    for (const SkinData& skin : skins)
        if (skin.backgroundObject) skin.backgroundObject->SetActive(&skin == currentSkin);
    if (currentSkin && currentSkin->bgSprite) SetBackground(currentSkin->bgSprite);
    WearButton(currentSkin && currentSkin->buyButton ? *currentSkin->buyButton : *buyButton);
    ShowSale();
    ShowContents();
}

/// The new button is locked if the previous one was.
void OfferCard::WearButton(OfferUIItemBuyButton& button) {
    if (shownButton.Get() == &button) return;
    const bool isLocked = shownButton->IsLocked();
    shownButton->Object().SetActive(false);
    shownButton = &button;
    button.Object().SetActive(true);
    isLocked ? button.ShowLock() : button.HideLock();
}

void OfferCard::ShowSale() const {
    const bool hasOwn = currentSkin && currentSkin->saleObject, isThere = !pack->pack.discount.empty();
    for (const SkinData& other : skins)
        if (other.saleObject) other.saleObject->SetActive(isThere && &other == currentSkin);
    sticker->SetActive(isThere && !hasOwn);
    if (isThere) (hasOwn ? currentSkin->saleText : stickerText)->SetText(Engine::Translate(pack->pack.discount));
}

void OfferCard::UseRewardView(const Engine::Ref<RewardView>& view) const {
    for (const auto& places : providerData) places->UseView(view);
}

void OfferCard::ShowContents() const {
    // Coins are shown in the middle.
    std::vector<RewardInfo> shown =
        pack->pack.groupedViewRewards.empty() ? pack->pack.rewards : pack->pack.groupedViewRewards;
    const auto coins = std::ranges::find(shown, "Hard", &RewardInfo::Subtype);
    if (coins != shown.end() && shown.size() > 1) std::iter_swap(coins, shown.begin() + 1);
    for (const RewardInfo& reward : shown)
        if (!UsualPicture(reward))
            Engine::Log::Error("Can't create item control by id: " + reward.Type + " + " + reward.Subtype);
    auto own = std::ranges::find_if(providerData, [&](auto& places) {
        return currentSkin && !places->Id().empty() && places->Id() == currentSkin->id;
    });
    if (own == providerData.end()) own = providerData.begin();
    const auto material = currentSkin ? currentSkin->rewardItemMaterial : nullptr;
    for (const auto& places : providerData)
        places->CreateRewards(places == *own ? shown : std::vector<RewardInfo>(), material);
    const std::size_t count = pack->pack.rewards.size() + (pack->pack.chest.rewards.empty() ? 0 : 1);
    const float scale = 1 - rewardShrink * static_cast<float>(count);
    for (const auto& view : (*own)->Rewards()) {
        view->Object().SetLocalScale(view->Object().LocalScale() * scale);
        if (!currentSkin) continue;
        view->Icon().Object().SetLocalScale(view->Icon().Object().LocalScale() * currentSkin->iconScale);
    }
    if (rewardShrink > 0) chest->Object().SetLocalScale(Vector3::One * scale);
}

void OfferCard::ShowChest() {
    const auto& inChest = pack->pack.chest;
    const auto type = static_cast<std::size_t>(inChest.chestType);
    const bool isThere = !inChest.rewards.empty() && type > 0 && type <= chests.size();
    chest->Object().SetActive(isThere);
    if (!isThere) return;
    chest->SetSprite(chests[type - 1]);
    // The chest takes the second place, and the reward that was there moves to the end.
    Engine::SceneObject& own = chest->Object();
    own.SetAsLastSibling();
    const std::size_t last = own.SiblingIndex();
    if (last < 2) return;
    own.SetSiblingIndex(1);
    own.Parent()->Child(2).SetSiblingIndex(last);
}

void OfferCard::SetBackground(const std::shared_ptr<Engine::Sprite>& sprite, float seconds) const {
    background->SetSprite(newBackground->GetSprite());
    newBackground->SetSprite(sprite);
    if (seconds <= 0) return background->SetSprite(sprite);
    newBackground->SetAlpha(0);
    Engine::FadeTo(*newBackground, 1, seconds);
}

void OfferCard::ClearRewards() {
    Clear();
    for (const auto& places : providerData) places->CreateRewards({});
    chest->Object().SetActive(false);
    shownButton->TurnOff();
}

Engine::Tween OfferCard::SlideIn() const {
    const auto& flow = OffersFlowConfig::Instance();
    container->SetLocalPosition({hideAnchor.x, hideAnchor.y, 0});
    return Engine::MoveLocalTo(*container, {}, flow.itemShowDuration)
        .SetEase(flow.screenSlideShowEase)
        .TieTo(*container, Engine::WhenGone::CompleteWhenNotLive);
}

Engine::Tween OfferCard::SlideOut() const {
    const auto& flow = OffersFlowConfig::Instance();
    return Engine::MoveLocalTo(*container, {hideAnchor.x, hideAnchor.y, 0}, flow.itemHideDuration)
        .SetEase(flow.screenSlideHideEase)
        .TieTo(*container, Engine::WhenGone::CompleteWhenNotLive);
}

Engine::Sequence OfferCard::ShowUpRewards(float seconds) {
    const auto& flow = OffersFlowConfig::Instance();
    const auto all = pack->AllRewards();
    Engine::Sequence popping = Engine::NewSequence();
    flying.clear();
    if (!pack->pack.chest.rewards.empty()) PlaySound(openChestSoundKey);
    PlaySound(rewardSoundKey);
    for (std::size_t i = 0; i < all.size(); ++i) {
        auto& view = Engine::Copy(*flyingSample, Object().Parent()); // not inside the card, which shrinks
        view.Show(all[i]);
        auto& object = view.Object();
        const float x = 170 * (static_cast<float>(i) - static_cast<float>(all.size() - 1) / 2);
        object.SetLocalPosition(Object().LocalPosition() + Vector3(x, 0, 0));
        object.SetLocalScale(Vector3::Zero);
        popping.Insert(i == 0 ? 0 : flow.rewardsShowUpDelay, Engine::ScaleTo(object, Vector3::One * 0.75f, seconds)
                                                                 .SetEase(flow.rewardShowUpScaleEase)
                                                                 .OnStart([this, own = Engine::Ref(&object)] {
                                                                     PlaySound(flyRewardItemSoundKey);
                                                                     if (own) PlayEffect("ui/Sparks", *own);
                                                                 }));
        flying.emplace_back(&view);
    }
    return popping;
}

Engine::Sequence OfferCard::FlyUpRewards(float seconds) {
    const auto& flow = OffersFlowConfig::Instance();
    Engine::Sequence rising = Engine::NewSequence();
    for (const auto& view : flying) {
        auto& object = view->Object();
        rising.Insert(view == flying.front() ? 0 : flow.rewardsFlyUpItemDelay,
                      Engine::MoveLocalBy(object, {0, 420, 0}, seconds).SetEase(flow.rewardFlyUpMoveEase));
        if (auto* group = object.Get<Engine::CanvasGroup>())
            rising.Insert(0, Engine::FadeTo(*group, 0, seconds).SetEase(flow.rewardFlyUpFadeEase));
    }
    rising.Append([views = flying] {
        for (const auto& view : views)
            if (view) view->Object().Destroy();
    });
    return rising;
}

} // namespace Dodi
