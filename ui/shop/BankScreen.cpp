#include "ui/shop/BankScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "engine/ui/Ui.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/ScrollFocus.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

using Engine::App;
using Engine::SceneObject;

// What is on its way

void ButtonWaiter::Describe(Base::Fields& f) {
    f("dots", dots)("delay", delay)("animationTime", animationTime)("width", width);
}

void ButtonWaiter::Update() {
    time += static_cast<float>(App().clock.Delta());
    for (std::size_t i = 0; i < dots.size(); ++i) {
        const float own = time - delay * static_cast<float>(i);
        const float share = std::fmod(std::max(own, 0.0f), animationTime) / animationTime;
        dots[i]->Object().SetLocalPosition({(share - 0.5f) * width, 0, 0});
        dots[i]->SetAlpha(1 - std::abs(2 * share - 1));
    }
}

// A pack

void BankItemControl::Describe(Base::Fields& f) {
    f("coins", coins)("oldCoins", oldCoins)("price", price)("buyButton", buyButton)("rewards", rewards);
    f("multiplierBadge", multiplierBadge)("sticker", sticker)("stickerText", stickerText)("title", title);
    f("priceWaiter", priceWaiter);
}

void BankItemControl::Created() {
    connections += buyButton->Clicked.Subscribe([this] { OnBuyButtonClicked.Raise(); });
}

void BankItemControl::Show(const BankItem& item, float multiplier) {
    std::vector<RewardInfo> others;
    int amount = 0;
    for (const RewardInfo& reward : item.RewardInfos)
        reward.Type == "Currency" ? void(amount += reward.Amount) : others.push_back(reward);
    const bool isBetter = multiplier > 1 && amount > 0;
    const auto times = [amount](float by) { return static_cast<int>(std::nearbyint(by * static_cast<float>(amount))); };
    amountNow = Base::ToStringSeparateThousands(times(isBetter ? multiplier : 1));
    coins->SetText(amountNow);
    if (oldCoins) {
        oldCoins->Object().SetActive(isBetter);
        oldCoins->SetText(Base::ToStringSeparateThousands(amount));
    }
    if (multiplierBadge) {
        multiplierBadge->SetActive(isBetter);
        const int percent = static_cast<int>(std::nearbyint(multiplier * 100)) - 100;
        multiplierBadge->GetBelow<Engine::Text>(Engine::Inactive::Too)->SetText(Base::Format("+{0}%", percent));
    }
    if (rewards) ShowRewards(*rewards, "shop/PackReward", others);
    if (!sticker) return;
    sticker->SetActive(!item.StickerLocalizeTerm.empty() && !isBetter);
    if (sticker->IsActive()) stickerText->SetText(App().languages.GetLocalizedText(item.StickerLocalizeTerm));
}

bool BankItemControl::IsOnSale() const { return multiplierBadge && multiplierBadge->IsActive(); }

void BankItemControl::PlaySale(float delay) {
    SceneObject& badge = *multiplierBadge;
    const auto showSale = [this] {
        coins->SetText(amountNow);
        if (oldCoins) oldCoins->Object().SetLocalScale(Base::Vector3::One);
        Engine::Pulse(coins->Object());
        if (const auto* ui = UiManager::Instance()) ui->SoundManager().Play("BankSale");
    };
    if (oldCoins) {
        coins->SetText(oldCoins->GetText());
        oldCoins->Object().SetLocalScale({});
    }
    badge.SetLocalScale({});
    Engine::Sequence sale = Engine::NewSequence();
    sale.Insert(delay, showSale);
    sale.Insert(delay, Engine::ScaleTo(badge, Base::Vector3::One, 0.3f).SetEase(Engine::Ease::OutBack));
    sale.TieTo(badge);
}

void BankItemControl::SetName(const std::string& name) {
    if (title) title->SetText(Base::Format(title->GetText(), name));
}

void BankItemControl::SetPrice(const std::string& value) {
    price->SetText(value);
    price->Object().SetActive(!value.empty());
    if (priceWaiter) priceWaiter->SetActive(value.empty());
}

// The list

void BankScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("items", items)("specialItems", specialItems)("coins", coins);
    f("moreButton", moreButton)("scroll", scroll);
}

void BankScreen::OnInitialize() {
    clicks += moreButton->Clicked.Subscribe([this] { OnMorePressed.Raise(); });
}

void BankScreen::SetCoins(int amount) { coins->SetText(std::to_string(amount)); }

void BankScreen::Clear() {
    for (const auto& list : {items, specialItems})
        while (list->ChildCount()) list->Child(0).DestroyNow();
    specialItems->SetActive(false);
    specialOrders.clear();
}

BankItemControl* BankScreen::AddItem(const std::string& viewId) {
    const auto original = App().content.Load<BankItemControl>("shop/" + viewId);
    return original ? &Engine::Copy(*original, items.Get()) : nullptr;
}

SceneObject& BankScreen::AddSpecialItem(const SceneObject& original, int order) {
    const auto place = std::ranges::upper_bound(specialOrders, order);
    const auto index = static_cast<std::size_t>(place - specialOrders.begin());
    specialOrders.insert(place, order);
    specialItems->SetActive(true);
    SceneObject& item = Engine::Copy(original, specialItems.Get());
    item.SetSiblingIndex(index);
    return item;
}

void BankScreen::SetMoreButton(bool isShown) { moreButton->Object().SetActive(isShown); }

void BankScreen::SetTabMode() {
    isTab = true;
    closeButton->Object().SetActive(false);
}

void BankScreen::Update() {
    const auto& input = *Ui().UiInput;
    if (isTab) scroll->vertical = !input.IsHoldingDown() || input.DragType != DragType::Horizontal;
}

void BankScreen::PlaySliding() {
    constexpr float Step = 0.06f, Way = 1200;
    constexpr int Steps = 6; // all others come with the last one
    Ui().SoundManager().Play("BankWindowAnimationShow");
    Engine::Ui::LayOut(scroll->Object());
    int number = 0;
    for (const auto& list : {specialItems, items}) {
        for (const auto& item : list->Children()) {
            if (!item->IsActive()) continue;
            const Base::Vector3 place = item->LocalPosition();
            item->SetLocalPosition(place + Base::Vector3(Way, 0, 0));
            Engine::MoveLocalAxisTo(*item, 0, place.x, 0.4f)
                .SetEase(Engine::Ease::OutBack)
                .SetDelay(Step * static_cast<float>(std::min(number++, Steps)))
                .TieTo(*item, Engine::WhenGone::CompleteWhenNotLive);
        }
    }
    PlaySales();
}

void BankScreen::PlaySales() const {
    float delay = 0.7f;
    for (auto* item : items->GetAllBelow<BankItemControl>())
        if (item->IsOnSale()) item->PlaySale(std::exchange(delay, delay + 0.12f));
}

void BankScreen::FocusOnPacks() {
    if (items->ChildCount() == 0) return ScrollToTop();
    Engine::Ui::LayOut(scroll->Object());
    DOScrollToTarget(*scroll, *items->Child(0).Get<Engine::RectTransform>(), 0.4f);
    for (const auto& item : specialItems->Children()) Engine::Pulse(*item);
    PlaySales();
}

void BankScreen::ScrollToTop() { scroll->SetPosition(Engine::Axis::Vertical, 1); }

void BankScreen::Close() {
    Ui().HideActiveFrame(*this);
    OnClosePressed.Raise();
}

/// A tab stays: behind it is nothing.
std::function<void()> BankScreen::OnCloseRequestedByBackButton() {
    if (isTab) return {};
    return [this] { Close(); };
}

} // namespace Dodi
