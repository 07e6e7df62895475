/*
 * Windows that follow the end of a level: the announcement of the victory, the reward, the piggy
 * bank and a button for skipping. Setup() stores the callbacks and fills in the content, Created()
 * connects the buttons, and a button or a timer ends the window by handing a stored callback to
 * Finish(). The announcement and the piggy bank also run on their own timers in Update(), while
 * the reward window waits for a button. Setup() has to come before Show(), since the callbacks and
 * texts come from it.
 */
#include "engine/app/Application.h"
#include "engine/content/ComponentClasses.h"
#include "engine/input/Input.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiMoves.h"
#include "match3/rules/objectives/LevelType.h"
#include "match3/screen/windows/PanelMotion.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/BrixMetaGame.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"
#include "widgets/ScreenTitle.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

using Engine::Button;
using Engine::Ref;
using Engine::SceneObject;
using Engine::Text;

/// Shows what the player has won with a level.
class VictoryPanel final : public UIWindowControlBase, public IVictoryWindowControl {
public:
    void Setup(int rewardMoney, int rewardEnergy, WindowCallback completeAction,
               WindowCallback playNextAction) override {
        // The callbacks are only stored here. The button handlers read them at the time of the
        // click, so a repeated Setup() replaces them without new subscriptions.
        onComplete = std::move(completeAction);
        onPlayNext = std::move(playNextAction);
        moneyReward->SetText(std::to_string(rewardMoney));
        energyReward->SetText(std::to_string(rewardEnergy));
        title->Localize("m3_victory");
        // The button needs both permission to play on and a level to play: an empty LevelUid hides
        // it, and the background button is then the way out.
        playNextLevelButton->Object().SetActive(MetaGame().MayPlayOn() &&
                                                !MetaGame().CurrentLevelData().LevelUid.empty());
        // Rounds after the last level bring no stars, but keys.
        starsReward->SetActive(rewardEnergy > 0);
        key->SetActive(MetaGame().HasWonKey());
        // The bloom and the key exclude each other, so this line has to follow the one that sets
        // the key.
        bloom->SetActive(!key->IsActive());
        // Old content is removed before the meta game fills the areas again; otherwise a repeated
        // Setup() would add to what is already there.
        for (auto& area : {above, below, offer})
            for (auto& child : area->Children()) child->Destroy();
        MetaGame().VictoryShown(*above, *offer, moneyAmount->Icon());
        // A call still pending from an earlier Setup() would fill the lower area a second time.
        bottomPanelCall.Kill();
        // The lower area is filled after a delay, 0.7 seconds by default, measured in unscaled
        // time. Its content is made transparent as soon as it is added and then fades in over 0.2
        // seconds.
        bottomPanelCall = Engine::CallAfter(bottomPanelAppearanceDelay, *this, [this] {
                              MetaGame().VictoryBottomShown(*below);
                              auto& group = below->GetOrAdd<Engine::CanvasGroup>();
                              group.SetAlpha(0);
                              Engine::FadeTo(group, 1, 0.2f).TieTo(Object());
                          }).SetUnscaled();
        moneyAmount->ShowCount(MetaGame().Money()); // not updated later: coins from an ad are counted when they arrive
        energyAmount->ShowCount(MetaGame().Energy());
    }

    void Show() override {
        UIWindowControlBase::Show();
        Dodi::PlaySound("VictoryStar");
        // The handle is kept because this sound is a loop, which Disabled() has to stop.
        sparks = Dodi::PlaySound("ui_meta_victory_star_sparks_loop");
        Dodi::StartVibrationSequence(openVibrationSequence);
        title->PlayAppearAnimation();
        DropIn(*offer, 0.5f).TieTo(Object());
        // The hint starts invisible, waits 0.45 seconds and fades in for 0.5, so it is fully
        // visible after 0.95 seconds.
        hint->SetAlpha(0);
        Engine::FadeTo(*hint, 1, 0.5f).SetDelay(0.45f).TieTo(Object());
    }

    void Describe(Base::Fields& f) override {
        FIELDS(f, above, below, offer, moneyAmount, energyAmount, moneyReward, energyReward, playNextLevelButton,
               backgroundButton, hint, openVibrationSequence, title, bloom, key, starsReward,
               bottomPanelAppearanceDelay);
    }

protected:
    void Created() override {
        connections += backgroundButton->Clicked.Subscribe([this] { Finish(onComplete); });
        // Permission is asked again at the click, since it may have changed after Setup(). If it
        // is gone, the button acts like the background button and completes.
        connections += playNextLevelButton->Clicked.Subscribe(
            [this] { Finish(MetaGame().MayPlayOn() ? onPlayNext : onComplete); });
    }
    void Disabled() override {
        // The sound manager can be null here, so it is checked before the loop is stopped.
        if (auto* sounds = Modules::Sound::SoundManager::Current(); sounds && sparks) sounds->Stop(sparks);
        // Keeps the delayed call from filling the lower area of a window that is no longer in use.
        bottomPanelCall.Kill();
    }

private:
    Ref<SceneObject> above, below, offer, bloom, key, starsReward;
    Ref<Dodi::ScreenTitleLocalize> title;
    Ref<Text> moneyReward, energyReward;
    Ref<Dodi::MetaScreenStatisticsContainer> moneyAmount, energyAmount;
    Ref<Button> playNextLevelButton, backgroundButton; // the second one leaves the levels
    Ref<Text> hint;
    float bottomPanelAppearanceDelay = 0.7f; // seconds
    std::shared_ptr<Dodi::VibrationSequenceConfig> openVibrationSequence;
    WindowCallback onComplete, onPlayNext;
    Modules::Sound::SoundHandle sparks; // plays while the window is open
    Engine::Tween bottomPanelCall;      // pending call of VictoryBottomShown()
};

/// Announces the victory, and counts the coins of the reward before it closes.
class CompletePanel final : public UIWindowControlBase, public ICompleteWindowControl {
public:
    void Setup(WindowCallback closeAction, WindowCallback startRewardAnimation,
               std::function<void(int, int)> rewardProgressChanged) override {
        onClose = std::move(closeAction);
        onStartReward = std::move(startRewardAnimation);
        onRewardProgress = std::move(rewardProgressChanged);
    }
    // Must be called before Show(), which chooses the confetti positions by this type.
    void SetLevelType(LevelType value) override { levelType = value; }

    void Show() override {
        const auto& positions = levelType == LevelType::Bank ? bankConfettiPositions : confettiPositions;
        // The shorter list sets the limit: with three pieces of confetti and two positions, the
        // third piece stays where the layout put it.
        for (std::size_t i = 0; i < std::min(confetti.size(), positions.size()); ++i)
            confetti[i]->SetLocalPosition(positions[i]);
        // Restarts the sequence with a time of 0, so a window that is shown again doesn't continue
        // in an old phase.
        Enter(Phase::Open);
        UIWindowControlBase::Show();
    }

    void ClosePanel() { Finish(onClose); }

    void Describe(Base::Fields& f) override {
        FIELDS(f, backButton);
        f("animator", animator, {.child = "."});
        FIELDS(f, openDuration, idleDuration, closeDuration);
        f("confetti", confetti, {.count = 3});
        FIELDS(f, confettiPositions, bankConfettiPositions, coinsCountTotal, completeAnimationName);
    }

protected:
    void Created() override {
        connections += backButton->Clicked.Subscribe([this] {
            // The player may leave before the reward has started, so it is started here. In
            // Phase::Close, Update() has already started it, and a second call would start it
            // twice.
            if (phase == Phase::Open || phase == Phase::Idle) CallIfSet(onStartReward);
            ClosePanel();
        });
    }

    // Moves through Open, Idle and Close, each for its own duration. With the default values the
    // window closes by itself after about 3 + 0.2 + 3 = 6.2 seconds.
    void Update() override {
        time += Engine::App().clock.Delta();
        switch (phase) {
        case Phase::None: break;
        case Phase::Open:
            if (time >= openDuration) Enter(Phase::Idle);
            break;
        case Phase::Idle:
            if (time < idleDuration) break;
            // The phase changes first, so a click from now on no longer starts the reward, and the
            // time for counting begins at 0.
            Enter(Phase::Close);
            animator->Play(completeAnimationName);
            CallIfSet(onStartReward);
            break;
        case Phase::Close:
            // Counts before the check for the end, so that the last frame still reports the full
            // total before the window closes.
            CountReward();
            if (time >= closeDuration) ClosePanel();
            break;
        }
    }

private:
    // None lasts until the first Show(); Update() then does nothing but add up time, which Enter()
    // resets.
    enum class Phase { None, Open, Idle, Close };

    void Enter(Phase newPhase) {
        phase = newPhase;
        time = 0;
    }

    void CountReward() {
        constexpr float RewardDuration = 0.5f; // seconds, at the end of the phase
        // With a closeDuration of 3, nothing is reported during the first 2.5 seconds of the
        // phase.
        if (time < closeDuration - RewardDuration) return;
        // Progress is measured over the whole phase, so the first report is not 0: at 2.5 of 3
        // seconds and a total of 100, it is 83. The limit of 1 keeps a late frame from reporting
        // more than the total.
        const float progress = std::min(time / closeDuration, 1.0f);
        CallIfSet(onRewardProgress, static_cast<int>(progress * static_cast<float>(coinsCountTotal)), coinsCountTotal);
    }

    Ref<Button> backButton;
    Ref<Engine::Animator> animator;
    float openDuration = 3, idleDuration = 0.2f, closeDuration = 3; // seconds
    std::vector<Ref<SceneObject>> confetti;
    std::vector<Base::Vector3> confettiPositions, bankConfettiPositions;
    // Set by the layout and not by Setup(), so listeners should read the reported count as a share
    // of this total, not as the coins won.
    int coinsCountTotal = 1;
    std::string completeAnimationName = "complite_closed2";

    WindowCallback onClose, onStartReward;
    std::function<void(int, int)> onRewardProgress;
    LevelType levelType = LevelType::Common;
    Phase phase = Phase::None;
    float time = 0;
};

// Lets the player skip by a tap: the button passes the callback from Setup() to Finish(), and the
// hint says so in the player's language.
class ScreenWideButton final : public UIWindowControlBase, public IScreenWideButtonWindowControl {
public:
    void Setup(WindowCallback newOnClick) override {
        onClick = std::move(newOnClick);
        hint->SetText(GetText("tap_to_skip"));
    }
    void Describe(Base::Fields& f) override {
        f("button", closeButton);
        FIELDS(f, hint);
    }

protected:
    void Created() override {
        connections += closeButton->Clicked.Subscribe([this] { Finish(onClick); });
    }

private:
    Ref<Text> hint;
    WindowCallback onClick;
};

/// States of the window that shows the piggy bank.
enum class MoneyBoxCoreAnimationState : std::uint8_t { Idle, Fly, FlyToFull, Full, FadeOut };

/// Shows for a moment how many coins of the reward have gone into the piggy bank.
class MoneyBoxCoreWindow final : public UIWindowControlBase, public IPiggyBankWindowControl {
public:
    void Setup(const PiggyBankFill& fill, WindowCallback completeAction) override {
        onComplete = std::move(completeAction);
        shownSeconds = 0;
        isClosing = false;
        // Brings back the look from before the fade-out and hides the effect of a full bank,
        // before one of the states below builds on it.
        Play(Idle);
        moneyReward->SetText(std::to_string(fill.Got));
        // For a capacity of 100, got 5 and content 40 play Fly and show "40", while got 5 and
        // content 100 play FlyToFull and show the text for a full bank. If nothing was got, no
        // coins fall.
        const bool isFull = fill.Content >= fill.Capacity;
        moneyBox->SetText(isFull ? Engine::Translate("money_box.full") : std::to_string(fill.Content));
        if (fill.Got == 0)
            Play(Full);
        else
            Play(isFull ? FlyToFull : Fly);
    }

    void Describe(Base::Fields& f) override {
        FIELDS(f, backgroundButton, moneyReward, moneyBox, piggy, coin, fullFxIdle, panel, closeTimer, releaseTimer,
               fullFxBlockDelay, closeDuration, soundFill, soundShake, soundBounce, appearVibrationSequence);
    }

protected:
    void Created() override {
        connections += backgroundButton->Clicked.Subscribe([this] { Complete(); });
    }
    /// Closes the window after `closeTimer`, or after `releaseTimer` if a finger is down, perhaps still from the level.
    void Update() override {
        // Unscaled time keeps the window closing on schedule when the game clock is slowed or
        // stopped.
        shownSeconds += Engine::App().clock.UnscaledDelta();
        // By default an untouched window starts to close after 3 seconds. A finger that is down
        // closes it from 0.5 seconds on; the short wait leaves time to see the window.
        if (shownSeconds >= closeTimer || (shownSeconds >= releaseTimer && Engine::App().input.IsHeld())) Complete();
    }

private:
    using enum MoneyBoxCoreAnimationState;

    void Complete() {
        // Update() calls this again in each frame once the time is up, and the player can tap as
        // well. Only the first call starts the fade-out.
        if (!std::exchange(isClosing, true)) Play(FadeOut);
    }
    void Play(MoneyBoxCoreAnimationState state) {
        switch (state) {
        case Idle:
            panel->SetAlpha(1);
            fullFxIdle->SetActive(false);
            break;
        case Fly: DropCoins(); break;
        case FlyToFull:
            DropCoins();
            // The last coin lands after 0.3 + 5 * 0.12 + 0.45 = 1.35 seconds, so with the default
            // delay of 1.5 the bank looks full only after all coins are in. Check this delay when
            // changing the times in DropCoins().
            Engine::CallAfter(fullFxBlockDelay, *this, [this] { ShowFull(); });
            break;
        case Full:
            fullFxIdle->SetActive(true);
            Dodi::PlaySound(soundShake);
            Engine::PunchRotation(*piggy, {0, 0, 10}, 0.8f);
            break;
        case FadeOut:
            // The window finishes only when the fade is over, so the callback doesn't run while
            // the panel is still visible. The vibration is stopped at the same point.
            Engine::FadeTo(*panel, 0, closeDuration).TieTo(Object()).OnComplete([this] {
                vibration.Kill();
                Finish(onComplete);
            });
            break;
        }
    }
    void DropCoins() {
        Dodi::PlaySound(soundFill);
        vibration = Dodi::StartVibrationSequence(appearVibrationSequence);
        // The slot is given in the piggy bank's own coordinates and converted once, so all six
        // coins aim at the same point even while the bank pulses.
        const Base::Vector3 slot = piggy->LocalToWorld({-8, 100, 0});
        for (int i = 0; i < 6; ++i) {
            SceneObject& falling = Engine::Copy(*coin, coin->Parent());
            // The coins follow each other at intervals of 0.12 seconds: the first starts after 0.3
            // seconds, the sixth after 0.9.
            const float delay = 0.3f + 0.12f * static_cast<float>(i);
            Engine::MoveTo(falling, slot, 0.45f)
                .SetEase(Engine::Ease::InQuad)
                .SetDelay(delay)
                .OnStart([&falling] { falling.SetActive(true); })
                .OnComplete([this, &falling] {
                    falling.Destroy();
                    Engine::Pulse(*piggy);
                })
                .TieTo(falling);
        }
    }
    void ShowFull() {
        Dodi::PlaySound(soundBounce);
        Dodi::PlayEffect("ui/Sparks", *piggy);
        Engine::PunchScale(*piggy, {0.25f, -0.2f, 0}, 0.7f, 5);
        fullFxIdle->SetActive(true);
    }

    Ref<Button> backgroundButton;
    Ref<Text> moneyReward, moneyBox;
    Ref<SceneObject> piggy, coin, fullFxIdle;                        // fullFxIdle: effect of a full piggy bank
    Ref<Engine::CanvasGroup> panel;                                  // everything but the dimmed background
    float closeTimer = 3, releaseTimer = 0.5f, closeDuration = 0.7f; // seconds
    float fullFxBlockDelay = 1.5f;                                   // seconds until the piggy bank looks full
    std::string soundFill = "ui_meta_piggybank_winscreen_fill", soundShake = "ui_meta_piggybank_winscreen_shake";
    std::string soundBounce = "ui_meta_piggybank_winscreen_bounce";
    std::shared_ptr<Dodi::VibrationSequenceConfig> appearVibrationSequence; // follows the falling coins
    Engine::Tween vibration;
    WindowCallback onComplete;
    float shownSeconds = 0;
    // Set by the first Complete() and cleared by Setup(), so the window can be used again.
    bool isClosing = false;
};

} // namespace

void AddEndWindows(Engine::ComponentClasses& classes) {
    // The classes are local to this file, so this registration is what makes them known to the
    // engine.
    classes.Add<VictoryPanel, CompletePanel, ScreenWideButton, MoneyBoxCoreWindow>();
}

} // namespace Puzzle::Match3
