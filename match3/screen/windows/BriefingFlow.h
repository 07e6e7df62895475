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

/// Windows before a level: the start window with its goals and start boosters, and those in which the player buys a
/// booster or coins. One of them is open at a time.
class BriefingFlow final {
public:
    using Callback = std::function<void()>;

    /// `game` provides the goals; it is never played.
    BriefingFlow(IUIWindowFactory& windows, IObjectIconFactory& icons, const Game& game)
        : windows(windows), icons(icons), game(game) {}
    BriefingFlow(const BriefingFlow&) = delete;
    ~BriefingFlow() { Close(); }

    /// Called with each window that opens, so that others can add content to it.
    std::function<void(Engine::SceneObject& window)> Shown;

    /// True: the bank closes as soon as the player has the coins that they lacked. False: it stays open, since they may
    /// buy more.
    bool PaymentLeadsBack = false;

    /// Opens the start window. Neither `play` nor `quit` closes it; Close() does.
    void Show(Callback play, Callback quit);
    void Close();
    /// True while a window is open in which the player buys a booster, or coins for it.
    bool IsBuying() const;
    /// Passes the back button on to the open window.
    void HandleBackButton() const {
        if (window) window->HandleBackButton();
    }

private:
    void Show();
    void ShowBuyBoosterWindow(StartBoosterType type);
    /// Closes the open window and opens another one.
    template <class Window, class... Args>
    void Open(Args&&... args);

    IUIWindowFactory& windows;
    IObjectIconFactory& icons;
    const Game& game;
    Callback onPlay, onQuit;
    Engine::Ref<IUIWindowControl> window;
};

} // namespace Puzzle::Match3
