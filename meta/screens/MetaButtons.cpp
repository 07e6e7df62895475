/*
 * Drives the buttons for the next level with its lock chain, the quests, the rounds and the next
 * room. State comes in through setters, and the buttons keep just enough of it to tell what has
 * changed, such as the last number of moves or of completed tasks. For the level button,
 * EnableMoves should come before SetupMatch3LevelLabels, which hides the label while the stored
 * number of moves isn't positive. Shakes of the chain are tagged with its object, so that a tap or
 * the unlocking can complete them first.
 */
#include "meta/screens/MetaButtons.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "meta/match3/Campaign.h"
#include "meta/screens/LevelLabels.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

#include <cmath>
#include <utility>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// The chain

void MetaLockChainControl::Describe(Base::Fields& f) {
    FIELDS(f, idleDelay, chainDestroyTime, tapAnimationDuration, onLockChainTapSoundKey, unlockChainSound);
}

void MetaLockChainControl::PlayIdle() {
    // Ends an earlier loop, so that only one runs and the wait starts from zero.
    StopRoutines();
    StartRoutine([this]() -> Engine::Routine {
        for (;;) {
            co_await Engine::Seconds(idleDelay);
            // The loop doesn't wait for the shake, so its 0.7 s count towards the next delay: with
            // an `idleDelay` of 4, shakes start after 4 s, 8 s and so on.
            Engine::PunchRotation(Object(), {0, 0, 3}, 0.7f, 6).TieTo(Object()).SetTag(Object());
        }
    });
}

Engine::Tween MetaLockChainControl::PlayTap() {
    PlaySound(onLockChainTapSoundKey);
    // Brings a running shake to its end, so that the new one doesn't start from a tilted chain.
    App().tweens.CompleteAll(Object());
    // Puts off the next idle shake by a full `idleDelay` after each tap.
    PlayIdle();
    return Engine::PunchRotation(Object(), {0, 0, 9}, tapAnimationDuration, 10).TieTo(Object()).SetTag(Object());
}

void MetaLockChainControl::PlayUnlock(std::function<void()> onUnlocked) {
    // The idle loop has to stop as well as the current shake, or it could turn the chain while it
    // breaks.
    StopRoutines();
    App().tweens.CompleteAll(Object());
    PlaySound(unlockChainSound);
    PlayEffect("ui/Sparks", Object());
    Engine::Sequence breaking = Engine::NewSequence();
    // Shaking takes 60% of the time and shrinking the rest: 0.6 s and 0.4 s if `chainDestroyTime`
    // is 1.
    breaking.Append(Engine::PunchRotation(Object(), {0, 0, 12}, 0.6f * chainDestroyTime, 12));
    breaking.Append(Engine::ScaleTo(Object(), Vector3::Zero, 0.4f * chainDestroyTime).SetEase(Ease::InBack));
    breaking.Append([this, onUnlocked = std::move(onUnlocked)] {
        Object().SetActive(false);
        // Undoes the shrinking while the chain is hidden, so that SetLocker can show it again at
        // full size. `onUnlocked` is called without a check and must not be empty.
        Object().SetLocalScale(Vector3::One);
        onUnlocked();
    });
    breaking.TieTo(Object());
}

// The next level

void MetaScreenLevelButton::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, adsButton);
    f("levelName", levelName, {.child = "Text"});
    FIELDS(f, normalContent, tutorialContent, x2Label, x2TimerText, movesLabel, movesText, labelIcons, lockChain);
}

void MetaScreenLevelButton::SetData(const Level& level) {
    tutorialContent->SetActive(level.isTutorial);
    normalContent->SetActive(!level.isTutorial);
    Puzzle::Match3::DifficultySkin::Apply(Object(), level.difficulty, level.isBank);
    levelName->SetText(LevelName(level.number, level.isRound));
}

void MetaScreenLevelButton::SetLocker(bool isLocked) const { lockChain->Object().SetActive(isLocked); }

void MetaScreenLevelButton::SetupX2(bool isDouble, const std::string& timeLeft) const {
    // SetupMatch3LevelLabels switches the same object, so the later of the two calls decides what
    // is shown and what IsX2Shown returns.
    x2Label->SetActive(isDouble);
    x2TimerText->SetText(timeLeft);
}
bool MetaScreenLevelButton::IsX2Shown() const { return x2Label->IsActive(); }

void MetaScreenLevelButton::EnableMoves(int moves) {
    const int oldMoves = std::exchange(shownMoves, moves);
    movesText->SetText(Base::Format("+{0}", moves));
    // With Unknown there is nothing to compare with, so the number appears without any effect. The
    // same goes for fewer moves: 5 to 3 only changes the text, while 3 to 5 pulses and 0 to 3 pops
    // in.
    if (oldMoves == Unknown || moves <= oldMoves) return;
    PlaySound("ui_plus7_hit");
    PlayEffect("ui/Sparks", *movesLabel);
    if (oldMoves > 0)
        Engine::Pulse(*movesLabel, 0.1f); // weak, because the button around it pulses, too
    else
        Engine::PopIn(*movesLabel).SetTag(*movesLabel); // completed by a pulse that begins meanwhile
}

void MetaScreenLevelButton::SetupMatch3LevelLabels(Match3LevelLabelsType label) const {
    ShowLevelLabel(label, x2Label.Get(), *movesLabel, *labelIcons);
    // Has to follow the call above, which switches the label on for all types after X2 without
    // regard to the number of moves.
    if (shownMoves <= 0) movesLabel->SetActive(false); // the moves haven't arrived yet
}

void MetaScreenLevelButton::AddLabels(const FeaturesManager& features) const {
    // The component is added on first use and then kept. It remembers which templates it has
    // loaded, so repeated calls do little.
    labelIcons->GetOrAdd<LevelLabelIcons>().AddLabels(features);
}

void MetaScreenLevelButton::SetAdsButton(bool enabled) const { adsButton->Object().SetActive(enabled); }

// The quests

void MetaScreenTasksButton::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, zoneName, fillProgress, progressText, possibleBuyCountPanel, possibleBuyCountText);
}

void MetaScreenTasksButton::SetData(const Tasks& tasks, float duration, std::function<void()> onFilled) {
    zoneName->SetText(tasks.room);
    possibleBuyCountPanel->SetActive(tasks.buyCount > 0);
    possibleBuyCountText->SetText(std::to_string(tasks.buyCount));

    const std::pair numbers(tasks.completed, tasks.overall);
    // The same numbers leave a running animation alone; the new `onFilled` is dropped, and the one
    // passed earlier is called at the end. If nothing is filling, the same numbers go on and do
    // call `onFilled`.
    if (std::exchange(shown, numbers) == numbers && IsFilling()) return;
    // Without tasks the bar is empty, which also avoids a division by zero; 3 of 4 tasks give
    // 0.75.
    const float progress =
        tasks.overall > 0 ? static_cast<float>(tasks.completed) / static_cast<float>(tasks.overall) : 0;
    // Holds copies, because it may run long after this call has returned. The text changes here
    // and not earlier, so the new count appears when the bar has arrived.
    const auto finish = [this, tasks, progress, onFilled = std::move(onFilled)] {
        fillProgress->SetValue(progress);
        progressText->SetText(Base::Format("{0}/{1}", tasks.completed, tasks.overall));
        if (onFilled) onFilled();
    };
    // Stops the old animation before the bar gets a new goal, as two of them would both write its
    // value. The new one continues from where the bar stands.
    filling.Kill();
    // Without a duration `onFilled` is called before SetData returns.
    if (duration <= 0) return finish();
    filling = Engine::Animate([this] { return fillProgress->Value(); },
                              [this](float value) { fillProgress->SetValue(value); }, progress, duration)
                  .TieTo(fillProgress->Object())
                  .OnComplete(finish);
}

void MetaScreenTasksButton::InEffect() { ShowArrival(Object(), ""); }

// The rounds

void MetaScreenEndContentButton::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, title, rankText, timer, glow);
}

void MetaScreenEndContentButton::SetTitleText(const std::string& text) const { title->SetText(text); }
void MetaScreenEndContentButton::SetTitleActive(bool state) const { title->Object().SetActive(state); }
void MetaScreenEndContentButton::SetRankTextActive(bool state) const { rankText->Object().SetActive(state); }
void MetaScreenEndContentButton::GlowEffect(bool play) const { glow->SetActive(play); }

void MetaScreenEndContentButton::SetRankText(int rank) const {
    // A rank of 0 or less means that there is none, and hides the text. This overrides an earlier
    // SetRankTextActive.
    rankText->Object().SetActive(rank > 0);
    rankText->SetText(Base::Format(Engine::Translate("endcontent.rank"), rank));
}

void MetaScreenEndContentButton::SetTimer(std::function<std::string()> timeLeft) const {
    // An empty function hides the timer. It has to be tested before the move below, which leaves
    // it in an unspecified state.
    timer->Object().SetActive(static_cast<bool>(timeLeft));
    if (timeLeft) timer->Show(std::move(timeLeft));
}

// The next room

void MetaScreenNewButton::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, tutorialArrow, shine, shineTime, shineTimeDelay);
}

void MetaScreenNewButton::Created() {
    connections += button->Clicked.Subscribe([this] { SetTutorial(false); });
}

void MetaScreenNewButton::SetTutorial(bool isActive) const { tutorialArrow->SetActive(isActive); }

void MetaScreenNewButton::Update() {
    // A cycle is the pause followed by the sweep. The remainder carries over, so the rhythm
    // doesn't drift with the frame rate. `shineTime` must be above 0, as the next line divides by
    // it.
    time = std::fmod(time + App().clock.Delta(), shineTimeDelay + shineTime);
    const float progress = std::max(time - shineTimeDelay, 0.0f) / shineTime;
    // During the pause the shine waits at -350, and it then moves towards 350. With a pause of 3 s
    // and a sweep of 1 s, a time of 3.5 gives a progress of 0.5 and the position 0.
    shine->SetAnchoredPosition({(progress - 0.5f) * 700, 0});
}

} // namespace Dodi
