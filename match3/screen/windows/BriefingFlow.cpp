/*
 * Runs the windows before a level as a loop: the start window leads to the booster purchase, that
 * one to the bank, and the callbacks lead back. Each step goes through Open(), which closes the
 * current window, so Close() and the back button deal with one window. The play and quit callbacks
 * are stored, since the start window is built anew on each return.
 */
#include "match3/screen/windows/BriefingFlow.h"

#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "puzzle/game/Game.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Puzzle::Match3 {

void BriefingFlow::Close() {
    // The member is cleared before Destroy(), so code that runs during the destruction already
    // finds no open window, and a second call does nothing.
    if (const auto closed = std::exchange(window, nullptr)) closed->Destroy();
}

bool BriefingFlow::IsBuying() const { return window && !dynamic_cast<IStartLevelWindowControl*>(window.Get()); }

template <class Window, class... Args>
void BriefingFlow::Open(Args&&... args) {
    Close();
    auto* opened = windows.Construct<Window>();
    if (!opened) throw std::logic_error("There is no window " + std::string(Window::Name));
    window = opened;
    opened->Setup(std::forward<Args>(args)...);
    // Runs after Setup(), so that parts added there get the skin too, and before Show(), so that
    // the player doesn't see the default look.
    DifficultySkin::Apply(*opened->Root(), DifficultyOf(game.Board()), IsBankLevel(game.Board()));
    if (Has(Window::Name, PopsUp)) Dodi::PlaySound("UiPopup");
    opened->Show();
    if (Shown) Shown(*opened->Root());
}

void BriefingFlow::Show(Callback play, Callback quit) {
    onPlay = std::move(play);
    onQuit = std::move(quit);
    Show();
}

void BriefingFlow::Show() {
    Open<IStartLevelWindowControl>(*game.Board().GetComponent<ILevelObjectivesBoardComponent>(), icons, onPlay, onQuit,
                                   [this](StartBoosterType type) { ShowBuyBoosterWindow(type); });
}

void BriefingFlow::ShowBuyBoosterWindow(StartBoosterType type) {
    Open<IBuyStartBoosterWindowControl>(
        type, [this] { Show(); },
        [this, type](int missing) {
            const auto goBack = [this, type] { ShowBuyBoosterWindow(type); };
            // Without PaymentLeadsBack the bank is told that nothing is missing: 30 missing coins
            // become min(30, 0) = 0.
            Open<IBankWindowControl>(goBack, goBack, PaymentLeadsBack ? missing : std::min(missing, 0));
        });
}

} // namespace Puzzle::Match3
