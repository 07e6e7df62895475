/*
 * Ties the InternetNeeded window to a download: a failure makes it check the connection, a lost
 * connection opens the window, and a returning one or the destructor closes it.
 */
#include "meta/start/MissingInternet.h"

#include "app/network/InternetManager.h"
#include "meta/MainManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "ui/states/LoadingTask.h"

namespace Dodi {

MissingInternet::MissingInternet(MainManager& game, LoadingTask& download) : game(game) {
    events += download.NetworkFailed.Subscribe([this] { CheckInternet(); });
    events += game.internet.InternetStatusChanged.Subscribe([this](bool isAvailable) {
        if (isAvailable)
            Close();
        else
            Open();
    });
    CheckInternet(); // without internet the download doesn't even start, so that it can't fail
}

MissingInternet::~MissingInternet() { Close(); }

void MissingInternet::CheckInternet() {
    // The answer can come after this object is gone, and Guard() drops it then. A positive answer
    // doesn't close the window; that is left to InternetStatusChanged.
    game.internet.ForceUpdate(lifetime.Guard([this](bool isAvailable) {
        if (!isAvailable) Open();
    }));
}

void MissingInternet::Open() {
    game.technicalWindows.Open(TechnicalWindow::InternetNeeded, lifetime.Guard([this] { isDismissed = true; }));
}

void MissingInternet::Close() { game.technicalWindows.Close(TechnicalWindow::InternetNeeded); }

} // namespace Dodi
