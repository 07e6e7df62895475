#include "features/offers/OffersScreen.h"

#include "app/storage/CommonStorage.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "features/leaderboards/LeaderboardList.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- OfferCard

void OfferCard::Describe(Base::Fields& f) {
    f("background", background)("chest", chest)("rewards", rewards)("sticker", sticker)("check", check)("price", price);
    f("stickerText", stickerText)("buyButton", buyButton)("chestButton", chestButton)("lock", lock);
    f("rewardSample", rewardSample)("flyingSample", flyingSample);
}

void OfferCard::Created() {
    connections += buyButton->Clicked.Subscribe([this] { (isLocked ? OnLockClick : OnPurchaseClick).Raise(); });
    connections += chestButton->Clicked.Subscribe([this] {
        if (list && pack) ListRewards(*list, *flyingSample, pack->pack.chest.rewards, chestButton->Object().Position());
    });
}

void OfferCard::Show(const OfferPackData& newPack, const std::string& newPrice, RewardListTooltip& tooltip) {
    static constexpr const char* Chests[] = {"", "features/dailyreward/ChestWood", "features/dailyreward/ChestSilver",
                                             "features/dailyreward/ChestGold", "ui/Gift"};
    pack = &newPack;
    list = &tooltip;
    const auto& inChest = pack->pack.chest;
    ShowRewards(*rewards, *rewardSample, pack->pack.rewards);
    const auto kind = static_cast<std::size_t>(inChest.chestType);
    const bool hasChest = !inChest.rewards.empty() && inChest.chestType != OfferPackChestType::None;
    chest->Object().SetActive(hasChest);
    if (hasChest) chest->SetSprite(App().content.Load<Engine::Sprite>(Chests[kind < std::size(Chests) ? kind : 1]));
    sticker->SetActive(!pack->pack.discount.empty());
    if (sticker->IsActive()) stickerText->SetText(App().languages.GetLocalizedText(pack->pack.discount));
    buyButton->Object().SetActive(true);
    buyButton->Object().SetLocalScale(Vector3::One);
    check->SetActive(false);
    SetPrice(newPrice);
}

void OfferCard::SetPrice(const std::string& newPrice) { price->SetText(newPrice.empty() ? "..." : newPrice); }

void OfferCard::SetLocked(bool isNowLocked) {
    isLocked = isNowLocked;
    lock->Enable(isLocked);
}

void OfferCard::TouchLock() const { ShakeLock(lock->Object(), "[Pass-Audio] click_locked"); }

void OfferCard::SetBackground(std::shared_ptr<Engine::Sprite> sprite) const {
    background->SetSprite(std::move(sprite));
}

Engine::Routine OfferCard::PlayTaken() {
    auto& button = buyButton->Object();
    co_await Engine::ScaleTo(button, Vector3::Zero, 0.2f).SetEase(Ease::InBack);
    check->SetActive(true);
    check->SetLocalScale(Vector3::Zero);
    Engine::ScaleTo(*check, Vector3::One, 0.25f).SetEase(Ease::OutBack);
    UiManager::Instance()->SoundManager().Play("ui_meta_shop_purchase_success");

    Engine::Sequence rise = Engine::NewSequence();
    const auto all = pack->AllRewards();
    for (std::size_t i = 0; i < all.size(); ++i) {
        auto& view = Engine::Copy(*flyingSample, &Object());
        view.Show(all[i]);
        auto& object = view.Object();
        const float at = 0.08f * static_cast<float>(i);
        object.SetLocalPosition({170 * (static_cast<float>(i) - static_cast<float>(all.size() - 1) / 2), 0, 0});
        object.SetLocalScale(Vector3::Zero);
        rise.Insert(at, Engine::ScaleTo(object, Vector3::One, 0.3f).SetEase(Ease::OutBack));
        rise.Insert(at + 0.45f, Engine::MoveLocalBy(object, {0, 420, 0}, 0.6f).SetEase(Ease::InQuad));
        rise.Insert(at + 0.85f, Engine::ScaleTo(object, Vector3::Zero, 0.2f));
        rise.Insert(at + 1.05f, [&object] { object.Destroy(); });
    }
    rise.TieTo(Object());
    co_await rise;
}

// --- OffersScreen

void OffersScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("titleText", titleText)("timerText", timerText)("lockedText", lockedText)("timerRoot", timerRoot);
    f("picture", picture)("rewardListTooltip", rewardListTooltip)("cards", cards);
    f("backgrounds", backgrounds)("skins", skins)("isAnyOrder", isAnyOrder);
    f("ownerFace", ownerFace)("ownerName", ownerName);
}

void OffersScreen::OnInitialize() {
    for (const auto& card : cards) {
        places.push_back(card->Object().LocalPosition());
        clicks += card->OnPurchaseClick.Subscribe([this, card] { Touch(*card); });
        clicks += card->OnLockClick.Subscribe([this, card] { ShowLocked(*card); });
    }
}

void OffersScreen::OnHide() {
    if (std::exchange(isSwitching, false)) touched = {}; // it is filled anew
}

void OffersScreen::SetItems(std::vector<const OfferPackData*> newPacks, int skin, Prices newPrices) {
    StopRoutines();
    touched = {};
    packs = std::move(newPacks);
    prices = std::move(newPrices);
    lockedText->Object().SetActive(false);
    rewardListTooltip->Hide(true);
    if (!skins.empty()) {
        const Skin& shown = skins[static_cast<std::size_t>(std::clamp(skin, 0, static_cast<int>(skins.size()) - 1))];
        titleText->SetText(App().languages.GetLocalizedText(shown.title));
        picture->SetSprite(shown.picture);
    }
    if (ownerFace) ownerFace->Show(CommonSavedData::ProfileAvatar(), CommonSavedData::ProfileFrame());
    if (ownerName) ownerName->SetText(CommonSavedData::ProfileName());
    for (std::size_t i = 0; i < cards.size(); ++i) {
        cards[i]->Object().SetLocalPosition(places[i]);
        Fill(i);
    }
    Slide();
}

/// The card at a place shows the pack that is due there.
void OffersScreen::Fill(std::size_t index) {
    OfferCard& card = *cards[index];
    const bool isToCome = !isAnyOrder && index + 1 == cards.size();
    card.Object().SetActive(index < packs.size());
    card.Object().SetLocalScale(isToCome ? Vector3::Zero : Vector3::One);
    if (index >= packs.size()) return;
    card.Show(*packs[index], prices(*packs[index]), *rewardListTooltip);
    card.SetLocked(!isAnyOrder && index > 0);
    if (!backgrounds.empty()) card.SetBackground(backgrounds[std::min(index, backgrounds.size() - 1)]);
}

void OffersScreen::Slide() {
    for (std::size_t i = 0; i < cards.size(); ++i) {
        auto& object = cards[i]->Object();
        object.SetLocalPosition(places[i] + Vector3(1200, 0, 0));
        Engine::MoveLocalTo(object, places[i], 0.45f)
            .SetEase(Ease::OutBack)
            .SetDelay(0.1f * static_cast<float>(i))
            .TieTo(object, Engine::WhenGone::CompleteWhenNotLive);
    }
}

void OffersScreen::RefreshPrices() const {
    for (const auto& card : cards)
        if (card->Object().IsActive() && card->Pack()) card->SetPrice(prices(*card->Pack()));
}

void OffersScreen::SetTimer(std::optional<Base::TimeSpan> timeLeft) {
    timerRoot->SetActive(timeLeft.has_value());
    if (!timeLeft) return;
    const std::string time = GetTimeString(*timeLeft);
    timerText->SetText(time.empty() ? App().languages.GetLocalizedText("singleoffer.common.completed") : time);
}

void OffersScreen::Touch(OfferCard& card) {
    if (touched) return;
    touched = &card;
    rewardListTooltip->Hide();
    if (OnPurchaseButtonClick) OnPurchaseButtonClick(*card.Pack());
}

void OffersScreen::ShowLocked(OfferCard& card) {
    card.TouchLock();
    auto& text = lockedText->Object();
    text.SetActive(true);
    text.SetPosition(card.Object().Position());
    text.SetLocalScale(Vector3::Zero);
    message.Kill();
    message = Engine::NewSequence();
    message.Append(Engine::ScaleTo(text, Vector3::One, 0.15f));
    message.Append(Engine::MoveLocalBy(text, {0, 67, 0}, 1.5f));
    message.Append([&text] { text.SetActive(false); });
    message.TieTo(text);
}

void OffersScreen::CompletePurchase(bool isBought) {
    if (!touched) return;
    isSwitching = isBought;
    if (isBought)
        StartRoutine(Switch());
    else
        touched = {};
}

/// The card goes to the end of the queue, and the others move up.
Engine::Routine OffersScreen::Switch() {
    OfferCard& taken = *touched;
    std::erase(packs, taken.Pack());
    co_await taken.PlayTaken();
    if (isAnyOrder) {
        co_await Engine::ScaleTo(taken.Object(), Vector3::Zero, 0.25f).SetEase(Ease::InBack);
        taken.Object().SetActive(false);
    } else {
        std::ranges::rotate(cards, cards.begin() + 1);
        Engine::Sequence move = Engine::NewSequence();
        move.Append(Engine::ScaleTo(taken.Object(), Vector3::Zero, 0.25f).SetEase(Ease::InBack));
        for (std::size_t i = 0; i + 1 < cards.size(); ++i) {
            auto& object = cards[i]->Object();
            if (!backgrounds.empty()) cards[i]->SetBackground(backgrounds[std::min(i, backgrounds.size() - 1)]);
            move.Insert(0.2f, Engine::MoveLocalTo(object, places[i], 0.4f).SetEase(Ease::OutQuad));
            move.Insert(0.2f, Engine::ScaleTo(object, Vector3::One, 0.4f));
        }
        move.TieTo(Object());
        co_await move;
        cards.front()->SetLocked(false);
        taken.Object().SetLocalPosition(places.back());
        Fill(cards.size() - 1);
    }
    touched = {};
    isSwitching = false;
    if (OnPurchasedFlowCompleted) OnPurchasedFlowCompleted();
}

std::function<void()> OffersScreen::OnCloseRequestedByBackButton() {
    return [this] {
        if (touched) return; // its purchase is under way
        Ui().HideActiveFrame(*this);
        if (OnCloseClick) OnCloseClick();
    };
}

} // namespace Dodi
