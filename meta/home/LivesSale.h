#pragma once

#include "base/Signal.h"

#include <functional>
#include <string>

namespace Dodi {

class LivesWindow;
class MainManager;

/// The window of the lives, at home and in levels: there is a refill for coins, one life for a film, and what features
/// offer.
class LivesSale {
public:
    explicit LivesSale(MainManager& game) : game(game) {}

    /// `play` is called when the player has lives and wants to use them.
    void ShowWindow(std::function<void()> play);
    /// When the next one comes, or how long they are endless.
    std::string TimeText() const;

private:
    void Fill(LivesWindow& window, const std::function<void()>& play);

    MainManager& game;
    Base::Connections windowEvents;
};

} // namespace Dodi
