#include "meta/FullDisk.h"

#include "app/storage/StorageManager.h"
#include "engine/files/Files.h"
#include "meta/MainManager.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/home/Home.h"
#include "meta/screens/NoticeWindow.h"

namespace Dodi {

FullDisk::FullDisk(MainManager& game) : game(game) {
    diskFull = Engine::Files::DiskFull().Subscribe([this] {
        if (!showing.IsRunning()) showing.Start([this] { return ShowWarning(); });
    });
}

Engine::Routine FullDisk::ShowWarning() {
    co_await Engine::NextFrame(); // the signal comes from the middle of a write
    co_await Engine::Until([this] {
        const bool isShownAtStart = game.technicalWindows.Find(TechnicalWindow::DiskFull);
        return !isShownAtStart && IsFreeAtHome(game); // covering another window could stop what that shows
    });
    // nothing to tell: the save is locked, or it can be written and another file was too large
    if (game.storage.IsLocked() || game.storage.Save()) co_return;
    bool isSaved = false;
    const Base::Connection saving = game.storage.StorageSaved.Subscribe([&](auto&) { isSaved = true; });
    NoticeWindow::Open(game.ui, "DiskFullWindow", {.answer = [](bool) {}}, ShowingQueueType::OutOfQueue);
    // until then this routine runs, so that the window isn't opened again
    co_await Engine::Until([&] { return isSaved; });
}

} // namespace Dodi
