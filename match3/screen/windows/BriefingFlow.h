#pragma once

#include "engine/scene/Ref.h"
#include "match3/session/Windows.h"

#include <functional>

namespace Puzzle {
class Game;
}

namespace Puzzle::Match3 {

class IObjectIconFactory;
enum class StartBoosterType : std::int32_t;

/// Asks the player before a level: shows its goals, and sells the boosters to begin with. One window is open at a time.
class BriefingFlow final {
public:
    using Callback = std::function<void()>;

    /// The game is that of the level; it is never played here.
    BriefingFlow(IUIWindowFactory& windows, IObjectIconFactory& icons, const Game& game)
        : windows(windows), icons(icons), game(game) {}
    BriefingFlow(const BriefingFlow&) = delete;
    ~BriefingFlow() { Close(); }

    /// Whoever has more to say in a window does it here, each time when one opens.
    std::function<void(Engine::SceneObject& window)> Shown;

    /// The bank closes as soon as he has what he lacked. Elsewhere it stays, since he may buy more.
    bool PaymentLeadsBack = false;

    /// The window stays until somebody closes it.
    void Show(Callback play, Callback quit);
    void Close();
    /// The player is about to buy a booster, perhaps in the bank for what he lacks.
    bool IsBuying() const;
    /// Of the window that is open.
    void AnswerBackButton() const {
        if (window) window->AnswerBackButton();
    }

private:
    void Show();
    void ShowBuyBoosterWindow(StartBoosterType type);
    /// In place of the window that is open. Windows are asked for anew each time.
    template <class Window, class... Args>
    void Open(Args&&... args);

    IUIWindowFactory& windows;
    IObjectIconFactory& icons;
    const Game& game;
    Callback onPlay, onQuit;
    Engine::Ref<IUIWindowControl> window;
};

} // namespace Puzzle::Match3
