/*
 * Runs a few workers that draw names from one shared list of missing pictures, each waiting for
 * its download before taking the next.
 */
#include "meta/account/PictureDownloads.h"

#include "engine/time/Ask.h"
#include "meta/account/Account.h"
#include "meta/crafts/SavedCrafts.h"

#include <algorithm>

namespace Dodi {

void PictureDownloads::Begin() {
    loading.Start([this] { return Load(); });
}

Engine::Routine PictureDownloads::Load() {
    std::vector<std::string> missing = CraftPictures::MissingNames();
    const auto save = [this, account = authorization.Account()](const auto& picture) {
        // The account may have changed during the download; then the picture is dropped.
        const bool isNeeded = account == authorization.Account() && !CraftPictures::Read(picture.id);
        if (isNeeded) CraftPictures::Write(picture.id, picture.binaryData.content);
    };
    const auto loadMissing = [&]() -> Engine::Routine {
        while (!missing.empty()) {
            const std::vector<ZephOnline::BinaryInfo> next{{.id = std::move(missing.back()), .hash = {}}};
            missing.pop_back();
            co_await Engine::Ask<bool>([&](auto done) { server.GetAllStoredBinaries(next, save, done); });
        }
    };
    std::vector<Engine::OwnRoutine> workers(std::max(config.DownloadThreads, 1));
    for (auto& worker : workers) worker.Start(loadMissing);
    // The workers use `missing` and `save` by reference, so this routine must outlast them.
    for (auto& worker : workers) co_await worker;
}

} // namespace Dodi
