/*
 * Displays the content of the piggy bank and animates the coins that came in since the last
 * opening. Show() first puts every element into the state before the new coins, and PlayProgress()
 * then moves the bar and switches marks, animator and buy button as they are reached. The window
 * keeps no coin count of its own and decides nothing about purchases: clicks leave it as signals,
 * and the numbers come in through Show(). The two sequences, one for the bar and one for the hint,
 * run independently of each other.
 */
#include "features/piggybank/MoneyBoxMainWindow.h"

#include "base/Text.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "features/piggybank/MoneyBox.h"
#include "sdk/device/Culture.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Engine::Translate;

void MoneyBoxMainWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, playButton, buyButton, infoButton, price, buyButtonDisabled, infoText, currentText, bar, medium, max,
           piggy, moneyInfo, fxActivatePiggy, progressBarDuration, progressBarDelay, hintDelay, soundCoinsFall,
           soundGreenMark, soundProgress, soundClose, soundHint, hint);
}

void MoneyBoxMainWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] { OnPlayPressed.Raise(); });
    clicks += buyButton->Clicked.Subscribe([this] { OnBuyPressed.Raise(); });
    clicks += infoButton->Clicked.Subscribe([this] { OnInfoPressed.Raise(); });
    // This button only looks disabled: it takes clicks, and answers them with the hint that
    // explains what is missing.
    clicks += buyButtonDisabled->Clicked.Subscribe([this] { ShowHint(); });
    hint->SetControlledByOtherProcess(true);
}

void MoneyBoxMainWindow::OnHide() {
    // The last step of the sequence makes the button interactive again, so the sequence is
    // completed and not just dropped. Otherwise the next opening could find a button that does not
    // react.
    hintAnimation.CompleteAll();
    sounds.StopAllPlayingSounds();
}

/// Shows the hint. The button is disabled until the hint has disappeared.
void MoneyBoxMainWindow::ShowHint() {
    constexpr float scaleTime = 0.25f; // seconds, each way
    buyButtonDisabled->SetInteractable(false);
    // The previous run has left the hint at scale 0.
    hint->Object().SetLocalScale(Base::Vector3::One);
    hint->ShowTooltip(hint->Object().Position(), TooltipAlign::Up, 100, true);
    sounds.Play(soundHint);
    const auto scale = [this](float size) {
        return Engine::ScaleTo(hint->Object(), Base::Vector3::One * size, scaleTime);
    };
    hintAnimation = Engine::NewSequence();
    // With the default hintDelay of 3, this takes 0.25 + 0.25 + 3 + 0.25 = 3.75 seconds. The
    // button stays blocked throughout, so a second click cannot start another sequence over this
    // one.
    hintAnimation.Append(scale(1.05f)).Append(scale(1)).AppendPause(hintDelay).Append(scale(0)).Append([this] {
        hint->Hide(true);
        buyButtonDisabled->SetInteractable(true);
    });
    hintAnimation.TieTo(Object());
}

std::function<void()> MoneyBoxMainWindow::OnCloseRequestedByBackButton() {
    return [this] {
        Ui().HideActiveFrame(*this);
        // Does not go through `sounds`, because OnHide() stops those, and the closing sound has to
        // outlast the window.
        PlaySound(soundClose);
    };
}

void MoneyBoxMainWindow::Mark::Show(int value, bool isReached) const {
    text->SetText(NumbersExtensions::ToStringSeparateThousands(value));
    text->Object().SetActive(!isReached);
    check->SetActive(isReached);
}

void MoneyBoxMainWindow::SetInfo(const MoneyBoxConfig& config, int coins, bool isLocked) {
    const bool isFull = coins >= config.MaxValue;
    const std::string enough = NumbersExtensions::ToStringSeparateThousands(config.MediumValue);
    // Being locked takes precedence over any number of coins.
    if (isLocked)
        infoText->SetText(
            Base::Format(Translate("eventsannouncer.info"), config.StartEventTriggerData.Match3LevelIndex));
    else if (coins >= config.MediumValue)
        infoText->SetText(Translate(isFull ? "money_box.full_completed" : "money_box.completed"));
    else
        infoText->SetText(Base::Format(Translate("money_box.description"), enough,
                                       NumbersExtensions::ToStringSeparateThousands(config.MaxValue)));
    hint->SetContent(Base::Format(Translate("money_box.hint_2"), enough));
}

auto MoneyBoxMainWindow::StateOf(const MoneyBoxConfig& config, int coins) -> State {
    // A value on a mark belongs to the upper state: with marks at 2000 and 5000, 1999 is Little,
    // 2000 is Enough and 5000 is Full. The transitions are set only by PlayProgress().
    return coins < config.MediumValue ? Little : coins < config.MaxValue ? Enough : Full;
}

void MoneyBoxMainWindow::SetState(State state) const {
    piggy->SetInteger("State", state);
    piggy->Advance(0); // applies the state at once
}

// Also called on an open window when the prices of the store arrive late, so it touches nothing
// but the price.
void MoneyBoxMainWindow::SetPrice(const std::string& text) const {
    CustomDebug::LogWarning("[MoneyBox] =========> Price from StoreManager '" + text + "'");
    price->SetPrice(text);
}

void MoneyBoxMainWindow::SetBuyable(bool isBuyable) const {
    buyButton->Object().SetActive(isBuyable);
    buyButtonDisabled->Object().SetActive(!isBuyable);
}

void MoneyBoxMainWindow::Show(const MoneyBoxConfig& config, int coins, int newCoins, const std::string& priceText,
                              bool isLocked) {
    // Show() can be called again on an open window after a late purchase. An animation still
    // running would go on moving the bar and the marks away from the values set below.
    progress.Kill();
    SetInfo(config, coins, isLocked);
    SetPrice(priceText);
    currentText->SetText(std::to_string(coins));
    moneyInfo->SetActive(coins > 0);
    // The text above shows the total at once, but the bar, marks, animator and buy button start
    // from here. With 2100 coins, of which 400 are new, that is 1700.
    const int before = coins - newCoins;
    const bool hasNothing = isLocked || coins == 0;
    playButton->Object().SetActive(hasNothing);
    SetBuyable(before >= config.MediumValue);
    // Has to follow SetBuyable(), which has just made one of the two buttons visible. An empty or
    // locked piggy bank offers only the play button.
    if (hasNothing) {
        buyButton->Object().SetActive(false);
        buyButtonDisabled->Object().SetActive(false);
    }
    medium.Show(config.MediumValue, before >= config.MediumValue);
    max.Show(config.MaxValue, before >= config.MaxValue);
    fxActivatePiggy->SetActive(before >= config.MaxValue);
    bar->SetValue(config.FractionOf(before));
    SetState(StateOf(config, before));
    if (newCoins > 0) PlayProgress(config, before, coins);
}

/// Fills the bar with the new coins, and checks off the marks that they reach. If the coins cross the middle mark, both
/// halves of the animation take the same time.
void MoneyBoxMainWindow::PlayProgress(const MoneyBoxConfig& config, int before, int now) {
    constexpr float markMoment = 0.7f; // fraction of the way to a mark after which it is checked off
    // Fraction of progressBarDuration. Above the middle mark it counts the coins, not the length of the bar.
    const auto timeFraction = [&config](int coins) {
        return coins > config.MediumValue ? static_cast<float>(coins) / static_cast<float>(config.MaxValue)
                                          : config.FractionOf(coins);
    };
    const float from = timeFraction(before);
    // If the middle mark is below half of the maximum, the fraction becomes smaller there.
    const float seconds = std::max((timeFraction(now) - from) * progressBarDuration, 0.0f);
    // Ending exactly on the middle mark is no crossing: a single move to 0.5 is enough. The mark
    // is still checked off, because that condition below includes equality.
    const bool crossesMiddle = before < config.MediumValue && now > config.MediumValue;
    const auto fill = [&](float startTime, float value) {
        const float duration = crossesMiddle ? seconds / 2 : seconds;
        progress.Insert(startTime, Engine::Animate(*bar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue,
                                                   value, duration));
    };
    // Runs later from the sequence, when the locals of this method are gone. It therefore captures
    // only `this`, and the callbacks copy it instead of referring to it.
    const auto checkOff = [this](const Mark& mark, State state) {
        mark.text->Object().SetActive(false);
        mark.check->SetActive(true);
        Engine::PunchScale(*mark.check, Base::Vector3::One * 1.1f, 0.25f);
        SetState(state);
        sounds.Play(soundCoinsFall);
        sounds.Play(soundGreenMark);
    };
    progress = Engine::NewSequence();
    progress.Insert(progressBarDelay, [this] { sounds.Play(soundProgress); });
    if (crossesMiddle) fill(progressBarDelay, 0.5f);
    fill(progressBarDelay + (crossesMiddle ? seconds / 2 : 0), config.FractionOf(now));
    if (before < config.MediumValue && now >= config.MediumValue)
        progress.Insert(progressBarDelay + (0.5f - from) * progressBarDuration * markMoment, [this, checkOff] {
            checkOff(medium, ReachesEnough);
            SetBuyable(true);
        });
    // If one animation reaches both marks, the middle one comes first: from 1000 to 5000 coins in
    // the example, they are checked off at 1.2 and at 0.5 + 3 * 0.7 = 2.6 seconds.
    if (before < config.MaxValue && now >= config.MaxValue)
        progress.Insert(progressBarDelay + seconds * markMoment, [this, checkOff] {
            checkOff(max, FillsUp);
            fxActivatePiggy->SetActive(true);
        });
    progress.TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

} // namespace Dodi
