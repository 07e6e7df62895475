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
            this->game.technicalWindows.Close(TechnicalWindow::InternetNeeded);
        else
            Open();
    });
    CheckInternet(); // without internet the download doesn't even start, so that it can't fail
}

MissingInternet::~MissingInternet() { game.technicalWindows.Close(TechnicalWindow::InternetNeeded); }

void MissingInternet::CheckInternet() {
    game.internet.ForceUpdate(lifetime.Guard([this](bool isAvailable) {
        if (!isAvailable) Open();
    }));
}

void MissingInternet::Open() {
    game.technicalWindows.Open(TechnicalWindow::InternetNeeded, lifetime.Guard([this] { isDismissed = true; }));
}

} // namespace Dodi
