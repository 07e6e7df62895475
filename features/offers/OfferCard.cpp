/*
 * Shows one pack for sale and animates its purchase. OfferCard::Show() stores the pack, chooses
 * the skin, fills in rewards and chest, and then makes the button ready with its price. Presses
 * travel from the button to the card, which raises its own signals whichever button the skin uses.
 * After a purchase, ShowUpRewards() must run before FlyUpRewards(), because the second one moves
 * the copies that the first one made. The animations are returned as sequences or tweens, but some
 * changes of state take effect as soon as the method is called.
 */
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
    // Lock() sets the scale to zero before the lock grows, so the full size has to be read here.
    lockSize = lock->Object().LocalScale();
    // The state at the moment of the press decides which signal is raised, so one subscription
    // serves both.
    connections += price->Button().Clicked.Subscribe([this] {
        if (isLocked) ShakeLock(lock->Object(), "[Pass-Audio] click_locked");
        (isLocked ? OnLockClick : OnPurchaseClick).Raise();
    });
}

// "0" becomes the translated word for a free pack, while other texts, such as "4.99", are passed
// on as they are. If the label is left without text, ShowPackPrice() hides it.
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
    // Has to follow SetPrice(), because it copies the text from the usual label.
    ShowPackPrice();
    CustomDebug::Log(newPrice.empty() || isFree ? "Exit setting price"
                                                : "Exit setting price, cache price - " + newPrice);
}

// Of the two labels at most one is visible: packPrice while the button is locked, the usual one
// otherwise, and neither for an unknown price. Without packPrice the usual label is left alone.
void OfferUIItemBuyButton::ShowPackPrice() const {
    if (!packPrice) return;
    Engine::Text& usual = price->Label();
    const bool isKnown = !usual.GetText().empty();
    packPrice->SetText(usual.GetText());
    packPrice->Object().SetActive(isKnown && isLocked);
    usual.Object().SetActive(isKnown && !isLocked);
}

void OfferUIItemBuyButton::SetLocked(bool value) {
    isLocked = value;
    // Changes just the look. The button must still take presses while it is locked, or OnLockClick
    // could not be raised.
    price->Button().SetLooksDisabled(isLocked);
    ShowPackPrice();
}

void OfferUIItemBuyButton::ShowLock() {
    SetLocked(true);
    lock->Enable(true);
}

void OfferUIItemBuyButton::HideLock() {
    SetLocked(false);
    lock->Object().SetActive(false);
}

// The button is locked as soon as this is called; the sequence merely lets the lock grow.
Engine::Sequence OfferUIItemBuyButton::Lock(float seconds) {
    ShowLock();
    lock->Object().SetLocalScale(Vector3::Zero);
    Engine::Sequence growth = Engine::NewSequence();
    growth.Append(Engine::ScaleTo(lock->Object(), lockSize, seconds));
    return growth;
}

// Unlike Lock(), this changes the state when the sequence plays, so the button stays locked until
// its turn comes in a longer sequence.
Engine::Sequence OfferUIItemBuyButton::Unlock(float seconds) {
    Engine::Sequence opening = Engine::NewSequence();
    opening.Append([this, seconds] {
        // By the time this step runs, the card may be gone or the button already unlocked, for
        // example by SwitchButton().
        if (!Object().IsLive() || !isLocked) return;
        if (seconds <= 0) return HideLock();
        SetLocked(false);
        PlayEffect(lockVfx, lock->Object());
        lock->Enable(false);
    });
    // The step above takes no time in the sequence. The pause makes it last as long as the lock
    // takes to break, so that what is appended later waits for it.
    opening.AppendPause(seconds);
    return opening;
}

// The price shrinks in the first half and the check mark grows in the second: with 0.4 seconds,
// 0.2 each. Presses are ignored from the call on, so the pack can't be bought twice during the
// animation.
Engine::Sequence OfferUIItemBuyButton::SwitchToCheckMarkState(float seconds, bool useVfx) const {
    const auto& flow = OffersFlowConfig::Instance();
    IgnorePresses();
    checkMark->SetActive(true);
    // The check mark is active from the start but has to stay invisible until its half begins.
    checkMark->SetLocalScale(Vector3::Zero);
    Engine::Sequence change = Engine::NewSequence();
    change.Append(Engine::ScaleTo(price->Object(), Vector3::Zero, seconds / 2).SetEase(flow.buyButtonSwitchEase));
    change.Append(Engine::ScaleTo(*checkMark, Vector3::One, seconds / 2).SetEase(flow.buyButtonCheckmarkSwitchEase));
    if (useVfx) change.Append([this] { PlayEffect(checkMarkVfx, *checkMark); });
    return change;
}

// Reverses SwitchToCheckMarkState(), again in two halves. The button takes presses at once, before
// the animation ends. The check mark stays active and is merely scaled to zero.
Engine::Sequence OfferUIItemBuyButton::SwitchToButtonState(float seconds) const {
    price->Button().SetInteractable(true);
    Engine::Sequence change = Engine::NewSequence();
    change.Append(Engine::ScaleTo(price->Object(), Vector3::One, seconds / 2));
    change.Append(Engine::ScaleTo(*checkMark, Vector3::Zero, seconds / 2));
    if (seconds <= 0) change.Complete(); // otherwise the next pack would show the old check mark
    return change;
}

void OfferUIItemBuyButton::IgnorePresses() const { price->Button().SetInteractable(false); }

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
    // The card's own button is the one shown until a skin brings another.
    shownButton = buyButton;
    std::vector<Engine::Ref<OfferUIItemBuyButton>> buttons{buyButton};
    for (const SkinData& skin : skins)
        if (skin.buyButton) buttons.push_back(skin.buyButton);
    // The buttons of the skins are connected once, here, so SwitchButton() just has to show and
    // hide them.
    for (const auto& button : buttons) {
        button->Object().SetActive(button == buyButton);
        connections += button->OnPurchaseClick.Subscribe([this] { OnPurchaseClick.Raise(); });
        connections += button->OnLockClick.Subscribe([this] { LockClick.Raise(); });
    }
    connections += chestButton->Clicked.Subscribe([this] {
        // Before the first Show() there is no tooltip to use, and after ForgetPack() there is no
        // pack to list.
        if (rewardList && pack && isTooltipAllowed)
            ListRewards(*rewardList, *listedReward, pack->pack.chest.rewards, chestButton->Object());
    });
}

// Keeps the address of the pack, so the pack must live until it is forgotten or replaced.
// InitializeSkin() comes first because it chooses shownButton, which the last two steps work on.
void OfferCard::Show(const OfferPackData& newPack, const std::string& price, RewardListTooltip& tooltip) {
    pack = &newPack;
    rewardList = &tooltip;
    InitializeSkin();
    ShowChest();
    // The button may still show the check mark of the previous pack.
    shownButton->SwitchToButtonState();
    shownButton->SetPrice(price);
}

// A skinId is compared with the ids of the skins, and skinType counts just when skinId is empty:
// an empty id with skinType 2 selects skins[2]. Without a match currentSkin keeps its value, which
// is null on a new card.
void OfferCard::InitializeSkin() {
    for (std::size_t i = 0; i < skins.size(); ++i)
        if (pack->skinId.empty() ? static_cast<int>(i) == pack->skinType : skins[i].id == pack->skinId)
            currentSkin = &skins[i];
    for (const SkinData& skin : skins)
        if (skin.backgroundObject) skin.backgroundObject->SetActive(&skin == currentSkin);
    // A skin without a picture of its own leaves the present background in place.
    if (currentSkin && currentSkin->bgSprite) SetBackground(currentSkin->bgSprite);
    SwitchButton(currentSkin && currentSkin->buyButton ? *currentSkin->buyButton : *buyButton);
    ShowSale();
    ShowContents();
}

/// The new button is locked if the previous one was.
void OfferCard::SwitchButton(OfferUIItemBuyButton& button) {
    if (shownButton.Get() == &button) return;
    // The buttons each have their own isLocked, so the state is read from the old one before
    // shownButton changes.
    const bool isLocked = shownButton->IsLocked();
    shownButton->Object().SetActive(false);
    shownButton = &button;
    button.Object().SetActive(true);
    if (isLocked)
        button.ShowLock();
    else
        button.HideLock();
}

void OfferCard::ShowSale() const {
    // The discount is a key for translation, and an empty one hides all stickers. A skin that has
    // a saleObject must have a saleText too, because the discount is then written there instead of
    // on the usual sticker.
    const bool hasSkinSale = currentSkin && currentSkin->saleObject, hasDiscount = !pack->pack.discount.empty();
    for (const SkinData& skin : skins)
        if (skin.saleObject) skin.saleObject->SetActive(hasDiscount && &skin == currentSkin);
    sticker->SetActive(hasDiscount && !hasSkinSale);
    if (hasDiscount)
        (hasSkinSale ? currentSkin->saleText : stickerText)->SetText(Engine::Translate(pack->pack.discount));
}

void OfferCard::UseRewardView(const Engine::Ref<RewardView>& view) const {
    for (const auto& provider : providerData) provider->UseView(view);
}

void OfferCard::ShowContents() const {
    // Coins are shown in the middle.
    std::vector<RewardInfo> rewards =
        pack->pack.groupedViewRewards.empty() ? pack->pack.rewards : pack->pack.groupedViewRewards;
    const auto coins = std::ranges::find(rewards, "Hard", &RewardInfo::Subtype);
    // Three rewards with coins first become [A, coins, B]. With two rewards the coins come second,
    // and a single reward stays where it is.
    if (coins != rewards.end() && rewards.size() > 1) std::iter_swap(coins, rewards.begin() + 1);
    // A missing picture is just logged here; the reward stays in the list.
    for (const RewardInfo& reward : rewards)
        if (!FindRewardSprite(reward))
            Engine::Log::Error("Can't create item control by id: " + reward.Type + " + " + reward.Subtype);
    auto active = std::ranges::find_if(providerData, [&](auto& provider) {
        return currentSkin && !provider->Id().empty() && provider->Id() == currentSkin->id;
    });
    // There must be at least one provider, since the first is the fallback for a card without a
    // skin or without a matching id.
    if (active == providerData.end()) active = providerData.begin();
    const auto material = currentSkin ? currentSkin->rewardItemMaterial : nullptr;
    // The other providers get an empty list, which removes what an earlier skin left there.
    for (const auto& provider : providerData)
        provider->CreateRewards(provider == *active ? rewards : std::vector<RewardInfo>(), material);
    // A chest counts as one more reward: with a rewardShrink of 0.05, three rewards and a chest
    // give 1 - 0.05 * 4 = 0.8.
    const std::size_t count = pack->pack.rewards.size() + (pack->pack.chest.rewards.empty() ? 0 : 1);
    const float scale = 1 - rewardShrink * static_cast<float>(count);
    for (const auto& view : (*active)->Rewards()) {
        view->Object().SetLocalScale(view->Object().LocalScale() * scale);
        if (!currentSkin) continue;
        view->Icon().Object().SetLocalScale(view->Icon().Object().LocalScale() * currentSkin->iconScale);
    }
    // Unlike the views above, the chest is set to a fixed scale instead of being multiplied. It is
    // reused for later packs and would otherwise shrink further with each of them.
    if (rewardShrink > 0) chest->Object().SetLocalScale(Vector3::One * scale);
}

void OfferCard::ShowChest() {
    const auto& chestData = pack->pack.chest;
    // Chest types count from 1, so type 3 uses chests[2]. Type 0 and numbers beyond the list hide
    // the chest; a negative type turns into a huge number here and is hidden too.
    const auto type = static_cast<std::size_t>(chestData.chestType);
    const bool hasChest = !chestData.rewards.empty() && type > 0 && type <= chests.size();
    chest->Object().SetActive(hasChest);
    if (!hasChest) return;
    chest->SetSprite(chests[type - 1]);
    // The chest takes the second place, and the reward that was there moves to the end.
    Engine::SceneObject& chestObject = chest->Object();
    // As the last child, the chest has an index that tells how many siblings come before it. From
    // [A, B, C, chest] the steps lead to [A, chest, B, C] and then to [A, chest, C, B].
    chestObject.SetAsLastSibling();
    const std::size_t lastIndex = chestObject.SiblingIndex();
    // With fewer than two siblings before it, the chest needs no move.
    if (lastIndex < 2) return;
    chestObject.SetSiblingIndex(1);
    chestObject.Parent()->Child(2).SetSiblingIndex(lastIndex);
}

void OfferCard::SetBackground(const std::shared_ptr<Engine::Sprite>& sprite, float seconds) const {
    // The picture shown so far moves to the lower image, so that the new one can fade in over it.
    background->SetSprite(newBackground->GetSprite());
    newBackground->SetSprite(sprite);
    // Without a fade both images get the same picture.
    if (seconds <= 0) return background->SetSprite(sprite);
    newBackground->SetAlpha(0);
    Engine::FadeTo(*newBackground, 1, seconds);
}

// The button stays without function until the next Show() calls SwitchToButtonState().
void OfferCard::ClearRewards() {
    PlaySound(rewardSoundKey);
    ForgetPack();
    for (const auto& provider : providerData) provider->CreateRewards({});
    chest->Object().SetActive(false);
    shownButton->IgnorePresses();
}

Engine::Tween OfferCard::SlideIn() const {
    const auto& flow = OffersFlowConfig::Instance();
    // The card jumps to its hidden place as soon as this is called, even if the tween starts
    // later.
    container->SetLocalPosition({hideAnchor.x, hideAnchor.y, 0});
    // The target {} is the resting place of the container, zero in its parent. The tie completes
    // the tween if the container goes away, so that nothing waits for it in vain.
    return Engine::MoveLocalTo(*container, {}, flow.itemShowDuration)
        .SetEase(flow.screenSlideShowEase)
        .TieTo(*container, Engine::WhenGone::CompleteWhenNotLive);
}

// Starts from wherever the container is now and leaves it outside the screen; SlideIn() brings it
// back.
Engine::Tween OfferCard::SlideOut() const {
    const auto& flow = OffersFlowConfig::Instance();
    return Engine::MoveLocalTo(*container, {hideAnchor.x, hideAnchor.y, 0}, flow.itemHideDuration)
        .SetEase(flow.screenSlideHideEase)
        .TieTo(*container, Engine::WhenGone::CompleteWhenNotLive);
}

// Needs the pack, so it must be called before ForgetPack() or ClearRewards(). The copies are made
// at once with zero scale, and the sequence lets them grow to 0.75.
Engine::Sequence OfferCard::ShowUpRewards(float seconds) {
    const auto& flow = OffersFlowConfig::Instance();
    const auto rewards = pack->AllRewards();
    Engine::Sequence sequence = Engine::NewSequence();
    // This drops the references but destroys no objects; that is the last step of FlyUpRewards().
    flyingRewards.clear();
    constexpr float distance = 170; // between two rewards, in units of the canvas
    if (!pack->pack.chest.rewards.empty()) PlaySound(openChestSoundKey);
    PlaySound(rewardSoundKey);
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        auto& view = Engine::Copy(*flyingSample, Object().Parent()); // not inside the card, which shrinks
        view.Show(rewards[i]);
        if (currentSkin) view.SetTextMaterial(currentSkin->rewardItemMaterial);
        auto& object = view.Object();
        // Centers the row on the card: three rewards stand at -170, 0 and 170, two at -85 and 85.
        const float x = distance * (static_cast<float>(i) - static_cast<float>(rewards.size() - 1) / 2);
        object.SetLocalPosition(Object().LocalPosition() + Vector3(x, 0, 0));
        object.SetLocalScale(Vector3::Zero);
        // The first reward starts at 0, and the others start together after rewardsShowUpDelay.
        // Sound and sparks belong to the start of the tween, and by then the copy may be gone,
        // hence the check of target.
        sequence.Insert(i == 0 ? 0 : flow.rewardsShowUpDelay, Engine::ScaleTo(object, Vector3::One * 0.75f, seconds)
                                                                  .SetEase(flow.rewardShowUpScaleEase)
                                                                  .OnStart([this, target = Engine::Ref(&object)] {
                                                                      PlaySound(flyRewardItemSoundKey);
                                                                      if (target) PlayEffect("ui/Sparks", *target);
                                                                  }));
        flyingRewards.emplace_back(&view);
    }
    return sequence;
}

// Moves the copies in flyingRewards, so without an earlier ShowUpRewards() there is nothing to
// fly.
Engine::Sequence OfferCard::FlyUpRewards(float seconds) {
    constexpr float height = 420; // of the flight, in units of the canvas
    const auto& flow = OffersFlowConfig::Instance();
    Engine::Sequence sequence = Engine::NewSequence();
    for (const auto& view : flyingRewards) {
        auto& object = view->Object();
        sequence.Insert(view == flyingRewards.front() ? 0 : flow.rewardsFlyUpItemDelay,
                        Engine::MoveLocalBy(object, {0, height, 0}, seconds).SetEase(flow.rewardFlyUpMoveEase));
        // The fade begins at 0 for every copy, even for those that start to rise later. A copy
        // without a CanvasGroup rises without fading.
        if (auto* group = object.Get<Engine::CanvasGroup>())
            sequence.Insert(0, Engine::FadeTo(*group, 0, seconds).SetEase(flow.rewardFlyUpFadeEase));
    }
    // The step keeps its own list, because another ShowUpRewards() may clear flyingRewards before
    // this sequence ends.
    sequence.Append([views = flyingRewards] {
        for (const auto& view : views)
            if (view) view->Object().Destroy();
    });
    return sequence;
}

} // namespace Dodi
