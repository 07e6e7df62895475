/*
 * Shows the player's win streak as a row of stages, in a panel for the windows around a level and
 * in a window that explains it. Add copies the panel into a parent, and its Show reads the step
 * and the lock from the WinStreakManager. It compares them with what was last shown, which the
 * manager also keeps, and from the difference picks the animations for winning, losing or
 * unlocking. The stages animate themselves with delays that Show computes. The explaining window
 * draws the same stages without animation.
 */
#include "meta/screens/WinStreak.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "match3/rules/objectives/LevelType.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "meta/match3/LevelWindowsContent.h"
#include "meta/match3/WinStreakManager.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"

#include <array>
#include <utility>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using enum WinStreakStage::State;

// Seconds in which the cover disappears. The locks below it break afterwards.
constexpr float UnlockDuration = 0.35f;

// --- a stage

void WinStreakStage::Describe(Base::Fields& f) { FIELDS(f, reached, current, lock, prizes, prizeSample); }

// The current stage counts as reached too, so it shows both parts.
void WinStreakStage::Show(const LevelWindowsContent& game, const std::vector<StartBoosterType>& boosters, State state) {
    reached->SetActive(state == Reached || state == Current);
    current->SetActive(state == Current);
    lock->SetActive(state == Locked);
    Puzzle::Match3::SetItems(*prizes, *prizeSample, boosters, [&](Engine::Image& image, StartBoosterType type) {
        image.SetSprite(game.GetStartBoosterIcon(type, true));
    });
}

// The stage is small from the start and grows after the delay. Insert places the growth at the
// absolute time `delay`, so it begins together with the sparks rather than after them.
void WinStreakStage::PlayWon(float delay) const {
    Object().SetLocalScale(Vector3::One * 0.4f);
    Engine::Sequence growing = Engine::NewSequence();
    growing.AppendPause(delay).Append([this] { PlayEffect("ui/Sparks", Object()); });
    growing.Insert(delay, Engine::ScaleTo(Object(), Vector3::One, 0.6f).SetEase(Engine::Ease::OutElastic));
    growing.TieTo(Object());
}

void WinStreakStage::PlayUnlocked(float delay) const {
    // Show has hidden the lock, as the stage isn't locked any more. It returns here to shake for
    // 0.3 seconds and shrink for 0.25.
    lock->SetActive(true);
    Engine::NewSequence()
        .AppendPause(delay)
        .Append(Engine::PunchRotation(*lock, {0, 0, 20}, 0.3f))
        .Append(Engine::ScaleTo(*lock, Vector3::Zero, 0.25f).SetEase(Engine::Ease::InBack))
        .Append([this] {
            lock->SetActive(false);
            PlayEffect("ui/Sparks", Object());
        })
        .TieTo(Object());
}

void WinStreakStage::PlayLost(float delay, bool withFlag) {
    // After a defeat Show has drawn the new state, in which these parts may be hidden. They are
    // switched on again so that the player sees them fall. `current` falls only with the stage
    // that held it.
    for (const auto& part : {reached, current}) {
        if (part == current && !withFlag) continue;
        part->SetActive(true);
        Engine::MoveLocalBy(*part, {0, -260, 0}, 0.5f).SetEase(Engine::Ease::InBack).SetDelay(delay).TieTo(*part);
        Engine::ScaleTo(*part, {}, 0.5f).SetEase(Engine::Ease::InBack).SetDelay(delay).TieTo(*part);
    }
}

// --- the panel

void WinStreakPanel::Describe(Base::Fields& f) {
    FIELDS(f, stagesRoot, cover, announceText, infoButton, stageSample, loseDelay, unlockDelay, icon);
}

void WinStreakPanel::Created() {
    connections += infoButton->Clicked.Subscribe([this] { Explain(); });
}

/// Hides the window that contains the panel for as long. Frames are hidden by the UiManager; windows of a level have to
/// be hidden here.
void WinStreakPanel::Explain() const {
    const auto* levelWindow = Object().GetAbove<Puzzle::Match3::UIWindowControlBase>();
    // Inside a frame nothing is hidden here, and hiddenWindow stays empty.
    const bool isInFrame = Object().GetAbove<BaseFrame>();
    const Engine::Ref<Engine::SceneObject> hiddenWindow = levelWindow && !isInFrame ? &levelWindow->Object() : nullptr;
    const auto fill = [game = game, hiddenWindow](WinStreakInfoWindow* window) {
        // Without the explaining window the level's window must stay visible, so it is hidden only
        // after this check.
        if (!window) return;
        window->SetWindowData(*game);
        if (hiddenWindow) hiddenWindow->SetActive(false);
    };
    const auto closed = [hiddenWindow] {
        if (hiddenWindow) hiddenWindow->SetActive(true);
    };
    UiManager::Instance()->Windows->Show<WinStreakInfoWindow>("WinStreakInfoWindow", ShowingQueueType::OutOfQueue, fill,
                                                              closed);
}

// A locked streak is shown only before a level, and only if it is announced. After a victory an
// enabled streak at step 0 is left out.
bool WinStreakPanel::IsShownAt(const LevelWindowsContent& game, Moment moment) {
    const WinStreakManager& streak = game.WinStreak();
    // A victory has raised the level number already, so the streak may be enabled without having counted that victory.
    const bool isOpen = streak.IsEnabled() && (moment != Moment::Won || streak.GetStepIndex() > 0);
    return isOpen || (moment == Moment::Before && streak.IsAnnounced());
}

void WinStreakPanel::Add(const LevelWindowsContent& game, Engine::SceneObject& parent, Moment moment, int difficulty) {
    const auto original = App().content.Load<WinStreakPanel>("meta/WinStreakPanel");
    // Without the original, the parent simply gets no panel.
    if (!original) return Engine::Log::Error("Win streak view is not set!");
    auto& panel = Engine::Copy(*original, &parent);
    Puzzle::Match3::DifficultySkin::Apply(panel.Object(), static_cast<Puzzle::Match3::DifficultyType>(difficulty));
    panel.Show(game, moment);
}

// To be called once per panel, as it adds stages without removing old ones. It also updates what
// the manager remembers as shown, so a second panel would not repeat the unlocking.
void WinStreakPanel::Show(const LevelWindowsContent& newGame, Moment moment) {
    game = &newGame;
    WinStreakManager& streak = newGame.WinStreak();
    const bool isLocked = !streak.IsEnabled();
    // The manager remembers the new step, and the old one tells which stages have been lost.
    const int step = streak.GetStepIndex(), oldStep = std::exchange(streak.ShownStep, step);
    // True only the first time an enabled streak is shown after a locked one.
    const bool isUnlocking = std::exchange(streak.WasShownLocked, isLocked) && !isLocked;
    // TakeGiftToShow comes last in the condition, so the gift isn't taken when the panel couldn't
    // show it.
    const bool isGiven = moment == Moment::Before && !isLocked && streak.TakeGiftToShow();
    const float wonDelay = isGiven ? 0.5f : 0; // a given streak waits until the window before the level has opened
    // When unlocking, the cover is still shown at first, so that Unlock can remove it.
    cover->SetActive(isLocked || isUnlocking);
    stagesRoot->SetActive(!cover->IsActive()); // the stages are wider than the cover
    icon->SetSprite(App().content.Load<Engine::Sprite>(streak.GetIcon()));
    if (isUnlocking) Unlock();
    announceText->SetText(Base::Format(Engine::Translate("levelbriefing.winstreak.hint"), streak.ActivationLevel()));
    infoButton->Object().SetActive(moment != Moment::Won);
    // else a tap on the panel would close the window before a level
    if (auto* const image = Object().Get<Engine::Image>()) image->takesTouches = moment == Moment::Before;
    // Steps count from 1, stages from 0. At step 2 of 3, the stages are Reached, Current and
    // Ahead; at step 0 all are Ahead, unless the streak is locked.
    for (int i = 0; i < streak.StepCount(); ++i) {
        auto& stage = Engine::Copy(*stageSample, stagesRoot.Get());
        stage.Show(newGame, streak.Boosters(i + 1),
                   isLocked        ? Locked
                   : i + 1 == step ? Current
                   : i < step      ? Reached
                                   : Ahead);
        if ((moment == Moment::Won || isGiven) && i + 1 == step) stage.PlayWon(wonDelay);
        // The locks wait until the cover is gone and then break one after another. The third
        // starts 0.35 + 0.2 = 0.55 seconds after unlockDelay.
        if (isUnlocking) stage.PlayUnlocked(unlockDelay + UnlockDuration + 0.1f * static_cast<float>(i));
        // The stages fall from the last to the first. If 3 were reached, the third falls at once
        // together with the flag, the second after loseDelay, and the first after twice that.
        if (moment == Moment::Lost && i < oldStep)
            stage.PlayLost(loseDelay * static_cast<float>(oldStep - 1 - i), i + 1 == oldStep);
    }
    if (moment == Moment::Lost) UiManager::Instance()->SoundManager().Play("WinStreakProgressLose");
    // sounds by number of victories; none for longer streaks
    constexpr std::array sounds{"", "hat_small", "hat_meddle", "hat_big"};
    // The comparison keeps the index within the array: step 2 plays "hat_meddle", and step 4 plays
    // nothing.
    if ((moment == Moment::Won || isGiven) && static_cast<std::size_t>(step) < sounds.size())
        Engine::CallAfter(wonDelay, *this, [sound = sounds[static_cast<std::size_t>(step)]] { PlaySound(sound); });
}

/// Removes the cover of the locked streak.
void WinStreakPanel::Unlock() const {
    // The stages appear below the cover just as it starts to shrink. Its duration is also part of
    // the delay in Show, so both have to use UnlockDuration.
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.AppendPause(unlockDelay).Append([this] {
        PlaySound("hats_unlock");
        stagesRoot->SetActive(true);
    });
    sequence.Append(Engine::ScaleTo(*cover, Vector3::Zero, UnlockDuration).SetEase(Engine::Ease::InBack));
    sequence.Append([this] { PlayEffect("ui/Sparks", Object()); });
    sequence.TieTo(Object());
}

// --- the window

void WinStreakInfoWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, stagesRoot, stageSample, playButton, icon, descriptionText);
}

// The button closes the window in the same way as the back button.
void WinStreakInfoWindow::OnInitialize() { clicks += playButton->Clicked.Subscribe(OnCloseRequestedByBackButton()); }

void WinStreakInfoWindow::SetWindowData(const LevelWindowsContent& game) {
    const WinStreakManager& streak = game.WinStreak();
    icon->SetSprite(App().content.Load<Engine::Sprite>(streak.GetIcon()));
    descriptionText->SetText(streak.GetDescriptionText());
    // The window may be filled more than once, and old stages would otherwise stay beside the new
    // ones.
    for (auto& old : stagesRoot->Children()) old->Destroy();
    const int step = streak.GetStepIndex();
    // Locked is not used here: stages of a locked streak appear like those that are yet to be
    // reached.
    for (int i = 0; i < streak.StepCount(); ++i)
        Engine::Copy(*stageSample, stagesRoot.Get())
            .Show(game, streak.Boosters(i + 1),
                  i + 1 == step ? Current
                  : i < step    ? Reached
                                : Ahead);
}

} // namespace Dodi
