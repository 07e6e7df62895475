#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"

namespace Dodi {

class LoadingTask;
class MainManager;

/// Opens a window if there is no internet while the player waits for a download. The window closes when the internet is
/// back, or when this object is destroyed.
class MissingInternet final {
public:
    MissingInternet(MainManager& game, LoadingTask& download);
    ~MissingInternet();
    /// Opens the window even if the device has a network: for downloads that bring nothing.
    void Open();
    void Close();
    /// True after the player has closed the window without waiting for the internet.
    bool IsDismissed() const { return isDismissed; }

private:
    void CheckInternet();

    MainManager& game;
    bool isDismissed = false;
    Base::Connections events;
    Base::Lifetime lifetime;
};

} // namespace Dodi
