#include "ui/shop/BankScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"

namespace Dodi {

using Engine::App;
using Engine::SceneObject;

// A pack

void BankItemControl::Describe(Base::Fields& f) {
    f("coins", coins)("price", price)("buyButton", buyButton)("rewards", rewards);
    f("multiplierBadge", multiplierBadge)("sticker", sticker)("stickerText", stickerText);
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
    coins->SetText(Base::ToText(amount, "N0"));
    if (multiplierBadge) {
        multiplierBadge->SetActive(isBetter);
        multiplierBadge->GetBelow<Engine::Text>(Engine::Inactive::Too)->SetText("x" + Base::ToText(multiplier, "0.#"));
    }
    if (rewards) ShowRewards(*rewards, "shop/PackReward", others);
    if (!sticker) return;
    sticker->SetActive(!item.StickerLocalizeTerm.empty() && !isBetter);
    if (sticker->IsActive()) stickerText->SetText(App().languages.GetLocalizedText(item.StickerLocalizeTerm));
}

void BankItemControl::SetPrice(const std::string& value) { price->SetText(value.empty() ? "..." : value); }

// The list

void BankScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("items", items)("specialItems", specialItems)("coins", coins)("closeButton", closeButton);
    f("moreButton", moreButton)("scroll", scroll);
}

void BankScreen::OnInitialize() {
    clicks += closeButton->Clicked.Subscribe(OnCloseRequestedByBackButton());
    clicks += moreButton->Clicked.Subscribe([this] { OnMorePressed.Raise(); });
}

void BankScreen::SetCoins(int amount) { coins->SetText(std::to_string(amount)); }

void BankScreen::Clear() {
    for (const auto& list : {items, specialItems})
        while (list->ChildCount()) list->Child(0).DestroyNow();
    specialItems->SetActive(false);
}

BankItemControl* BankScreen::AddItem(const std::string& viewId) {
    const auto original = App().content.Load<BankItemControl>("shop/" + viewId);
    return original ? &Engine::Copy(*original, items.Get()) : nullptr;
}

SceneObject& BankScreen::AddSpecialItem(const SceneObject& original) {
    specialItems->SetActive(true);
    return Engine::Copy(original, specialItems.Get());
}

void BankScreen::SetMoreButton(bool isShown) { moreButton->Object().SetActive(isShown); }
void BankScreen::ScrollToTop() { scroll->SetPosition(Engine::Axis::Vertical, 1); }

std::function<void()> BankScreen::OnCloseRequestedByBackButton() {
    return [this] {
        Ui().HideActiveFrame(*this);
        OnClosePressed.Raise();
    };
}

} // namespace Dodi
