#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"

namespace Dodi {

class LoadingTask;
class MainManager;

/// Tells the player who waits for a download when there is no internet. The window goes by itself: when it is back, and
/// at the latest with the download.
class MissingInternet final {
public:
    MissingInternet(MainManager& game, LoadingTask& download);
    ~MissingInternet();

private:
    void Look();

    MainManager& game;
    Base::Connections events;
    Base::Lifetime lifetime;
};

} // namespace Dodi
