/*
 * Fills a window with packs on cards, dressed by one of several skins, and carries a purchase from
 * the press on a card to the next pack. SetItems() stores packs and prices, applies a skin and
 * fills the cards of its queue. BeginPurchase() remembers the pressed card and hands its pack to
 * OnPurchaseButtonClick, and the owner has to answer with CompletePurchase(). Until purchasedCard
 * is cleared, it blocks further purchases, lock messages and the back button. After a success,
 * SwitchState() removes the pack and the queue moves its cards, while isSwitching marks the time
 * until the bought card is empty.
 */
#include "features/offers/OffersScreen.h"

#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/drawing/Material.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/UiMoves.h"
#include "features/leaderboards/PlayerFace.h"
#include "features/offers/OffersFlowConfig.h"
#include "features/profile/ChooseAvatarController.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::Translate;

void OffersScreen::OffersScreenSkin::Describe(Base::Fields& f) {
    FIELDS(f, skinType, itemsQueue, itemTemplate, itemsOnScreenCount, titleHeight, titleKey, subTitleKey, popupAudioKey,
           picture, panel, ribbon, timerBg, titleColorGradient, titleFontMaterial, subTitleColorGradient,
           subTitleFontMaterial, additionalTitleColorGradient, additionalTitleFontMaterial,
           itemLockedMessageColorGradient, itemLockedMessageFontMaterial, timerColorGradient, timerFontMaterial, light,
           hideTimer, titleTemplate, additionalTemplatesData, overridableRewardViewConfigs);
}

void OffersScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, titleText, subTitleText, timerText, lockedMessage, lockedText, timerRoot, decoration, picture, light,
           panel, ribbon, rewardListTooltip, skins, forceSlide, animationDelay, ownerFace, ownerName, appearance,
           titlesText, additionalTitleText, titleLayout);
    f("titleContainer", titleContainer, {.child = "Panel/Ribbon"});
}

// A skin's gradient turns the timer text white, so WriteTitles() needs this colour to restore the
// text for the next skin.
void OffersScreen::OnInitialize() { timerColor = timerText->GetColor(); }

void OffersScreen::OnShow() {
    if (appearance) appearance->Play();
}

void OffersScreen::OnHide() {
    // Hiding in the middle of the card animation releases the purchase at once. The callback in
    // SwitchState() then finds the flag cleared and doesn't tell the owner. A purchase that still
    // waits for its answer keeps its card.
    if (std::exchange(isSwitching, false)) purchasedCard = {}; // SetItems() fills the screen again
}

void OffersScreen::SetItems(std::vector<const OfferPackData*> newPacks, OffersScreenSkinType skinType,
                            Prices newPrices) {
    purchasedCard = {};
    packs = std::move(newPacks);
    prices = std::move(newPrices);
    lockedMessage->Object().SetActive(false);
    rewardListTooltip->Hide(true);
    // A failed ApplySkin() has set currentSkin to null, so nothing below could run without the
    // fallback to Simple. If that is missing too, the screen stays without a skin, which
    // RefreshPrices() and SetTimer() check for.
    if (!ApplySkin(skinType)) {
        Engine::Log::Error("OffersScreen: no proper skin found!!!");
        if (!ApplySkin(OffersScreenSkinType::Simple)) return;
    }
    if (ownerFace) ownerFace->ShowPlayer();
    if (ownerName) ownerName->SetText(ChooseAvatarController::NameOrYou());

    // Drops the handlers of the previous filling, so that they don't pile up when the screen is
    // filled again.
    clicks.Clear();
    currentSkin->itemsQueue->Initialize(*currentSkin->itemTemplate);
    const auto& cards = currentSkin->itemsQueue->GetItems();
    for (std::size_t i = 0; i < cards.size(); ++i) {
        // Each handler holds its card and not the index, because cards change their places after a
        // purchase while the subscriptions stay.
        clicks += cards[i]->OnPurchaseClick.Subscribe([this, card = cards[i]] { BeginPurchase(*card); });
        clicks += cards[i]->LockClick.Subscribe([this, card = cards[i]] { ShowLocked(*card); });
        Fill(i);
    }
    currentSkin->itemsQueue->ShowArrows();
    ShowSliding();
    PlaySound(currentSkin->popupAudioKey);
}

bool OffersScreen::ApplySkin(OffersScreenSkinType skinType) {
    currentSkin = Base::FindBy(skins, skinType, &OffersScreenSkin::skinType);
    if (!currentSkin) return false;
    // Compares the queues and not the skins, because skins may share a queue. A later skin in the
    // list would otherwise switch off the queue that the current one uses.
    for (const auto& skin : skins) skin.itemsQueue->Object().SetActive(skin.itemsQueue == currentSkin->itemsQueue);
    WriteTitles();
    picture->SetSprite(currentSkin->picture);
    light->SetColor(currentSkin->light);
    // Panel, ribbon and timer background are optional in a skin; without them the images keep the
    // sprites they have.
    if (currentSkin->panel) panel->SetSprite(currentSkin->panel);
    if (currentSkin->ribbon) ribbon->SetSprite(currentSkin->ribbon);
    if (currentSkin->timerBg) timerRoot->Get<Engine::Image>()->SetSprite(currentSkin->timerBg);
    Decorate();
    return true;
}

/// Writes the titles, which may contain the player's name.
void OffersScreen::WriteTitles() const {
    const auto titleOf = [name = ChooseAvatarController::PlayerName()](const std::string& key) {
        return key.empty() ? "" : Base::Format(Translate(key), name);
    };
    const auto applyStyle = [](Engine::Text& text, const auto& colors, const auto& material) {
        // The text colour becomes white so that it doesn't tint the gradient.
        if (colors) {
            text.SetColor(Base::Color::White);
            text.SetGradient(colors->top, colors->bottom);
        }
        if (material) text.SetMaterial(material);
    };
    const OffersScreenSkin& skin = *currentSkin;
    // Falls back to the title separately for gradient and material: a subtitle with a gradient but
    // no material gets its own gradient on the title's material. If the title has none either,
    // that part of the look stays as it is.
    const auto applyTitleStyle = [&](Engine::Text& text, const auto& colors, const auto& material) {
        applyStyle(text, colors ? colors : skin.titleColorGradient, material ? material : skin.titleFontMaterial);
    };
    std::vector<Engine::Ref<Engine::Text>> titles = titlesText;
    titles.push_back(titleText);
    for (const auto& title : titles) {
        title->SetText(titleOf(skin.titleKey));
        applyStyle(*title, skin.titleColorGradient, skin.titleFontMaterial);
    }
    subTitleText->SetText(titleOf(skin.subTitleKey));
    applyTitleStyle(*subTitleText, skin.subTitleColorGradient, skin.subTitleFontMaterial);
    applyTitleStyle(*lockedText, skin.itemLockedMessageColorGradient, skin.itemLockedMessageFontMaterial);
    if (additionalTitleText) {
        additionalTitleText->SetText(titleOf(skin.titleKey));
        // There is no fallback here: without values of its own, this copy keeps its look and
        // doesn't take that of the title.
        applyStyle(*additionalTitleText, skin.additionalTitleColorGradient, skin.additionalTitleFontMaterial);
    }
    // The timer goes back to its neutral look first, or a skin without timer values would inherit
    // those of the skin before. A gradient from white to white lets timerColor show unchanged.
    timerText->SetColor(timerColor);
    timerText->SetGradient(Base::Color::White, Base::Color::White);
    timerText->SetMaterial(nullptr);
    applyStyle(*timerText, skin.timerColorGradient, skin.timerFontMaterial);
}

/// Replaces the objects that the previous skin has added.
void OffersScreen::Decorate() {
    for (const auto& old : std::exchange(additions, {}))
        if (old) old->DestroyNow();
    // Returns whether the original could be loaded; otherwise nothing is added.
    const auto add = [this](const auto& link, Engine::SceneObject& parent) {
        const auto original = Engine::App().content.Load<Engine::SceneObject>(link.Address());
        if (original) additions.emplace_back(&Engine::Copy(*original, &parent));
        return original != nullptr;
    };
    if (titleLayout) {
        titleLayout->height.minimum = currentSkin->titleHeight;
        titleLayout->MarkForLayout();
    }
    // The plain title is hidden only if its replacement was loaded, so the window still has a
    // title when the link leads to nothing.
    titleText->Object().SetActive(!add(currentSkin->titleTemplate, *titleContainer));
    for (const auto& [original, parent] : currentSkin->additionalTemplatesData)
        add(original, parent ? *parent : *decoration);
}

/// Shows the pack with this index on its card.
void OffersScreen::Fill(std::size_t index) {
    OfferCard& card = *currentSkin->itemsQueue->GetItems()[index];
    const bool isInAnyOrder = currentSkin->itemsQueue->IsInAnyOrder();
    const int position = static_cast<int>(index);
    // In a row or on a path, packs beyond itemsOnScreenCount have to wait: with 5 packs and a
    // count of 3, the cards 0 to 2 are shown. With Any, only the number of packs is the limit.
    const bool isShown = index < packs.size() && (isInAnyOrder || position < currentSkin->itemsOnScreenCount);
    card.Object().SetActive(isShown);
    if (!isShown) return;
    const auto* rewardView =
        Base::FindBy(currentSkin->overridableRewardViewConfigs, isInAnyOrder ? position : position + 1,
                     &OffersScreenSkin::OverridableRewardViewConfigData::id);
    // Null is passed on as well, because the same card may be filled again later for another
    // position that has no view of its own.
    card.UseRewardView(rewardView ? rewardView->rewardViewConfig : nullptr);
    card.Show(*packs[index], prices(*packs[index]), *rewardListTooltip);
}

/// Lets cards in a row slide in from the side; otherwise the whole panel pops up.
void OffersScreen::ShowSliding() const {
    const auto& flow = OffersFlowConfig::Instance();
    PlaySound("BankWindowAnimationShow");
    if (!currentSkin->itemsQueue->IsRow() && !forceSlide) {
        FrameAnimationTweener::PlayAppearAnimation(*this, &panel->Object(), 0.7f);
        return;
    }
    int index = 0;
    for (const auto& card : currentSkin->itemsQueue->GetItems()) {
        // The delay grows by one step for each card up to a limit: with itemsShowDelayApplied = 2,
        // the first five cards wait 0, 1, 2, 2 and 2 steps. Cards that are hidden count too.
        const int delaySteps = std::min(index++, flow.itemsShowDelayApplied);
        card->SlideIn().SetDelay(flow.showDelay + animationDelay +
                                 flow.itemsShowDelayStep * static_cast<float>(delaySteps));
    }
}

void OffersScreen::RefreshPrices() const {
    // Prices may arrive before a skin was applied.
    if (!currentSkin) return;
    for (const auto& card : currentSkin->itemsQueue->GetItems())
        if (card->Pack()) card->BuyButton().SetPrice(prices(*card->Pack()));
}

void OffersScreen::SetTimer(std::optional<Base::TimeSpan> timeLeft) {
    // The time may also be set before a skin exists, hence the check of currentSkin.
    timerRoot->SetActive(timeLeft && !(currentSkin && currentSkin->hideTimer));
    if (!timeLeft) return;
    // The text changes below one full second: 999 ms is over, 1000 ms still gives a time.
    const bool isOver = *timeLeft <= Base::TimeSpan::FromMilliseconds(999);
    timerText->SetText(isOver ? Translate("timer.complete") : GetTimeString(*timeLeft));
}

void OffersScreen::BeginPurchase(OfferCard& card) {
    if (purchasedCard || !card.Pack()) return;
    // The card is stored before the owner is told, so that a handler that answers at once with
    // CompletePurchase() finds it.
    purchasedCard = &card;
    rewardListTooltip->Hide();
    if (OnPurchaseButtonClick) OnPurchaseButtonClick(*card.Pack());
}

void OffersScreen::ShowLocked(const OfferCard& card) {
    if (purchasedCard) return;
    auto& text = lockedMessage->Object();
    // A message that is still running would go on moving and fading the same object.
    message.Kill();
    text.SetActive(true);
    // Takes the height from the button of the pressed card, then sets x and z to 0 within the
    // parent, so the message keeps the same column for all cards.
    text.SetPosition(card.BuyButton().Object().Position());
    text.SetLocalPosition({0, text.LocalPosition().y, 0});
    text.SetLocalScale(Vector3::Zero);
    lockedMessage->SetAlpha(0);
    // Grows and fades in together for 0.15 s, rises by 67 for 1.5 s, rests for 1.1 s and fades out
    // in 0.45 s, which makes 3.2 s.
    message = Engine::NewSequence();
    message.Insert(0, Engine::ScaleTo(text, Vector3::One, 0.15f));
    message.Insert(0, Engine::FadeTo(*lockedMessage, 1, 0.15f));
    message.Append(Engine::MoveLocalBy(text, {0, 67, 0}, 1.5f));
    message.AppendPause(1.1f);
    message.Append(Engine::FadeTo(*lockedMessage, 0, 0.45f));
    message.TieTo(text);
}

void OffersScreen::CompletePurchase(bool isBought) {
    if (!purchasedCard) return;
    // Has to be set before SwitchState(): the queue may clear the card at once, and the callback
    // there checks this flag. After a success purchasedCard stays set until then; after a failure
    // it is released here.
    isSwitching = isBought;
    if (isBought)
        SwitchState();
    else
        purchasedCard = {};
}

/// Removes the pack that was taken. The next one can be bought as soon as the old card is empty, while other cards
/// still move.
void OffersScreen::SwitchState() {
    auto& queue = *currentSkin->itemsQueue;
    // Has to happen before Switch(), while the card still has its pack. The indexes of the
    // remaining packs then match the new order of the cards.
    std::erase(packs, purchasedCard->Pack());
    const auto allowTooltips = [&queue](bool isAllowed) {
        for (const auto& card : queue.GetItems()) card->AllowTooltip(isAllowed);
    };
    allowTooltips(false); // moving chests have no tooltips
    Engine::Sequence moving = queue.Switch(*purchasedCard, [this] {
        // If OnHide() or an earlier call took the flag, nothing is left to do. The card is
        // released before the owner is told, so that IsPurchaseProcessing() is already false in
        // its handler.
        if (!std::exchange(isSwitching, false)) return;
        purchasedCard = {};
        if (OnPurchasedFlowCompleted) OnPurchasedFlowCompleted();
    });
    moving.OnComplete([allowTooltips] { allowTooltips(true); });
    // Relies on the order after Switch(): from A, B, C and the spare card S, taking A gives B, C,
    // S, A. S has no pack yet and gets packs[2], while A is now the spare card and is left out.
    // With Any no card moves up, so none is refilled.
    const auto& cards = queue.GetItems();
    for (std::size_t i = 0; i + 1 < cards.size() && !queue.IsInAnyOrder(); ++i)
        if (!cards[i]->Pack()) Fill(i); // the spare card shows the next pack
    queue.ShowArrows();
}

std::function<void()> OffersScreen::OnCloseRequestedByBackButton() {
    return [this] {
        // Checked when the action runs and not when it is requested, since a purchase may have
        // begun in between.
        if (purchasedCard) return; // a purchase is running
        message.Kill();
        Ui().HideActiveFrame(*this);
        if (OnCloseClick) OnCloseClick();
    };
}

} // namespace Dodi
