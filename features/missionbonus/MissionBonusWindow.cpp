/*
 * Fills the main window of the event in one of three views (progress, introduction or locked) and
 * runs the window for a lost bonus. The caller passes in the numbers and picks the view; each view
 * sets the bar, the rays and the lock, so nothing of an earlier view remains. Presses go back to
 * the caller through signals, and the windows change no progress themselves.
 */
#include "features/missionbonus/MissionBonusWindow.h"

#include "base/Text.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/common/EventWidget.h"
#include "features/common/InstructionWindow.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

void MissionBonusMainWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, infoText, movesText, progressText, progressBar, lock, rays, playButton);
}

void MissionBonusMainWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        // The signal is raised only if the lock was obtained, so a press while the channel is
        // already locked does nothing.
        if (Ui().TryToLockChannel()) PlayPressed.Raise();
    });
    // Inactive objects are searched too, so the press is logged even if the button is hidden now
    // and shown later.
    if (const auto* infoButton = Object().GetBelow<InstructionButton>(Engine::Inactive::Too))
        clicks += infoButton->Object().Get<Engine::Button>()->Clicked.Subscribe(
            [] { CustomDebug::Log("[LightBallMetaController] InfoPressed"); });
}

std::function<void()> MissionBonusMainWindow::OnCloseRequestedByBackButton() {
    // The base class's action is fetched now and runs after the log entry, so closing itself works
    // as in other frames.
    return [close = BaseFrame::OnCloseRequestedByBackButton()] {
        CustomDebug::Log("[LightBallMetaController] ClosePressed");
        close();
    };
}

/// Colours the text with a tag instead of the text's own colour, which would be mixed with the colour of the event's
/// name.
void MissionBonusMainWindow::SetInfo(const std::string& info) const {
    infoText->SetText(Base::Format("<color=#7a4a22>{0}</color>", info));
}

void MissionBonusMainWindow::Show(const std::string& name, int wins, int needed, int moves, bool isBonusActive) {
    const char* info = isBonusActive ? "missionbonus.active" : "missionbonus.info";
    // This text gets the needed wins, the moves and then the name, while the introduction gets the
    // name first. Translations must number their placeholders to match.
    SetInfo(Base::Format(Engine::Translate(info), needed, moves, name));
    movesText->SetText(Base::Format("+{0}", moves));
    progressBar->Object().SetActive(true);
    ShowProgress(*progressBar, *progressText, wins, needed);
    // With 0 wins the fill is hidden entirely; from the first win on it is visible.
    progressBar->Object().FindDescendant("Fill")->SetActive(wins > 0);
    rays->SetActive(isBonusActive);
    lock->SetActive(false);
}

void MissionBonusMainWindow::ShowFirstEntry(const std::string& name, int needed, int moves) {
    SetInfo(Base::Format(Engine::Translate("missionbonus.first"), name, needed, moves));
    movesText->SetText(Base::Format("+{0}", moves));
    progressBar->Object().SetActive(false);
    rays->SetActive(true);
    lock->SetActive(false);
}

void MissionBonusMainWindow::ShowLocked(int level, int moves) {
    SetInfo(Base::Format(Engine::Translate("eventsannouncer.info"), level));
    movesText->SetText(Base::Format("+{0}", moves));
    progressBar->Object().SetActive(false);
    rays->SetActive(false);
    lock->SetActive(true);
}

void MissionBonusLostBonusWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, m3TurnsReward);
}

void MissionBonusLostBonusWindow::OnInitialize() {
    // The second pair of parentheses runs the returned action, so the button and the back button
    // close the window in the same way.
    click = closeButton->Clicked.Subscribe([this] { OnCloseRequestedByBackButton()(); });
}

void MissionBonusLostBonusWindow::Construct(int moves) const { m3TurnsReward->SetText(Base::Format("+{0}", moves)); }

std::function<void()> MissionBonusLostBonusWindow::OnCloseRequestedByBackButton() {
    return [this] {
        // Does nothing while the close button isn't live, so the back button can't close the
        // window earlier than the button could.
        if (!closeButton->IsLive()) return;
        // Raised before the frame is hidden, so listeners run while the window is still open.
        ClosePressed.Raise();
        Ui().HideActiveFrame(*this);
    };
}

} // namespace Dodi
