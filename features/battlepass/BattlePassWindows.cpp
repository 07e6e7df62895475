/*
 * Fills the windows that offer the golden pass, report the result of the purchase and present what
 * the pass brings. The offer gets its price, remaining time and availability as functions, and
 * closes itself when the sale is over. The presentation is opened with a callback that sets up its
 * gifts, and then plays one long sequence in which they appear one after another. Whether that
 * sequence still exists decides if a tap on the button skips it or closes the window.
 */
#include "features/battlepass/BattlePassWindows.h"

#include "app/storage/CommonStorage.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/UiMoves.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/common/InstructionWindow.h"
#include "features/common/PrizeView.h"
#include "features/profile/ChooseAvatarController.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/PriceButton.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/Effects.h"
#include "widgets/ScreenTitle.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Dodi {

using Base::Vector3;
using Engine::App;

void SetNameInRules(const Engine::SceneObject& window, const std::string& pass) {
    for (auto* rules : window.GetAllBelow<InstructionButton>()) rules->Values["EVENT_NAME"] = pass;
}

void GoldenPlayer::Show() {
    face->Show(CommonSavedData::ProfileAvatar(), "avatar_frame_violet", true);
    nameText.Show(*playerName, ChooseAvatarController::NameOrYou(), "gold_name");
}

// --- the offer

void BattlePassActivatePremiumItem::Describe(Base::Fields& f) {
    FIELDS(f, eventName, description, movesText, price, timer, bonusMovesView);
}

void BattlePassActivatePremiumItem::Created() {
    click = price->Button().Clicked.Subscribe([this] { OnActivateButtonPressed.Raise(); });
}

void BattlePassActivatePremiumItem::SetData(const std::string& name, const std::string& text, int moves,
                                            std::function<std::string()> newPrice,
                                            std::function<std::string()> timeLeft) {
    eventName->SetText(name);
    if (description)
        description->SetText(text);
    else
        CustomDebug::LogWarning(
            "BattlePassActivatePremiumItem does not contain a reference to the \"desctiption\" field!");
    // Without bonus moves the whole label disappears, rather than showing "+0".
    bonusMovesView->SetActive(moves > 0);
    movesText->SetText(Base::Format("+{0}", moves));
    price->Follow(std::move(newPrice));
    timer->Show(std::move(timeLeft));
}

void BattlePassLockedReward::Created() {
    click = touchButton->Clicked.Subscribe([this] {
        ShakeLock(*lock);
        prize->Explain();
    });
}

void BattlePassBuyMovesLabel::Created() {
    click = clickHandler->Clicked.Subscribe([this] { Play(); });
}

void BattlePassBuyMovesLabel::Play() {
    // Play() tags its animation with the object, which is how a repeated touch finds the old one
    // here. It has to be stopped before the scale is reset, because it would overwrite the scale,
    // and stopping it halfway leaves the label distorted.
    App().tweens.KillAll(Object());
    Object().SetLocalScale(Vector3::One);
    punch.Scale(Object()).SetTag(Object()).TieTo(Object());
}

void BattlePassBuyWindow::Describe(Base::Fields& f) {
    QuestionWindow::Describe(f);
    FIELDS(f, eventNameText, description, timer, price, player, movesLabel, movesText, contentTransform, fewPacks,
           packSample, tooltip);
}

void BattlePassBuyWindow::Fill(const Offer& offer) {
    // Comes before the prizes are copied in, because skin changers look up the season of their
    // window as soon as they are enabled.
    BattlePassSkinChangeRouter::ApplySkin(Object(), offer.skin);
    eventNameText->SetText(offer.name);
    SetNameInRules(Object(), offer.name);
    if (auto* info = Object().GetBelow<InstructionButton>()) info->Window = offer.rules;
    description->SetText(offer.text);
    timer->Show(offer.timeLeft);
    hasPrices = offer.hasPrices;
    isForSale = offer.isForSale;
    price->Follow(offer.price);
    player->Object().SetActive(offer.hasPlayer);
    player->Show();
    movesLabel->SetActive(offer.moves > 0);
    movesText->SetText(Base::Format("+{0}", offer.moves));
    tooltip->Hide(true);
    // The window can be filled again, and the new offer may use the other container, so both are
    // emptied. The loop needs DestroyNow(): with a delayed removal the number of children would
    // not fall.
    for (const auto& container : {contentTransform, fewPacks})
        while (container && container->ChildCount() > 0) container->Child(0).DestroyNow();
    const auto isEmpty = [](const FeatureRewardPackConfig& pack) { return pack.RewardInfos.empty(); };
    // Empty packs get no prize and must not count for the layout. Of 8 packs with 3 empty ones, 5
    // remain, which fit into `fewPacks`; from 7 on, or without that container, `contentTransform`
    // is used.
    const auto packCount = std::ssize(offer.packs) - std::ranges::count_if(offer.packs, isEmpty);
    const auto& container = fewPacks && packCount <= 6 ? fewPacks : contentTransform;
    if (fewPacks) fewPacks->SetLocalScale(Vector3::One * (packCount <= 2 ? 1.9f : 1.3f)); // fills the plate
    const std::string hint = Base::Format(Engine::Translate("battlepass.tooltip.activate_pass"), offer.name);
    // A copy, because the view id may be cleared below and the offer must stay as it is.
    for (FeatureRewardPackConfig pack : offer.packs) {
        if (isEmpty(pack)) continue;
        if (pack.RewardInfos.size() == 1) pack.PackRewardViewId.clear(); // a chest would hide what the player gets
        auto& prize = Engine::Copy(*packSample, container.Get());
        prize.Show(pack, tooltip.Get());
        // Whether a prize has a tooltip of its own is known after the first Show(). A locked prize
        // without one is shown again with the hint, so that a touch on it has something to
        // explain.
        if (prize.Object().Get<BattlePassLockedReward>() && !prize.HasTooltip()) prize.Show(pack, tooltip.Get(), hint);
    }
}

bool BattlePassBuyWindow::CanAccept() {
    // Called without a test, so an offer must bring this function, whereas `isForSale` may be
    // empty for an offer that does not end.
    if (hasPrices()) return true;
    MessageWindow::Open(MessageType::NoInternetConnection, {}, true); // above all windows
    return false;
}

void BattlePassBuyWindow::Update() {
    if (isForSale && !isForSale()) Ui().HideActiveFrame(*this);
}

// --- result of the purchase

void BattlePassMessageWindow::Describe(Base::Fields& f) {
    MessageWindow::Describe(f);
    FIELDS(f, rewardsContainer, cancelledContainer, cancelledInfoText);
}

void BattlePassMessageWindow::SetWindowData(MessageType messageType) {
    const MessageData data = FindMessage(messageType);
    PlaySoundOf(data);
    // Relies on the order of MessageType: types behind NoInternetConnection play their sound but
    // leave the content untouched. Of the others, everything but PurchaseSuccess counts as
    // cancelled.
    if (messageType > MessageType::NoInternetConnection) return;
    const bool isBought = messageType == MessageType::PurchaseSuccess;
    for (const auto& part : {descriptionContainer, rewardsContainer}) part->SetActive(isBought);
    cancelledContainer->SetActive(!isBought);
    headerText->SetText(Engine::Translate(data.titleLocalizeTerm));
    if (!isBought) cancelledInfoText->SetText(Engine::Translate(data.descriptionLocalizeTerm));
}

// --- presentation of the golden pass

void BattlePassPremiumActivateWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, wellDone, goldenTicket, description, player, startRewardPosition, tapToSkip, tapToClaim, livesAmount,
           premiumMergeMaxEnergyText, premiumMergeEnergyText, acceptButton, gifts, appearAudioKey, rewardAppearAudioKey,
           rewardScaleTime, rewardStepDelayTime, rewardMoveTime, rewardMoveEase, textScaleTime, textFadeInTime,
           endPunchPower, endPunchDuration);
    f.Action<&BattlePassPremiumActivateWindow::OnSkip>("OnSkip", this);
    f.Action<&BattlePassPremiumActivateWindow::OnContinue>("OnContinue", this);
}

void BattlePassPremiumActivateWindow::OnInitialize() {
    click = acceptButton->Clicked.Subscribe([this] {
        if (presentation.Exists())
            OnSkip();
        else
            OnContinue();
    });
}

void BattlePassPremiumActivateWindow::OnContinue() { Ui().HideActiveFrame(*this); }

void BattlePassPremiumActivateWindow::Open(UiManager& ui, const char* name, std::string text, std::string skin,
                                           std::function<void(BattlePassPremiumActivateWindow&)> fill,
                                           std::function<void()> done) {
    // The strings and the callback are moved into the function, so it does not depend on the
    // caller's variables. `fill` must run before Play(), which leaves out gifts that are inactive
    // by then.
    const auto show = [text = std::move(text), skin = std::move(skin),
                       fill = std::move(fill)](BattlePassPremiumActivateWindow* window) {
        if (!window) return;
        BattlePassSkinChangeRouter::ApplySkin(window->Object(), skin);
        window->description->SetText(text);
        fill(*window);
        window->Play();
    };
    ui.Windows->Show<BattlePassPremiumActivateWindow>(name, ShowingQueueType::OutOfQueue, show, std::move(done));
}

void BattlePassPremiumActivateWindow::SetLives(std::optional<int> lives) {
    // Without a number of lives, the gifts that end with the pass are hidden, and Play() then
    // skips them.
    for (const Gift& gift : gifts) gift.object->SetActive(lives || !gift.endsWithPass);
    if (!lives) return;
    livesAmount->SetText(std::to_string(*lives));
    player->Show();
}

void BattlePassPremiumActivateWindow::SetPremiumMergeEnergy(int maxEnergy, int additionalEnergy) {
    premiumMergeMaxEnergyText->SetText(Base::Format("+{0}", maxEnergy));
    premiumMergeEnergyText->SetText(std::to_string(additionalEnergy));
}

Engine::Tween BattlePassPremiumActivateWindow::Punch(Engine::SceneObject& object) const {
    return Engine::PunchScale(object, Vector3::One * endPunchPower, endPunchDuration);
}

void BattlePassPremiumActivateWindow::HideDescriptions() const {
    for (const Gift& gift : gifts) {
        gift.description->SetAlpha(0);
        if (gift.caption) gift.caption->SetAlpha(0);
    }
}

// `gift` must be an element of `gifts` and not a copy, because the loop below recognises it by its
// address.
Engine::Sequence BattlePassPremiumActivateWindow::AnimateGift(const Gift& gift) {
    Engine::SceneObject& object = *gift.object;
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append([this, sound = gift.isQuiet ? "" : rewardAppearAudioKey] {
        HideDescriptions();
        PlaySound(sound);
    });
    sequence.Append(Engine::PopIn(object, rewardScaleTime)).Append(Punch(object));
    // The texts fade in when the gift has reached its size, during its punch. For the second of
    // three gifts, the first one shows its caption, or its full description if that stays on the
    // way; the second shows its description, and the third nothing yet.
    for (const Gift& other : gifts) { // explanations that stay are shown again
        if (&other == &gift || other.isExplainedOnWay)
            sequence.Insert(rewardScaleTime, Engine::FadeTo(*other.description, 1, textFadeInTime));
        else if (other.caption)
            sequence.Insert(rewardScaleTime, Engine::FadeTo(*other.caption, 1, textFadeInTime));
        if (&other == &gift) break;
    }
    if (!gift.endPosition) return sequence; // the gift stays, with its explanation
    // Leaves time to read, then clears the texts before the gift moves to its place.
    if (!gift.isExplainedOnWay) sequence.AppendPause(rewardStepDelayTime).Append([this] { HideDescriptions(); });
    sequence.Append(Engine::MoveLocalTo(object, gift.endPosition->LocalPosition(), rewardMoveTime));
    sequence.Join(Engine::ScaleTo(object, gift.endPosition->LocalScale(), rewardMoveTime));
    sequence.SetEase(rewardMoveEase); // for the whole sequence
    return sequence;
}

void BattlePassPremiumActivateWindow::Play() {
    constexpr float skipTextDelay = 0.08f; // seconds
    presentation.Kill();
    // Parts are hidden by scale and not by deactivation, because for gifts the active state tells
    // whether they belong to this presentation.
    for (auto* part : {tapToSkip.Get(), tapToClaim.Get(), &description->Object()}) part->SetLocalScale(Vector3::Zero);
    for (const Gift& gift : gifts) {
        gift.object->SetLocalPosition(startRewardPosition->LocalPosition());
        gift.object->SetLocalScale(Vector3::Zero);
    }
    HideDescriptions();
    PlaySound(appearAudioKey);
    wellDone->Localize("battlepass.activated.title");
    wellDone->PlayAppearAnimation();

    presentation = Engine::NewSequence();
    presentation.Append(Punch(*goldenTicket));
    presentation.Append(Engine::ScaleTo(description->Object(), Vector3::One, rewardScaleTime));
    presentation.Append(Punch(description->Object()));
    // Inserted near the start instead of appended, so the player can see early on that skipping is
    // possible.
    presentation.Insert(skipTextDelay, Engine::ScaleTo(*tapToSkip, Vector3::One, textScaleTime));
    for (const Gift& gift : gifts)
        if (gift.object->IsActive()) presentation.Append(AnimateGift(gift));
    presentation.Append([this] { tapToSkip->SetLocalScale(Vector3::Zero); });
    presentation.Append(Engine::PopIn(*tapToClaim, textScaleTime)).Append(Punch(*tapToClaim));
    // The steps use this window, so they must not outlive it.
    presentation.TieTo(Object());
}

} // namespace Dodi
