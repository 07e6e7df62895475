/*
 * Windows shown during a level: the question whether to quit, and the announcement of a duel.
 * Quitting can take an extra step, in which a plate with the losses takes the place of the main
 * panel. The duel is announced either by the host or by this panel's own timer, and both ways end
 * in Complete().
 */
#include "engine/app/Application.h"
#include "engine/content/ComponentClasses.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "match3/screen/windows/LossesPlate.h"
#include "match3/screen/windows/PartiallyCompletedGoalItem.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/BrixMetaGame.h"

namespace Puzzle::Match3 {

namespace {

using Engine::Button;
using Engine::Ref;
using Engine::SceneObject;
using Engine::Text;

/// Asks whether the player really wants to leave the level.
class QuitPanel final : public UIWindowControlBase, public IQuitWindowControl {
public:
    void Setup(ObjectiveObservers objectives, IObjectIconFactory& iconFactory, WindowCallback quitAction,
               WindowCallback playAction) override {
        onQuit = std::move(quitAction);
        onPlay = std::move(playAction);
        // Makes one item per goal from the template and initializes it with that goal and its
        // icon.
        SetItems(*objectivesRoot, *goalTemplate, objectives,
                 [&](auto& item, auto* goal) { item.Init(*goal, iconFactory); });
        title->SetText(GetText("m3_quit_title"));
        // With endless lives no life is lost, so the picture of the lost life is hidden and the
        // hint has a different text.
        const bool isEndless = MetaGame().HasEndlessLives();
        lostLife->SetActive(!isEndless);
        hint->SetText(GetText(isEndless ? "m3_quit_hint_endless" : "m3_quit_hint"));
        playText->SetText(GetText("m3_play"));
        quitText->SetText(GetText("m3_quit"));
        // Hidden first, so that a plate left from an earlier use doesn't stay; the next step may
        // bring it back.
        losses->Hide();
        // With endless lives, the other losses are shown first.
        mainPanel->SetActive(!isEndless || !losses->Warn(MetaGame()));
    }

    void Describe(Base::Fields& f) override {
        FIELDS(f, title, hint, playText, quitText, closeButton, playButton, quitButton, objectivesRoot, goalTemplate,
               losses, lostLife, mainPanel);
    }

protected:
    void Created() override {
        // Closing the window counts as the decision to play on, so both buttons share a handler.
        for (auto& button : {closeButton, playButton})
            connections += button->Clicked.Subscribe([this] { Finish(onPlay); });
        connections += quitButton->Clicked.Subscribe([this] {
            // Warn() returns true if it has losses to show. The window then stays open without its
            // main panel, and the player leaves only with a press for which Warn() returns false.
            if (!losses->Warn(MetaGame())) return Finish(onQuit);
            mainPanel->SetActive(false);
        });
    }

private:
    Ref<Text> title, hint, playText, quitText;
    Ref<Button> playButton, quitButton;
    Ref<SceneObject> objectivesRoot, lostLife;
    Ref<SceneObject> mainPanel; // hidden while the losses are shown
    Ref<LossesPlate> losses;
    Ref<PartiallyCompletedGoalItem> goalTemplate;
    WindowCallback onQuit, onPlay;
};

/// Announces a duel for a moment, unless the host has its own announcement.
class PvpEventPanel final : public UIWindowControlBase, public IPvpEventControl {
public:
    void Setup(WindowCallback completeAction) override {
        onComplete = std::move(completeAction);
        // Restarts the countdown, so a panel that is set up again stays for the full time, 2
        // seconds by default.
        timeLeft = idleDuration;
    }

    void Show() override {
        UIWindowControlBase::Show();
        // The host may answer after this panel is gone, so the callback holds a Ref and checks it,
        // instead of capturing a plain pointer.
        const bool isShownByHost = MetaGame().ShowPvpEvent([self = Ref<PvpEventPanel>(this)] {
            if (self) self->Complete();
        });
        // The panel is only hidden here and not finished: onComplete still has to wait for
        // Complete(), which the host's callback calls.
        if (isShownByHost) Object().SetActive(false);
    }

    void Complete() {
        // Both the timer and the host can call this, so a call that comes while the window isn't
        // visible is ignored.
        if (CurrentState() == UIWindowState::Visible) Finish(onComplete);
    }

    void Describe(Base::Fields& f) override { FIELDS(f, idleDuration); }

protected:
    void Update() override {
        timeLeft -= Engine::App().clock.Delta();
        if (timeLeft <= 0) Complete();
    }

private:
    float idleDuration = 2, timeLeft = 0; // seconds
    WindowCallback onComplete;
};

} // namespace

void AddLevelWindows(Engine::ComponentClasses& classes) {
    // Includes DifficultySkin, which windows outside this file use too, and the parts of the plate
    // with the losses.
    classes.Add<DifficultySkin, QuitPanel, PvpEventPanel, LossesPlate, LossItem, LossPrizeBubble>();
}

} // namespace Puzzle::Match3
