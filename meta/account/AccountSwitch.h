#pragma once

#include "base/Signal.h"

#include <cstdint>

namespace Dodi {

class MainManager;
class RatingButtons;
class SettingsScreen;
enum class UiAuthProvider : std::int32_t;

/// Lets the player sign in and out, at home and wherever his friends are to be seen.
class AccountSwitch final {
public:
    explicit AccountSwitch(MainManager& game) : game(game) {}

    /// He is somebody else now.
    Base::Signal<> Changed;

    /// Where he has his settings: also what else concerns his account. Once.
    void Bind(SettingsScreen& newScreen);
    void Bind(RatingButtons& newRating);
    /// What helps the support. Levels and accounts may have changed since he was last there.
    void ShowTechInfo() const;
    bool IsSignedIn(UiAuthProvider provider) const;
    void AuthButtonClicked(UiAuthProvider provider);
    void RefreshAuthorizationButtons() const;

private:
    void BeginAuthorization(UiAuthProvider provider);
    void AskWhetherToLeave();
    void Finished();
    void ShowTerms() const;

    MainManager& game;
    SettingsScreen* screen = nullptr; // the tabs stay
    RatingButtons* rating = nullptr;
    Base::Connections events;
};

} // namespace Dodi
