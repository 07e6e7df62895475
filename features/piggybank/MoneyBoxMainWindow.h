#pragma once

#include "engine/motion/Tween.h"
#include "ui/frames/BaseFrame.h"
#include "ui/shop/PriceButton.h"
#include "widgets/TweenConfig.h"
#include "widgets/UiSoundManagerWrapper.h"

namespace Engine {
class Animator;
} // namespace Engine

namespace Dodi {

class MoneyBoxConfig;
class PaddingProgressBar;
class TextTooltip;

/// Main window of the piggy bank: its content, and the price for breaking it.
class MoneyBoxMainWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnBuyPressed, OnInfoPressed;

    /// Shows the piggy bank. `newCoins` are a part of `coins`, and are added with an animation. A locked piggy bank
    /// shows the level that unlocks it.
    void Show(const MoneyBoxConfig& config, int coins, int newCoins, const std::string& price, bool isLocked);
    void SetPrice(const std::string& text) const;

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override;

private:
    void ShowHint();
    void SetInfo(const MoneyBoxConfig& config, int coins, bool isLocked);
    void SetBuyable(bool isBuyable) const;
    void PlayProgress(const MoneyBoxConfig& config, int before, int now);

    /// Mark on the bar. Its number is replaced with a check mark when it is reached.
    struct Mark {
        Engine::Ref<Engine::Text> text;
        Engine::Ref<Engine::SceneObject> check;
        void Describe(Base::Fields& f) { FIELDS(f, text, check); }
        void Show(int value, bool isReached) const;
    };

    Engine::Ref<Engine::Button> playButton, buyButton, buyButtonDisabled, infoButton;
    Engine::Ref<Engine::Text> infoText, currentText;
    Engine::Ref<PriceButton> price;
    /// States of the animator. ReachesEnough and FillsUp are transitions, when one of the marks has just been reached.
    enum State { Little, ReachesEnough, FillsUp, Enough, Full };
    void SetState(State state) const;
    static State StateOf(const MoneyBoxConfig& config, int coins);

    Engine::Ref<Engine::Animator> piggy;
    /// fxActivatePiggy is visible while the piggy bank is full.
    Engine::Ref<Engine::SceneObject> moneyInfo, fxActivatePiggy;
    Mark medium, max;
    Engine::Ref<PaddingProgressBar> bar;
    /// Seconds; progressBarDuration is for the whole bar.
    float progressBarDuration = 4, progressBarDelay = 0.5f, hintDelay = 3;
    std::string soundCoinsFall = "ui_meta_piggybank_widget_coinsfall",
                soundGreenMark = "ui_meta_piggybank_widget_greenmark",
                soundProgress = "ui_meta_piggybank_widget_progress", soundClose = "ui_meta_popup_close",
                soundHint = "ui_meta_tooltip";
    Engine::Ref<TextTooltip> hint;
    Engine::Sequence progress, hintAnimation;
    UiSoundManagerWrapper sounds; // stopped when the window closes
    Base::Connections clicks;
};

} // namespace Dodi
