#pragma once

#include "base/Signal.h"

#include <cstdint>

namespace Dodi {

class MainManager;
class RatingButtons;
class SettingsScreen;
enum class UiAuthProvider : std::int32_t;

/// Lets the player sign in and out, with the buttons of the settings and the leaderboards.
class AccountSwitch final {
public:
    explicit AccountSwitch(MainManager& game) : game(game) {}

    /// Raised after each attempt to sign in or out, whether the account has changed or not.
    Base::Signal<> AttemptFinished;

    /// Connects the buttons of a screen. Must be called once. The settings also get the deletion of the account, the
    /// terms, and information for support.
    void Bind(SettingsScreen& newScreen);
    void Bind(RatingButtons& newRating);
    /// Updates the information for support in the settings. Levels and account may have changed.
    void ShowTechInfo() const;
    bool IsSignedIn(UiAuthProvider provider) const;
    void AuthButtonClicked(UiAuthProvider provider);
    void RefreshAuthorizationButtons() const;

private:
    void BeginAuthorization(UiAuthProvider provider);
    void AskToSignOut();
    void FinishAttempt();
    void ShowTerms() const;

    MainManager& game;
    SettingsScreen* screen = nullptr; // tabs are never destroyed while the game runs
    RatingButtons* rating = nullptr;
    Base::Connections events;
};

} // namespace Dodi
