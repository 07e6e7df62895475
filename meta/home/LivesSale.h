#pragma once

#include "base/Signal.h"

#include <functional>
#include <string>

namespace Dodi {

class IFilmsInNeed;
class LivesWindow;
class MainManager;

/// Opens the window of the lives, at home and in levels. It sells a refill for coins and shows offers of features; in
/// levels, a video ad may bring one life instead.
class LivesSale {
public:
    explicit LivesSale(MainManager& game) : game(game) {}

    enum class Place { Home, Level };
    /// `play` is called when the player has lives and wants to use them.
    void ShowWindow(std::function<void()> play, Place place = Place::Home);
    /// Returns the time until the next life, or until unlimited lives end; "Full" in the player's language if there is
    /// nothing to wait for.
    std::string TimeText() const;

private:
    void Fill(LivesWindow& window, const std::function<void()>& play, Place place);
    /// Returns the feature that offers a video ad for one life now, or null.
    IFilmsInNeed* FindFilm(Place place) const;

    MainManager& game;
    Base::Connections windowEvents;
    bool isNewVisit = false; // the window doesn't just return, for instance after the bank
};

} // namespace Dodi
