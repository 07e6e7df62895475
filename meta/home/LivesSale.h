#pragma once

#include "base/Signal.h"

#include <functional>
#include <string>

namespace Dodi {

class IFilmsInNeed;
class LivesWindow;
class MainManager;

/// The window of the lives, at home and in levels: there is a refill for coins, and what features offer. Who has lost a
/// level may get one life for a film instead.
class LivesSale {
public:
    explicit LivesSale(MainManager& game) : game(game) {}

    enum class Place { Home, Level };
    /// `play` is called when the player has lives and wants to use them.
    void ShowWindow(std::function<void()> play, Place place = Place::Home);
    /// When the next one comes, or how long they are endless.
    std::string TimeText() const;

private:
    void Fill(LivesWindow& window, const std::function<void()>& play, Place place);
    /// Who shows a film for a life now, or null.
    IFilmsInNeed* FindFilm(Place place) const;

    MainManager& game;
    Base::Connections windowEvents;
};

} // namespace Dodi
