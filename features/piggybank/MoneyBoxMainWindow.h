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

/// How much is in the piggy bank, and what it costs to break it.
class MoneyBoxMainWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed, OnBuyPressed, OnInfoPressed;

    /// The last coins flow in before the player's eyes. A locked one says from which level on it will be there.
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

    /// What is reached on the bar: the number under it gives way to a tick.
    struct Mark {
        Engine::Ref<Engine::Text> text;
        Engine::Ref<Engine::SceneObject> check;
        void Describe(Base::Fields& f) { FIELDS(f, text, check); }
        void Show(int value, bool isReached) const;
    };

    Engine::Ref<Engine::Button> playButton, buyButton, buyButtonDisabled, infoButton;
    Engine::Ref<Engine::Text> infoText, currentText;
    Engine::Ref<PriceButton> price;
    /// How much is in it, as its animator knows it: the second and the third have just been reached.
    enum State { Little, ReachesEnough, FillsUp, Enough, Full };
    void SetState(State state) const;
    static State StateOf(const MoneyBoxConfig& config, int coins);

    Engine::Ref<Engine::Animator> piggy;
    Engine::Ref<Engine::SceneObject> moneyInfo, fxActivatePiggy; // the second one shines while it is full
    Mark medium, max;
    Engine::Ref<PaddingProgressBar> bar;
    float progressBarDuration = 4, progressBarDelay = 0.5f, hintDelay = 3; // seconds; the first for all of the bar
    std::string soundCoinsFall = "ui_meta_piggybank_widget_coinsfall",
                soundGreenMark = "ui_meta_piggybank_widget_greenmark",
                soundProgress = "ui_meta_piggybank_widget_progress", soundClose = "ui_meta_popup_close",
                soundHint = "ui_meta_tooltip";
    Engine::Ref<TextTooltip> hint;
    Engine::Sequence progress, hinting;
    UiSoundManagerWrapper sounds; // they end with the window
    Base::Connections clicks;
};

} // namespace Dodi
